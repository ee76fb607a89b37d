import { ChevronDown, type LucideIcon } from "lucide-react"
import { Collapsible } from "radix-ui"
import type { ReactNode } from "react"
import type { Tone } from "../badge.tsx"
import { joinClasses } from "../join-classes.ts"

/** A section that opens and closes at its head. `grouped` ones stand in a `.folds` frame and draw none of their own. */
export function CollapsibleSection({
  title,
  subtitle,
  icon: Icon,
  iconTone = "neutral",
  trailing,
  defaultOpen = false,
  onOpenChange,
  grouped = false,
  children,
}: {
  title: ReactNode
  subtitle?: ReactNode
  icon: LucideIcon
  iconTone?: Tone
  /** Stands before the chevron, such as a `Badge` with a count. */
  trailing?: ReactNode
  defaultOpen?: boolean
  onOpenChange?: (isOpen: boolean) => void
  grouped?: boolean
  children: ReactNode
}) {
  return (
    <Collapsible.Root
      defaultOpen={defaultOpen}
      onOpenChange={onOpenChange}
      className={joinClasses("fold", !grouped && "alone")}
    >
      <Collapsible.Trigger>
        <span className={joinClasses("tile", iconTone !== "neutral" && iconTone)}>
          <Icon aria-hidden />
        </span>
        <span className="text">
          <strong>{title}</strong>
          {subtitle && <small>{subtitle}</small>}
        </span>
        {trailing}
        <ChevronDown aria-hidden className="chev" />
      </Collapsible.Trigger>
      <Collapsible.Content className="fold-body">
        <div className="px-3 pb-3">{children}</div>
      </Collapsible.Content>
    </Collapsible.Root>
  )
}
