/*
 * Checks the trend reports from end to end: sales, payments and expenses are made on chosen past
 * days, then the reports are read over REST as the owner. Many expected figures depend on changes
 * made on a later day than the sale, which tells reports that count by day of sale from those that
 * count money as it comes in. The comparison tests share one set of sales from early 2021.
 */
import { beforeAll, describe, expect, test } from "vitest"
import { businessToday, daysBefore, firstOfMonth } from "../../../common/business-day.ts"
import type { ComparativeReportData, DayComparativeReportData } from "../../../common/reports/comparisons.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { freshDay, onDay } from "../../../tests/support/fixtures/past-days.ts"
import { countOrdersInReports, useUnitSales } from "../../../tests/support/fixtures/reported-sales.ts"
import { sell, useFreshSeller } from "../../../tests/support/fixtures/sales.ts"
import { addCustomer, addProduct, addUser, item } from "../../../tests/support/fixtures/shop.ts"
import { addTicket } from "../../../tests/support/fixtures/sold-tickets.ts"
import { setCurrentUser } from "../../identity/acting-user.ts"
import { voidTicket } from "../../sales/corrections/voids.ts"
import { processCreditPayment } from "../../sales/payments/instalments.ts"
import { createExpense, voidExpense } from "../../treasury/expenses/expenses.ts"

useTestDatabase()
const call = await startRestServer()
useFreshSeller()
/**
 * A unit sells for 1000 with a profit of 400, so expected amounts can be read as units: 82 units
 * are 82,000 in sales and 32,800 in profit.
 */
const { sellUnits, orderUnits, editToUnits } = useUnitSales()

const read = async (path: `/${string}`) => (await call(`GET ${path}`, { as: OWNER })).reply.payload
const spend = (amount: number) =>
  createExpense({ amount, description: "Hielo", source_type: "cash_register" })

// Only the last day sees the payment and the edits, yet the chart must show their effect on sales
// on the first day.
test("a credit counts in the chart on the day of its sale, and against expenses as it is paid", async () => {
  const [first, quiet, last] = [freshDay(), freshDay(), freshDay()]
  const customer_id = await addCustomer()
  // The voided 9 units must never show, and the 8 ordered ones only once orders are included.
  const [direct, credit] = await onDay(first, async () => {
    await voidTicket(await sellUnits(9))
    await orderUnits(8)
    return [await sellUnits(10), await sellUnits(100, { credit: 100_000, customer_id })] as const
  })
  // The credit goes from 100 units to 70 and the direct sale from 10 to 12, which leaves 82 units
  // on the first day. The voided expense of 7 must leave only 500.5.
  await onDay(last, async () => {
    await processCreditPayment({ invoice_id: credit, amount: 50_000, payment_method: "CASH" })
    await editToUnits(credit, 70, customer_id)
    await editToUnits(direct, 12)
    await spend(500.5)
    await voidExpense((await spend(7)).id)
  })
  const range = `from=${first}&to=${last}`
  const nothing = { sales: 0, profit: 0, expenses: 0, credits: 0, orders: 0 }
  const sold = { ...nothing, sales: 82_000, profit: 32_800, credits: 70_000 }
  expect(await read(`/dashboard/performance?${range}`)).toEqual({
    from: first,
    to: last,
    series: [
      { date: first, ...sold },
      { date: quiet, ...nothing },
      { date: last, ...nothing, expenses: 500.5 },
    ],
    totals: { ...sold, expenses: 500.5, margin: 40 },
  })

  // The same range now gains the 8 ordered units: 82 + 8 = 90. All of its sales lie on the first
  // day, so the report of that single day must agree with the totals.
  await countOrdersInReports()
  const { totals } = await read(`/dashboard/performance?${range}`)
  expect(totals).toMatchObject({ sales: 90_000, profit: 36_000, orders: 8000 })
  expect(await read(`/dashboard/today?date=${first}`)).toMatchObject({
    totalSales: totals.sales,
    salesProfit: totals.profit,
  })

  // The instalment of 50.000 less the refund of 30.000, beside the sale of 12.000.
  expect(await read(`/dashboard/expense-impact?${range}`)).toEqual({
    from: first,
    to: last,
    sales: 32_000,
    profit: 12_800,
    cost: 19_200,
    expenses: 500.5,
  })
  // With nothing to sum, the figures must come back as zeros and not as null.
  expect(await read(`/dashboard/expense-impact?from=${quiet}&to=${quiet}`)).toMatchObject({
    sales: 0,
    profit: 0,
    cost: 0,
    expenses: 0,
  })
})

