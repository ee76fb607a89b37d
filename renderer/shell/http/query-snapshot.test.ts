import { QueryClient, QueryObserver } from "@tanstack/react-query"
import { persistQueryClientRestore, persistQueryClientSubscribe } from "@tanstack/react-query-persist-client"
import { UnsecuredJWT } from "jose"
import { beforeEach, expect, it, vi } from "vitest"
import { standInWindow } from "../../../tests/support/stand-ins/window-stand-in.ts"

/**
 * The `jti` names the session and `exp` merely changes the text, so `tokenOf("ana", 2)` is a
 * renewed token of the same session. Decoding checks neither signature nor expiry.
 */
const tokenOf = (jti: string, exp = 1) => new UnsecuredJWT({ jti, exp }).encode()
const session = { mode: "server", address: "http://server:3800", token: tokenOf("ana") as string | null }
const bridge = {
  config: { getMode: async () => session.mode, getEffectiveUrl: async () => session.address },
  auth: { getToken: async () => session.token },
}
let { stored, storage } = standInWindow(bridge)

/** A window as it starts: its modules are new, the storage is everybody's. */
const openWindow = async () => {
  // Otherwise the second window would share the first one's owner, waiting snapshot and closed
  // state, which live in module variables.
  vi.resetModules()
  const { initApiUrl } = await import("./base-url.ts")
  const { clearPersistedQueryCache, identifySnapshot, persistOptions, watchSnapshotWrites } = await import(
    "./query-snapshot.ts"
  )
  watchSnapshotWrites()
  // Has to come before the restore: without an owner nothing is restored, and the owner is part of
  // the buster.
  await identifySnapshot(initApiUrl())
  const queryClient = new QueryClient()
  await persistQueryClientRestore({ queryClient, ...persistOptions })
  // After the restore, or filling the cache would itself count as news.
  persistQueryClientSubscribe({ queryClient, ...persistOptions })
  return { queryClient, clearPersistedQueryCache }
}

beforeEach(() => {
  vi.useFakeTimers()
  Object.assign(session, { mode: "server", address: "http://server:3800", token: tokenOf("ana") })
  ;({ stored, storage } = standInWindow(bridge))
})

const isStored = () => stored.has("query-snapshot")
/**
 * The time of the last news goes through `setItem` too, under its own key and without waiting, so
 * it must not be counted.
 */
const timesWritten = () => storage.setItem.mock.calls.filter(([key]) => key === "query-snapshot").length

const rememberBanks = async () => {
  const { queryClient } = await openWindow()
  queryClient.setQueryData(["banks"], ["Caja Social"])
  vi.advanceTimersByTime(1000)
}

// Each row changes one part of what names the owner. "opaco" can't be decoded, so the token itself
// stands for the session.
it.each([
  ["the same session", {}, ["Caja Social"]],
  ["the same session, renewed", { token: tokenOf("ana", 2) }, ["Caja Social"]],
  ["another user or company", { token: tokenOf("luis") }, undefined],
  ["another one of the cloud service", { token: "opaco" }, undefined],
  ["another server", { address: "http://other:3800" }, undefined],
  ["another mode", { mode: "client" }, undefined],
  ["nobody", { token: null }, undefined],
])("shows what was read to %s: %j", async (_who, change, expected) => {
  await rememberBanks()
  Object.assign(session, change)
  expect((await openWindow()).queryClient.getQueryData(["banks"])).toEqual(expected)
})

it("shows nothing that the screens of another version read", async () => {
  await rememberBanks()
  // A build names each file by what it holds.
  stored.set("query-snapshot", stored.get("query-snapshot")!.replace("query-snapshot.ts", "start-B7kQ.js"))
  // The stored buster now ends in another file name than `import.meta.url` does here, so the
  // restore discards the snapshot.
  expect((await openWindow()).queryClient.getQueryData(["banks"])).toBeUndefined()
})

it("writes at most once a second, and nothing when only a poll has news", async () => {
  const { queryClient } = await openWindow()
  // Three seconds of sales: the first change after each write starts a new wait, so the writes
  // fall at 1000, 2000 and 3000 ms.
  for (let sale = 0; sale < 30; sale++) {
    queryClient.setQueryData(["tickets"], sale)
    vi.advanceTimersByTime(100)
  }
  expect(timesWritten()).toBeLessThanOrEqual(3)
  vi.advanceTimersByTime(1000)
  storage.setItem.mockClear()

  // A query with a `refetchInterval` is left out of the snapshot, so its answers leave the
  // contents as they were last written.
  const poll = { queryKey: ["app-mode"] as const, queryFn: async () => Date.now(), refetchInterval: 5000 }
  const stop = new QueryObserver(queryClient, poll).subscribe(() => {})
  await vi.advanceTimersByTimeAsync(30_000)
  stop()
  expect(queryClient.getQueryData(["app-mode"])).toBeDefined()
  expect(timesWritten()).toBe(0)
})

