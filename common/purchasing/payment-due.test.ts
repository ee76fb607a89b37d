/*
 * Checks the due-date helpers and the figures on what is owed against one fixed moment, `NOW`,
 * passed in wherever today matters instead of read from the clock. The first test repeats under
 * three time zones to show that the machine's own zone changes nothing. Tables then pin wording
 * and tones at their boundaries, and the last tests cover the calendar grid and the shares.
 */
import { describe, expect, onTestFinished, test, vi } from "vitest"
import { buildAgingSegments, hasHiddenPayables, paidShare, rowDueStatus, safeShare } from "./payables.ts"
import {
  buildMonthGrid,
  describeDueDate,
  dueKeyFromInstant,
  dueKeyInDays,
  getPaymentDueStatus,
  isSelectableDueDate,
  matchDuePreset,
} from "./payment-due.ts"

/** Late in the evening of the business day, when it is already the 6th in UTC and in Tokyo. */
const NOW = new Date("2025-03-05T23:00:00-05:00")
const endOf = (day: string) => `${day}T23:59:00-05:00`

describe.each(["UTC", "America/Bogota", "Asia/Tokyo"])("on a machine in %s", (zone) => {
  test("days are counted on the shop's calendar", () => {
    vi.stubEnv("TZ", zone)
    // Registered before the first expectation, so that the zone is put back even when one fails.
    onTestFinished(() => void vi.unstubAllEnvs())
    expect([dueKeyInDays(0, NOW), dueKeyInDays(8, NOW)]).toEqual(["2025-03-05", "2025-03-13"])
    expect(dueKeyFromInstant(endOf("2025-03-05"))).toBe("2025-03-05")
    expect([matchDuePreset("2025-03-13", NOW)?.key, matchDuePreset("2025-03-14", NOW)]).toEqual(["d8", null])
    // As text "mañana" sorts after today's date, so only the check for a real day turns it away.
    const days = ["2025-03-04", "2025-03-05", "2025-03-06", "2025-02-30", "mañana"]
    expect(days.map((day) => isSelectableDueDate(day, NOW))).toEqual([false, true, true, false, false])
  })
})

test.each([
  ["2025-03-01", "Venció hace 4 días", "sábado, 1 de marzo de 2025"],
  ["2025-03-04", "Venció ayer", "martes, 4 de marzo de 2025"],
  ["2025-03-05", "Vence hoy", "miércoles, 5 de marzo de 2025"],
  ["2025-03-06", "Vence mañana", "jueves, 6 de marzo de 2025"],
  ["2025-09-05", "Vence en 184 días", "viernes, 5 de septiembre de 2025"],
])("%s reads %j", (day, relative, long) => {
  expect(describeDueDate(day, NOW)).toEqual({ relative, long, is_past: relative.startsWith("Venció") })
})

// The term at 22:59 on the 5th is overdue at 23:00 although its day is still today: the minute
// decides. A balance of 0 reads as paid even on a past term, and 3 days away is the last "soon".
test.each([
  [null, 100, "none", "Sin plazo"],
  ["nunca", 100, "none", "Sin plazo"],
  [endOf("2025-03-01"), 0, "paid", "Pagada"],
  [endOf("2025-03-02"), 100, "overdue", "Vencida hace 3 días"],
  [endOf("2025-03-04"), 100, "overdue", "Vencida ayer"],
  ["2025-03-05T22:59:00-05:00", 100, "overdue", "Vencida ayer"],
  [endOf("2025-03-05"), 100, "today", "Vence hoy"],
  [endOf("2025-03-06"), 100, "soon", "Vence mañana"],
  [endOf("2025-03-08"), 100, "soon", "En 3 días"],
  [endOf("2025-03-09"), 100, "ok", "En 4 días"],
])("a term until %s with %d to pay is %s", (due, balance, tone, label) => {
  expect(getPaymentDueStatus(due, balance, NOW)).toMatchObject({ tone, label })
})

test("a month fills six weeks from a Monday", () => {
  // 1 February 2024 is a Thursday, so the grid steps back 3 days to 29 January, and its 42nd day
  // is 10 March.
  const grid = buildMonthGrid("2024-02")
  expect(grid).toHaveLength(42)
  expect([grid[0], grid.at(-1)]).toEqual([
    { key: "2024-01-29", day: 29, in_month: false },
    { key: "2024-03-10", day: 10, in_month: false },
  ])
  expect(buildMonthGrid("2024-01")[0]).toEqual({ key: "2024-01-01", day: 1, in_month: true })
})

test("what is owed is grouped by how near it is", () => {
  const totals = {
    count: 4,
    balance: 300,
    overdue: { count: 1, balance: 100 },
    no_due: { count: 3, balance: 200 },
  }
  // Groups with nothing in them keep their place with a share of 0, and 100 of 300 is rounded to
  // six decimals.
  expect(buildAgingSegments(totals, 5)).toEqual([
    { key: "overdue", label: "Vencido", count: 1, balance: 100, share: 0.333333 },
    { key: "due_soon", label: "Próximos 5 días", count: 0, balance: 0, share: 0 },
    { key: "upcoming", label: "Más adelante", count: 0, balance: 0, share: 0 },
    { key: "no_due", label: "Sin plazo", count: 3, balance: 200, share: 0.666667 },
  ])
  expect([safeShare(5, 0), safeShare(-1, 5), safeShare(7, 5), paidShare({ paid: 1, total: 4 })]).toEqual([
    0, 0, 1, 0.25,
  ])
  expect([hasHiddenPayables(undefined), hasHiddenPayables({ items: [], totals })]).toEqual([false, true])

  const toneOf = (day: string) =>
    rowDueStatus({ payment_due_at: endOf(day), balance: 1 }, undefined, NOW).tone
  // With no window given, 6 days away is still "soon" and 7 is "ok", where `getPaymentDueStatus`
  // stops at 3.
  expect(["2025-03-09", "2025-03-11", "2025-03-12"].map(toneOf)).toEqual(["soon", "soon", "ok"])
})
