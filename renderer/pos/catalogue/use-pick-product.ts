import { useCallback } from "react"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import { isProductValid, type POSProduct } from "./pos-product.ts"
import { usePOSSettings } from "./pos-settings.ts"

/** What choosing a product does: it is opened to say how much of it, or sold at once. */
export function usePickProduct() {
  const { mode, setActiveTab, finishProduct, configurator } = usePOSContext()
  const isConfigurable = usePOSSettings().settings.product_selection_mode === "configurable"
  return useCallback(
    (product: POSProduct) => {
      if (!isProductValid(product)) return
      const till = usePOSStore.getState()
      if (isConfigurable && till.productToConfig?.id === product.id) return configurator.current?.pickAgain()
      finishProduct(() => {
        if (isConfigurable) {
          // What is touched comes on top of what the cart has: a line is changed where it stands.
          till.setCartItemToEdit(null)
          till.setProductToConfig(product)
        } else {
          till.addToCartDirect(product, mode)
          setActiveTab("cart")
        }
      })
    },
    [isConfigurable, mode, setActiveTab, finishProduct, configurator],
  )
}
