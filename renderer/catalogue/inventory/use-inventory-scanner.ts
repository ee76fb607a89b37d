import { useRef } from "react"
import { flushSync } from "react-dom"
import { isDefaultScanTarget, useBarcodeScanner } from "../../shell/catalogue/use-barcode-scanner.ts"
import { isDialogOpen } from "../../shell/kit/layers/till-dialog.tsx"

/** Turns a scan into a search for its code. Gives the reference for the search field. */
export function useInventoryScanner({ setSearch }: { setSearch: (text: string) => void }) {
  const searchField = useRef<HTMLInputElement>(null)
  useBarcodeScanner({
    isAllowedTarget: (focused) => !isDialogOpen() && isDefaultScanTarget(focused, searchField.current),
    onScan: (code) => {
      flushSync(() => setSearch(code))
      // Selected, so that the next scan or word replaces it.
      searchField.current?.focus()
      searchField.current?.select()
    },
  })
  return searchField
}
