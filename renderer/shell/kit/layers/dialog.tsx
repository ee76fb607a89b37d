import { type LucideIcon, X } from "lucide-react"
import { Dialog as Radix } from "radix-ui"
import type { ComponentProps } from "react"
import { joinClasses } from "../join-classes.ts"
import { focusField } from "../keyboard/focus.ts"
import { CleanExit, leaveFocus } from "./clean-exit.tsx"
import { DialogLayer } from "./dialog-layer.tsx"
import { useOpeningClickGuard } from "./opening-click-guard.ts"

/**
 * A modal dialog, shown while `open`. Escape, a click outside and every close control call
 * `onOpenChange(false)`; the owner decides. What stands inside keeps no state while it is closed.
 */
export const Dialog = Radix.Root
export const DialogTrigger = Radix.Trigger
export const DialogClose = Radix.Close

export function DialogContent({
  hideClose = false,
  closeLabel = "Close",
  className,
  children,
  ...props
}: ComponentProps<typeof Radix.Content> & {
  /** Leaves out the cross in the corner. */
  hideClose?: boolean
  closeLabel?: string
}) {
  const { onPointerDownOutside, ...scrimProps } = useOpeningClickGuard()
  return (
    <Radix.Portal>
      <Radix.Overlay className="scrim" {...scrimProps}>
        <Radix.Content
          aria-describedby={undefined}
          className={joinClasses("dialog", className)}
          onPointerDownOutside={onPointerDownOutside}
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
      </Radix.Overlay>
    </Radix.Portal>
  )
}

const FIELD = ":is(input, textarea, [role=combobox]):not([type=hidden], [type=file], [type=checkbox])"

/**
 * A dialog opens on its first control, but never on the closing cross: Enter would send away what one came to see.
 * Where there is none yet, the dialog has the keyboard until its first field can take it.
 */
export function startInside({ currentTarget }: Event) {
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

/** For `onOpenAutoFocus` where a switch or a button stands above the field in which the work begins. */
export function startInField(event: Event) {
  event.preventDefault()
  ;(event.currentTarget as HTMLElement).focus()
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