it("writes a large one a few times an hour, whatever is sold meanwhile, but first all that a till opens with", async () => {
  const { queryClient } = await openWindow()
  for (const key of ["pos-items", "customers", "payment-banks"] as const) {
    queryClient.setQueryData([key], key.padEnd(1_000_000))
    vi.advanceTimersByTime(1000)
    expect(stored.get("query-snapshot")!.includes(key)).toBe(true)
  }
  // The first three writes come to about 6 million characters, and each later one adds 3 million.
  // Two more go out at once and bring the total to 12 million. From there the excess over 10
  // million is spread at 3 characters per ms: the next writes come after about 11, 28 and 44
  // minutes, eight in all.
  for (let minute = 0; minute < 60; minute++) {
    queryClient.setQueryData(["tickets"], minute)
    vi.advanceTimersByTime(60_000)
  }
  expect(timesWritten()).toBeGreaterThan(5)
  expect(timesWritten()).toBeLessThan(15)
})

it("passes for fresh only while no window has read anything newer", async () => {
  const isStale = async () =>
    (await openWindow()).queryClient
      .getQueryCache()
      .find({ queryKey: ["banks"] })!
      .isStaleByTime(30_000)
  const { queryClient } = await openWindow()
  queryClient.setQueryData(["banks"], [])
  vi.advanceTimersByTime(1000)
  expect(await isStale()).toBe(false)
  queryClient.setQueryData(["banks"], ["Caja Social"])
  // The news is stored at once but the snapshot is due only after 1000 ms, so the new window finds
  // one older than the news and marks it invalidated.
  vi.advanceTimersByTime(100)
  expect(await isStale()).toBe(true)
  vi.advanceTimersByTime(1000)
  expect(await isStale()).toBe(false)
})

it("stays forgotten once cleared, whatever was about to be written", async () => {
  await rememberBanks()
  const { queryClient, clearPersistedQueryCache } = await openWindow()
  queryClient.setQueryData(["wallets"], ["Caja menor"])
  clearPersistedQueryCache()
  // Long enough for the write that was already waiting to fire and find the window closed. The
  // change after it is refused before any timer starts.
  vi.advanceTimersByTime(5000)
  queryClient.setQueryData(["wallets"], [])
  vi.advanceTimersByTime(5000)
  expect(isStored()).toBe(false)
})

it("waits until the keys are at rest", async () => {
  const { queryClient } = await openWindow()
  const [, pressKey] = vi.mocked(window.addEventListener).mock.calls.find(([type]) => type === "keydown")!
  queryClient.setQueryData(["banks"], ["Caja Social"])
  // Keys 200 ms apart for six seconds: each try to write finds the last one less than 500 ms old
  // and puts itself off by a second. The try at 7000 ms succeeds.
  for (let key = 0; key < 30; key++) {
    ;(pressKey as () => void)()
    vi.advanceTimersByTime(200)
  }
  expect(isStored()).toBe(false)
  vi.advanceTimersByTime(2000)
  expect(isStored()).toBe(true)
})

it("leaves out a result that is too large, keeps the others, and measures it only once", async () => {
  const { queryClient } = await openWindow()
  // Six million characters exceed the limit of 4.5 million. `JSON.stringify` calls `toJSON`, so
  // its calls count the measurements; the second sale must add none.
  const toJSON = vi.fn(() => "x".repeat(6_000_000))
  for (const sale of [1, 2]) {
    queryClient.setQueryData(["pos-items"], { sale, toJSON })
    queryClient.setQueryData(["tickets"], sale)
    vi.advanceTimersByTime(1000)
  }
  expect(toJSON).toHaveBeenCalledOnce()
  expect((await openWindow()).queryClient.getQueriesData({})).toEqual([[["tickets"], 2]])
})

it("gives up quietly when the storage is full", async () => {
  await rememberBanks()
  // The snapshot from before is in the storage already. It has to go as well when the new one
  // can't be written, or the next window would show the older figures.
  storage.setItem.mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError")
  })
  const { queryClient } = await openWindow()
  queryClient.setQueryData(["inventory"], ["far too much"])
  vi.advanceTimersByTime(1000)
  expect(isStored()).toBe(false)
})
