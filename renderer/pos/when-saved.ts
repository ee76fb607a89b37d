import { toast } from "../shell/kit/layers/alerts.tsx"
import { usePOSStore } from "./pos-store.ts"

/** Whether the cashier has opened a dialog: the confirmation of the last sale comes by itself, and goes. */
export const isCashierBusy = () =>
  document.querySelector('.scrim[data-state="open"] > .dialog:not(.after)') !== null

/** For a key that would be about the sale that is being saved, or about the one before it. */
export function whenSaved(begin: () => unknown) {
  if (!usePOSStore.getState().isProcessing) return void begin()
  toast.fire({ icon: "warning", title: "Espera a que se guarde la venta." })
}
