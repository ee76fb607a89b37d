import { useLayoutEffect, useRef } from "react"
import { useLocation, useNavigate } from "react-router"
import type { BusinessMode } from "../../../common/access/profile.ts"
import { useBusinessMode, useProfile } from "../profile/profile.ts"
import { leavesOf } from "./nav-rules.ts"
import type { Navigation } from "./use-navigation.ts"

/**
 * Where an employee's day begins: the till in a window of its own, and beside it the sales report or, for a
 * lender, the customers. Whoever may not see that page starts on the first one that the rail offers.
 */
export const employeeLandingFor = (mode: BusinessMode, { sections, quickActions }: Navigation) => {
  const leaves = leavesOf(sections)
  const usual = mode === "lender" ? "/dashboard/customers" : "/dashboard/reports"
  return {
    path: (leaves.find(({ path }) => path === usual) ?? leaves[0])?.path,
    openPos: quickActions.some(({ path }) => path === "/pos"),
  }
}

/** Sends an employee who opens the dashboard to their landing, once for each window. */
export const useEmployeeRedirect = (navigation: Navigation) => {
  const hasLanded = useRef(false)
  const isEmployee = useProfile((profile) => profile.userProfile?.type === "employee")
  const mode = useBusinessMode()
  const { pathname } = useLocation()
  const navigate = useNavigate()

  useLayoutEffect(() => {
    if (hasLanded.current || !isEmployee || pathname !== "/dashboard") return
    hasLanded.current = true
    const { path, openPos } = employeeLandingFor(mode, navigation)
    if (path) navigate(path, { replace: true })
    if (openPos) window.api?.pos.openWindow()
  }, [isEmployee, pathname, mode, navigation, navigate])
}
