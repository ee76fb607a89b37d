import { type RefObject, useRef } from "react"
import { toast } from "../kit/layers/alerts.tsx"
import { isDialogOpen } from "../kit/layers/till-dialog.tsx"
import { looksPrinted } from "./scan-buffer.ts"
import { isDefaultScanTarget, useBarcodeScanner } from "./use-barcode-scanner.ts"
import { NO_STRAYS, useStrayTyping } from "./use-stray-typing.ts"

/**
 * Whether the code comes from goods, though no product has it. A date has eight digits too, and the number of a
 * supplier's invoice may look like a product's code: the field of such a number has `data-takes-codes`.
 */
const isPrintedCode = (code: string, field: Element | null) =>
  looksPrinted(code) &&
  !field?.matches("[data-takes-codes]") &&
  !(code.length === 8 && field?.matches('[type="date"]'))

/**
 * For the screens that sell or buy goods, where people scan without a look at the screen. A product's code that lands
 * in another field, such as an amount, is taken out of it again, and its Enter does nothing there.
 */
export function useGoodsScanner({
  searchField,
  isKnown,
  isBusy = false,
  onScan,
  remember,
}: {
  /** The one field into which products are scanned. */
  searchField: RefObject<HTMLElement | null>
  /** Whether a product has the code. */
  isKnown(code: string): boolean
  /** Something has to be finished before the next product is scanned, as an open dialog always has. */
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
