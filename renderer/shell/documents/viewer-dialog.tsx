import type { ComponentProps } from "react"
import { Dialog, DialogContent, DialogTitle, startOnDialog } from "../kit/layers/dialog.tsx"

/** A document's viewer over the screen that opened it. The viewer's own header closes it. */
export function ViewerDialog({
  title,
  onClose,
  children,
  ...props
}: Pick<ComponentProps<typeof DialogContent>, "onEscapeKeyDown" | "children"> & {
  title: string
  onClose: () => void
}) {
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent hideClose className="viewer-dialog" onOpenAutoFocus={startOnDialog} {...props}>
        <DialogTitle className="sr">{title}</DialogTitle>
        {children}
      </DialogContent>
    </Dialog>
  )
}
