/*
 * Plays a month of sales, credits, edits, voids, purchases and expenses, then asks several pages
 * for the same quantity and requires one answer. No total is written down here: a test fails when
 * pages differ or when they agree on zero. The month is built once in `beforeAll` and the tests
 * only read it. `QUANTITIES` therefore holds functions, whose requests go out when their own test
 * runs.
 */
import { beforeAll, expect, test } from "vitest"
import { addMoney } from "../../common/amounts.ts"
import type { DayText } from "../../common/business-day.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { addCashier } from "../../tests/support/fixtures/money.ts"
import { freshDay, onDay } from "../../tests/support/fixtures/past-days.ts"
import { line, openPurchasing } from "../../tests/support/fixtures/purchases.ts"
import { advance, cash, MY_REGISTER, sell, transfer } from "../../tests/support/fixtures/sales.ts"
import { addBank, addCustomer, addProduct, addWallet, cart, item } from "../../tests/support/fixtures/shop.ts"
import { type CurrentUser, setCurrentUser } from "../identity/acting-user.ts"
import { processPayment } from "../sales/payments/collection.ts"
import { createOrder } from "../sales/tickets/orders.ts"

// Pages that show one quantity agree on it, after a month with all that belongs to one.

useTestDatabase()
const { send, owe, pay, payFreight, edit } = await openPurchasing()

// biome-ignore lint/suspicious/noExplicitAny: each page has a record of its own
type Row = Record<string, any>

/**
 * The first and the last of these bound the ranges below, so the days have to come in ascending
 * order.
 */
const days: DayText[] = Array.from({ length: 30 }, freshDay)
const [first, second, last] = [days[0]!, days[1]!, days.at(-1)!]
/**
 * The same span under two pairs of names: /reports and /dashboard read `from` and `to`,
 * /pos-reports reads `dateFrom` and `dateTo`.
 */
const range = `from=${first}&to=${last}`
const dates = `dateFrom=${first}&dateTo=${last}`
let ana: CurrentUser
/** Taken on the second day and collected on the third. */
const LATE_ORDER = 4000
/** One sale that was paid with an advance, and one whose transfer never came. */
const withApart = (sales: number) => addMoney(sales, 2000, 3000)

// The days are awaited one after another because later ones change what earlier ones made: the
// purchase of day 1 is edited on day 3, and the credit of day 2 gets a payment on day 9.
beforeAll(async () => {
  ana = await addCashier(1_000_000)
  setCurrentUser(ana)
  const [bank, wallet, rice] = [
    await addBank(500_000),
    await addWallet(5_000_000),
    await addProduct({ stock: 500 }),
  ]
  // Marta needs the balance for the sale that she pays with an advance on the first day.
  const [marta, rosa] = [await addCustomer({ advance_balance: 50_000 }), await addCustomer({ name: "Rosa" })]
  // Names the wallet that takes back what a supplier returns; `both` adds the same for the
  // carrier, whose freight is refunded apart from the goods.
  const into = { refund_source_type: "wallet", refund_source_id: wallet } as const
  const both = { ...into, refund_carrier_source_type: "wallet", refund_carrier_source_id: wallet } as const
  // Replaces the whole cart of a sale. The register is named for either direction, so the
  // correction may give money back or charge more.
  const correct = (id: number, quantity: number, customer_id: number, price = 1000) =>
    send(`PUT /sales/${id}`, {
      ...cart([item(rice, quantity, price)], { customer_id }),
      credit_correction_source: MY_REGISTER,
      debit_correction_source: MY_REGISTER,
    })
  const [d1, d2, d3, d9, d10, d20] = [days[0]!, days[1]!, days[2]!, days[8]!, days[9]!, days[19]!]

  const bought = await onDay(d1, async () => {
    await sell([item(rice, 10)], { customer_id: marta })
    // Six at 1000, split into 2000 in cash and 4000 by transfer: one sale with two methods.
    await sell([item(rice, 6)], { customer_id: rosa, payments: [cash(2000), transfer(4000, bank)] })
    // These 2000 come out of the advance, not in as money. They are the first amount that
    // `withApart` adds.
    await sell([item(rice, 2)], { customer_id: marta, payments: [advance(2000)] })
    await send("POST /expenses", {
      amount: 700,
      description: "Hielo",
      source_type: "wallet",
      source_id: wallet,
    })
    // Goods for 50,000 and freight for 4000, both paid in full, so that the edit on day 3 has
    // money to bring back from supplier and carrier.
    const purchase = await owe(50_000, 4000)
    await pay(purchase, 50_000, wallet)
    await payFreight(purchase, 4000, wallet)
    return purchase
  })
  // Of the 9000 sold to Rosa 8000 stays on credit. The order is only taken here, four at 1000, and
  // that is why the quantity "sales by the day of the order" looks at this day.
  const { credit, order, returned } = await onDay(d2, async () => ({
    credit: await sell([item(rice, 9)], { customer_id: rosa, credit: 8000 }),
    order: await createOrder(cart([item(rice, 4)], { customer_id: marta })),
    returned: await sell([item(rice, 8)], { customer_id: marta }),
  }))
  await onDay(d3, async () => {
    // Collecting the order a day later moves its 4000 to this day for the pages that go by the
    // payment.
    await processPayment({
      invoice_id: order.invoice_id,
      amount_due: LATE_ORDER,
      payments: [cash(LATE_ORDER)],
      is_credit: false,
      credit_amount: 0,
    })
    // Two edits of one sale: from eight to five gives back 3000, then 900 instead of 1000 gives
    // back 500 more. Of the 8000 there remain 4500.
    await correct(returned.id, 5, marta)
    await correct(returned.id, 5, marta, 900)
    // The goods fall from 50,000 to 30,000 and the freight from 4000 to 1000, below what was
    // already paid for each.
    await edit(bought, {
      lines: [line(bought.lines[0]!.product_id, 1, 30_000)],
      transport_cost: 1000,
      ...both,
    })
    // Sold and voided on the same day, so no page may count its 3000.
    await send(`POST /sales/${(await sell([item(rice, 3)])).id}/void`, {})
  })
  await onDay(d9, async () => {
    // Leaves 5500 of Rosa's 8000 to be paid.
    await send("POST /credits", { invoice_id: credit.id, amount: 2500, payment_method: "CASH" })
    // Its only payment is deleted right after. The sale stands with 3000 due and without a credit:
    // the second amount of `withApart`, and one of the sales that wait for their money.
    const lost = await sell([item(rice, 3)], { customer_id: rosa, payments: [transfer(3000, bank)] })
    await send(`DELETE /sales/${lost.id}/payments/${lost.paymentIds[0]}`)
    // The goods were paid and the freight of 700 was not, so archiving has to deal with a refund
    // and with an open debt to the carrier at once.
    await send(`PUT /purchases/${(await pay(await owe(9000, 700), 9000, wallet)).id}/archive`, into)
  })
  await onDay(d10, async () => {
    // Pays the goods in full but only 1000 of the 3000 for freight, which leaves the carrier 2000
    // short.
    const purchase = await owe(20_000, 3000)
    await payFreight(await pay(purchase, 20_000, wallet), 1000, wallet)
  })
  await onDay(d20, async () => {
    // Leaves 10,000 owed to the supplier; without a partial payment like this, that quantity could
    // come to zero.
    await pay(await owe(15_000), 5000, wallet)
    await sell([item(rice, 1)])
  })
})

