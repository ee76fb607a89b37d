import { useMemo } from "react"
import { useIsCloudMode } from "../profile/app-mode.ts"
import { usePermissions } from "../profile/permissions.ts"
import { useBusinessMode } from "../profile/profile.ts"
import { useAgentOrdersPendingCount, useSalesAgentAccess } from "../sales-agent/agent-access.ts"
import { type NavLeafItem, navSectionsForMode, quickActionsForMode } from "./nav-items.ts"
import { applyBadges, isNavLeafVisibleForMode, leavesOf, visibleSections } from "./nav-rules.ts"

/** What the signed-in user finds in the rail. */
export const useNavigation = () => {
  const permissions = usePermissions()
  const mode = useBusinessMode()
  const { enabled: salesAgentEnabled } = useSalesAgentAccess()
  const isCloud = useIsCloudMode()
  const agentOrders = useAgentOrdersPendingCount()

  return useMemo(() => {
    const isVisible = (leaf: NavLeafItem) =>
      isNavLeafVisibleForMode(leaf, permissions, mode, { salesAgentEnabled, isCloud })
    return {
      sections: applyBadges(visibleSections(navSectionsForMode(mode), isVisible), { agentOrders }),
      quickActions: quickActionsForMode(mode).filter(isVisible),
    }
  }, [permissions, mode, salesAgentEnabled, isCloud, agentOrders])
}

export type Navigation = ReturnType<typeof useNavigation>

/** For a control that leads to a page of the rail: it stays out of sight where the page does. */
export const useIsInRail = (path: NavLeafItem["path"]) =>
  leavesOf(useNavigation().sections).some((leaf) => leaf.path === path)
