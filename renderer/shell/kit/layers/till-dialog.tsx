import type { ComponentProps, RefObject } from "react"
import { focusField } from "../keyboard/focus.ts"
import { Dialog, DialogContent } from "./dialog.tsx"

/** A dialog that is open for as long as it is drawn. */
export function TillDialog({
  onClose,
  ...props
}: ComponentProps<typeof DialogContent> & { onClose(): void }) {
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent {...props} />
    </Dialog>
  )
}

/** Whether any dialog lies over the window, whoever opened it. */
export const isDialogOpen = () => document.querySelector('.scrim[data-state="open"]') !== null

/** Whether the shell asks or tells something: it draws its message boxes beside the page's body. */
export const isMessageOnTop = () => document.body.nextElementSibling !== null

/** For `onOpenAutoFocus`: the focus goes here instead of to the dialog's first control. */
export const focusOnOpen = (target: RefObject<HTMLElement | null>) => (event: Event) => {
  event.preventDefault()
  focusField(target.current)
}
