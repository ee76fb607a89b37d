import { useCallback, useEffect, useEffectEvent } from "react"
import type { PosCatalogItem } from "../../../../common/treasury/till-data.ts"
import { bridge } from "../../../shell/bridge.ts"
import { detachableView } from "../../../shell/child-window/detachable-view.ts"
import { queryClient } from "../../../shell/http/query-client.ts"
import { POS_ITEMS_QUERY } from "../../../shell/till-data/till-queries.ts"
import { catalogueOf } from "../../catalogue/catalogue.ts"
import { usePOSContext } from "../../pos-context.tsx"
import { usePOSStore } from "../../pos-store.ts"
import { useCustomerHistoryStore, type ViewedCustomer } from "../viewed-customer.ts"
import { type ConfigureLine, configureFromHistory, findHistoryProduct } from "./sell-again.ts"

export const customerHistoryView = detachableView<ViewedCustomer, "modal" | "drawer">({
  preference: "customer_history_view",
  modes: ["modal", "drawer"],
  openWindow: (customer) => bridge().purchaseHistory.openWindow(customer),
  switchToInApp: (customer, mode) => bridge().purchaseHistory.switchToInApp({ ...customer, mode }),
  onOpenInApp: (listener) => bridge().purchaseHistory.onOpenInApp(listener),
})

export type CustomerHistoryController = ReturnType<typeof useCustomerHistoryController>

/** One for each till. `mode` is the container that is open now; `canConfigure` lets past lines be sold again. */
export function useCustomerHistoryController({ canConfigure = false } = {}) {
  const { customer, open, close } = useCustomerHistoryStore()
  const { mode, selectMode } = customerHistoryView.useInApp(customer, close)
  customerHistoryView.useReturn(({ customerId, customerName }) =>
    open({ id: customerId, name: customerName }),
  )

  // The panel's prices are those of the sale beside it.
  const buyer = usePOSStore((store) => store.customer)
  const follow = useEffectEvent(() => {
    if (mode !== "drawer") return
    if (buyer) open(buyer)
    else close()
  })
  useEffect(() => follow(), [buyer?.id])

  const { finishProduct } = usePOSContext()
  const configureLine = useCallback<ConfigureLine>(
    (product, price) => {
      const configure = () => {
        // The dialog would hide the configurator; the panel stands beside it.
        if (configureFromHistory(product, price) && mode === "modal") close()
      }
      // The product that is open already only gets another price.
      if (usePOSStore.getState().productToConfig?.id === product.id) configure()
      else finishProduct(configure)
    },
    [mode, close, finishProduct],
  )

  // Looked up when it is asked for: watching the catalogue from here would redraw the whole till with every sale.
  const configureSent = useEffectEvent((line: { productName: string; price: number }) => {
    const rows = queryClient.getQueryData<PosCatalogItem[]>(POS_ITEMS_QUERY.queryKey)
    const product = rows && findHistoryProduct(catalogueOf(rows).products, line)
    if (product) configureLine(product, line.price)
  })
  useEffect(() => {
    if (canConfigure) return bridge().purchaseHistory.onConfigureInApp((line) => configureSent(line))
  }, [canConfigure])

  return {
    customer,
    mode,
    close,
    handleSelectMode: selectMode,
    configureLine: canConfigure ? configureLine : undefined,
  }
}
