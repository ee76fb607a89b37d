import { useLayoutEffect, useRef } from "react"
import { useLocation, useNavigate } from "react-router"
import type { BusinessMode } from "../../../common/access/profile.ts"
import { useBusinessMode, useProfile } from "../profile/profile.ts"
import { leavesOf } from "./nav-rules.ts"
import type { Navigation } from "./use-navigation.ts"

const HOME = "/dashboard"

/**
 * Where a day begins for whoever does not start on the home page: the till in a window of its own, and beside it
 * the sales report or, for a lender, the customers. Whoever may not see that page starts on the first one that the
 * rail offers.
 */
export const landingFor = (mode: BusinessMode, { sections, quickActions }: Navigation) => {
  const leaves = leavesOf(sections)
  const usual = mode === "lender" ? "/dashboard/customers" : "/dashboard/reports"
  return {
    path: (leaves.find(({ path }) => path === usual) ?? leaves[0])?.path,
    openPos: quickActions.some(({ path }) => path === "/pos"),
  }
}

/**
 * Sends an employee who opens the dashboard to their landing, once for each window, and always whoever may not see
 * the home page. Says whether the home page is theirs.
 */
export function useLanding(navigation: Navigation) {
  const hasLanded = useRef(false)
  const userType = useProfile(({ userProfile }) => userProfile?.type)
  const mode = useBusinessMode()
  const { pathname } = useLocation()
  const navigate = useNavigate()
  const hasHome = leavesOf(navigation.sections).some(({ path }) => path === HOME)

  useLayoutEffect(() => {
    if (!userType || pathname !== HOME) return
    const isFirst = !hasLanded.current
    hasLanded.current = true
    const isArriving = isFirst && userType === "employee"
    const { path, openPos } = landingFor(mode, navigation)
    if (path && (isArriving || !hasHome)) navigate(path, { replace: true })
    // The back end may have opened a till already, and has to hear when it is not theirs.
    if (isFirst) window.api?.pos.arrive(isArriving && openPos)
  }, [userType, pathname, mode, navigation, hasHome, navigate])

  return hasHome
}
