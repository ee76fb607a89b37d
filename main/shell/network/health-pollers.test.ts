/*
 * Puts the health state of a till through good answers, failures, silence and the passing of time.
 * Pings go over real HTTP to servers on this machine, except in the timer test, which replaces
 * fetch; the name lookup that tells "offline" from "unreachable" is mocked throughout. The state
 * is module-wide and outlives a test, so each cloud case sets it anew with its own ping.
 */
import { afterEach, expect, test, vi } from "vitest"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { findFreePort } from "../../../tests/support/stand-ins/free-port.ts"
import { serveLocally } from "../../../tests/support/stand-ins/local-server.ts"
import { setAppMode, setServerUrl } from "../../service-access/machine/machine-settings.ts"
import {
  getCloudHealth,
  getServerHealth,
  pingCloud,
  pingServer,
  startServerHealthPoller,
  stopServerHealthPoller,
} from "./health-pollers.ts"

/**
 * Hoisted because vi.mock is moved above the imports and its factory needs this function.
 */
const resolveNs = vi.hoisted(() => vi.fn())
vi.mock("node:dns/promises", () => ({
  Resolver: class {
    resolveNs = resolveNs
  },
}))
useFreshDataFolder()
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const HEALTH = '{"success":true,"payload":{"hostname":"caja"}}'

test("a till counts as connected while its own server's last good answer is younger than 30 s", async () => {
  // Only the clock stands still; sockets and timeouts run in real time.
  vi.useFakeTimers({ toFake: ["Date"] })
  let status = 200
  const serverUrl = await serveLocally((_, response) => response.writeHead(status).end(HEALTH))
  setServerUrl(serverUrl)
  await pingServer()
  // Outside client mode a ping returns before it asks, so no answer is noted.
  expect(getServerHealth()).toEqual({ serverUrl, hostname: null, connected: false })

  setAppMode("client")
  await pingServer()
  status = 500
  vi.advanceTimersByTime(29_000)
  await pingServer()
  expect(getServerHealth()).toEqual({ serverUrl, hostname: "caja", connected: true })
  setServerUrl("http://127.0.0.1:1")
  expect(getServerHealth()).toMatchObject({ hostname: null, connected: false })
  setServerUrl(serverUrl)
  vi.advanceTimersByTime(1000)
  // The refused ping at 29 s did not renew the answer. At exactly 30 s it no longer counts, but
  // its hostname stays known.
  expect(getServerHealth()).toMatchObject({ hostname: "caja", connected: false })
})

test("a poller pings at once and every 10 s, on one timer, until it is stopped", () => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] })
  const pings = vi.spyOn(globalThis, "fetch").mockRejectedValue(new Error("sin red"))
  setAppMode("client")
  setServerUrl("http://127.0.0.1:1")
  startServerHealthPoller()
  startServerHealthPoller()
  vi.advanceTimersByTime(20_000)
  stopServerHealthPoller()
  vi.advanceTimersByTime(20_000)
  // Two starts ping at once, and the one timer left adds two pings in 20 s; two timers would make
  // six.
  expect(pings).toHaveBeenCalledTimes(4)
})

test.each([
  [503, true, "unreachable"],
  [204, true, "connected"],
  ["nothing", true, "unreachable"],
  ["nothing", false, "offline"],
] as const)("a cloud that answers %s, with internet %s, is %s", async (answer, online, status) => {
  const address =
    answer === "nothing"
      ? `http://127.0.0.1:${await findFreePort()}`
      : await serveLocally(({ url }, response) =>
          response.writeHead(url === "/health/live" ? answer : 404).end(),
        )
  vi.stubEnv("TENDALIX_CLOUD_API_URL", address)
  // An empty list is enough, since just success or failure of the lookup matters.
  resolveNs.mockImplementation(() => (online ? Promise.resolve([]) : Promise.reject(new Error("sin red"))))
  setAppMode("cloud")
  await pingCloud()
  expect(getCloudHealth()).toEqual({ status })
})
