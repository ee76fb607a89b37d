import { useQuery } from "@tanstack/react-query"
import { useIsCloudMode } from "../../../shell/profile/app-mode.ts"
import { getLastPurchaseCosts, PURCHASES_QUERY_KEYS } from "../../purchase-service.ts"
import type { LastPurchaseCost } from "./packaging-options.ts"

/** By product. The service may send numbers as text; what is no such list says nothing. */
export function readLastPurchaseCosts(payload: unknown): Map<number, LastPurchaseCost> {
  const costs = new Map<number, LastPurchaseCost>()
  if (!Array.isArray(payload)) return costs
  for (const entry of payload) {
    const { product_id, packaging_price, packaging_value } = entry ?? {}
    if (!Number(product_id)) continue
    costs.set(Number(product_id), {
      packaging_price: Number(packaging_price),
      packaging_value: Number(packaging_value) || null,
    })
  }
  return costs
}

/** Only the cloud service knows them: elsewhere every suggestion is the catalogue's cost. */
export const useLastPurchaseCosts = () =>
  useQuery({
    queryKey: PURCHASES_QUERY_KEYS.lastCosts,
    queryFn: getLastPurchaseCosts,
    select: readLastPurchaseCosts,
    enabled: useIsCloudMode(),
    meta: { inSnapshot: false },
  }).data
