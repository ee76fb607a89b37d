/*
 * Holds the behaviour of the search panel: it filters the catalogue by the typed text, keeps the
 * highlighted row, and sells or opens what is clicked, chosen with Enter or scanned. The text
 * lives in the store and reaches the filter only once it has settled. A key can come sooner, so
 * the key handler filters for itself when the two texts differ. Clicks and Enter end in the same
 * handler.
 */
import { type KeyboardEvent, useCallback, useEffect, useEffectEvent } from "react"
import { moveHighlight } from "../../shell/kit/lists/move-highlight.ts"
import { useMarkedRow } from "../../shell/kit/lists/use-marked-row.ts"
import { useSettledValue } from "../../shell/use-debounced-value.ts"
import { editOfPickedAgain } from "../configurator/cart-line-edit.ts"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import { isProductValid, type POSProduct } from "./pos-product.ts"
import { usePOSSettings } from "./pos-settings.ts"
import { sayAtSearch, useProductScanner } from "./use-product-scanner.ts"
import { useProducts } from "./use-products.ts"

/** A burst of typing, or a scanner's characters, costs one pass over the catalogue. */
const SETTLE_MS = 130

const idOf = ({ id }: POSProduct) => id

/** Ctrl pressed and let go in the field, with no other key between. */
function useLoneCtrlTap(onTap: () => void) {
  const { searchInputRef } = usePOSContext()
  // Calls the latest onTap without the listeners being added again on each render.
  const tap = useEffectEvent(onTap)
  useEffect(() => {
    let isAlone = false
    const stop = new AbortController()
    // Capture hears the keys before a handler within the page can stop them; the signal removes
    // both listeners at once.
    const options = { capture: true, signal: stop.signal }
    const press = ({ key, ctrlKey, repeat }: globalThis.KeyboardEvent) => {
      // With Ctrl+C, Control sets this to true and the C, pressed while Ctrl is down, sets it back
      // to false, so letting go is no tap. Repeats of a held key change nothing.
      if (ctrlKey && !repeat) isAlone = key === "Control"
    }
    const release = ({ key }: globalThis.KeyboardEvent) => {
      if (key !== "Control") return
      // The focus is looked at on release, so a Ctrl let go elsewhere does nothing.
      if (isAlone && document.activeElement === searchInputRef.current) tap()
      isAlone = false
    }
    window.addEventListener("keydown", press, options)
    window.addEventListener("keyup", release, options)
    return () => stop.abort()
  }, [searchInputRef])
}

/** Turns typing, arrows, clicks and scans into changes of the cart. */
export function useProductSearch({
  onCtrlPress,
  scannerEnabled,
}: {
  onCtrlPress(): void
  scannerEnabled: boolean
}) {
  const { setActiveTab, finishProduct, configurator } = usePOSContext()
  const isConfigurable = usePOSSettings().settings.product_selection_mode === "configurable"
  const searchQuery = usePOSStore((store) => store.searchQuery)
  const { setSearchQuery } = usePOSStore.getState()

  const [settledQuery, settleNow] = useSettledValue(searchQuery, SETTLE_MS)
  // catalogue is the whole of it, which the scanner and the key handler need; filteredProducts
  // follows the settled text.
  const { catalogue, filteredProducts } = useProducts(settledQuery)

  const [highlightedIndex, markRow] = useMarkedRow(filteredProducts, searchQuery, idOf)

  // Keeps its identity between renders, which the memoized cards and rows rely on.
  const handleProductClick = useCallback(
    (product: POSProduct) => {
      // Products that are not valid can still be clicked, and stop here.
      if (!isProductValid(product)) return
      // What was typed for the product that is open already stays.
      if (isConfigurable && usePOSStore.getState().productToConfig?.id === product.id)
        return configurator.current?.focus()
      // A refusal leaves everything as it was. The store is read after this call, so the cart is
      // the one it left behind.
      if (!finishProduct()) return
      const till = usePOSStore.getState()
      if (isConfigurable) {
        till.setCartItemToEdit(editOfPickedAgain(till.cart, product))
        till.setProductToConfig(product)
      } else {
        till.addToCartDirect(product)
        setActiveTab("cart")
      }
    },
    [isConfigurable, setActiveTab, finishProduct, configurator],
  )

  // Looks codes up in the whole catalogue, so a scan finds its product whatever the field is
  // filtering by.
  const feedback = useProductScanner(catalogue, scannerEnabled)
  useLoneCtrlTap(onCtrlPress)

  const createKeyDownHandler = (isGrid: boolean) => (event: KeyboardEvent) => {
    // Other keys go on to the field as typing.
    if (!/^(Arrow|Enter|Escape)/.test(event.key)) return
    // A fast hand is here before the text has settled: it means the products of what it typed.
    const products = settledQuery === searchQuery ? filteredProducts : catalogue.filter(searchQuery)
    // Brings the list on the screen up to the text that this key acts on.
    settleNow()
    if (products.length === 0) return
    if (event.key === "Enter") {
      const product = products[highlightedIndex]
      if (product) handleProductClick(product)
      else if (searchQuery.trim()) sayAtSearch({ type: "hint", message: "Elígelo con ↓ y Enter, o tócalo" })
    } else {
      // Undefined means that the key moves nothing here: it then keeps its usual effect in the
      // field.
      const index = moveHighlight(event.key, highlightedIndex, products.length, isGrid)
      if (index === undefined) return
      // Passes the products that index counts in, since the drawn list may still be that of the
      // earlier text.
      markRow(index, products)
    }
    // Keeps the arrows from also moving the cursor within the text.
    event.preventDefault()
  }

  return {
    searchQuery,
    setSearchQuery,
    settledQuery,
    filteredProducts,
    highlightedIndex,
    createKeyDownHandler,
    handleProductClick,
    feedback,
  }
}
