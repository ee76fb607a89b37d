import type { BusinessMode } from "../../../common/access/profile.ts"

/** The way in: open in every mode. */
const PUBLIC_PATHS = [
  "/",
  "/login",
  "/reset-password",
  "/setup",
  "/mode-select",
  "/cloud-auth",
  "/cloud-setup",
  "/boot",
]
const LENDER_ONLY_PATHS = ["/dashboard/loans", "/dashboard/loan-plans"]
const LENDER_DASHBOARD_PATHS = [
  "/dashboard/customers",
  "/dashboard/treasury/summary",
  "/dashboard/banks",
  "/dashboard/wallets",
  "/dashboard/settings",
  ...LENDER_ONLY_PATHS,
]

export const normalizePath = (pathname: string | null | undefined) => {
  const path = (pathname ?? "").trim()
  return path.length > 1 ? path.replace(/\/+$/, "") : path
}

/** The path itself or anything below it. */
export const isUnder = (path: string, base: string) => path === base || path.startsWith(`${base}/`)

/** A money lender has no till and no stock; everybody else has no loans. */
export const isPathAllowedForMode = (pathname: string | null | undefined, mode: BusinessMode): boolean => {
  const path = normalizePath(pathname)
  const isUnderAny = (bases: string[]) => bases.some((base) => isUnder(path, base))
  if (mode !== "lender") return !isUnderAny(LENDER_ONLY_PATHS)
  return PUBLIC_PATHS.includes(path) || path === "/dashboard" || isUnderAny(LENDER_DASHBOARD_PATHS)
}

/** Where a refused page leads; a window of its own has nowhere to go. */
export const blockedRouteFallback = (pathname: string) =>
  isUnder(normalizePath(pathname), "/dashboard") ? "/dashboard" : undefined
