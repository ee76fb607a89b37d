/*
 * Leads from the cloud back to a local mode in two stages. The first dialog warns that local
 * changes do not return to the cloud and asks for the mode; the second is the ordinary dialog for
 * that mode. `open` and `target` together decide which one is visible, so at most one is open at a
 * time.
 */
import { ArrowLeft } from "lucide-react"
import { useState } from "react"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../shell/kit/layers/dialog.tsx"
import { ModeChoices } from "./mode-choices.tsx"
import { SwitchToClientDialog } from "./switch-to-client-dialog.tsx"
import { SwitchToServerDialog } from "./switch-to-server-dialog.tsx"
import type { SwitchDialogProps } from "./use-mode-switch.ts"

/** Says first that the way back from the cloud takes no data along. */
export function SwitchToOfflineDialog({ open, onClose }: SwitchDialogProps) {
  // Undefined means that the choice is still to be made. Picking a mode closes the first dialog
  // and opens the matching one in the same render.
  const [target, setTarget] = useState<"server" | "client">()
  // Shared by all three dialogs, so cancelling the second one leaves the whole path and does not
  // go back to the choice. The target is cleared because this state lasts as long as the component
  // stays mounted: the next opening would otherwise skip the warning and land in the dialog picked
  // last.
  const close = () => {
    setTarget(undefined)
    onClose()
  }
  return (
    <>
      <Dialog open={open && !target} onOpenChange={close}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>Volver a modo local</DialogTitle>
            <DialogDescription>
              Cambiarás de la nube a un modo local. No se migra nada: solo se reinicia la app en el modo
              elegido.
            </DialogDescription>
          </DialogHeader>
          <Alert variant="warning">
            <strong>La nube es el maestro.</strong> Los cambios que hagas en modo local <strong>no</strong> se
            sincronizarán de vuelta a la nube.
          </Alert>
          <ModeChoices modes={["server", "client"]} onChoose={setTarget} />
          <DialogFooter className="justify-start">
            <Button variant="outline" onClick={close}>
              <ArrowLeft aria-hidden />
              Cancelar
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
      <SwitchToServerDialog open={open && target === "server"} onClose={close} />
      <SwitchToClientDialog open={open && target === "client"} onClose={close} />
    </>
  )
}
