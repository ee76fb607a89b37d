/*
 * Several windows are played inside one process, and the tests check which reads each of them
 * repeats after a change. `openWindow` loads fresh copies of the client and of refresh.ts, so a
 * change gets from one window to another only over the BroadcastChannel. Each query function notes
 * its key in `readAgain`, which the tests then compare.
 */
import { focusManager, type QueryKey, QueryObserver } from "@tanstack/react-query"
import { expect, test, vi } from "vitest"

/** A window with its own cache, showing these reads. */
async function openWindow(...keys: QueryKey[]) {
  // Without this the next imports would return the first window's modules, and both windows would
  // share one cache.
  vi.resetModules()
  const { queryClient } = await import("../http/query-client.ts")
  const { followOtherWindows, refresh } = await import("./refresh.ts")
  followOtherWindows()
  const readAgain: string[] = []
  for (const queryKey of keys) {
    // `push` returns the new length, so the read resolves to a number; the library refuses
    // undefined as data.
    const queryFn = async () => readAgain.push(queryKey.join("/"))
    // The subscription makes the query active, and an invalidation reads only active queries again
    // by default.
    new QueryObserver(queryClient, { queryKey, queryFn, initialData: 0 }).subscribe(() => {})
  }
  return { queryClient, refresh, readAgain }
}

test("a change is read again in every window, as far as it reaches", async () => {
  const writer = await openWindow(["banks", "detail", 1], ["products"])
  const other = await openWindow(["treasury", "accounts"], ["carrier", 7], ["carrier", 8], ["customers"])
  // Data without an observer makes an inactive query, as for a screen that was left.
  other.queryClient.setQueryData(["top-products"], [])
  other.queryClient.setQueryData(["tickets"], [])

  await writer.refresh("money", ["carrier", 7])

  expect(writer.readAgain).toEqual(["banks/detail/1"])
  // The message arrives after `refresh` has resolved, hence the poll. The exact list also shows
  // that the key `["carrier", 7]` doesn't reach carrier 8.
  await expect.poll(() => other.readAgain).toEqual(["treasury/accounts", "carrier/7"])
  // Off screen a report is only marked as old, and the tickets that a till patches are left alone.
  expect(other.queryClient.getQueryState(["top-products"])?.isInvalidated).toBe(true)
  expect(other.queryClient.getQueryState(["tickets"])?.isInvalidated).toBe(false)
})

test("a list of products that nobody sees is read when it is looked at again, and not at each sale", async () => {
  const till = await openWindow()
  const office = await openWindow(["products"], ["banks"])
  // Mounting subscribes the client to the focus manager; otherwise the return of focus below would
  // start no read.
  office.queryClient.mount()
  focusManager.setFocused(false)
  for (let sale = 1; sale <= 3; sale++) {
    await till.refresh("money", "stock")
    // Each sale adds one read, of the banks, so the length equals the number of sales so far.
    await expect.poll(() => office.readAgain).toHaveLength(sale)
  }
  expect(office.readAgain).not.toContain("products")
  focusManager.setFocused(true)
  await expect.poll(() => office.readAgain).toContain("products")
})
