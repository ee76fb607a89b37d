import type { LucideIcon } from "lucide-react"
import { Popover } from "radix-ui"
import { createContext, type KeyboardEvent, type ReactNode, type RefObject, use } from "react"
import { joinClasses } from "../join-classes.ts"
import { CleanExit, leaveFocus } from "./clean-exit.tsx"
import { useDialogLayer } from "./dialog-layer.tsx"

/**
 * A menu of `MenuItem`s against the button that opened it. It takes the side with room, scrolls when it is too tall,
 * and stays usable above a dialog. Choosing an entry closes it first.
 */
export function FloatingPanel({
  open,
  anchorRef,
  onClose,
  align = "start",
  placement = "bottom",
  offset = 4,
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
  className?: string
  ariaLabel?: string
  children: ReactNode
}) {
  const layer = useDialogLayer()
  const isAnchor = (target: EventTarget | null) => anchorRef.current?.contains(target as Node) ?? false
  const closeForChoice = () => {
    // A dialog that the entry opens gives the keyboard back to here.
    anchorRef.current?.focus()
    onClose()
  }
  return (
    <Popover.Root open={open} onOpenChange={(next) => !next && onClose()}>
      <Popover.Anchor virtualRef={anchorRef as RefObject<HTMLElement>} />
      <Popover.Portal container={layer}>
        <Popover.Content
          role="menu"
          aria-label={ariaLabel}
          side={placement}
          align={align === "end" ? "end" : "start"}
          sideOffset={offset}
          collisionPadding={8}
          className={joinClasses("menu floating", align === "stretch" && "stretch", className)}
          onKeyDown={moveInMenu}
          onCloseAutoFocus={leaveFocus}
          onFocusOutside={(event) => event.preventDefault()}
          onPointerDownOutside={(event) => isAnchor(event.target) && event.preventDefault()}
        >
          <CleanExit />
          <BeforeChoice value={closeForChoice}>{children}</BeforeChoice>
        </Popover.Content>
      </Popover.Portal>
    </Popover.Root>
  )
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
const BeforeChoice = createContext(() => {})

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
