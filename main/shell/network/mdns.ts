/*
 * Announces this machine's server by multicast DNS and searches for others of the same service
 * type. Both sides share one responder: a search borrows the announcing one where it exists, and
 * otherwise makes its own and destroys it at the end. While a server is announced, a timer
 * compares the LAN address and announces anew when it has changed. With discovery switched off,
 * neither side touches the network.
 */
import { isIPv4 } from "node:net"
import { hostname } from "node:os"
import { setTimeout as wait } from "node:timers/promises"
import { Bonjour, type Service } from "bonjour-service"
import type { DiscoveredServer } from "../../../common/machine/connection.ts"
import { getAllLanIpv4s, getLanIp } from "../../service-access/machine/lan-address.ts"
import { SERVER_CONFIG } from "../../service-access/machine/server-config.ts"

const SERVICE_TYPE = "tendalix"

type Announcement = Pick<Service, "name" | "host" | "port" | "addresses" | "referer">

const LOOK_MS = 30_000

/**
 * Set as long as a server is announced; its presence is what tells a search to borrow.
 */
let announcing: Bonjour | undefined
let watching: NodeJS.Timeout | undefined

/** A network that refuses multicast costs the announcement, nothing else: tills also sweep for their server. */
const createResponder = () =>
  new Bonjour({}, (error: Error) => console.warn("[mDNS] La red no responde:", error.message))

export function announceMdnsService(port: number): void {
  if (!SERVER_CONFIG.discovery) return
  // Not awaited on purpose: up to its first wait it runs synchronously, so the old timer and
  // responder are already let go when the next line sets the new one. The old goodbye goes on in
  // the background.
  void withdrawMdnsService()
  announcing = createResponder()
  const ip = getLanIp()
  announcing.publish({ name: "Tendalix Server", type: SERVICE_TYPE, port, ...(ip && { host: ip }) })
  console.log(`[mDNS] Servicio Tendalix anunciado en la red local (puerto ${port}, ip ${ip ?? "auto"})`)
  // The router may give this machine another address at any time.
  watching = setInterval(() => getLanIp() !== ip && announceMdnsService(port), LOOK_MS).unref()
}

/** Says goodbye, so that no till is offered a server that has stopped. */
export async function withdrawMdnsService(): Promise<void> {
  clearInterval(watching)
  const responder = announcing
  // Emptied before the wait, or the end of a slow goodbye could wipe out a newer announcement.
  announcing = undefined
  if (!responder) return
  // The goodbye gets 500 ms at most, so a silent network can't hold up a shutdown; destroying the
  // responder first would cut it off.
  await Promise.race([new Promise((resolve) => responder.unpublishAll(resolve)), wait(500)])
  responder.destroy()
}

const withoutRoot = (host = "") => host.replace(/\.+$/, "")

/**
 * Prefers an announced IPv4 address, then the IPv4 address the answer came from, then the host
 * name. Gives an empty string if none is there.
 */
function pickBestHost({ addresses = [], referer, host }: Announcement): string {
  const answering = referer?.family === "IPv4" ? referer.address : undefined
  return addresses.find(isIPv4) ?? answering ?? withoutRoot(host)
}

/**
 * For a machine called "Caja.lan" these are "caja.lan", "caja" and "caja.local".
 */
function getLocalMdnsHosts(): string[] {
  const name = withoutRoot(hostname()).toLowerCase()
  const [short] = name.split(".")
  return [name, `${short}`, `${short}.local`]
}

/** The servers that announce themselves within the given time, this machine left out. Never fails. */
export async function discoverMdnsServers(timeoutMs = 5000): Promise<DiscoveredServer[]> {
  if (!SERVER_CONFIG.discovery) return []
  const borrowed = announcing
  const responder = borrowed ?? createResponder()
  const own = new Set([...getAllLanIpv4s(), ...getLocalMdnsHosts()])
  const found = new Map<string, DiscoveredServer>()

  console.log("[mDNS] Iniciando búsqueda de servidores Tendalix...")
  const browser = responder.find({ type: SERVICE_TYPE }, (service: Announcement) => {
    const { name, port, addresses = [], referer } = service
    console.log(
      `[mDNS] raw: name="${name}" host="${service.host}" port=${port} addresses=${JSON.stringify(addresses)} referer=${referer?.address}`,
    )
    const host = pickBestHost(service)
    if (!host) return console.warn("[mDNS] Servicio descubierto sin IP/host válido", name)
    // One match among host, announced name and addresses is enough, as a machine may announce
    // itself under any of them. Names are compared as the own set holds them: lower case, no final
    // dot.
    if ([host, service.host, ...addresses].some((known) => own.has(withoutRoot(known).toLowerCase())))
      return console.log(`[mDNS] Ignorando self-announce: ${name} (${host})`)
    const url = `http://${host}:${port}`
    // A server heard twice at one address and port is kept once, under its first name.
    if (found.has(url)) return
    found.set(url, { name, host, port, url })
    console.log(`[mDNS] Servidor encontrado: ${name} → ${url}`)
  })
  await wait(timeoutMs)
  browser.stop()
  // Destroying a borrowed responder would end this machine's own announcement.
  if (!borrowed) responder.destroy()
  console.log(`[mDNS] Búsqueda finalizada. ${found.size} servidor(es) encontrados.`)
  return [...found.values()]
}
