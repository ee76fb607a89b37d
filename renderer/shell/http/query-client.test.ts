import { QueryObserver } from "@tanstack/react-query"
import { afterEach, expect, test } from "vitest"
import { queryClient } from "./query-client.ts"

const queryKey = ["customer-sales-history"] as const

afterEach(() => queryClient.clear())

/** A debt of 0 whose first read is answered late, and which is 21,500 for every later one. */
function slowDebt() {
  const first = Promise.withResolvers<number>()
  let reads = 0
  const query = { queryKey, queryFn: async () => (++reads === 1 ? first.promise : 21_500) }
  return {
    reads: () => reads,
    show: () => new QueryObserver(queryClient, query).subscribe(() => {}),
    async answerFirst() {
      first.resolve(0)
      // A timer runs after all settled promises, so the cache has stored the 0 and reacted to it
      // by then.
      await new Promise((resolve) => setTimeout(resolve))
    },
  }
}

test.each([
  { known: false, away: "never" },
  { known: false, away: "during the change" },
  { known: false, away: "until the answer" },
  { known: true, away: "never" },
  { known: true, away: "during the change" },
  { known: true, away: "until the answer" },
])("a read that began before a change does not pass for fresh: %o", async ({ known, away }) => {
  const debt = slowDebt()
  // The date of 1 makes the known 0 stale, so showing it still starts a read. With data there, the
  // invalidation cancels that read and starts another.
  if (known) queryClient.setQueryData(queryKey, 0, { updatedAt: 1 })
  const hide = debt.show()
  if (away !== "never") hide()

  queryClient.invalidateQueries({ queryKey })
  // While hidden, the query matches both invalidations, so the late answer is followed up twice.
  // The second follow-up joins the read of the first, and the count stays at 2.
  queryClient.invalidateQueries({ type: "inactive", refetchType: "none" })
  if (away === "during the change") debt.show()
  await debt.answerFirst()
  if (away === "until the answer") {
    expect(debt.reads()).toBe(1)
    debt.show()
  }

  await expect.poll(() => queryClient.getQueryData(queryKey)).toBe(21_500)
  expect(debt.reads()).toBe(2)
})

test("whoever is content with the read under way causes no other", async () => {
  const debt = slowDebt()
  debt.show()
  queryClient.invalidateQueries({ queryKey }, { cancelRefetch: false })
  await debt.answerFirst()
  expect(queryClient.getQueryState(queryKey)).toMatchObject({ data: 0, isInvalidated: false })
  expect(debt.reads()).toBe(1)
})
