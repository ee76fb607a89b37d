import { type ComponentProps, type RefObject, useEffect } from "react"
import { focusField } from "../keyboard/focus.ts"
import { Dialog, DialogContent } from "./dialog.tsx"

/**
 * A dialog that is open for as long as it is drawn. It does not fade out: between two sales a fading dialog
 * would still take the keys meant for the next one.
 */
export function TillDialog({
  onClose,
  ...props
}: ComponentProps<typeof DialogContent> & { onClose(): void }) {
  useEffect(() => dropSecondClick, [])
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent {...props} />
    </Dialog>
  )
}

/** Whoever closes a dialog with a double click would press with the second what has lain under it. */
function dropSecondClick() {
  const watch = new AbortController()
  const drop = (event: MouseEvent) => {
    if (event.detail < 2) return watch.abort()
    event.preventDefault()
    event.stopPropagation()
  }
  for (const type of ["mousedown", "click"] as const) {
    window.addEventListener(type, drop, { capture: true, signal: watch.signal })
  }
}

/** Whether any dialog lies over the window, whoever opened it. */
export const isDialogOpen = () => document.querySelector('.scrim[data-state="open"]') !== null

/** For `onOpenAutoFocus`: the focus goes here instead of to the dialog's first control. */
export const focusOnOpen = (target: RefObject<HTMLElement | null>) => (event: Event) => {
  event.preventDefault()
  focusField(target.current)
}
