import type { RefObject } from "react"
import { toast } from "../kit/layers/alerts.tsx"
import { isDialogOpen } from "../kit/layers/till-dialog.tsx"
import { isDefaultScanTarget, useBarcodeScanner } from "./use-barcode-scanner.ts"

/**
 * As printed on goods, which nobody may have entered yet. A day has eight digits too, and what a supplier prints on an
 * invoice may look the same: its field says so by `data-takes-codes`.
 */
const isPrintedCode = (code: string, field: Element | null) =>
  !field?.matches("[data-takes-codes]") &&
  (/^\d{12,14}$/.test(code) || (/^\d{8}$/.test(code) && !field?.matches('[type="date"]')))

/**
 * For the screens that sell or buy goods, which are scanned without a look at the screen. A product's code is never
 * what another field has waited for: it is taken back out of it, and its Enter does nothing there.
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
  useBarcodeScanner({
    isAllowedTarget: (focused, code) =>
      isDefaultScanTarget(focused, searchField.current) || isKnown(code) || isPrintedCode(code, focused),
    remember,
    onScan: (code, takeBack) => {
      takeBack()
      if (!isBusy && !isDialogOpen()) return onScan(code)
      toast.fire({ icon: "warning", title: "Código ignorado: termina primero lo que tienes abierto." })
    },
  })
}
