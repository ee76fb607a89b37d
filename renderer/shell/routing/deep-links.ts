import { dashboardRoutes } from "./route-table.tsx"

/** These windows close by themselves moments later: a link that they took would be lost with them. */
const PASSING_WINDOWS = ["/", "/boot"]

/**
 * Follows links of the operating system, such as the one of a password recovery e-mail. One that waits is followed
 * before the first screen is drawn: a screen that leads on to another would overtake it.
 */
export async function followDeepLinks(): Promise<void> {
  const links = window.api?.deepLink
  if (!links || PASSING_WINDOWS.includes(dashboardRoutes.state.location.pathname)) return
  const follow = (route: string) => dashboardRoutes.navigate(route)
  // In this order: a link that arrives while the waiting one is asked for is not missed.
  links.onNavigate(follow)
  const route = await links.consumePending().catch(() => null)
  if (route) await follow(route)
}
