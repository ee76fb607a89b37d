/*
 * Pins the pure helpers behind the sales history: which tickets the filters keep, where a preset
 * range starts, when a chart range may be asked for, and how axis labels are shortened and
 * thinned. Each test calls a helper directly and renders nothing.
 */
import { expect, test } from "vitest"
import type { CustomerTicket } from "../../../common/access/customers.ts"
import { compactLabel, computeAxisInterval } from "./chart-labels.ts"
import { isAskable, resolvePresetRange } from "./chart-range.ts"
import { applyFilters, INITIAL_FILTERS } from "./history-filters.ts"

/**
 * Sets just the fields listed here; the cast hides the rest, so a filter that read another field
 * would get undefined.
 */
const ticket = (id: number, made: Date, ...productNames: string[]) =>
  ({ id, invoiceNumber: `VEN-${id}`, createdAt: made.toISOString(), productNames }) as CustomerTicket
/**
 * Local times on either side of midnight: the first must still belong to 10 March when that is the
 * end date, the second already to 11 March.
 */
const TICKETS = [ticket(1, new Date(2025, 2, 10, 23, 59), "Arroz", "Sal"), ticket(2, new Date(2025, 2, 11))]

test.each([
  [{ startDate: "2025-03-10", endDate: "2025-03-10" }, [1]],
  [{ startDate: "2025-03-11" }, [2]],
  [{ productSearch: "SAL" }, [1]],
  [{ invoiceNumber: "ven-2" }, [2]],
])("the filter %j", (filters, ids) => {
  expect(applyFilters(TICKETS, { ...INITIAL_FILTERS, ...filters }).map(({ id }) => id)).toEqual(ids)
})

// The end day counts, so seven days are 25 to 31 August, while the month presets go back to the
// first of a month: March to August makes six.
test.each([
  ["7d", "2025-08-25"],
  ["30d", "2025-08-02"],
  ["6m", "2025-03-01"],
  ["1y", "2024-09-01"],
] as const)("%s up to 31 August starts on %s", (preset, startDate) => {
  expect(resolvePresetRange(preset, Temporal.PlainDate.from("2025-08-31"))).toEqual({
    startDate,
    endDate: "2025-08-31",
  })
})

test.each([
  ["", "", true],
  ["2025-03-01", "2025-03-01", true],
  ["2025-03-02", "2025-03-01", false],
])("the chart from %j to %j is asked for: %s", (startDate, endDate, isAsked) => {
  expect(isAskable({ startDate, endDate })).toBe(isAsked)
})

test("labels stay short and few", () => {
  // The unit follows the raw value, not the rounded one: 999,999 is still below a million and so
  // stays in k.
  expect([999, 1500, 999_999, 1_000_000, 1_150_000].map(compactLabel)).toEqual([
    "999",
    "2k",
    "1000k",
    "1.0M",
    "1.2M",
  ])
  expect([14, 60, 90, 365].map(computeAxisInterval)).toEqual([0, "preserveStartEnd", 9, 36])
})
