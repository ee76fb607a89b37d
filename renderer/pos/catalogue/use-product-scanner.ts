import { create } from "zustand"
import { useGoodsScanner } from "../../shell/catalogue/use-goods-scanner.ts"
import { catchUpWithShop } from "../../shell/till-data/shop-news.ts"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import type { Catalogue } from "./catalogue.ts"

const SCAN_FEEDBACK_MS = { success: 2500, error: 4000, hint: 4000 }

interface ScanFeedback {
  type: keyof typeof SCAN_FEEDBACK_MS
  message: string
}

const useScanFeedback = create<{ feedback?: ScanFeedback | undefined }>(() => ({}))

let hiding: ReturnType<typeof setTimeout> | undefined

/** Says something for some seconds in the search field, where scans report. */
export function sayAtSearch(feedback: ScanFeedback) {
  clearTimeout(hiding)
  useScanFeedback.setState({ feedback })
  hiding = setTimeout(
    () => useScanFeedback.setState({ feedback: undefined }),
    SCAN_FEEDBACK_MS[feedback.type],
  )
}

/** Adds what is scanned to the cart. Gives what to say about the last scan. */
export function useProductScanner(catalogue: Catalogue, enabled: boolean) {
  const { searchInputRef, setActiveTab, configurator } = usePOSContext()

  const addScanned = (code: string): ScanFeedback => {
    const product = catalogue.findProductByCode(code)
    if (!product?.prices.length) {
      // Another machine may have entered it just now: the next scan finds it.
      catchUpWithShop("catalogue")
      const message = product
        ? `${product.name} no tiene precio de venta configurado`
        : `Ningún producto tiene el código ${code}`
      return { type: "error", message }
    }
    usePOSStore.getState().addToCartDirect(product)
    setActiveTab("cart")
    const line = usePOSStore.getState().cart.find(({ item_id }) => item_id === product.id)
    return { type: "success", message: `${product.name} · x${line?.quantity ?? 1}` }
  }

  /** Beside a field's text, its line must get back its total and its price: neither follows from that text. */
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
      sayAtSearch(addScanned(code))
    },
  })

  return useScanFeedback((store) => store.feedback)
}
