import { INVENTORY_QUERY_KEYS } from "../../shell/catalogue/inventory-queries.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { queryClient } from "../../shell/http/query-client.ts"
import { PURCHASES_QUERY_KEYS } from "../purchase-service.ts"
import { SUPPLIER_QUERY_KEYS } from "../suppliers/supplier-service.ts"

/** Reads again what the editor offers and says of its supplier. What fails keeps its last data. */
export function usePurchaseRefresh() {
  const [isRefreshing, run] = useRunning()
  const keys = [
    INVENTORY_QUERY_KEYS.products,
    PURCHASES_QUERY_KEYS.lastCosts,
    SUPPLIER_QUERY_KEYS.suppliers,
    ["supplier"] as const,
    ["purchases", "open"] as const,
  ]
  const refresh = () =>
    run(() => Promise.all(keys.map((queryKey) => queryClient.invalidateQueries({ queryKey }))))
  return { refresh, isRefreshing }
}
