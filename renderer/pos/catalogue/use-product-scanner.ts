import { useEffect, useRef, useState } from "react"
import { DEFAULT_SCAN_CONFIG, isTransparentKey } from "../../shell/catalogue/scan-buffer.ts"
import { useBarcodeScanner } from "../../shell/catalogue/use-barcode-scanner.ts"
import { useAlerts } from "../../shell/kit/layers/alerts.tsx"
import { isDialogOpen } from "../../shell/kit/layers/till-dialog.tsx"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import type { Catalogue } from "./catalogue.ts"

const SCAN_FEEDBACK_MS = { success: 2500, error: 4000 }

/** Where a scan would be taken for a quantity, an amount or a name, and its Enter for the cashier's. */
const NO_PLACE_FOR_A_CODE =
  ".stepper input, .configurator *, .checkout, .checkout *, .choices *, .after, .history-panel input, .send-to-dialog, .send-to-dialog *"
/** As long as the shortest printed bar code, and longer than a number that is typed in a hurry. */
const STRAY_SCAN = { ...DEFAULT_SCAN_CONFIG, minLength: 8 }

interface ScanFeedback {
  type: keyof typeof SCAN_FEEDBACK_MS
  message: string
}

/** A scan is only known by its end, when it has long been typed. This puts field and cart back as they were before. */
function useUndoBurst() {
  const undo = useRef(() => {})
  useEffect(() => {
    let lastKeyAt = Number.NEGATIVE_INFINITY
    const remember = ({ key = "", timeStamp, target: field }: KeyboardEvent) => {
      const isFirstKey = timeStamp - lastKeyAt > DEFAULT_SCAN_CONFIG.maxTerminatorDelayMs
      // A scan begins afresh after any key that is no sign of a code: Escape may just have emptied the field.
      lastKeyAt = key.length === 1 || isTransparentKey(key) ? timeStamp : Number.NEGATIVE_INFINITY
      if (!isFirstKey) return
      const { cart, total } = usePOSStore.getState()
      const text = field instanceof HTMLInputElement ? field.value : ""
      undo.current = () => {
        if (field !== document.activeElement || !(field instanceof HTMLInputElement)) return
        // Past React's own setter, so that the field's owner hears of it as of any typing.
        Reflect.set(HTMLInputElement.prototype, "value", text, field)
        field.dispatchEvent(new Event("input", { bubbles: true }))
        field.select()
        usePOSStore.setState({ cart, total })
      }
    }
    window.addEventListener("keydown", remember, true)
    return () => window.removeEventListener("keydown", remember, true)
  }, [])
  return () => undo.current()
}

/** Adds what is scanned to the cart, and gives what to say about the last scan. */
export function useProductScanner(catalogue: Catalogue, enabled: boolean) {
  const { searchInputRef, setActiveTab } = usePOSContext()
  const { toast } = useAlerts()
  const undoBurst = useUndoBurst()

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

  const handleScan = (code: string) => {
    // The viewer and the register's dialogs keep their open state to themselves.
    if (!enabled || isDialogOpen()) {
      return toast.fire({ icon: "warning", title: "Código ignorado: termina primero lo que tienes abierto." })
    }
    usePOSStore.getState().setSearchQuery("")
    searchInputRef.current?.focus()
    setFeedback(addScanned(code))
  }

  useBarcodeScanner({ enabled, ownInputRef: searchInputRef, onScan: handleScan })
  useBarcodeScanner({
    config: STRAY_SCAN,
    isAllowedTarget: (focused) => Boolean(focused?.matches(NO_PLACE_FOR_A_CODE)),
    onScan: (code) => {
      undoBurst()
      handleScan(code)
    },
  })

  return feedback
}
