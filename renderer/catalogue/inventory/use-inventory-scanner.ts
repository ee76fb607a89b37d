import { useRef } from "react"
import { flushSync } from "react-dom"
import { isDefaultScanTarget, useBarcodeScanner } from "../../shell/catalogue/use-barcode-scanner.ts"

const isDialogOpen = () => document.querySelector('.scrim[data-state="open"]') !== null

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
