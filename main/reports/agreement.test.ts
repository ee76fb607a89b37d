/*
 * Checks that ten readings of one day's sales and profit agree to the cent, using goods sold by
 * weight whose costs don't end on a cent. salesAndProfitOf asks the routes and brings their
 * differently named figures into pairs of sales and profit. The test sells on one day, takes goods
 * back on another and then compares all pairs with one expected pair, so a report that rounds at
 * another step stands out by name.
 */
import { expect, test } from "vitest"
import { addMoney } from "../../common/amounts.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { OWNER, startRestServer } from "../../tests/support/drivers/rest-server.ts"
import { addCashier } from "../../tests/support/fixtures/money.ts"
import { freshDay, onDay } from "../../tests/support/fixtures/past-days.ts"
import { cash, MY_REGISTER, sell, transfer } from "../../tests/support/fixtures/sales.ts"
import { addBank, addCustomer, addProduct, cart, item } from "../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../database/data-source.ts"
import { runWithHttpUser } from "../identity/acting-user.ts"
import { editTicket } from "../sales/corrections/edits.ts"
import { voidTicket } from "../sales/corrections/voids.ts"

useTestDatabase()
const call = await startRestServer()
const read = async (path: `/${string}`) => (await call(`GET ${path}`, { as: OWNER })).reply.payload

/** What each report says that a day sold, and earned with it. */
async function salesAndProfitOf(day: string): Promise<Record<string, [number, number]>> {
  // The routes name their range in two ways, so the same single day is spelled out for both.
  const [range, dates] = [`from=${day}&to=${day}`, `dateFrom=${day}&dateTo=${day}`]
  const closure = await read(`/reports/daily-closure?date=${day}`)
  const today = await read(`/dashboard/today?date=${day}`)
  const cashiers = (await read(`/dashboard/today-by-cashier?date=${day}`)).totals
  const { ventas } = await read(`/reports/extended-summary?${range}`)
  const list = await read(`/pos-reports/sales?${dates}`)
  const brief = (await read(`/pos-reports/dashboard-sales?${dates}`)).summary
  const chart = (await read(`/dashboard/performance?${range}`)).totals
  const [compared] = (await read(`/pos-reports/comparative/by-day?reference=${day}&count=1`)).periods
  const [customer] = (await read(`/reports/customers-rfm?${range}`)).customers
  // The filter keeps sales that had goods returned, which here are the four that count. Their rows
  // are added up to check that the list's lines match its own summary.
  const standing = (await read(`/pos-reports/sales?${dates}&ticketTypes=SALE&noteFilter=PARTIAL_VOID`))
    .tickets
  const sumOfRows = (figure: string) =>
    addMoney(...standing.map((row: Record<string, number>) => row[figure]))
  return {
    closure: [
      addMoney(closure.directSalesTotal, closure.creditsBreakdown.newCreditsTotal),
      closure.salesProfit,
    ],
    today: [today.totalSales, today.salesProfit],
    cashiers: [cashiers.totalSales, cashiers.profit],
    extended: [ventas.total, ventas.ganancia],
    list: [list.summary.total_revenue, list.summary.total_profit],
    rowsOfTheList: [sumOfRows("consolidatedTotal"), sumOfRows("profit")],
    brief: [brief.total_revenue, brief.total_profit],
    chart: [chart.sales, chart.profit],
    compared: [compared.sales, compared.profit],
    customer: [customer.totalAmount, customer.totalProfit],
  }
}

test("every report gives a day the same sales and profit to the cent, also after weighed goods came back", async () => {
  const [day, later] = [freshDay(), freshDay()]
  const [ana, berta] = [await addCashier(1_000_000, 0, "Ana"), await addCashier(1_000_000, 0, "Berta")]
  const [cheese, customer_id, bank] = [await addProduct({ stock: 100 }), await addCustomer(), await addBank()]
  // The quarter of a kilo that comes back cost 1.500,005, and half a sale 7.500,025.
  const kilos = (weight: number) => [item(cheese, weight, 10_000, 6000.02)]
  // Four ways to settle the same 25.000: cash with change, a transfer, half and half, and 10.000
  // down with 15.000 on credit. Halves and parts make the profit fall on fractions of a cent.
  const terms = [
    { payments: [cash(50_000, 25_000)] },
    { payments: [transfer(25_000, bank)] },
    { payments: [cash(20_000, 7500), transfer(12_500, bank)] },
    { payments: [cash(10_000)], credit: 15_000 },
  ]
  const sales: number[] = []
  await onDay(day, () =>
    runWithHttpUser(ana, async () => {
      for (const paid of terms) sales.push((await sell(kilos(2.5), { ...paid, customer_id })).id)
      // A voided sale of the same customer must leave no trace in the figures.
      await voidTicket((await sell(kilos(1), { customer_id })).id)
    }),
  )
  await onDay(later, () =>
    runWithHttpUser(berta, async () => {
      // A quarter of a kilo comes back from each sale, which leaves 2,25 kilos or 22.500. It
      // happens on another day and under another cashier, yet it must lower the day of the sale.
      const returned = { ...cart(kilos(2.25), { customer_id }), credit_correction_source: MY_REGISTER }
      for (const id of sales) await editTicket(id, returned)
    }),
  )

  // As a till did that took the profit of goods sold by amount from their rounded weight.
  await getDataSource()
    .updateTable("sale_invoices")
    .set((sale) => ({ profit: sale("profit", "-", 0.94) }))
    .where("id", "in", sales)
    .execute()

  const figures = await salesAndProfitOf(day)
  // Four sales of 22.500 make 90.000. Each earned 25.000 - 15.000,05 = 9.999,95; the return takes
  // 2.500 less its cost rounded to 1.500,01, so 999,99. That leaves 8.999,96, and four times that
  // is 35.999,84. The stored profit was lowered by 0,94 just before, so a report that trusts that
  // column fails here.
  expect(figures).toEqual(Object.fromEntries(Object.keys(figures).map((name) => [name, [90_000, 35_999.84]])))
  const { tickets } = await read(`/reports/customers-rfm/day-tickets?customerId=${customer_id}&date=${day}`)
  // The customer's tickets show the profit as sold, before the return: 25.000 - 15.000,05.
  expect(tickets.map((sold: Record<string, number>) => sold.profit)).toEqual(Array(4).fill(9999.95))
})
