import { useEffect, useState } from "react"
import { useGoodsScanner } from "../../shell/catalogue/use-goods-scanner.ts"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import type { Catalogue } from "./catalogue.ts"

const SCAN_FEEDBACK_MS = { success: 2500, error: 4000 }

interface ScanFeedback {
  type: keyof typeof SCAN_FEEDBACK_MS
  message: string
}

/** A line that was sold by amount has a total that its quantity does not give back. */
function rememberLines(field: Element) {
  if (!field.closest(".cart-line")) return
  const { cart, restoreLines } = usePOSStore.getState()
  return () => restoreLines(cart)
}

/** Adds what is scanned to the cart, and gives what to say about the last scan. */
export function useProductScanner(catalogue: Catalogue, enabled: boolean) {
  const { searchInputRef, setActiveTab } = usePOSContext()

  const [feedback, setFeedback] = useState<ScanFeedback>()
  useEffect(() => {
    if (!feedback) return
    const showing = setTimeout(() => setFeedback(undefined), SCAN_FEEDBACK_MS[feedback.type])
    return () => clearTimeout(showing)
  }, [feedback])

  const addScanned = (code: string): ScanFeedback => {
    const product = catalogue.findProductByCode(code)
    if (!product) return { type: "error", message: `Ningún producto tiene el código ${code}` }
    if (product.prices.length === 0) {
      return { type: "error", message: `${product.name} no tiene precio de venta configurado` }
    }
    usePOSStore.getState().addToCartDirect(product)
    setActiveTab("cart")
    const line = usePOSStore.getState().cart.find(({ item_id }) => item_id === product.id)
    return { type: "success", message: `${product.name} · x${line?.quantity ?? 1}` }
  }

  useGoodsScanner({
    searchField: searchInputRef,
    isKnown: (code) => catalogue.findProductByCode(code) !== undefined,
    isBusy: !enabled,
    remember: rememberLines,
    onScan: (code) => {
      usePOSStore.getState().setSearchQuery("")
      searchInputRef.current?.focus()
      setFeedback(addScanned(code))
    },
  })

  return feedback
}
