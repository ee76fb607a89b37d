import type { LucideIcon } from "lucide-react"
import { Popover } from "radix-ui"
import { createContext, type KeyboardEvent, type ReactNode, type RefObject, use } from "react"
import { joinClasses } from "../join-classes.ts"
import { CleanExit } from "./clean-exit.tsx"
import { useDialogLayer } from "./dialog-layer.tsx"

/**
 * A panel against an element that opened it: a menu of `MenuItem`s, or with another `role` anything else.
 * It takes the side with room, scrolls when it is too tall, and stays usable above a dialog.
 */
export function FloatingPanel({
  open,
  anchorRef,
  onClose,
  align = "start",
  placement = "bottom",
  offset = 4,
  role = "menu",
  takesFocus = true,
  className,
  ariaLabel,
  children,
}: {
  open: boolean
  anchorRef: RefObject<HTMLElement | null>
  onClose: () => void
  /** "stretch" gives the panel its anchor's width. */
  align?: "start" | "end" | "stretch"
  placement?: "bottom" | "top"
  offset?: number
  role?: "menu" | "dialog" | "listbox"
  /** Off where the person goes on typing in the anchor. */
  takesFocus?: boolean
  className?: string
  ariaLabel?: string
  children: ReactNode
}) {
  const layer = useDialogLayer()
  const isAnchor = (target: EventTarget | null) => anchorRef.current?.contains(target as Node) ?? false
  return (
    <Popover.Root open={open} onOpenChange={(next) => !next && onClose()}>
      <Popover.Anchor virtualRef={anchorRef as RefObject<HTMLElement>} />
      <Popover.Portal container={layer}>
        <Popover.Content
          role={role}
          aria-label={ariaLabel}
          side={placement}
          align={align === "end" ? "end" : "start"}
          sideOffset={offset}
          collisionPadding={8}
          className={joinClasses("menu floating", align === "stretch" && "stretch", className)}
          onKeyDown={role === "menu" ? moveInMenu : undefined}
          onOpenAutoFocus={(event) => !takesFocus && event.preventDefault()}
          onCloseAutoFocus={() => takesFocus && focusInside(anchorRef.current)}
          onFocusOutside={(event) => event.preventDefault()}
          onPointerDownOutside={(event) => isAnchor(event.target) && event.preventDefault()}
        >
          <CleanExit />
          {children}
        </Popover.Content>
      </Popover.Portal>
    </Popover.Root>
  )
}

/** Back to where the panel was opened from, unless the person has gone elsewhere. */
function focusInside(anchor: HTMLElement | null) {
  if (document.activeElement !== document.body) return
  const control = anchor?.matches("button, a, input")
    ? anchor
    : anchor?.querySelector<HTMLElement>("button, a, input")
  control?.focus()
}

/** Arrows, Home and End in a panel with the role "menu". */
export function moveInMenu(event: KeyboardEvent<HTMLElement>) {
  const items = [...event.currentTarget.querySelectorAll<HTMLElement>('[role^="menuitem"]:not(:disabled)')]
  const current = items.indexOf(document.activeElement as HTMLElement)
  const next = {
    ArrowDown: (current + 1) % items.length,
    ArrowUp: (Math.max(current, 0) - 1 + items.length) % items.length,
    Home: 0,
    End: items.length - 1,
  }[event.key]
  if (next === undefined) return
  event.preventDefault()
  items[next]?.focus()
}

/** What a menu does before the work of any of its entries. */
export const BeforeChoice = createContext(() => {})

export function MenuItem({
  icon: Icon,
  label,
  tone = "default",
  disabled,
  title,
  onClick,
}: {
  icon?: LucideIcon
  label: ReactNode
  tone?: "default" | "rose" | "primary"
  disabled?: boolean
  /** Why it is disabled. */
  title?: string
  onClick: () => void
}) {
  const before = use(BeforeChoice)
  return (
    <button
      type="button"
      role="menuitem"
      className={joinClasses("option", tone !== "default" && tone)}
      disabled={disabled}
      title={title}
      onClick={() => {
        before()
        onClick()
      }}
    >
      {Icon && <Icon aria-hidden />}
      {label}
    </button>
  )
}

export const MenuSeparator = () => <hr className="menu-line" />
