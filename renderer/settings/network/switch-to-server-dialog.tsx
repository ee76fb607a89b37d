/*
 * Asks for confirmation before this machine becomes a server, and lists what will happen. There is
 * nothing to fill in or to test, so the button applies the change directly through useModeSwitch.
 * That hook also supplies the busy state, the error text and a close that respects both.
 */
import { bridge } from "../../shell/bridge.ts"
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
import { useAppMode } from "../../shell/profile/app-mode.ts"
import { UnsentSales } from "./unsent-sales.tsx"
import { type SwitchDialogProps, useModeSwitch } from "./use-mode-switch.ts"

export function SwitchToServerDialog({ open, onClose }: SwitchDialogProps) {
  // While isApplying is true, close does nothing, the close button is hidden and Cancel is
  // disabled, so the dialog cannot be left halfway through.
  const { isApplying, error, close, apply } = useModeSwitch(onClose)
  // True only for a machine that now works as a client of another server. Only then is the note
  // shown that nothing is copied from that server; coming from the cloud, the dialog goes without
  // it.
  const isTill = useAppMode() === "client"
  // The fallback text appears when the change is refused without a message of its own. A call that
  // throws gets its text inside apply instead. After a success the button stays busy, as apply
  // does not reset it.
  const activate = () => apply(() => bridge().config.applyServerMode(), "No se pudo activar el modo servidor")
  return (
    <Dialog open={open} onOpenChange={close}>
      <DialogContent hideClose={isApplying}>
        <DialogHeader>
          <DialogTitle>Cambiar a modo Servidor</DialogTitle>
          <DialogDescription>
            Esta máquina pasará a almacenar los datos localmente y a aceptar conexiones de otros dispositivos
            en la red.
          </DialogDescription>
        </DialogHeader>
        <Alert variant="warning">
          Se ejecutará el siguiente proceso:
          <ul className="my-2 list-disc pl-5">
            <li>Inicialización de la base de datos PostgreSQL local</li>
            <li>Migraciones y seeds iniciales</li>
            <li>Arranque del servidor HTTP en el puerto 3800</li>
            <li>Anuncio del servicio en la red local (mDNS)</li>
          </ul>
          La aplicación se reabrirá automáticamente al finalizar.
          {isTill && (
            <p className="mt-2 font-semibold">
              No se copia nada del servidor actual. Para traer la tienda, restaura aquí un respaldo.
            </p>
          )}
        </Alert>
        <UnsentSales />
        {error && <Alert variant="destructive">{error}</Alert>}
        <DialogFooter>
          <Button variant="outline" disabled={isApplying} onClick={close}>
            Cancelar
          </Button>
          <Button busy={isApplying} busyLabel="Activando…" onClick={activate}>
            Activar modo servidor
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
