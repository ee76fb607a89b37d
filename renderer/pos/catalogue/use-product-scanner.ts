import { useEffect, useEffectEvent, useState } from "react"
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

/**
 * The unknown codes of this sale, and when each was scanned: another machine may be entering the product just now. They
 * are forgotten once the sale is saved or left, or a line is removed.
 */
function useMissedCodes(enabled: boolean) {
  const [missed] = useState(() => new Map<string, number>())
  useEffect(() => {
    if (!enabled) missed.clear()
  }, [enabled, missed])
  useEffect(
    () =>
      usePOSStore.subscribe((now, before) => {
        const isSameSale = now.editingTicket === before.editingTicket && now.cart.length >= before.cart.length
        if (now.isProcessing || !isSameSale) missed.clear()
      }),
    [missed],
  )
  return missed
}

/** Adds what is scanned to the cart. Gives what to say about the last scan, and a way to say something else there. */
export function useProductScanner(catalogue: Catalogue, enabled: boolean) {
  const { mode, searchInputRef, setActiveTab, configurator } = usePOSContext()

  const [feedback, setFeedback] = useState<ScanFeedback>()
  useEffect(() => {
    if (!feedback) return
    const showing = setTimeout(() => setFeedback(undefined), SCAN_FEEDBACK_MS[feedback.type])
    return () => clearTimeout(showing)
  }, [feedback])

  const missed = useMissedCodes(enabled)
  const addScanned = (code: string): ScanFeedback => {
    const product = catalogue.findProductByCode(code)
    if (!product?.prices.length) {
      missed.set(code, performance.now())
      catchUpWithShop("catalogue")
      const message = product
        ? `${product.name} no tiene precio de venta configurado`
        : `Ningún producto tiene el código ${code}`
      return { type: "error", message }
    }
    usePOSStore.getState().addToCartDirect(product, mode)
    setActiveTab("cart")
    const line = usePOSStore.getState().cart.find(({ item_id }) => item_id === product.id)
    return { type: "success", message: `${product.name} · x${line?.quantity ?? 1}` }
  }

  /** Sells a product that has got its price a moment after it was scanned. Later the cashier has put it aside. */
  const sellMissed = useEffectEvent(({ findProductByCode }: Catalogue) => {
    for (const [code, at] of missed) {
      const isAwaited = performance.now() - at < SCAN_FEEDBACK_MS.error
      if (isAwaited && !findProductByCode(code)?.prices.length) continue
      missed.delete(code)
      if (isAwaited) setFeedback(addScanned(code))
    }
  })
  useEffect(() => sellMissed(catalogue), [catalogue])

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
      setFeedback(addScanned(code))
    },
  })

  return { feedback, say: setFeedback }
}
