import { isDialogOpen } from "../../shell/kit/layers/till-dialog.tsx"
import { usePOSStore } from "../pos-store.ts"
import { usePostActionStore } from "../post-action/post-action-store.ts"

/**
 * Whether the cashier has gone on to type since the till was as it was `then`. A dialog that comes now would take the
 * next arrow and Enter for its own.
 */
export function hasTypedOn(then: ReturnType<typeof usePOSStore.getState>): boolean {
  const { searchQuery, productToConfig } = usePOSStore.getState()
  const isOverDialog = isDialogOpen() && !usePostActionStore.getState().isOpen
  return searchQuery !== then.searchQuery || productToConfig !== null || isOverDialog
}
