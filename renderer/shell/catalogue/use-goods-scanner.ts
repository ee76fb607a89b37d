import { type RefObject, useRef } from "react"
import { toast } from "../kit/layers/alerts.tsx"
import { isDialogOpen } from "../kit/layers/till-dialog.tsx"
import { looksPrinted } from "./scan-buffer.ts"
import { isDefaultScanTarget, useBarcodeScanner } from "./use-barcode-scanner.ts"
import { NO_STRAYS, useStrayTyping } from "./use-stray-typing.ts"

/**
 * A day has eight digits too, and what a supplier prints on an invoice may look like a product's code: its field says so
 * by `data-takes-codes`.
 */
const isPrintedCode = (code: string, field: Element | null) =>
  looksPrinted(code) &&
  !field?.matches("[data-takes-codes]") &&
  !(code.length === 8 && field?.matches('[type="date"]'))

/**
 * For the screens that sell or buy goods, which are scanned and typed without a look at the screen. A product's code is
 * never what another field has waited for: it is taken back out of it, and its Enter does nothing there.
 */
export function useGoodsScanner({
  searchField,
  isKnown,
  isBusy = false,
  onScan,
  remember,
}: {
  /** The one field that wants codes. */
  searchField: RefObject<HTMLElement | null>
  /** Whether a product has the code. */
  isKnown(code: string): boolean
  /** Something has to be finished before the next product. An open dialog always does. */
  isBusy?: boolean
  onScan(code: string): void
  remember?: Parameters<typeof useBarcodeScanner>[0]["remember"]
}) {
  const strays = useRef(NO_STRAYS)
  useBarcodeScanner({
    isAllowedTarget: (focused, code) =>
      isDefaultScanTarget(focused, searchField.current) || isKnown(code) || isPrintedCode(code, focused),
    isKnown,
    remember: (field) => {
      const [undo, before] = [remember?.(field), strays.current]
      return () => {
        undo?.()
        strays.current = before
      }
    },
    onScan: (code, takeBack) => {
      takeBack()
      if (!isBusy && !isDialogOpen()) return onScan(code)
      toast.fire({ icon: "warning", title: "Código ignorado: termina primero lo que tienes abierto." })
    },
  })
  // After the scanner, which swallows its own Enter.
  useStrayTyping(strays)
}
