import { useCallback } from "react"
import { findEditableCartLine } from "../cart/cart-item.ts"
import { buildCartItemToEdit } from "../configurator/cart-line-edit.ts"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import { isNextRound } from "../restaurant/rounds.ts"
import { isProductValid, type POSProduct } from "./pos-product.ts"
import { usePOSSettings } from "./pos-settings.ts"

/** What choosing a product does: it is opened to say how much of it, or sold at once. */
export function usePickProduct() {
  const { mode, setActiveTab, finishProduct, configurator } = usePOSContext()
  const isConfigurable = usePOSSettings().settings.product_selection_mode === "configurable"
  return useCallback(
    (product: POSProduct) => {
      if (!isProductValid(product)) return
      // What was typed for the product that is open already stays.
      if (isConfigurable && usePOSStore.getState().productToConfig?.id === product.id)
        return configurator.current?.focus()
      if (!finishProduct()) return
      const till = usePOSStore.getState()
      if (isConfigurable) {
        const line = findEditableCartLine(till.cart, product.id)
        const isMore = line && isNextRound(till, mode)
        till.setCartItemToEdit(line && !isMore ? buildCartItemToEdit(line, product) : null)
        till.setProductToConfig(product)
        // One more costs what the others do.
        if (isMore && line.price !== product.prices[0]?.sale_price)
          till.openConfiguratorWithPrice(product, line.price, null)
      } else {
        till.addToCartDirect(product)
        setActiveTab("cart")
      }
    },
    [isConfigurable, mode, setActiveTab, finishProduct, configurator],
  )
}
