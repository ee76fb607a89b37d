/*
 * Finds servers by asking each address of the local subnets for its health. The targets become one
 * flat list of addresses, which a fixed number of workers empties together; whoever answers with a
 * success envelope is listed. Silence, errors and foreign answers merely drop an address.
 */
import { networkInterfaces } from "node:os"
import type { DiscoveredServer } from "../../../common/machine/connection.ts"
import { DEFAULT_PORT } from "../../../common/machine/server-address.ts"
import { getAllLanIpv4s } from "../../service-access/machine/lan-address.ts"
import { SERVER_CONFIG } from "../../service-access/machine/server-config.ts"
import { askHealth, type HealthClaims } from "./health-probe.ts"

const SWEEP_PORT = DEFAULT_PORT
const SWEEP_TIMEOUT_MS = 800
/**
 * A silent /24 has 254 addresses, thus four rounds of 64 at 800 ms each: a little over 3 s.
 */
const SWEEP_CONCURRENCY = 64

interface ScanTarget {
  cidr: string
  ips: string[]
}

/** The /24 subnets of this machine; a larger one would take minutes. */
export function getScanTargets(): ScanTarget[] {
  const own = getAllLanIpv4s()
  const prefixes = Object.values(networkInterfaces())
    .flatMap((addresses = []) => addresses)
    .filter(({ family, internal, netmask }) => family === "IPv4" && !internal && netmask === "255.255.255.0")
    .map(({ address }) => address.slice(0, address.lastIndexOf(".")))
  // Cable and wireless on the same subnet give one target. Hosts run from 1 to 254, leaving out
  // the network and broadcast addresses.
  return [...new Set(prefixes)].map((prefix) => ({
    cidr: `${prefix}.0/24`,
    ips: Array.from({ length: 254 }, (_, index) => `${prefix}.${index + 1}`).filter(
      (ip) => !own.includes(ip),
    ),
  }))
}

/**
 * Null means no such server; an empty object means one that says nothing of itself.
 */
async function probeTendalixHealth(
  ip: string,
  port: number,
  timeoutMs: number,
): Promise<HealthClaims | null> {
  const answer = await askHealth(`http://${ip}:${port}`, timeoutMs).catch(() => undefined)
  return answer?.ok && answer.success ? (answer.payload ?? {}) : null
}

/** Finds servers where the network lets no announcement through. Never fails. */
export async function sweepSubnetForTendalix(
  targets = SERVER_CONFIG.discovery ? getScanTargets() : [],
  port = SWEEP_PORT,
  timeoutMs = SWEEP_TIMEOUT_MS,
): Promise<DiscoveredServer[]> {
  // Also reached when discovery is switched off, as the default targets are then empty.
  if (targets.length === 0) {
    console.log("[sweep] No hay subred IPv4 /24 detectable; sweep deshabilitado.")
    return []
  }
  const ips = targets.flatMap((target) => target.ips)
  const subnets = targets.map(({ cidr }) => cidr).join(", ")
  console.log(`[sweep] Escaneando ${subnets} (${ips.length} hosts) puerto ${port}...`)

  const start = Date.now()
  const found: DiscoveredServer[] = []
  // One iterator shared by all workers: each takes the next address from it, so none is asked
  // twice.
  const cursor = ips.values()
  const work = async () => {
    for (const ip of cursor) {
      const health = await probeTendalixHealth(ip, port, timeoutMs)
      if (!health) continue
      // A missing, empty or non-text hostname falls back to the address.
      const hostname = (typeof health.hostname === "string" && health.hostname) || ip
      const name = hostname === ip ? `Tendalix (${ip})` : hostname
      found.push({ name, host: ip, port, url: `http://${ip}:${port}` })
      console.log(`[sweep] Encontrado ${ip} (${hostname})`)
    }
  }
  await Promise.all(Array.from({ length: SWEEP_CONCURRENCY }, work))
  console.log(`[sweep] Sweep finalizado en ${Date.now() - start}ms. ${found.length} servidor(es).`)
  return found
}