test("without parameters every report ends on the business day", async () => {
  const { to: today, series } = await read("/dashboard/performance")
  // Midnight may pass between the request and this check, so the day before is accepted too.
  expect([daysBefore(businessToday(), 1), businessToday()]).toContain(today)
  expect(series).toHaveLength(7)
  const impact = await read("/dashboard/expense-impact")
  // Compared with the report's own end rather than a new reading of the clock, which could already
  // be in the next month.
  expect(impact.from).toBe(firstOfMonth(impact.to))
  const compared: ComparativeReportData = await read("/pos-reports/comparative")
  expect(compared).toMatchObject({
    granularity: "monthly",
    count: 2,
    offset: 0,
    toDate: true,
    canGoForward: false,
  })
  expect(compared.periods[1]!.to).toBe(compared.reference)
  // A whole leap year is the longest range allowed; one day more is refused in the last test.
  expect((await read("/dashboard/performance?from=2024-01-01&to=2024-12-31")).series).toHaveLength(366)
})

test("the hours are those of the shop's clock, and know no notes", async () => {
  const day = freshDay()
  await onDay(day, async () => {
    // The edit to 1 unit leaves a note, which this report does not read, so the ticket still
    // counts for 3000.
    await editToUnits(await sellUnits(3), 1)
    await sellUnits(2, { credit: 2000, customer_id: await addCustomer() })
    await voidTicket(await sellUnits(9))
    await orderUnits(8)
  })
  // Ten past midnight at the shop is 05:10 in UTC, and `created_at` lies years before. Landing in
  // hour 0 of this day proves that `sold_at` and the shop's clock decide.
  await addTicket(0.1, 0, { created_at: "2019-01-01T12:00Z", sold_at: `${day}T00:10-05:00` })
  const { hours, ...totals } = await read(`/reports/sales-by-hour?date=${day}`)
  expect(totals).toEqual({ date: day, total: 5000.1, count: 3 })
  expect([hours.length, hours[0], hours[1], hours[23]]).toEqual([
    24,
    { hour: 0, total: 0.1, count: 1 },
    { hour: 1, total: 0, count: 0 },
    { hour: 23, total: 5000, count: 2 },
  ])
})