const sumOf = (rows: Row[], figure: (row: Row) => number) => addMoney(...rows.map(figure))
/** What a page of single days comes to. */
const eachDay = async (path: `/${string}`, figure: (page: Row) => number) =>
  sumOf(await Promise.all(days.map((day) => send(`GET ${path}?date=${day}`))), figure)
const read = async (path: `/${string}`, figure: (page: Row) => number) => figure(await send(`GET ${path}`))
/** What the pages of single records come to. */
const each = async (
  list: `/${string}`,
  path: (id: number) => `/${string}`,
  figure: (page: Row) => number,
) => {
  // The list serves only for its ids. Each figure comes from the record's own page, which may work
  // it out in another way than the list does.
  const rows: Row[] = await send(`GET ${list}`)
  return sumOf(await Promise.all(rows.map(({ id }) => send(`GET ${path(id)}`))), figure)
}

/**
 * Adds one column over the rows of a list, to set it against a total that another page gives.
 */
const debts = (path: `/${string}`, figure: string) =>
  read(path, (rows) => sumOf(rows as Row[], (row) => row[figure]))
/**
 * Both debts and payments are read from this one list: `credit` is the supplier's side and
 * `carrier_credit` the carrier's, which a purchase may lack.
 */
const purchases = (figure: (purchase: Row) => number) =>
  read("/purchases?showAll=true", (rows) => sumOf(rows as Row[], figure))

