import { useEffect, useEffectEvent, useState } from "react"
import { useGoodsScanner } from "../../shell/catalogue/use-goods-scanner.ts"
import { catchUpWithShop } from "../../shell/till-data/shop-news.ts"
import type { CartItem } from "../cart/cart-item.ts"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import type { Catalogue } from "./catalogue.ts"

const SCAN_FEEDBACK_MS = { success: 2500, error: 4000 }

interface ScanFeedback {
  type: keyof typeof SCAN_FEEDBACK_MS
  message: string
  /** Nothing was sold: the code, and the cart that it was meant for. */
  missed?: { code: string; cart: CartItem[] }
}

/** Adds what is scanned to the cart, and gives what to say about the last scan. */
export function useProductScanner(catalogue: Catalogue, enabled: boolean) {
  const { searchInputRef, setActiveTab, configurator } = usePOSContext()

  const [feedback, setFeedback] = useState<ScanFeedback>()
  useEffect(() => {
    if (!feedback) return
    const showing = setTimeout(() => setFeedback(undefined), SCAN_FEEDBACK_MS[feedback.type])
    return () => clearTimeout(showing)
  }, [feedback])

  const addScanned = (code: string): ScanFeedback => {
    const product = catalogue.findProductByCode(code)
    if (!product?.prices.length) {
      const message = product
        ? `${product.name} no tiene precio de venta configurado`
        : `Ningún producto tiene el código ${code}`
      return { type: "error", message, missed: { code, cart: usePOSStore.getState().cart } }
    }
    usePOSStore.getState().addToCartDirect(product)
    setActiveTab("cart")
    const line = usePOSStore.getState().cart.find(({ item_id }) => item_id === product.id)
    return { type: "success", message: `${product.name} · x${line?.quantity ?? 1}` }
  }

  // Another machine may have entered it a moment ago. Then it is sold after all, unless the cashier has moved on.
  const sellMissed = useEffectEvent(({ findProductByCode }: Catalogue) => {
    const { code, cart } = feedback?.missed ?? {}
    if (!code || !enabled || cart !== usePOSStore.getState().cart) return
    if (findProductByCode(code)?.prices.length) setFeedback(addScanned(code))
  })
  useEffect(() => sellMissed(catalogue), [catalogue])

  /** A field's text does not give back the total of a line that was sold by amount, nor the price before it was typed. */
  const remember = (field: Element) => {
    if (field.closest(".configurator")) return configurator.current?.remember()
    if (!field.closest(".cart-line")) return
    const { cart, restoreLines } = usePOSStore.getState()
    return () => restoreLines(cart)
  }

  useGoodsScanner({
    searchField: searchInputRef,
    isKnown: (code) => catalogue.findProductByCode(code) !== undefined,
    isBusy: !enabled,
    remember,
    onScan: (code) => {
      usePOSStore.getState().setSearchQuery("")
      searchInputRef.current?.focus()
      const scanned = addScanned(code)
      setFeedback(scanned)
      if (scanned.missed) catchUpWithShop("catalogue")
    },
  })

  return feedback
}
