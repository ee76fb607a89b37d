/*
 * Works out what the rail shows from its data: which entries a person may see, what counts they
 * carry and which one is current. The functions are pure and return new sections where something
 * changes, since the definitions they receive are shared. Filtering comes first and badges after
 * it, so that a group's total counts only the entries that are left in it.
 */
import type { BusinessMode } from "../../../common/access/profile.ts"
import type { PermissionFlags } from "../profile/permissions.ts"
import { isPathAllowedForMode, isUnder } from "../routing/business-mode-rule.ts"
import type { NavBadges, NavGroupItem, NavLeafItem, NavSection } from "./nav-items.ts"

export const isNavLeafVisibleForMode = (
  leaf: NavLeafItem,
  permissions: PermissionFlags,
  mode: BusinessMode,
  { salesAgentEnabled, isCloud }: { salesAgentEnabled: boolean; isCloud: boolean },
): boolean => {
  // The mode's own rule on paths comes before any permission, so not even an owner sees a page
  // that their mode excludes.
  if (!isPathAllowedForMode(leaf.path, mode)) return false
  if (leaf.ownerOnly && permissions.userType !== "owner") return false
  if (leaf.requiresRestaurant && mode !== "restaurant") return false
  if (leaf.requiresCloud && !isCloud) return false
  if (leaf.requiresSalesAgent && !salesAgentEnabled) return false
  return !leaf.permissionKey || Boolean(permissions[leaf.permissionKey])
}

/** The sections without hidden entries, and without groups and sections that hold nothing else. */
export const visibleSections = (
  sections: NavSection[],
  isVisible: (leaf: NavLeafItem) => boolean,
): NavSection[] =>
  sections
    .map((section) => ({
      ...section,
      items: section.items.flatMap<NavLeafItem | NavGroupItem>((item) => {
        if (item.kind === "leaf") return isVisible(item) ? [item] : []
        // A group has no permission of its own: it shows as long as one child does, in a copy that
        // holds just the visible ones.
        const children = item.children.filter(isVisible)
        return children.length ? [{ ...item, children }] : []
      }),
    }))
    .filter(({ items }) => items.length)

export const applyBadges = (sections: NavSection[], counts: Partial<NavBadges>): NavSection[] => {
  const withBadge = (leaf: NavLeafItem): NavLeafItem => {
    if (!leaf.badgeKey) return leaf
    // Whole and never negative: 3.7 becomes 3, while -2 and a missing count become 0, which
    // `NavBadge` draws as nothing.
    const badge = Math.max(0, Math.floor(counts[leaf.badgeKey] ?? 0))
    return leaf.badge === badge ? leaf : { ...leaf, badge }
  }
  return sections.map((section) => ({
    ...section,
    items: section.items.map((item) =>
      item.kind === "leaf" ? withBadge(item) : { ...item, children: item.children.map(withBadge) },
    ),
  }))
}

export const groupBadge = (group: NavGroupItem) =>
  group.children.reduce((total, { badge = 0 }) => total + badge, 0)

export const badgeLabel = (count: number) => (count > 99 ? "99+" : String(count))

/**
 * `exact` keeps "Ventas" at /dashboard/reports from lighting up on /dashboard/reports/credits,
 * which lies below it. The home path gets the same treatment without the flag, since the other
 * dashboard pages lie below it too.
 */
export const isLeafActive = (leaf: NavLeafItem, pathname: string): boolean => {
  if (leaf.action) return false
  return leaf.exact || leaf.path === "/dashboard" ? pathname === leaf.path : isUnder(pathname, leaf.path)
}

export const isGroupActive = (group: NavGroupItem, pathname: string) =>
  group.children.some((leaf) => isLeafActive(leaf, pathname))

/**
 * The first group in display order wins; a current entry outside the groups gives undefined.
 */
export const activeGroupLabel = (sections: NavSection[], pathname: string): string | undefined =>
  sections
    .flatMap(({ items }) => items)
    .find((item) => item.kind === "group" && isGroupActive(item, pathname))?.label

/** Every entry in display order, those of the groups included. */
export const leavesOf = (sections: NavSection[]): NavLeafItem[] =>
  sections.flatMap(({ items }) => items.flatMap((item) => (item.kind === "leaf" ? [item] : item.children)))