describe("a comparison", () => {
  const compare = (query: string): Promise<ComparativeReportData> => read(`/pos-reports/comparative?${query}`)
  const byDay = (query: string): Promise<DayComparativeReportData> =>
    read(`/pos-reports/comparative/by-day?${query}`)

  // January holds a sale at a loss, 1000 against a cost of 1100. February's 10 units become 4
  // through an edit made on 31 March, and the order of 50 units must not show in any period.
  beforeAll(async () => {
    setCurrentUser(await addUser())
    await onDay("2021-01-31", async () => sell([item(await addProduct(), 1, 1000, 1100)]))
    const february = await onDay("2021-02-28", () => sellUnits(10))
    await onDay("2021-03-02", () => sellUnits(3))
    await onDay("2021-03-31", async () => {
      await editToUnits(february, 4)
      await sellUnits(2, { credit: 2000, customer_id: await addCustomer() })
      await orderUnits(50)
    })
  })

  // Unless an offset is given, the earlier periods stop after as many days as the current one has
  // run. 1 March 2025 is 59 days into its year, which in the leap year 2024 leads to 29 February.
  // Bad parameters are mixed in: `count=0` becomes 1, `count=x` the default of 2, and `offset=-4`
  // becomes 0.
  test.each([
    [
      "weekly",
      "2025-03-12",
      "",
      ["Sem. 3 Mar 03-03 03-05", "Sem. 10 Mar 03-10 03-12"],
      ["Lun", "Mar", "Mié"],
    ],
    [
      "weekly",
      "2025-01-05",
      "offset=1&count=0",
      ["Sem. 23 Dic 12-23 12-29"],
      ["Lun", "Mar", "Mié", "Jue", "Vie", "Sáb", "Dom"],
    ],
    [
      "biweekly",
      "2025-01-17",
      "count=3",
      [
        "2ª quincena Diciembre 2024 12-16 12-17",
        "1ª quincena Enero 2025 01-01 01-02",
        "2ª quincena Enero 2025 01-16 01-17",
      ],
      ["Día 1", "Día 2"],
    ],
    [
      "monthly",
      "2025-03-15",
      "count=x",
      ["Febrero 2025 02-01 02-15", "Marzo 2025 03-01 03-15"],
      ["Semana 1", "Semana 2", "Semana 3"],
    ],
    ["quarterly", "2025-05-15", "", ["T1 2025 01-01 02-14", "T2 2025 04-01 05-15"], ["Enero", "Febrero"]],
    ["semiannual", "2025-01-01", "offset=-4", ["S2 2024 07-01 07-01", "S1 2025 01-01 01-01"], ["Julio"]],
    ["annual", "2025-03-01", "", ["2024 01-01 02-29", "2025 01-01 03-01"], ["Enero", "Febrero"]],
  ])("%s up to %s %s", async (granularity, reference, more, periods, stretches) => {
    const report = await compare(`granularity=${granularity}&reference=${reference}&${more}`)
    // The years are cut from the dates, leaving month and day.
    expect(report.periods.map(({ label, from, to }) => `${label} ${from.slice(5)} ${to.slice(5)}`)).toEqual(
      periods,
    )
    expect(report.breakdown.map(({ label }) => label)).toEqual(stretches)
  })

  test("on 31 March ends February on its last day, and puts a note on the day of its sale", async () => {
    // Thirty days after 1 February would be 3 March, so that window is cut at the 28th.
    const { periods, breakdown } = await compare("reference=2021-03-31&count=3")
    // The percentage divides by the signed earlier figure: from -100 to 1600 is a rise of 1700,
    // given as -1700%.
    expect(periods).toMatchObject([
      { to: "2021-01-31", sales: 1000, cost: 1100, profit: -100, margin: -10, growth: null },
      {
        to: "2021-02-28",
        sales: 4000,
        profit: 1600,
        growth: { salesPct: 300, salesDelta: 3000, profitPct: -1700, profitDelta: 1700, marginDelta: 50 },
      },
      { to: "2021-03-31", sales: 5000, profit: 2000, growth: { salesPct: 25 } },
    ])
    // Rows are weeks counted from the start of each month, columns are January to March. 28
    // February is 27 days in and so in the fourth week; the 31sts are 30 days in and fall in the
    // fifth.
    expect(breakdown.map((row) => row.periods.map(({ sales }) => sales))).toEqual([
      [0, 0, 3000],
      [0, 0, 0],
      [0, 0, 0],
      [0, 4000, 0],
      [1000, 0, 2000],
    ])
    // February has no fifth week, so it answers with its first day and zeros. March then has
    // nothing to divide by, and its percentage is null while the difference remains.
    expect(breakdown[4]!.periods).toMatchObject([
      { from: "2021-01-29", to: "2021-01-31" },
      { from: "2021-02-01", to: "2021-02-01", growth: { salesPct: -100 } },
      { from: "2021-03-29", to: "2021-03-31", growth: { salesPct: null, salesDelta: 2000 } },
    ])
    // One step back from April ends on the whole of March, so the periods are the same as those
    // asked for on 31 March.
    expect(await compare("reference=2021-04-02&count=3&offset=1")).toMatchObject({
      periods,
      toDate: false,
      canGoForward: true,
    })
  })

  test("of one day takes the last of a month that is too short", async () => {
    // Day 45 is forced to 31 before the dates are made, and the one in March lies after the
    // reference without being cut.
    const { periods, ...asked } = await byDay("reference=2021-03-10&day=45&count=3")
    expect(asked).toEqual({ reference: "2021-03-10", day: 31, count: 3 })
    expect(periods).toMatchObject([
      { label: "31 Ene 2021", clamped: false, sales: 1000, growth: null },
      { label: "28 Feb 2021", date: "2021-02-28", requestedDay: 31, clamped: true, sales: 4000 },
      { label: "31 Mar 2021", clamped: false, sales: 2000, growth: { salesPct: -50 } },
    ])
    const dates = async (query: string) =>
      (await byDay(`reference=2025-01-15&${query}`)).periods.map(({ date }) => date)
    // An unreadable day falls back to that of the reference, here the 15th.
    expect(await dates("day=abc")).toEqual(["2024-12-15", "2025-01-15"])
    // Only the leading whole number is read, so 7.9 means 7.
    expect(await dates("day=7.9&count=1")).toEqual(["2025-01-07"])
    expect(await dates("day=0&count=99")).toHaveLength(12)
  })
})

const NO_DATE = "400 Formato de fecha inválido (YYYY-MM-DD)"

// 2024-01-01 to 2025-01-01 counts 367 days with both ends. The `%20` is a space, which is trimmed
// and refused, whereas an empty granularity would mean monthly. The month before 0001-01-01 falls
// in year 0.
test.each([
  ["/dashboard/performance?from=2025-02-30", NO_DATE],
  ["/dashboard/performance?from=2025-03-02&to=2025-03-01", '400 "to" no puede ser anterior a "from"'],
  ["/dashboard/expense-impact?from=2024-01-01&to=2025-01-01", "400 Rango máximo permitido: 366 días"],
  ["/reports/sales-by-hour?date=ayer", NO_DATE],
  [
    "/pos-reports/comparative?granularity=%20",
    "400 granularity inválida (weekly|biweekly|monthly|quarterly|semiannual|annual)",
  ],
  ["/pos-reports/comparative?reference=0001-01-01", NO_DATE],
  ["/pos-reports/comparative/by-day?reference=2025-3-5", NO_DATE],
] as const)("%s is refused", async (path, refusal) => {
  expect(refusalOf(await call(`GET ${path}`, { as: OWNER }))).toBe(refusal)
})
