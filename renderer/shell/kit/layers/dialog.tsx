import { type LucideIcon, X } from "lucide-react"
import { Dialog as Radix } from "radix-ui"
import type { ComponentProps } from "react"
import { joinClasses } from "../join-classes.ts"
import { focusField } from "../keyboard/focus.ts"
import { CleanExit, leaveFocus } from "./clean-exit.tsx"
import { DialogLayer } from "./dialog-layer.tsx"
import { useStrayClicks } from "./stray-clicks.ts"

/**
 * A modal dialog, shown while `open`. Escape, a click outside and every close control call
 * `onOpenChange(false)`; the owner decides. What stands inside keeps no state while it is closed.
 */
export const Dialog = Radix.Root
export const DialogTrigger = Radix.Trigger
export const DialogClose = Radix.Close

type ModalProps = ComponentProps<typeof Radix.Content> & {
  /** Leaves out the cross in the corner. */
  hideClose?: boolean
  closeLabel?: string
}

export function DialogContent({ className, ...props }: ModalProps) {
  const { onPointerDownOutside, ...scrimProps } = useStrayClicks()
  return (
    <Radix.Portal>
      <Radix.Overlay className="scrim" {...scrimProps}>
        <ModalPanel
          className={joinClasses("dialog", className)}
          onPointerDownOutside={onPointerDownOutside}
          {...props}
        />
      </Radix.Overlay>
    </Radix.Portal>
  )
}

/** What a dialog and a sheet have in common: how they take the keyboard, close, and give it back. */
export const ModalPanel = ({ hideClose = false, closeLabel = "Close", children, ...props }: ModalProps) => (
  <Radix.Content
    aria-describedby={undefined}
    onOpenAutoFocus={startInside}
    onCloseAutoFocus={leaveFocus}
    {...props}
  >
    <CleanExit />
    <DialogLayer>{children}</DialogLayer>
    {!hideClose && (
      <Radix.Close className="close">
        <X aria-hidden />
        <span className="sr">{closeLabel}</span>
      </Radix.Close>
    )}
  </Radix.Content>
)

const FIELD = ":is(input, textarea, [role=combobox]):not([type=hidden], [type=file], [type=checkbox])"

/**
 * A dialog opens on its first control, but never on the closing cross: Enter would send away what one came to see.
 * Where there is none yet, the dialog has the keyboard until its first field can take it.
 */
function startInside({ currentTarget }: Event) {
  const dialog = currentTarget as HTMLElement
  const cross = dialog.querySelector<HTMLElement>(":scope > .close")
  if (cross) cross.tabIndex = -1
  queueMicrotask(() => {
    cross?.removeAttribute("tabindex")
    const goToField = () => {
      const field = dialog.querySelector<HTMLElement>(FIELD)
      if (document.activeElement !== dialog) awaitField.disconnect()
      else if (field?.matches(":enabled")) focusField(field)
    }
    const awaitField = new MutationObserver(goToField)
    awaitField.observe(dialog, { childList: true, subtree: true, attributeFilter: ["disabled"] })
    goToField()
  })
}

/** For `onOpenAutoFocus` where a key that still comes, such as the Enter that ends a scan, must press nothing. */
export function startOnDialog(event: Event) {
  event.preventDefault()
  ;(event.currentTarget as HTMLElement).focus()
}

/** For `onOpenAutoFocus` where a switch or a button stands above the field in which the work begins. */
export function startInField(event: Event) {
  startOnDialog(event)
  startInside(event)
}

export function DialogHeader({ className, ...props }: ComponentProps<"div">) {
  return <div className={joinClasses("dialog-head", className)} {...props} />
}

export function DialogFooter({ className, ...props }: ComponentProps<"footer">) {
  return <footer className={joinClasses("dialog-foot", className)} {...props} />
}

export function DialogTitle({
  icon: Icon,
  className,
  children,
  ...props
}: ComponentProps<typeof Radix.Title> & { icon?: LucideIcon }) {
  return (
    <Radix.Title className={joinClasses(Icon && "flex items-center gap-2", className)} {...props}>
      {Icon && <Icon aria-hidden className="size-5" />}
      {children}
    </Radix.Title>
  )
}

export function DialogDescription({ className, ...props }: ComponentProps<typeof Radix.Description>) {
  return <Radix.Description className={joinClasses("lead", className)} {...props} />
}
