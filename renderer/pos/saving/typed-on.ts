import { usePOSStore } from "../pos-store.ts"
import { isCashierBusy } from "../when-saved.ts"

/**
 * Call it when a save begins. The function that it returns answers later whether the cashier has gone on to the next
 * sale. If so, show no dialog: the Enter that is meant for the next product would press the dialog's button.
 */
export function watchTyping(searchInput: Element | null) {
  const { searchQuery } = usePOSStore.getState()
  const field = document.activeElement
  return () => {
    const till = usePOSStore.getState()
    const current = document.activeElement
    const isInNextField = current !== field && current !== searchInput && current?.matches("input, textarea")
    return (
      till.searchQuery !== searchQuery || till.productToConfig !== null || isInNextField || isCashierBusy()
    )
  }
}
