/*
 * Draws a group of the rail in two forms that take the same props: one unfolds its entries in
 * place, the other floats them in a popover. Whether a group is open belongs to the caller; both
 * forms only ask for a change through `onOpenChange`. The floating form keeps a timer and a note
 * of whether the pointer opened it, which settle when it closes and whether focus moves into it.
 */
import { ChevronRight } from "lucide-react"
import { type PointerEvent, useEffect, useRef } from "react"
import { useLocation } from "react-router"
import { joinClasses } from "../kit/join-classes.ts"
import { moveInMenu } from "../kit/layers/floating-panel.tsx"
import { Popover, PopoverContent, PopoverTrigger } from "../kit/layers/popover.tsx"
import type { NavGroupItem } from "./nav-items.ts"
import { NavBadge, NavLeaf, RowLabel } from "./nav-leaf.tsx"
import { groupBadge, isGroupActive } from "./nav-rules.ts"

interface GroupProps {
  group: NavGroupItem
  isOpen: boolean
  onOpenChange: (isOpen: boolean) => void
}

/**
 * Ties the button's `aria-controls` to the panel's `id`, so both must build it from the same
 * label: "Mis Grupos" gives "nav-group-mis-grupos". Spaces have to go, since `aria-controls` reads
 * them as gaps between several ids.
 */
const panelId = (label: string) => `nav-group-${label.replace(/\s+/g, "-").toLowerCase()}`

/** A group of the wide rail: its entries unfold below it. */
export function FoldingGroup({ group, isOpen, onOpenChange }: GroupProps) {
  const holdsCurrent = isGroupActive(group, useLocation().pathname)
  const Icon = group.icon
  return (
    <>
      <button
        type="button"
        className={joinClasses("rail-row", holdsCurrent && "holds")}
        aria-expanded={isOpen}
        aria-controls={panelId(group.label)}
        onClick={() => onOpenChange(!isOpen)}
      >
        <Icon aria-hidden />
        <RowLabel isCollapsed={false}>{group.label}</RowLabel>
        {!isOpen && <NavBadge count={groupBadge(group)} isCollapsed={false} />}
        <ChevronRight className="chev" aria-hidden />
      </button>
      <div
        id={panelId(group.label)}
        className="rail-fold"
        inert={!isOpen}
        onTransitionEnd={({ currentTarget }) =>
          isOpen && currentTarget.querySelector(".on")?.scrollIntoView({ block: "nearest" })
        }
      >
        <div className="rail-kids">
          {group.children.map((leaf) => (
            <NavLeaf key={leaf.path} item={leaf} isNested />
          ))}
        </div>
      </div>
    </>
  )
}

/**
 * Without this delay the panel would close while the pointer crosses the gap that `sideOffset`
 * leaves between it and the trigger.
 */
const CLOSE_DELAY_MS = 150

/** A group of the narrow rail: its entries float beside it while the pointer is on either. */
export function FloatingGroup({ group, isOpen, onOpenChange }: GroupProps) {
  // The close that is waiting, shared by trigger and panel: entering either one cancels what
  // leaving the other began.
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined)
  const byPointer = useRef(false)
  const holdsCurrent = isGroupActive(group, useLocation().pathname)
  const Icon = group.icon
  // A close still waiting when the group goes away, as when the rail is widened, must not fire
  // afterwards.
  useEffect(() => () => clearTimeout(closing.current), [])

  // A finger comes and goes with each tap: its click alone opens and closes.
  const stayOpen = ({ pointerType }: PointerEvent) => {
    if (pointerType === "touch") return
    clearTimeout(closing.current)
    // Already open: how it was opened still decides about the focus, so `byPointer` stays as it
    // is.
    if (isOpen) return
    byPointer.current = true
    onOpenChange(true)
  }
  const closeSoon = ({ pointerType }: PointerEvent) => {
    if (pointerType === "touch") return
    // At most one close waits at a time; a second timer would escape the cancelling in `stayOpen`.
    clearTimeout(closing.current)
    closing.current = setTimeout(() => onOpenChange(false), CLOSE_DELAY_MS)
  }
  // The pointer only passes by: it must not take the keyboard away from what the person is writing in.
  const leaveFocusToPointer = (event: Event) => byPointer.current && event.preventDefault()

  return (
    <Popover open={isOpen} onOpenChange={onOpenChange}>
      <PopoverTrigger
        className={joinClasses("rail-row", holdsCurrent && "on")}
        aria-haspopup="menu"
        onPointerEnter={stayOpen}
        onPointerLeave={closeSoon}
        onKeyDown={() => {
          byPointer.current = false
        }}
      >
        <Icon aria-hidden />
        <RowLabel isCollapsed>{group.label}</RowLabel>
        <NavBadge count={groupBadge(group)} isCollapsed />
      </PopoverTrigger>
      <PopoverContent
        role="menu"
        aria-label={group.label}
        side="right"
        align="start"
        sideOffset={10}
        alignOffset={-6}
        className="rail-flyout"
        onPointerEnter={stayOpen}
        onPointerLeave={closeSoon}
        onKeyDown={moveInMenu}
        onOpenAutoFocus={leaveFocusToPointer}
      >
        <p className="title" aria-hidden>
          {group.label}
        </p>
        {group.children.map((leaf) => (
          <NavLeaf key={leaf.path} item={leaf} inMenu onNavigate={() => onOpenChange(false)} />
        ))}
      </PopoverContent>
    </Popover>
  )
}
