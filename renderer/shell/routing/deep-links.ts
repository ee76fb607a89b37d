import { useEffect } from "react"
import { dashboardRoutes } from "./route-table.tsx"

/** These windows close by themselves moments later: a link that they took would be lost with them. */
const PASSING_WINDOWS = ["/", "/boot"]

/** Follows links of the operating system, such as the one of a password recovery e-mail. */
export const useDeepLinkNavigation = () => {
  useEffect(() => {
    const links = window.api?.deepLink
    if (!links || PASSING_WINDOWS.includes(dashboardRoutes.state.location.pathname)) return
    const follow = (route: string) => dashboardRoutes.navigate(route)
    // In this order: a link that arrives while the waiting one is asked for is not missed.
    const unsubscribe = links.onNavigate(follow)
    links
      .consumePending()
      .then((route) => (route ? follow(route) : undefined))
      .catch(() => {})
    return unsubscribe
  }, [])
}
