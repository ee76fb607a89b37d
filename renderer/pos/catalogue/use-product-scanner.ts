import { useEffect, useEffectEvent, useState } from "react"
import { useGoodsScanner } from "../../shell/catalogue/use-goods-scanner.ts"
import { catchUpWithShop } from "../../shell/till-data/shop-news.ts"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import type { Catalogue } from "./catalogue.ts"

const SCAN_FEEDBACK_MS = { success: 2500, error: 4000 }

interface ScanFeedback {
  type: keyof typeof SCAN_FEEDBACK_MS
  message: string
}

/**
 * What was scanned in vain, with the time: another machine may have entered it a moment ago. It is forgotten once its
 * sale is saved, left or made smaller.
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

/** Adds what is scanned to the cart, and gives what to say about the last scan. */
export function useProductScanner(catalogue: Catalogue, enabled: boolean) {
  const { searchInputRef, setActiveTab, configurator } = usePOSContext()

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
    usePOSStore.getState().addToCartDirect(product)
    setActiveTab("cart")
    const line = usePOSStore.getState().cart.find(({ item_id }) => item_id === product.id)
    return { type: "success", message: `${product.name} · x${line?.quantity ?? 1}` }
  }

  /** Sells what has a price by now, also where the cashier has scanned on. Later than that she has put it aside. */
  const sellMissed = useEffectEvent(({ findProductByCode }: Catalogue) => {
    for (const [code, at] of missed) {
      const isAwaited = performance.now() - at < SCAN_FEEDBACK_MS.error
      if (isAwaited && !findProductByCode(code)?.prices.length) continue
      missed.delete(code)
      if (isAwaited) setFeedback(addScanned(code))
    }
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
      setFeedback(addScanned(code))
    },
  })

  return feedback
}
