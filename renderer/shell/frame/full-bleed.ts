import { isUnder, normalizePath } from "../routing/business-mode-rule.ts"

/** Pages that use the whole area and scroll by themselves. */
const FULL_BLEED_ROUTES = ["/dashboard/ai"]

export const isFullBleedRoute = (pathname: string) => {
  const path = normalizePath(pathname)
  return FULL_BLEED_ROUTES.some((route) => isUnder(path, route))
}
