/*
 * Checks the credits report and the customer habits report over REST against a test database. Each
 * group first makes its own sales on fixed past days, in hooks that run before its tests, and the
 * tests then just read. Sales are told apart by their number of units at 1000 each, so an amount
 * shows which sale it came from. The last table covers requests that must be refused.
 */
import { beforeAll, describe, expect, test } from "vitest"
import { businessToday, daysBefore } from "../../../common/business-day.ts"
import type { CreditsReportData } from "../../../common/reports/credits-report.ts"
import type { CustomerRfmReport } from "../../../common/reports/customer-rfm.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { onDay } from "../../../tests/support/fixtures/past-days.ts"
import { useUnitSales } from "../../../tests/support/fixtures/reported-sales.ts"
import { addCustomer, addProduct, addUser, cart, item } from "../../../tests/support/fixtures/shop.ts"
import { setCurrentUser } from "../../identity/acting-user.ts"
import { voidTicket } from "../../sales/corrections/voids.ts"
import { processPayment } from "../../sales/payments/collection.ts"
import { processCreditPayment } from "../../sales/payments/instalments.ts"
import { createOrder } from "../../sales/tickets/orders.ts"

useTestDatabase()
const call = await startRestServer()
const { sellUnits, orderUnits, editToUnits } = useUnitSales()
// The credits below are made by calling the modules directly, not over REST, so the acting user is
// set by hand. A hook at the top level runs before those inside the groups.
beforeAll(async () => setCurrentUser(await addUser()))

/**
 * Hands back the payload alone; the refusals at the end use call itself, since they need the whole
 * answer.
 */
const read = async (path: `/${string}`) => (await call(`GET /reports${path}`, { as: OWNER })).reply.payload

describe("the credits", () => {
  const creditsOf = (query: string): Promise<CreditsReportData> => read(`/credits?${query}`)

  beforeAll(async () => {
    const [product, customer_id] = [await addProduct(), await addCustomer()]
    // Makes an order and then settles it with no money and the whole amount on credit: 2 units
    // give a credit of 2000. A paid amount above 0 follows as a cash instalment.
    async function lend(units: number, due_date: string, paid = 0, customer_name = "Marta Gil") {
      const { invoice_id } = await createOrder(cart([item(product, units)], { customer_id, customer_name }))
      const amount_due = units * 1000
      await processPayment({
        invoice_id,
        amount_due,
        payments: [],
        is_credit: true,
        credit_amount: amount_due,
        due_date,
      })
      if (paid) await processCreditPayment({ invoice_id, amount: paid, payment_method: "CASH" })
      return invoice_id
    }
    // Taken outside onDay, so these credits are past due when the tests run, while the one due in
    // 2999 is not.
    const yesterday = daysBefore(businessToday(), 1)
    await onDay("2020-03-01", () => lend(1, yesterday, 1000))
    await onDay("2020-03-02", () => lend(2, yesterday, 500.25, "Hernán MEJÍA"))
    await onDay("2020-03-03", () => lend(3, "2999-01-01"))
    await onDay("2020-03-04", async () => voidTicket(await lend(4, yesterday)))
  })

  // A blank search, a repeated search parameter and a lone dateFrom filter nothing. "n mej" finds
  // "Hernán MEJÍA" across the space and whatever the case. The sale of 1 unit is also past its due
  // date, but it is paid in full and so is neither owed nor overdue.
  test.each([
    ["status=ALL&dateFrom=2020-03-03&search=%20", [3, 2, 1]],
    ["dateFrom=2020-03-02&dateTo=2020-03-02", [2]],
    ["search=n%20mej", [2]],
    ["search=x&search=y", [3, 2, 1]],
    ["status=OWED", [3, 2]],
    ["status=OVERDUE", [2]],
    ["status=PAID", [1]],
    ["status=paid", []],
  ])("?%s", async (query, thousands) => {
    const { credits, summary } = await creditsOf(query)
    expect(credits.map(({ totalAmount }) => totalAmount / 1000)).toEqual(thousands)
    expect(summary.total_credits_count).toBe(thousands.length)
  })

  test("add up to the cent, without those of voided sales", async () => {
    // The lists hold 1000, 2000 and 3000, of which 1000 and 500.25 are paid, leaving 4499.75. The
    // voided 4000 appears in no figure.
    const { credits, summary } = await creditsOf("")
    expect(summary).toEqual({
      total_credits_count: 3,
      pending_count: 1,
      partial_count: 1,
      paid_count: 1,
      total_amount: 6000,
      total_paid: 1500.25,
      total_balance: 4499.75,
    })
    // This sale was made on the business day of 3 March, though its moment already reads 4 March
    // in UTC.
    expect(credits[0]).toMatchObject({
      customerName: "Marta Gil",
      createdBy: "Ana Ruiz",
      createdAt: "2020-03-04T04:30:00.000Z",
      status: "PENDING",
      dueDate: "2999-01-01",
    })
  })
})

