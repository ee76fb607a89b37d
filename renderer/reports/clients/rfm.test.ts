/*
 * Checks the segments, sums, sorting, filters, presets and labels of the customer report. Four
 * customers serve most of the tests, one for each segment, and their values are chosen so that
 * ties, accents, missing periods and decimals all come up. Changing one of them shifts the
 * expected results of several tests.
 */
import { describe, expect, test } from "vitest"
import type { CustomerRfmRow } from "../../../common/reports/customer-rfm.ts"
import { displayPhone, formatDaysAgo, formatPeriod, toTitleCase } from "./customer-labels.ts"
import { segmentOf, sortCustomers, summarize } from "./rfm-customers.ts"
import { advancedFilterCount, filterCustomers, NO_ADVANCED_FILTERS, type RfmFilters } from "./rfm-filters.ts"
import { detectRfmPreset, resolveRfmPreset } from "./rfm-presets.ts"

/**
 * By default a customer who bought once and is not overdue; a test case names only what differs.
 */
const row = (customerId: number, changes: Partial<CustomerRfmRow>): CustomerRfmRow => ({
  customerId,
  customerName: `Cliente ${customerId}`,
  phone: null,
  docNumber: null,
  purchaseDates: 1,
  ticketCount: 1,
  lastPurchaseDate: "2025-05-01",
  daysSinceLast: 10,
  avgPeriodDays: null,
  overdue: false,
  totalAmount: 100_000,
  totalCost: 60_000,
  totalProfit: 40_000,
  totalMargin: 40,
  dailyBreakdown: [],
  ...changes,
})

/**
 * Customers 1 and 4 share the total of 100,000, and 2 and 4 the two purchase days, so that ties
 * are tested. Customer 3 alone has no period.
 */
const CUSTOMERS = [
  row(1, { customerName: "Óscar Peña", purchaseDates: 9, avgPeriodDays: 10, daysSinceLast: 15 }),
  row(2, {
    customerName: "ana gil",
    docNumber: "PA55",
    purchaseDates: 2,
    avgPeriodDays: 4,
    daysSinceLast: 7,
    overdue: true,
    totalAmount: 50_000.1,
  }),
  row(3, { customerName: "Zulma", phone: "+57 300 123-4567", totalAmount: 80_000.2, ticketCount: 2 }),
  row(4, { customerName: "Bar Ñame", purchaseDates: 2, avgPeriodDays: 30, daysSinceLast: 3, ticketCount: 3 }),
]

const idsOf = (customers: CustomerRfmRow[]) => customers.map(({ customerId }) => customerId)

test("customers fall into segments, and their sums are exact", () => {
  expect(CUSTOMERS.map(segmentOf)).toEqual(["loyal", "at_risk", "single", "regular"])
  // The amounts add up to 330,000.3 and the four profits to 160,000, which makes 48.48%, rounded
  // to 48.5. The average divides by 7 tickets, not by 4 customers.
  expect(summarize(CUSTOMERS)).toEqual({
    count: 4,
    amount: 330_000.3,
    profit: 160_000,
    margin: 48.5,
    averageTicket: 47_142.9,
    segments: { loyal: 1, at_risk: 1, single: 1, regular: 1 },
  })
  // With no customers there is nothing to divide by, and both figures must be 0 instead of NaN.
  expect(summarize([])).toMatchObject({ margin: 0, averageTicket: 0 })
})

// An unknown column sorts like none at all. By rhythm, customers 4, 1 and 2 stand at about 0.07, 1
// and 1.17, while 3 comes last in both directions. By purchases, 2 stays ahead of 4 even
// downwards, because the id settles the tie.
test.each([
  ["", false, [2, 1, 4, 3]],
  ["nobody's", true, [2, 1, 4, 3]],
  ["name", false, [2, 4, 1, 3]],
  ["purchases", true, [1, 2, 4, 3]],
  ["last", true, [4, 2, 3, 1]],
  ["recency", false, [4, 1, 2, 3]],
  ["recency", true, [2, 1, 4, 3]],
  ["total", false, [2, 3, 1, 4]],
])("sorted by %j, descending %s", (id, desc, expected) => {
  expect(idsOf(sortCustomers(CUSTOMERS, id ? [{ id, desc }] : []))).toEqual(expected)
})

