import { type ComponentProps, useRef } from "react"
import { Dialog, DialogContent, DialogTitle } from "../kit/layers/dialog.tsx"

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
  const dialog = useRef<HTMLDivElement>(null)
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        ref={dialog}
        hideClose
        className="viewer-dialog"
        onOpenAutoFocus={(event) => {
          // On no button: the Enter that ends a scan must not print or collect.
          event.preventDefault()
          dialog.current?.focus()
        }}
        {...props}
      >
        <DialogTitle className="sr">{title}</DialogTitle>
        {children}
      </DialogContent>
    </Dialog>
  )
}
