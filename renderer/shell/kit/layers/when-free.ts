import { toast } from "./alerts.tsx"
import { isDialogOpen } from "./till-dialog.tsx"

export const askToFinish = () =>
  toast.fire({ icon: "warning", title: "Termina primero lo que tienes abierto." })

/** For a key that begins something: under an open dialog it would do half of it, or do it to another sale. */
export function whenFree(begin: () => unknown, isBusy = isDialogOpen) {
  if (!isBusy()) return void begin()
  askToFinish()
}