describe("filters", () => {
  // Starts from filters that let everybody through, so each case tests only what it sets.
  const find = (changes: Partial<RfmFilters>) =>
    idsOf(filterCustomers(CUSTOMERS, { search: "", ...NO_ADVANCED_FILTERS, ...changes }))

  // "300 12" is found in the phone as written, "3001234" only by its digits, and "34" is too short
  // for that. The picked ids 4 and 2 come back as 2 and 4, as the list's order holds and not that
  // of the picking.
  test.each<[Partial<RfmFilters>, number[]]>([
    [{ search: " óscar " }, [1]],
    [{ search: "oscar" }, [1]],
    [{ search: "pa55" }, [2]],
    [{ search: "300 12" }, [3]],
    [{ search: "3001234" }, [3]],
    [{ search: "34" }, []],
    [{ selectedCustomerIds: [4, 2] }, [2, 4]],
    [{ minDaysSinceLast: 7, maxDaysSinceLast: 10 }, [2, 3]],
    [{ minAvgPeriod: 0 }, [1, 2, 4]],
    [{ maxAvgPeriod: 10 }, [1, 2]],
    [{ minDaysSinceLast: 9, maxDaysSinceLast: 3 }, []],
  ])("%j", (changes, expected) => {
    expect(find(changes)).toEqual(expected)
  })

  test("the search does not count, a range counts once", () => {
    const filters = { ...NO_ADVANCED_FILTERS, search: "ana", minAvgPeriod: 0, maxAvgPeriod: 9 }
    expect(advancedFilterCount(filters)).toBe(1)
    // The picked customers, the days with only one end set and the period make three.
    expect(advancedFilterCount({ ...filters, selectedCustomerIds: [1, 2], maxDaysSinceLast: 3 })).toBe(3)
  })
})

test("a preset holds today, and is known by its range", () => {
  // Today is one of the 30 days, so the range starts 29 days earlier.
  expect(resolveRfmPreset("30d", "2025-05-30")).toEqual({ from: "2025-05-01", to: "2025-05-30" })
  expect(detectRfmPreset({ from: "2025-05-01", to: "2025-05-30" }, "2025-05-30")).toBe("30d")
  expect(detectRfmPreset({ from: "2025-05-01", to: "2025-05-30" }, "2025-05-31")).toBeUndefined()
})

// Only complete numbers are grouped: twelve digits starting with 57, or ten. Shorter ones stay as
// they are, even when they start with 57.
test.each([
  ["57 300-1234567", "+57 300 123 4567"],
  ["3001234567", "300 123 4567"],
  ["7212345", "7212345"],
  ["573001", "573001"],
  [null, ""],
])("the phone %j reads %j", (phone, expected) => {
  expect(displayPhone(phone)).toBe(expected)
})

test("names, periods and days read as people say them", () => {
  expect(toTitleCase("MARÍA ñáñez-d'ambrosio (q.e.p.d)")).toBe("María Ñáñez-D'ambrosio (Q.E.P.D)")
  expect([1, 2.5, 14].map(formatPeriod)).toEqual(["Cada día", "Cada 2,5 días", "Cada 14 días"])
  expect([0, 1, 20].map((days) => formatDaysAgo(days, true))).toEqual(["Hoy", "Ayer", "Hace 20 días"])
  // When the report ends before today, the days are counted back from its last day, so "Hoy" and
  // "Ayer" would be untrue.
  expect([0, 1].map((days) => formatDaysAgo(days, false))).toEqual(["El último día", "1 día antes del final"])
})
