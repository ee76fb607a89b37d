import type { RuntimeModeInfo } from "../../../common/machine/app-mode.ts"
import type { DiscoveredServer, LanIpInfo } from "../../../common/machine/connection.ts"
import { scheduleRelaunch } from "../../../platform/lifecycle.ts"
import { getDataSource } from "../../database/data-source.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { currentDestination } from "../../service-access/lan/lan-client.ts"
import { getLanIp } from "../../service-access/machine/lan-address.ts"
import {
  getAppMode,
  getCloudApiUrl,
  getEffectiveApiUrl,
  getServerUrl,
  isRemoteMode,
  isValidAppMode,
  setAppMode,
  setServerUrl,
} from "../../service-access/machine/machine-settings.ts"
import { SERVER_CONFIG } from "../../service-access/machine/server-config.ts"
import { getConnectedClientsCount } from "../../service-access/rest/client-tracker.ts"
import { getCloudHealth, getServerHealth } from "../network/health-pollers.ts"
import { askHealth } from "../network/health-probe.ts"
import { discoverMdnsServers } from "../network/mdns.ts"
import { sweepSubnetForTendalix } from "../network/subnet-sweep.ts"
import { isHttpServerRunning } from "../server/http-server.ts"
import { testConnection } from "./connection-test.ts"
import { applyClientMode, applyCloudMode, applyServerMode, backToModeSelect } from "./mode-switches.ts"
import { isOwnAddress, OWN_ADDRESS } from "./own-address.ts"

const done = { success: true }
const invalidUrl = { success: false, message: "URL inválida." }
const isAddress = (url: unknown) => typeof url === "string" && url.trim() !== ""

/** Where this installation works. Open to all: that is chosen before anybody can sign in. */
export function registerConfigController(): void {
  const access = "public"
  handle("config:get-mode", { access, run: getAppMode })
  handle("config:set-mode", {
    access,
    run: ([mode]) => {
      if (!isValidAppMode(mode))
        return { success: false, message: 'Modo inválido. Use "server", "client" o "cloud".' }
      setAppMode(mode)
      return done
    },
  })
  handle("config:get-server-url", { access, run: getServerUrl })
  handle("config:set-server-url", {
    access,
    run: ([url]) => {
      if (!isAddress(url)) return invalidUrl
      setServerUrl(url)
      return done
    },
  })
  handle("config:get-effective-url", { access, run: getWindowsApiUrl })
  handle("config:get-cloud-api-url", { access, run: getCloudApiUrl })
  handle("config:is-server-there", { access, run: isServerThere })
  handle("config:test-connection", {
    access,
    run: async ([url]) =>
      (await isOwnAddress(url)) ? { success: false as const, error: OWN_ADDRESS } : testConnection(url),
  })
  handle("config:get-lan-ip", { access, run: describeLanAddress })
  handle("config:discover-servers", { access, run: discoverServers })
  handle("config:relaunch", {
    access,
    run: () => {
      scheduleRelaunch()
      return done
    },
  })
  handle("config:apply-client-mode", {
    access,
    run: async ([url]) => {
      if (!isAddress(url)) return invalidUrl
      return (await isOwnAddress(url)) ? { success: false, message: OWN_ADDRESS } : applyClientMode(url)
    },
  })
  handle("config:apply-cloud-mode", { access, run: applyCloudMode })
  handle("config:may-change-mode", { access, run: mayChangeMode })
  handle("config:back-to-mode-select", { access, run: backToModeSelect })
  handle("config:apply-server-mode", { access, run: applyServerMode })
}

/**
 * The way out for a till that can't reach its server. A server stays what it is, since the other tills work on it; only
 * one that never sold anything may have been chosen by mistake, and nobody may know its password any more.
 */
const mayChangeMode = async () => isRemoteMode() || (getAppMode() === "server" && !(await hasSold()))

const hasSold = async () =>
  (await getDataSource().selectFrom("sale_invoices").select("id").limit(1).execute()).length > 0

/** None while this server does not listen: passwords and tokens would go to whichever program holds its port. */
export const getWindowsApiUrl = () => (isRemoteMode() || isHttpServerRunning() ? getEffectiveApiUrl() : null)

const SILENT_AFTER_MS = 5000

/** The back end asks, on a connection of its own: a window has few, and its long reads may hold them all. */
const isServerThere = () =>
  // In server mode this process is the server.
  !isRemoteMode() ||
  askHealth(currentDestination().baseUrl, SILENT_AFTER_MS).then(
    () => true,
    () => false,
  )

function describeLanAddress(): LanIpInfo {
  const ip = getLanIp()
  const { port } = SERVER_CONFIG
  return { ip, port, url: ip && `http://${ip}:${port}` }
}

/** A server found both ways keeps its place among the announced ones, and the sweep's name: that of its machine. */
async function discoverServers(): Promise<DiscoveredServer[]> {
  const lists = await Promise.all([discoverMdnsServers(), sweepSubnetForTendalix()])
  return [...new Map(lists.flat().map((server) => [`${server.host}:${server.port}`, server])).values()]
}

export function registerRuntimeModeIpc(): void {
  handle("app:get-runtime-mode", { access: "public", run: buildRuntimeMode })
}

function buildRuntimeMode(): RuntimeModeInfo {
  const mode = getAppMode()
  switch (mode) {
    case null:
      return { mode }
    case "server":
      return { mode, connectedClients: getConnectedClientsCount() }
    case "cloud":
      return { mode, apiUrl: getCloudApiUrl(), status: getCloudHealth().status }
    case "client": {
      const { serverUrl, hostname, connected } = getServerHealth()
      return { mode, serverUrl, serverHostname: hostname, connected }
    }
  }
}