describe("a customer's habits", () => {
  const until = (to: string): Promise<CustomerRfmReport> => read(`/customers-rfm?from=2021-01-01&to=${to}`)
  let regular: number
  let passerBy: number

  beforeAll(async () => {
    passerBy = await addCustomer({ name: "Hernán" })
    regular = await addCustomer({ phone: "300" })
    const buy = (units: number, customer_id = regular) => sellUnits(units, { customer_id })
    // One day before the range that the tests ask for, so these 50 units must not show up in any
    // total.
    await onDay("2020-12-31", () => buy(50))
    const edited = await onDay("2021-01-01", () => buy(10))
    // Two sales to the regular customer on one day count as two tickets but one purchase date. The
    // 99 units name no customer and must stay out of the report.
    await onDay("2021-01-11", async () => [
      await buy(1),
      await buy(2),
      await buy(5, passerBy),
      await sellUnits(99),
    ])
    // Of these three just the 4 units count: the 9 are voided and the 8 are still an order.
    await onDay("2021-01-21", async () => [
      await buy(4),
      await voidTicket(await buy(9)),
      await orderUnits(8, regular),
    ])
    // The edit comes months after the range, yet it lowers the total of 1 January, because the
    // notes count on the day of the sale they correct.
    await onDay("2021-06-01", () => editToUnits(edited, 7, regular))
  })

  test("are measured by business days and net of notes, the best customer first", async () => {
    const { customers, referenceDate } = await until("2021-01-21")
    expect(referenceDate).toBe("2021-01-21")
    // The regular customer's days of 7000, 3000 and 4000 make 14,000, and a cost of 600 a unit
    // leaves 5600, a margin of 40. The other customer spent 5000 and so comes second.
    expect(customers).toEqual([
      {
        ...{
          customerId: regular,
          customerName: "Marta Gil",
          phone: "300",
          docNumber: null,
          purchaseDates: 3,
          ticketCount: 4,
        },
        ...{ lastPurchaseDate: "2021-01-21", daysSinceLast: 0, avgPeriodDays: 10, overdue: false },
        ...{ totalAmount: 14_000, totalCost: 8400, totalProfit: 5600, totalMargin: 40 },
        dailyBreakdown: [
          { date: "2021-01-21", total: 4000, cost: 2400, ticketCount: 1 },
          { date: "2021-01-11", total: 3000, cost: 1800, ticketCount: 2 },
          { date: "2021-01-01", total: 7000, cost: 4200, ticketCount: 1 },
        ],
      },
      expect.objectContaining({ customerId: passerBy, avgPeriodDays: null, daysSinceLast: 10 }),
    ])
  })

  test("are overrun after one and a half periods, and never by who came once", async () => {
    const overdue = async (to: string) => (await until(to)).customers.map((customer) => customer.overdue)
    // The last purchase was on 21 January and the average is 10 days, so the limit of 15 is
    // reached on 5 February and passed on the 6th.
    expect([await overdue("2021-02-05"), await overdue("2021-02-06")]).toEqual([
      [false, false],
      [true, false],
    ])
  })

  test("lead to the tickets of each day, as they were sold", async () => {
    const ticketsOf = async (day: string) =>
      (await read(`/customers-rfm/day-tickets?customerId=${regular}&date=${day}`)).tickets
    // The amounts from before the edit, 10 units instead of the 7 in the breakdown, with hasNotes
    // to tell of the change.
    expect(await ticketsOf("2021-01-01")).toMatchObject([
      { total: 10_000, cost: 6000, profit: 4000, hasNotes: true },
    ])
    expect(await ticketsOf("2021-01-11")).toMatchObject([{ total: 1000, hasNotes: false }, { total: 2000 }])
    expect(await ticketsOf("2021-01-21")).toHaveLength(1)
  })

  test("are of the last ninety days unless others are named, 1100 at most", async () => {
    const { from, to, customers } = await read("/customers-rfm")
    // The sales are all years old, so the default span finds no customers.
    expect([from, customers]).toEqual([daysBefore(to, 90), []])
    // From 1 January 2021 to 5 January 2024 is exactly 1100 days with both ends counted. One day
    // more is refused in the table below.
    expect((await until("2024-01-05")).customers).toHaveLength(2)
  })
})

// 30 February has the right shape but is no real day, so these cases check the calendar and not
// just the format.
test.each([
  ["credits?dateFrom=2025-02-30", "Formato de fecha inválido (YYYY-MM-DD)"],
  ["customers-rfm?from=2021-01-01&to=2024-01-06", "Rango máximo permitido: 1100 días (~3 años)"],
  ["customers-rfm/day-tickets?customerId=1.5&date=2025-01-01", "customerId inválido"],
  ["customers-rfm/day-tickets?customerId=1&date=2025-02-30", "date inválida (YYYY-MM-DD)"],
])("%s is refused", async (path, refusal) => {
  expect(refusalOf(await call(`GET /reports/${path}`, { as: OWNER }))).toBe(`400 ${refusal}`)
})
