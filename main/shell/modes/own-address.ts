import { lookup } from "node:dns/promises"
import { getAllLanIpv4s } from "../../service-access/machine/lan-address.ts"
import { SERVER_CONFIG } from "../../service-access/machine/server-config.ts"
import { isHttpServerRunning } from "../server/http-server.ts"

/** What its refusal says. */
export const OWN_ADDRESS = "Esa dirección es la de este equipo."

/** The loopback, and "any address", which leads there too. */
const THIS_MACHINE = /^127\.|^0\.0\.0\.0$|^::1?$/

/** A till of itself would stop the very server that it works against, and those of all other tills. */
export async function isOwnAddress(url: string): Promise<boolean> {
  const named = URL.parse(url)
  if (!named || !isHttpServerRunning() || Number(named.port) !== SERVER_CONFIG.port) return false
  const found = await lookup(named.hostname.replace(/^\[|]$/g, ""), { all: true }).catch(() => [])
  const own = getAllLanIpv4s()
  return found.some(({ address }) => THIS_MACHINE.test(address) || own.includes(address))
}
