import { expect, test } from "vitest"
import { addMoney } from "../../common/amounts.ts"
import { buildDayBreakdown } from "../../common/reports/day-breakdown.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { OWNER, startRestServer } from "../../tests/support/drivers/rest-server.ts"
import { addCashier } from "../../tests/support/fixtures/money.ts"
import { freshDay, onDay } from "../../tests/support/fixtures/past-days.ts"
import { advance, cash, MY_REGISTER, sell, transfer } from "../../tests/support/fixtures/sales.ts"
import { addBank, addCustomer, addProduct, cart, item } from "../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../database/data-source.ts"
import { runWithHttpUser } from "../identity/acting-user.ts"
import { editTicket } from "../sales/corrections/edits.ts"
import { voidTicket } from "../sales/corrections/voids.ts"
import { processCreditPayment } from "../sales/payments/instalments.ts"

useTestDatabase()
const call = await startRestServer()
const read = async (path: `/${string}`) => (await call(`GET ${path}`, { as: OWNER })).reply.payload

/** What each report says that a day sold, and earned with it. */
async function salesAndProfitOf(day: string): Promise<Record<string, [number, number]>> {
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
      await voidTicket((await sell(kilos(1), { customer_id })).id)
    }),
  )
  await onDay(later, () =>
    runWithHttpUser(berta, async () => {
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
  expect(figures).toEqual(Object.fromEntries(Object.keys(figures).map((name) => [name, [90_000, 35_999.84]])))
  const { tickets } = await read(`/reports/customers-rfm/day-tickets?customerId=${customer_id}&date=${day}`)
  expect(tickets.map((sold: Record<string, number>) => sold.profit)).toEqual(Array(4).fill(9999.95))
})

/** What each page shows as "Ganancia real" of one day. */
async function realProfitsOf(day: string): Promise<Record<string, number>> {
  const closure = await read(`/reports/daily-closure?date=${day}`)
  return {
    Inicio: (await read(`/dashboard/today?date=${day}`)).realProfit,
    meta: (await read(`/dashboard/break-even-progress?date=${day}`)).dayRealProfit,
    Resumen: buildDayBreakdown(closure).realProfit,
    "resumen extendido": (await read(`/reports/extended-summary?from=${day}&to=${day}`)).gananciaReal,
  }
}

test("a day has one real profit: credits earn as they are paid, couriers come off, and later days change nothing", async () => {
  const [earlier, day, later] = [freshDay(), freshDay(), freshDay()]
  const ana = await addCashier(1_000_000, 0, "Ana")
  const [rice, customer_id] = [
    await addProduct({ stock: 100 }),
    await addCustomer({ advance_balance: 50_000 }),
  ]
  await getDataSource()
    .insertInto("companies")
    .values({ name: "Tienda", owner_id: ana.user_id, break_even_amount: 1_000_000 })
    .execute()
  const send = async (path: `${string} /${string}`, body?: object) =>
    (await call(path, { as: ana, body })).reply.payload
  const company = await send("POST /delivery-companies", { name: "Beto", phones: [] })
  const deliver = (amount: number) =>
    send("POST /deliveries", {
      ...{ delivery_company_id: company.id, amount, payment_method: "cash_register" },
      ...{ destination_address: "Calle 1", recipient_name: "Marta" },
    })
  // Each unit sells at 10.000 and earns 4.000.
  const sellUnits = (count: number, paid: object) =>
    sell([item(rice, count, 10_000, 6000)], { ...paid, customer_id })
  const pay = (id: number, amount: number) =>
    processCreditPayment({ invoice_id: id, amount, payment_method: "CASH" })

  const old = await onDay(earlier, () =>
    runWithHttpUser(ana, () => sellUnits(5, { payments: [], credit: 50_000 })),
  )
  const { credit, delivery } = await onDay(day, () =>
    runWithHttpUser(ana, async () => {
      await sellUnits(10, { payments: [cash(100_000)] })
      await sellUnits(1, { payments: [advance(10_000)] })
      await pay(old.id, 10_000)
      await send("POST /expenses", { amount: 12_000, description: "Almuerzo", source_type: "cash_register" })
      return {
        credit: await sellUnits(6, { payments: [cash(30_000)], credit: 30_000 }),
        delivery: await deliver(3000),
      }
    }),
  )
  // 40.000 and 4.000 of what was paid at once, half of 24.000, a fifth of 20.000; less lunch and Beto.
  const agreed = { Inicio: 45_000, meta: 45_000, Resumen: 45_000, "resumen extendido": 45_000 }
  expect(await realProfitsOf(day)).toEqual(agreed)
  const closure = buildDayBreakdown(await read(`/reports/daily-closure?date=${day}`))
  expect(closure).toMatchObject({
    ...{ grossProfit: 64_000, variableExpenses: 15_000, uncollectedCreditProfit: 12_000 },
    ...{ earlierCreditProfit: 4000, profitNotInMoney: 4000 },
  })
  expect((await read(`/dashboard/today?date=${day}`)).newCredits).toMatchObject({
    ...{ total: 60_000, paid: 30_000, paidInCash: 30_000, paidProfit: 12_000 },
  })
  expect((await read(`/expenses?date_from=${day}&date_to=${day}`)).totalAmount).toBe(15_000)

  await onDay(later, () =>
    runWithHttpUser(ana, async () => {
      await pay(credit.id, 30_000)
      await send(`PUT /deliveries/${delivery.id}/archive`)
    }),
  )
  expect(await realProfitsOf(day)).toEqual(agreed)
  expect(new Set(Object.values(await realProfitsOf(later)))).toEqual(new Set([15_000]))
})
