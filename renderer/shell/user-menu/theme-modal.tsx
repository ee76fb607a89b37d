/*
 * Puts the colour mode cards in a dialog whose open state belongs to the caller: a choice and the
 * dialog's own request to close both end in `onClose`.
 */
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "../kit/layers/dialog.tsx"
import { ThemeOptions } from "./theme-options.tsx"

export const ThemeModal = ({ open, onClose }: { open: boolean; onClose: () => void }) => (
  <Dialog open={open} onOpenChange={(isOpen) => !isOpen && onClose()}>
    <DialogContent>
      <DialogHeader>
        <DialogTitle>Tema de la aplicación</DialogTitle>
        <DialogDescription>
          Selecciona el modo que prefieras. El cambio se aplica solo a este equipo.
        </DialogDescription>
      </DialogHeader>
      <ThemeOptions onChosen={onClose} />
    </DialogContent>
  </Dialog>
)
