/*
 * Tests the two ways of finding servers on the local network, by mDNS announcements and by
 * sweeping a subnet, and how this machine announces itself. Interfaces, host name and responder
 * are replaced, so each test sets the addresses that the machine seems to have. The sweep itself
 * makes real requests, to servers on loopback addresses.
 */
import { networkInterfaces } from "node:os"
import { beforeEach, describe, expect, test, vi } from "vitest"
import { findFreePort } from "../../../tests/support/stand-ins/free-port.ts"
import { serveLocally } from "../../../tests/support/stand-ins/local-server.ts"
import { announceMdnsService, discoverMdnsServers, withdrawMdnsService } from "./mdns.ts"
import { getScanTargets, sweepSubnetForTendalix } from "./subnet-sweep.ts"

// Nothing here reaches a real network: the interfaces and the responder are made up, and sweeps stay on loopback.
const network = vi.hoisted(() => ({ heard: [] as object[], publish: vi.fn(), destroy: vi.fn() }))
vi.mock("node:os", async (original) => ({
  ...(await original()),
  networkInterfaces: vi.fn(),
  hostname: () => "Caja-1",
}))
// All instances share the same `publish` and `destroy` mocks, so calls are counted whichever
// instance makes them.
vi.mock("bonjour-service", () => ({
  Bonjour: class {
    publish = network.publish
    destroy = network.destroy
    unpublishAll = (done: () => void) => done()
    find(_: object, onUp: (service: object) => void) {
      // Services are reported before `find` returns, so no test has to wait for them.
      for (const service of network.heard) onUp(service)
      return { stop() {} }
    }
  },
}))

function haveAddresses(...addresses: [address: string, netmask?: string][]) {
  const eth0 = addresses.map(([address, netmask = "255.255.255.0"]) => ({ address, netmask, family: "IPv4" }))
  const lo = [{ address: "127.0.0.1", netmask: "255.255.255.0", family: "IPv4", internal: true }]
  vi.mocked(networkInterfaces).mockReturnValue({ lo, eth0 } as never)
}

beforeEach(() => {
  vi.clearAllMocks()
  haveAddresses(["192.0.2.7"])
})

describe("announcements", () => {
  test("give each other server once, by its best address, and never this machine", async () => {
    // A is given by its IPv4 address, not by its IPv6 one or its name, and its second announcement
    // is dropped. B has no address list, so the sender's IPv4 address serves. C's sender has only
    // IPv6, which leaves the host name without its closing dots. The last three are this machine:
    // by address, by name in other letter case, and by an address that is not the first listed.
    network.heard = [
      { name: "A", host: "a.local.", addresses: ["fe80::1", "192.0.2.20"] },
      { name: "A again", addresses: ["192.0.2.20"] },
      { name: "B", host: "b.local", referer: { family: "IPv4", address: "192.0.2.21" } },
      { name: "C", host: "c.local..", referer: { family: "IPv6", address: "fe80::2" } },
      { name: "no host" },
      { name: "own address", host: "192.0.2.7" },
      { name: "own name", host: "CAJA-1.local.", addresses: ["192.0.2.99"] },
      { name: "own address listed", addresses: ["198.51.100.1", "192.0.2.7"] },
    ].map((service) => ({ ...service, port: 3800 }))
    expect(await discoverMdnsServers(0)).toEqual([
      { name: "A", host: "192.0.2.20", port: 3800, url: "http://192.0.2.20:3800" },
      { name: "B", host: "192.0.2.21", port: 3800, url: "http://192.0.2.21:3800" },
      { name: "C", host: "c.local", port: 3800, url: "http://c.local:3800" },
    ])
    // With nothing announced, the search closes the responder that it opened; the next test shows
    // that an announcement keeps it open.
    expect(network.destroy).toHaveBeenCalledOnce()
  })

  test("of this server outlast a search and end with their withdrawal", async () => {
    announceMdnsService(3800)
    expect(network.publish).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ name: "Tendalix Server", type: "tendalix", port: 3800, host: "192.0.2.7" }),
    )
    await discoverMdnsServers(0)
    expect(network.destroy).not.toHaveBeenCalled()
    await withdrawMdnsService()
    expect(network.destroy).toHaveBeenCalledOnce()
  })

  test("follow this machine to its next address, until they are withdrawn", async () => {
    // Only intervals are faked, so promises and other timers go on as usual.
    vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] })
    announceMdnsService(3800)
    // The address is the same in this first minute, so nothing is published again; the change is
    // picked up in the second.
    vi.advanceTimersByTime(60_000)
    haveAddresses(["192.0.2.8"])
    vi.advanceTimersByTime(60_000)
    expect(network.publish.mock.calls.map(([{ host }]) => host)).toEqual(["192.0.2.7", "192.0.2.8"])
    await withdrawMdnsService()
    haveAddresses(["192.0.2.9"])
    vi.advanceTimersByTime(60_000)
    vi.useRealTimers()
    expect(network.publish).toHaveBeenCalledTimes(2)
  })
})

describe("a sweep", () => {
  test("takes each /24 subnet once, without this machine's own addresses", () => {
    // The first two addresses share one subnet, whose hosts .1 to .254 less these two make 252.
    // The third has a wider netmask and gives no target.
    haveAddresses(["192.0.2.1"], ["192.0.2.3"], ["198.18.0.5", "255.255.0.0"])
    const [target, ...others] = getScanTargets()
    expect([target?.cidr, target?.ips.length, others]).toEqual(["192.0.2.0/24", 252, []])
    expect([...target!.ips.slice(0, 2), target!.ips.at(-1)]).toEqual([
      "192.0.2.2",
      "192.0.2.4",
      "192.0.2.254",
    ])
  })

  test("lists what answers as a server and waits out what stays silent", async () => {
    // One port for all, since the sweep asks every address on the same one.
    const port = await findFreePort()
    const bodies = [
      '{"success":true,"payload":{"hostname":"caja"}}',
      '{"success":true}',
      '{"success":1}',
      "<html>",
      null,
    ]
    for (const [index, body] of bodies.entries())
      await serveLocally((_, response) => body && response.end(body), { host: `127.0.0.${index + 2}`, port })
    const ips = Array.from({ length: 100 }, (_, index) => `127.0.0.${index + 2}`)
    // These servers share one process with the sweep, which a busy machine may hold up for seconds.
    const found = await sweepSubnetForTendalix([{ cidr: "127.0.0.0/24", ips }], port, 6000)
    // Only a `success` that is exactly true counts, so 1 and the HTML page are left out. Without a
    // hostname the name is made from the address. Sorting makes the comparison independent of the
    // order in which answers arrive.
    expect(found.toSorted((a, b) => a.host.localeCompare(b.host))).toEqual([
      { name: "caja", host: "127.0.0.2", port, url: `http://127.0.0.2:${port}` },
      { name: "Tendalix (127.0.0.3)", host: "127.0.0.3", port, url: `http://127.0.0.3:${port}` },
    ])
  })
})
