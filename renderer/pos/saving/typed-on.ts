import { usePOSStore } from "../pos-store.ts"
import { isCashierBusy } from "../when-free.ts"

/**
 * Whether the cashier has gone on to type since the till was as it was `then`. A dialog that comes now would take the
 * next arrow and Enter for its own.
 */
export function hasTypedOn(then: ReturnType<typeof usePOSStore.getState>): boolean {
  const { searchQuery, productToConfig } = usePOSStore.getState()
  return searchQuery !== then.searchQuery || productToConfig !== null || isCashierBusy()
}
