/*
 * Checks the arithmetic of the sales report without a screen: the order of rows, the groups by
 * month, the months on offer and the statement of one month. Two builders make the rows, sales and
 * the notes that adjust them, and each test changes just the fields it is about. The rows are cast
 * to the full type, so a field that is not set here is absent, not empty. Times are written in
 * UTC, while the months expected are those of Bogotá, five hours behind.
 */
import { expect, test } from "vitest"
import type { SalesReportRow, SalesReportSummary } from "../../../common/reports/sales-report.ts"
import { buildMonthlyGroups } from "./monthly-groups.ts"
import { groupWithNotes, sortSalesPreservingNotes } from "./sales-rows.ts"
import {
  buildMonthOptions,
  buildStatement,
  defaultSelectedMonth,
  statementZipName,
} from "./statement/sales-statement.ts"

/**
 * Ten in the morning in Bogotá, far from either end of the month, so no row changes month unless a
 * test gives it another time.
 */
const MARCH = "2025-03-10T15:00:00.000Z"

/**
 * Profit is a quarter of the total, which fits the margin of 25. What is in `more` is spread last
 * and wins over the defaults.
 */
const ticket = (id: number, total: number, more: Partial<SalesReportRow> = {}) =>
  ({
    ...{ id, rowType: "INVOICE", ticketType: "SALE", ticketNumber: `PED-${id}`, saleNumber: `VEN-${id}` },
    ...{
      consolidatedTotal: total,
      profit: total / 4,
      margin: 25,
      customerName: "Marta Gil",
      createdBy: "Ana",
    },
    ...{ createdAt: MARCH, soldAt: MARCH, isDeleted: false, isCredit: false, paymentType: "CASH", ...more },
  }) as SalesReportRow

/** A credit note where the total is below zero. */
const note = (id: number, parentInvoiceId: number, total: number, more: Partial<SalesReportRow> = {}) =>
  ({
    ...{ id, rowType: "NOTE", ticketType: "NOTE", ticketNumber: `NC-${id}`, noteNumber: `NC-${id}` },
    ...{ parentInvoiceId, consolidatedTotal: total, profit: total / 4, customerName: "Marta Gil" },
    ...{ noteType: total < 0 ? "CREDIT" : "DEBIT", operationType: "PARTIAL_VOID", createdAt: MARCH, ...more },
  }) as SalesReportRow

/**
 * The counts are given as the server would send them; the statement's test lays its own revenue
 * over the zero.
 */
const SUMMARY = {
  ...{ total_sales_count: 2, total_orders_count: 0, total_voided_count: 1, total_notes_count: 3 },
  ...{
    total_revenue: 0,
    total_cost: 0,
    total_profit: 0,
    average_margin: 0,
    include_orders_in_reports: false,
  },
} as SalesReportSummary

/**
 * Tickets and notes are numbered apart, so ticket 2 and note 2 can both be listed; the minus sign
 * tells them apart in the expected orders.
 */
const idsOf = (rows: readonly SalesReportRow[]) =>
  rows.map((row) => (row.rowType === "NOTE" ? -row.id : row.id))

test("whatever the order, notes stay under their ticket, and those without one stay last", () => {
  const rows = [
    ...[ticket(10, 50), note(1, 10, -20), note(2, 10, 5), ticket(9, 80), ticket(2, 50)],
    ...[note(3, 77, -1), note(4, 78, 900)],
  ]
  // By total, downwards: 9 has 80, then 10 and 2 tie at 50 and keep the order they came in. Under
  // ticket 10 its own notes are sorted too, 5 before -20. Notes 4 and 3 have no ticket here and
  // stay last, although 900 is the highest amount of all.
  const sorted = (id: string, desc: boolean) => idsOf(sortSalesPreservingNotes(rows, [{ id, desc }]))
  // Without a column to sort by, the very same array comes back, not a copy.
  expect(sortSalesPreservingNotes(rows, [])).toBe(rows)
  expect(sorted("consolidatedTotal", true)).toEqual([9, 10, -2, -1, 2, -4, -3])
  // The digits count as a number: PED-9 comes before PED-10, which plain text order would reverse.
  expect(sorted("ticketNumber", false)).toEqual([2, 9, 10, -1, -2, -3, -4])
  // All names are equal, so even a descending sort must leave the rows as given.
  expect(sorted("customerName", true)).toEqual(idsOf(rows))
})

test("ten times the rows are sorted with ten times the work", () => {
  const looksAt = (count: number) => {
    let looks = 0
    // Work is measured in reads of a row's fields, which do not depend on the speed of the machine
    // as a time would.
    const counting = {
      get: (row: SalesReportRow, field: keyof SalesReportRow) => {
        looks++
        return row[field]
      },
    }
    // Every fifth row is a note on the ticket just before it, such as note 4 on ticket 3. The
    // multiplication scatters the names, so the rows do not arrive sorted.
    const rows = Array.from({ length: count }, (_, id) =>
      id % 5 === 4 ? note(id, id - 1, -1) : ticket(id, 10, { customerName: `Cliente ${(id * 7919) % 3000}` }),
    )
    const seen = rows.map((row) => new Proxy(row, counting))
    groupWithNotes(sortSalesPreservingNotes(seen, [{ id: "customerName", desc: false }]))
    return looks
  }
  // Passes from 9.5 to 10.5. Reading fields inside each comparison of a sort would grow by about
  // 13.3 instead, as 10 × log 10,000 / log 1000.
  expect(looksAt(10_000) / looksAt(1000)).toBeCloseTo(10, 0)
})

