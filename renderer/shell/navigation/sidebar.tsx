/*
 * Puts the rail together from the navigation it is given: business name, quick actions, sections
 * and user menu. It owns two pieces of state, whether the rail is narrow, which is stored and
 * outlives the page, and which group is open, which is not. A change of page sets the open group
 * again through an effect, and a second effect scrolls the current entry into view.
 */
import { PanelLeftClose, PanelLeftOpen } from "lucide-react"
import { lazy, Suspense, useEffect, useRef, useState } from "react"
import { useLocation } from "react-router"
import { useCanSwitchBranch } from "../branches/use-branches.ts"
import { initialsOf } from "../initials.ts"
import { Cut } from "../kit/cut.tsx"
import { joinClasses } from "../kit/join-classes.ts"
import { Tooltip } from "../kit/layers/tooltip.tsx"
import { useProfile } from "../profile/profile.ts"
import { UserMenu } from "../user-menu/user-menu.tsx"
import { readStored, writeStored } from "../window-storage.ts"
import { FloatingGroup, FoldingGroup } from "./nav-group.tsx"
import { NavLeaf } from "./nav-leaf.tsx"
import { activeGroupLabel } from "./nav-rules.ts"
import { QuickActions } from "./quick-actions.tsx"
import type { Navigation } from "./use-navigation.ts"

/**
 * Its code is fetched when first drawn, so someone with a single branch never loads it.
 */
const BranchSwitcher = lazy(() => import("../branches/branch-switcher.tsx"))

const COLLAPSED_KEY = "sidebar:collapsed"

/** The rail at the left of every back-office page, wide or as a row of icons. */
export function Sidebar({ navigation: { sections, quickActions } }: { navigation: Navigation }) {
  // Read once, on the first render. Anything but "1", a missing value included, means a wide rail.
  const [isCollapsed, setCollapsed] = useState(() => readStored(COLLAPSED_KEY) === "1")
  const entries = useRef<HTMLDivElement>(null)
  // One label for the whole rail, so opening a group closes the one before it. A group's request
  // to close counts only while its own label is still here: when the pointer moves from one
  // floating group to the next, the late close of the first leaves the second open.
  const [openGroup, setOpenGroup] = useState<string>()
  const { pathname } = useLocation()
  // Undefined on a page outside the groups; a wide rail then leaves the open group as it is.
  const activeGroup = activeGroupLabel(sections, pathname)

  // Each page unfolds its own group, also one that was folded by hand before.
  useEffect(() => {
    if (isCollapsed) setOpenGroup(undefined)
    else if (activeGroup) setOpenGroup(activeGroup)
  }, [pathname, isCollapsed, activeGroup])

  // In sight on every page, and in a window that has become lower.
  useEffect(() => {
    // The container is drawn unconditionally, so the ref is set by the time an effect runs.
    const area = entries.current!
    const showCurrent = () => area.querySelector(".rail-row.on")?.scrollIntoView({ block: "nearest" })
    // The observer also reports once when it starts to watch, and that first call does the
    // scrolling after a change of page.
    const watcher = new ResizeObserver(showCurrent)
    watcher.observe(area)
    return () => watcher.disconnect()
  }, [pathname, isCollapsed])

  const toggle = () => {
    // Stores the state that is about to begin, not the present one: "0" when a narrow rail widens.
    writeStored(COLLAPSED_KEY, isCollapsed ? "0" : "1")
    setCollapsed(!isCollapsed)
    // A group that lay unfolded would float open, and take the keyboard.
    setOpenGroup(undefined)
  }
  const toggleLabel = isCollapsed ? "Expandir menú" : "Colapsar menú"
  // Two different components, so switching the width mounts the groups anew and drops the timers
  // of the floating ones.
  const Group = isCollapsed ? FloatingGroup : FoldingGroup

  return (
    <nav className={joinClasses("rail", isCollapsed && "narrow")} aria-label="Menú principal">
      <header>
        {!isCollapsed && <Business />}
        <Tooltip label={toggleLabel} side="right" enabled={isCollapsed}>
          <button
            type="button"
            className="rail-toggle"
            aria-label={toggleLabel}
            aria-expanded={!isCollapsed}
            onClick={toggle}
          >
            {isCollapsed ? <PanelLeftOpen aria-hidden /> : <PanelLeftClose aria-hidden />}
          </button>
        </Tooltip>
      </header>
      <div ref={entries} className="entries">
        <QuickActions actions={quickActions} isCollapsed={isCollapsed} />
        {sections.map(({ title, items }) => (
          <section key={title ?? ""} aria-label={title}>
            {title && !isCollapsed && <h3>{title}</h3>}
            {items.map((item) =>
              item.kind === "leaf" ? (
                <NavLeaf key={item.label} item={item} isCollapsed={isCollapsed} />
              ) : (
                <Group
                  key={item.label}
                  group={item}
                  isOpen={openGroup === item.label}
                  onOpenChange={(isOpen) =>
                    setOpenGroup((open) => (isOpen ? item.label : open === item.label ? undefined : open))
                  }
                />
              ),
            )}
          </section>
        ))}
      </div>
      <UserMenu isCollapsed={isCollapsed} />
    </nav>
  )
}

/** Its name, and for whoever has several the way into the others. */
const Business = () =>
  useCanSwitchBranch() ? (
    <Suspense fallback={<CompanyName />}>
      <BranchSwitcher />
    </Suspense>
  ) : (
    <CompanyName />
  )

/**
 * Stands alone for whoever has one branch, and holds the place of the switcher while that loads.
 */
function CompanyName() {
  // `||` and not `??`, so that an empty name gets the default as well.
  const name = useProfile((profile) => profile.companyProfile?.primary?.name) || "Mi Negocio"
  return (
    <>
      <span className="company" aria-hidden>
        {initialsOf(name)}
      </span>
      <Cut as="strong" text={name} />
    </>
  )
}
