import { afterEach, beforeEach, expect, test, vi } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { tokenOf } from "../../../tests/support/fixtures/shop-people.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"
import { queryClient } from "../http/query-client.ts"
import { type RealtimeSubscription, subscribe } from "./channel.ts"

useTestDatabase()
const cloud = await startCloud()
vi.stubGlobal("window", {
  api: { auth: { getToken: () => tokenOf("owner") }, config: { getCloudApiUrl: () => cloud.url } },
})
const invalidations = vi.spyOn(queryClient, "invalidateQueries")
/**
 * Just the first part of each key, in the order of the calls.
 */
const refreshed = () => invalidations.mock.calls.map(([filters]) => filters!.queryKey![0])

const stops: (() => void)[] = []
const listen = (subscription: RealtimeSubscription) => stops.push(subscribe([subscription]))
const untilConnected = (count: number) => expect.poll(cloud.connected).toBe(count)

beforeEach(() => void invalidations.mockClear())
afterEach(async () => {
  vi.useRealTimers()
  // `splice(0)` empties the list while handing it over, so no later test stops these again.
  for (const stop of stops.splice(0)) stop()
  await untilConnected(0)
})

test("a burst gives every reaction and one refresh, and a reaction that fails stops nothing", async () => {
  const last = Promise.withResolvers()
  const onEvent = vi.fn(() => {
    throw new Error("Roto")
  })
  listen({ event: "burst", keys: [["dashboard"], ["top-products"]], onEvent })
  // Sent after the burst on the same socket, so its arrival proves that the burst was received.
  listen({ event: "last", keys: [["notifications"]], debounceMs: 0, onEvent: last.resolve })
  await untilConnected(1)

  // Faked once the socket is up, and only these two, so that the debounce stands still while
  // events travel.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] })
  for (const event of ["burst", "burst", "burst", "last"]) cloud.emit(event, { event })
  expect(await last.promise).toEqual({ event: "last" })
  expect(onEvent).toHaveBeenCalledTimes(3)
  // The third arrival restarted the 800 ms wait: nothing at 799, both keys at 800.
  vi.advanceTimersByTime(799)
  expect(refreshed()).toEqual(["notifications"])
  vi.advanceTimersByTime(1)
  expect(refreshed()).toEqual(["notifications", "dashboard", "top-products"])
})

test("after a reconnection every key that is still listened to is refreshed, without reactions", async () => {
  const onEvent = vi.fn()
  listen({ event: "gone", keys: [["dashboard"]] })
  listen({ event: "missed", keys: [["tickets"]], onEvent })
  await untilConnected(1)
  // Ends "gone" alone; "missed" still listens, so the socket stays open.
  stops.shift()!()
  cloud.dropSockets()
  await untilConnected(0)
  // Nobody is connected to hear this, so the later refresh can only come from the reconnection.
  cloud.emit("missed")
  await cloud.comeBack()
  await expect.poll(refreshed).toEqual(["tickets"])
  expect(onEvent).not.toHaveBeenCalled()
})
