import type { RequestHandler } from "express"
import { getAllLanIpv4s } from "../machine/lan-address.ts"
import { getAppMode } from "../machine/machine-settings.ts"

/** A till asks for something at least every minute while it is open. */
const RECENT_MS = 2 * 60_000
/** Probes of machines that are only looking for a server. */
const EXCLUDED_PATHS: ReadonlySet<string> = new Set(["/health"])

const lastSeenByIp = new Map<string, number>()

/** An IPv4 address as such, even where the listener reports it inside an IPv6 one. */
const normalizeIp = (address: string) => address.replace(/^::ffff:/i, "")
const isSelfIp = (ip: string) => ip === "::1" || ip.startsWith("127.") || getAllLanIpv4s().includes(ip)

/** Notes when each till was last seen; never refuses. */
export const clientTrackerMiddleware: RequestHandler = (request, _response, next) => {
  if (request.ip && !EXCLUDED_PATHS.has(request.path) && getAppMode() === "server") {
    const ip = normalizeIp(request.ip)
    if (!isSelfIp(ip)) lastSeenByIp.set(ip, Date.now())
  }
  next()
}

/** How many tills have reached this server recently. */
export const getConnectedClientsCount = (now = Date.now()): number =>
  [...lastSeenByIp.values()].filter((seen) => Math.abs(now - seen) < RECENT_MS).length
