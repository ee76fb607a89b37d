import type { ReactNode } from "react"
import { Link, useLocation } from "react-router"
import { joinClasses } from "../kit/join-classes.ts"
import { Tooltip } from "../kit/layers/tooltip.tsx"
import type { NavLeafItem } from "./nav-items.ts"
import { badgeLabel, isLeafActive } from "./nav-rules.ts"

/** One entry of the rail. Nested entries, inside an unfolded group, show no icon. */
export function NavLeaf({
  item,
  isCollapsed = false,
  isNested = false,
  inMenu = false,
  onNavigate,
}: {
  item: NavLeafItem
  isCollapsed?: boolean
  isNested?: boolean
  /** Stands in the floating menu of a collapsed group. */
  inMenu?: boolean
  onNavigate?: () => void
}) {
  const isCurrent = isLeafActive(item, useLocation().pathname)
  const Icon = item.icon
  return (
    <Tooltip label={item.label} side="right" enabled={isCollapsed} className="w-full">
      <Link
        to={item.path}
        role={inMenu ? "menuitem" : undefined}
        aria-current={isCurrent ? "page" : undefined}
        className={joinClasses("rail-row", isCurrent && "on")}
        onClick={onNavigate}
      >
        {!isNested && <Icon aria-hidden />}
        <RowLabel isCollapsed={isCollapsed}>{item.label}</RowLabel>
        <NavBadge count={item.badge} isCollapsed={isCollapsed} />
      </Link>
    </Tooltip>
  )
}

/** A narrow rail shows icons alone; their names are still read out. */
export const RowLabel = ({ isCollapsed, children }: { isCollapsed: boolean; children: ReactNode }) => (
  <span className={isCollapsed ? "sr" : "cut"}>{children}</span>
)

export function NavBadge({ count, isCollapsed }: { count: number | undefined; isCollapsed: boolean }) {
  if (!count) return null
  return (
    <>
      <span aria-hidden className={isCollapsed ? "rail-dot" : "rail-badge"}>
        {!isCollapsed && badgeLabel(count)}
      </span>
      <span className="sr">, {count} por revisar</span>
    </>
  )
}