/** By quantity, what each page says of it. */
const QUANTITIES: Record<string, () => Record<string, Promise<number>>> = {
  "sales by the day of the payment": () => ({
    Inicio: eachDay("/dashboard/today", (day) => day.totalSales),
    gráfica: read(`/dashboard/performance?${range}`, ({ totals }) => totals.sales),
    "resumen extendido": read(`/reports/extended-summary?${range}`, ({ ventas }) => ventas.total),
    extracto: read(
      `/pos-reports/sales?${dates}&dateField=sold_at&showDeleted=true`,
      ({ summary }) => summary.total_revenue,
    ),
    // Whose pages say that only the home page has the sales that were not paid in money.
    Resumen: eachDay("/reports/daily-closure", (day) =>
      addMoney(day.directSalesTotal, day.creditsBreakdown.newCreditsTotal),
    ).then(withApart),
    Cajeros: eachDay("/dashboard/today-by-cashier", (day) => day.totals.totalSales).then(withApart),
  }),
  "sales by the day of the order": () => ({
    Ventas: read(
      `/pos-reports/sales?dateFrom=${second}&dateTo=${second}`,
      ({ summary }) => summary.total_revenue,
    ),
    Clientes: read(`/reports/customers-rfm?from=${second}&to=${second}`, ({ customers }) =>
      sumOf(customers, (customer) => customer.totalAmount),
    ),
    // Which says that it goes by the payment: the order of 4.000 was collected a day later.
    Inicio: read(`/dashboard/today?date=${second}`, (day) => addMoney(day.totalSales, LATE_ORDER)),
  }),
  "expenses, without rent and wages": () => ({
    Inicio: eachDay("/dashboard/today", (day) => day.expenses),
    Resumen: eachDay("/reports/daily-closure", (day) => day.expensesTotal),
    gráfica: read(`/dashboard/performance?${range}`, ({ totals }) => totals.expenses),
    "resumen extendido": read(`/reports/extended-summary?${range}`, ({ gastos }) => gastos.total),
  }),
  "payments to suppliers": () => ({
    Inicio: eachDay("/dashboard/today", (day) => day.purchases.paymentsTotal),
    "resumen extendido": read(`/reports/extended-summary?${range}`, ({ compras }) =>
      addMoney(compras.pagosEfectivo, compras.pagosElectronicos),
    ),
    Compras: purchases(({ credit }) => credit.paid_amount),
  }),
  "payments to carriers": () => ({
    Resumen: eachDay("/reports/daily-closure", (day) => day.carrierPaymentsTotal),
    "resumen extendido": read(
      `/reports/extended-summary?${range}`,
      ({ compras }) => compras.abonosTransportistas,
    ),
    Compras: purchases(({ carrier_credit }) => carrier_credit?.paid_amount ?? 0),
    "cada transportista": each(
      "/carriers",
      (id) => `/carriers/${id}`,
      (carrier) => carrier.paid_total,
    ),
  }),
  "what suppliers are owed": () => ({
    Inicio: read(`/dashboard/today?date=${last}`, (day) => day.purchases.supplierDebt),
    "resumen extendido": read(`/reports/extended-summary?${range}`, ({ compras }) => compras.saldosPorPagar),
    Proveedores: read("/suppliers/analytics", (all) => all.total_debt),
    "cada proveedor": debts("/suppliers", "accumulated_debt"),
    Compras: purchases(({ credit }) => credit.balance),
  }),
  "what carriers are owed": () => ({
    Transportistas: read("/carriers/analytics", (all) => all.total_pending_debt),
    "cada transportista": debts("/carriers", "pending_balance"),
    Compras: purchases(({ carrier_credit }) => carrier_credit?.balance ?? 0),
  }),
  "what customers owe on credit": () => ({
    Cartera: read("/reports/credits", ({ summary }) => summary.total_balance),
    Resumen: read(`/reports/daily-closure?date=${first}`, (day) => day.totalPendingCredits.balance),
    "resumen extendido": read(`/reports/extended-summary?${range}`, ({ cartera }) => cartera.balance),
    Clientes: debts("/customers", "debt"),
    "cada cliente": each(
      "/customers",
      (id) => `/customers/${id}/sales-history`,
      ({ invoices }) => sumOf(invoices, (sale) => sale.creditBalance),
    ),
  }),
  "how many sales wait for their money": () => ({
    Ventas: read(
      `/pos-reports/sales?${dates}`,
      ({ tickets }) =>
        (tickets as Row[]).filter((row) => row.rowType === "INVOICE" && row.balanceDue > 0).length,
    ),
    "cada cliente": each(
      "/customers",
      (id) => `/customers/${id}/sales-history`,
      ({ invoices }) => (invoices as Row[]).filter((sale) => !sale.isPaid).length,
    ),
  }),
  "money in all accounts": () => ({
    Tesorería: read("/treasury/accounts", (all) =>
      sumOf([...all.cashRegisters, ...all.banks, ...all.wallets], (account) => account.balance),
    ),
    Inicio: read(`/dashboard/today?date=${last}`, (day) => day.cashAccounts.totals.grand),
    "resumen extendido": read(`/reports/extended-summary?${range}`, ({ cajas }) => cajas.totales.total),
  }),
}

// The names are read while the tests are being collected, before `beforeAll` has run; no request
// goes out until the entry is called inside the test.
test.each(Object.keys(QUANTITIES))("%s: the pages agree", async (name) => {
  // This call starts the requests of every page at once, and the next step waits for them all.
  const pages = Object.entries(QUANTITIES[name]!())
  const said = Object.fromEntries(
    await Promise.all(pages.map(async ([page, figure]) => [page, await figure] as const)),
  )
  // The first page serves as the measure for the others, not as the one known to be right.
  const [common] = Object.values(said)
  // Pages that all miss the rows would agree on 0, so a zero counts as a failure.
  expect(common).not.toBe(0)
  // Comparing whole records makes a failure show the page names beside their figures.
  expect(said).toEqual(Object.fromEntries(pages.map(([page]) => [page, common])))
})