test("a month holds the sales that stand, with their notes, whenever and for whomever those were made", () => {
  // One minute to midnight on 31 March in Bogotá, though UTC is already in April.
  const april = "2025-04-01T04:59:00.000Z"
  const rows = [
    ticket(1, 100_000, { createdAt: april }),
    note(1, 1, -30_000, { createdAt: "2025-05-02T15:00:00.000Z" }),
    ticket(2, 0.1),
    ticket(3, 0.2),
    ticket(4, 50_000, { isDeleted: true, notesCount: 1 }),
    note(2, 4, -20_000),
    ticket(5, 7000, { ticketType: "ORDER", createdAt: "2025-04-01T05:00:00.000Z" }),
    note(3, 77, -9000),
  ]
  // 100,000 − 30,000 + 0.1 + 0.2 makes 70,000.3 from three sales; the note of May counts in the
  // month of its sale. The voided ticket 4 takes its note along, and the note on 77, which is not
  // in the rows, is left out.
  const march = { key: "2025-03", label: "Marzo 2025", rangeLabel: "01 – 31 mar", total: 70_000.3, count: 3 }
  expect(buildMonthlyGroups(rows)).toMatchObject([march])
  // Orders count only when asked for. This one was made at midnight on 1 April in Bogotá, so it
  // opens a group of its own, placed before March.
  expect(buildMonthlyGroups(rows, true)).toMatchObject([
    { key: "2025-04", rangeLabel: "01 – 30 abr", total: 7000, margin: 25, count: 1 },
    march,
  ])
})

test("the months offered run without a gap; this one or the latest is chosen", () => {
  const entry = (month: string, salesCount: number) => ({ month, salesCount })
  // There is no thirteenth month, so that entry is dropped with its 9 sales, and January is filled
  // in with none.
  const options = buildMonthOptions([entry("2024-12", 3), entry("2025-13", 9), entry("2025-02", 5)])
  expect(options.map(({ label, salesCount }) => `${label}: ${salesCount}`)).toEqual([
    "Diciembre 2024: 3",
    "Enero 2025: 0",
    "Febrero 2025: 5",
  ])
  // The current month is chosen when it is on offer; in April, which is not, the choice falls on
  // February, the last one.
  expect(defaultSelectedMonth(options, "2025-01")).toEqual(["2025-01"])
  expect(defaultSelectedMonth(options, "2025-04")).toEqual(["2025-02"])
  expect([buildMonthOptions([]), defaultSelectedMonth([])]).toEqual([[], []])
  // The name runs from the earliest month to the latest, whatever order they were picked in.
  expect(statementZipName(["2025-03", "2025-01"])).toBe("extractos-ventas-2025-01_a_2025-03.zip")
})

test("a statement's sales hold their notes once, in either form of the reply", () => {
  const voided = { isDeleted: true, soldAt: "2025-03-09T15:00:00.000Z" }
  // In this form a ticket keeps its own total and the note carries the amount taken off: 100,000
  // and −30,000.
  const own = [
    ...[ticket(1, 100_000, { isCredit: true }), note(1, 1, -30_000)],
    ...[ticket(2, 50_000, voided), note(2, 2, -50_000, { operationType: "FULL_VOID" })],
  ]
  // Here the ticket's total is already net, 70,000, and the note's is 0 with its amount in
  // `signedTotal`. Taking the note off once more would give 40,000.
  const consolidated = [
    ...[ticket(1, 70_000, { isCredit: true }), note(1, 1, 0, { signedTotal: -30_000, signedProfit: -7500 })],
    ...[ticket(2, 0, voided), note(2, 2, 0, { signedTotal: -50_000, signedProfit: -12_500 })],
  ]
  // An order is no sale of the statement, so its note has no sale to go under and is listed apart,
  // with the number of its ticket.
  const more = [
    ticket(3, 9000, { ticketType: "ORDER" }),
    note(3, 3, -1000, { parentTicketNumber: "PED-3", parentSoldAt: MARCH }),
  ]
  for (const rows of [own, consolidated]) {
    const statement = buildStatement("2025-03", [...rows, ...more], { ...SUMMARY, total_revenue: 70_000.5 })
    // Both forms must give the same figures. The adjustment of −80,000 is −30,000 and −50,000,
    // without the −1000 of the note listed apart. The difference of 0.5 is what the server's
    // 70,000.5 has over the 70,000 of the live sales. VEN-2 comes first, as its `soldAt` is a day
    // earlier.
    expect(statement).toMatchObject({
      monthLabel: "Marzo 2025",
      summary: { creditsCount: 1, salesCount: 2, voidedCount: 1, total: 70_000.5 },
      breakdown: { liveSales: 70_000, voidedWithNote: 0, notesAdjustment: -80_000, difference: 0.5 },
      sales: [
        {
          ticketNumber: "VEN-2",
          total: 0,
          profit: 0,
          kind: "Venta",
          isVoided: true,
          notes: [{ total: -50_000 }],
        },
        { ticketNumber: "VEN-1", total: 70_000, profit: 17_500, margin: 25, paymentLabel: "Crédito" },
      ],
      externalNotes: [{ noteNumber: "NC-3", parentTicketNumber: "PED-3", total: -1000 }],
    })
  }
})
