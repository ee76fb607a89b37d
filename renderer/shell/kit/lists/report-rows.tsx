import { Inbox, type LucideIcon } from "lucide-react"
import type { KeyboardEvent, ReactNode } from "react"
import { useAnnouncement } from "../announcer.tsx"
import { joinClasses } from "../join-classes.ts"
import { Skeleton } from "../skeleton.tsx"

/** Opens a focused row from the keyboard; keys pressed on a control inside the row are the control's own. */
export function activateOnKey(event: KeyboardEvent, action: () => void) {
  if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return
  event.preventDefault()
  action()
}

/** What a list says instead of rows: what is missing and what to do next. */
export function ReportEmptyState({
  title,
  hint,
  icon: Icon = Inbox,
  action,
  className,
}: {
  title: ReactNode
  hint?: ReactNode
  icon?: LucideIcon
  action?: ReactNode
  className?: string
}) {
  useAnnouncement(typeof title === "string" ? title : "")
  return (
    <div className={joinClasses("empty", className)}>
      <span className="glyph">
        <Icon aria-hidden />
      </span>
      <strong>{title}</strong>
      {hint && <span>{hint}</span>}
      {action && <div className="mt-3">{action}</div>}
    </div>
  )
}

/** Rows of a table that is still loading. `wideColumn` counts from 0. */
export function ReportSkeletonRows({
  columns,
  wideColumn = 0,
  rows = 8,
  hasTwoLines = false,
}: {
  columns: number
  wideColumn?: number
  rows?: number
  hasTwoLines?: boolean
}) {
  return Array.from({ length: rows }, (_, row) => (
    <tr key={row} aria-hidden>
      {Array.from({ length: columns }, (_, column) => (
        <td key={column} className={hasTwoLines ? "h-14" : undefined}>
          <Skeleton className={joinClasses("h-3", column === wideColumn ? "w-3/4 min-w-32" : "w-14")} />
        </td>
      ))}
    </tr>
  ))
}
