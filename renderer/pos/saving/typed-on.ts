import { usePOSStore } from "../pos-store.ts"
import { isCashierBusy } from "../when-saved.ts"

/**
 * Gives what tells whether the cashier has gone on to type since now: a dialog that comes then would take the next
 * arrow and Enter for its own.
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
