import { Resolver } from "node:dns/promises"
import type { CloudStatus } from "../../../common/machine/app-mode.ts"
import { getAppMode, getCloudApiUrl, getServerUrl } from "../../service-access/machine/machine-settings.ts"
import { askHealth } from "./health-probe.ts"

const PING_EVERY_MS = 10_000
const PING_TIMEOUT_MS = 5000
/** Two lost pings in a row are no news on a shop's wireless network. */
const CONNECTED_FOR_MS = 30_000

/** Pings at once and then at an interval; started twice it still runs once. */
function poller(ping: () => Promise<void>) {
  let timer: NodeJS.Timeout | undefined
  const stop = () => clearInterval(timer)
  const start = () => {
    stop()
    timer = setInterval(ping, PING_EVERY_MS)
    void ping()
  }
  return { start, stop }
}

/** With the address that gave it: a till that was moved to another server knows nothing of that one yet. */
let lastAnswer: { serverUrl: string; hostname: string; at: number } | undefined

export async function pingServer(): Promise<void> {
  const serverUrl = getServerUrl()
  if (getAppMode() !== "client" || !serverUrl) return
  const answer = await askHealth(serverUrl.replace(/\/+$/, ""), PING_TIMEOUT_MS).catch(() => undefined)
  const hostname = answer?.status === 200 && answer.payload?.hostname
  if (typeof hostname === "string") lastAnswer = { serverUrl, hostname, at: Date.now() }
}

export function getServerHealth() {
  const serverUrl = getServerUrl()
  const answer = lastAnswer?.serverUrl === serverUrl ? lastAnswer : undefined
  // An answer in the future was noted by a wrong clock.
  const connected = answer !== undefined && Math.abs(Date.now() - answer.at) < CONNECTED_FOR_MS
  return { serverUrl, hostname: answer?.hostname ?? null, connected }
}

/** Hopeful until the first ping ends, so that no start begins with an alarm. */
let cloudStatus: CloudStatus = "connected"

export async function pingCloud(): Promise<void> {
  if (getAppMode() !== "cloud") return
  try {
    const signal = AbortSignal.timeout(PING_TIMEOUT_MS)
    const response = await fetch(`${getCloudApiUrl()}/health/live`, { signal })
    await response.body?.cancel()
    cloudStatus = response.ok ? "connected" : "unreachable"
  } catch {
    cloudStatus = (await hasInternet()) ? "unreachable" : "offline"
  }
}

/** The name servers of the internet's root can be learnt from any resolver with a way out, and tell nobody of us. */
const hasInternet = () =>
  new Resolver({ timeout: 2000, tries: 1 }).resolveNs(".").then(
    () => true,
    () => false,
  )

export const getCloudHealth = () => ({ status: cloudStatus })

export const { start: startServerHealthPoller, stop: stopServerHealthPoller } = poller(pingServer)
export const { start: startCloudHealthPoller, stop: stopCloudHealthPoller } = poller(pingCloud)
