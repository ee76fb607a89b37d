/*
 * Draws the quick actions as buttons above the rail's sections, or nothing at all when there are
 * none. Each button runs the `action` of its entry; its `path` is not used here.
 */
import { ArrowUpRight } from "lucide-react"
import { Button } from "../kit/button.tsx"
import { Tooltip } from "../kit/layers/tooltip.tsx"
import type { NavLeafItem } from "./nav-items.ts"
import { RowLabel } from "./nav-leaf.tsx"

/** What opens a window of its own, the main one first. */
export function QuickActions({ actions, isCollapsed }: { actions: NavLeafItem[]; isCollapsed: boolean }) {
  if (!actions.length) return null
  // Sorts a copy, as the list belongs to the caller. A primary entry counts 1 and the others 0;
  // the sort is stable, so equals keep their given order.
  const mainFirst = actions.toSorted((one, other) => Number(other.primary ?? 0) - Number(one.primary ?? 0))
  return (
    <div className="quick">
      {mainFirst.map(({ label, icon: Icon, primary, action }) => (
        <Tooltip key={label} label={label} side="right" enabled={isCollapsed} className="w-full">
          <Button className={primary ? "main" : undefined} onClick={action}>
            <Icon aria-hidden />
            <RowLabel isCollapsed={isCollapsed}>{label}</RowLabel>
            {!primary && !isCollapsed && <ArrowUpRight className="away" aria-hidden />}
          </Button>
        </Tooltip>
      ))}
    </div>
  )
}
