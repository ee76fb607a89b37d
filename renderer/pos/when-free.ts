import { toast } from "../shell/kit/layers/alerts.tsx"
import { isDialogOpen } from "../shell/kit/layers/till-dialog.tsx"
import { usePOSStore } from "./pos-store.ts"

const refuse = (title: string) => toast.fire({ icon: "warning", title })

/** Whether the cashier has opened a dialog: the confirmation of the last sale comes by itself, and goes. */
export const isCashierBusy = () =>
  document.querySelector('.scrim[data-state="open"] > .dialog:not(.after)') !== null

/** For a key that begins something: under an open dialog it would do half of it, or do it to another sale. */
export function whenFree(begin: () => unknown, isBusy = isDialogOpen) {
  if (!isBusy()) return void begin()
  refuse("Termina primero lo que tienes abierto.")
}

/** For a key that would be about the sale that is being saved, or about the one before it. */
export function whenSaved(begin: () => unknown) {
  if (!usePOSStore.getState().isProcessing) return void begin()
  refuse("Espera a que se guarde la venta.")
}
