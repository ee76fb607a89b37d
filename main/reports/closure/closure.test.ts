/*
 * Puts sales, credits, orders, expenses and purchases on days of their own and compares what the
 * closure, today's summary, the cashiers' summary and the extended summary then say. The work runs
 * inside onDay, and the reports are read afterwards, so an earlier day may already show what a
 * later one did to its sales. Database, customer, bank and wallet are shared, which is why the
 * tests take new days from freshDay and compare shop-wide balances with an earlier reading. Where
 * two reports count the same money differently, both figures are stated.
 */
import { beforeAll, describe, expect, test } from "vitest"
import { businessToday, firstOfMonth } from "../../../common/business-day.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import type { CorrectionSourceRef } from "../../../common/sales/edits.ts"
import type { Tender } from "../../../common/sales/tender.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { freshDay, onDay } from "../../../tests/support/fixtures/past-days.ts"
import { line, openPurchasing } from "../../../tests/support/fixtures/purchases.ts"
import { countOrdersInReports } from "../../../tests/support/fixtures/reported-sales.ts"
import {
  advance,
  cash,
  MY_REGISTER,
  sell,
  transfer,
  useFreshSeller,
} from "../../../tests/support/fixtures/sales.ts"
import {
  addBank,
  addCustomer,
  addProduct,
  addUser,
  addWallet,
  cart,
  item,
} from "../../../tests/support/fixtures/shop.ts"
import { addPayment, addTicket } from "../../../tests/support/fixtures/sold-tickets.ts"
import { inSnapshot } from "../../database/transaction.ts"
import { runWithHttpUser } from "../../identity/acting-user.ts"
import { editTicket } from "../../sales/corrections/edits.ts"
import { voidTicket } from "../../sales/corrections/voids.ts"
import { processPayment } from "../../sales/payments/collection.ts"
import { processCreditPayment } from "../../sales/payments/instalments.ts"
import { deleteSalePayment } from "../../sales/payments/payment-reversal.ts"
import { addPaymentToSale } from "../../sales/payments/top-up.ts"
import { createOrder } from "../../sales/tickets/orders.ts"
import { parseDateRange } from "../../service-access/rest/date-range.ts"
import { createExpense, voidExpense } from "../../treasury/expenses/expenses.ts"
import { createFixedExpense } from "../../treasury/expenses/fixed-expenses.ts"
import { listPeriods, payPeriods } from "../../treasury/expenses/period-payments.ts"
import { fetchRealProfit } from "../real-profit.ts"
import { buildTodayByCashier as byCashier } from "./cashier-summary.ts"
import { buildDailyClosureResult as closureOf } from "./daily-closure.ts"
import { buildExtendedSummaryResult as extendedOf } from "./extended-summary.ts"
import { buildTodaySummary as todayOf } from "./today-summary.ts"

useTestDatabase()
const seller = useFreshSeller()
const call = await startRestServer()
const purchasing = await openPurchasing()

let product: number, customer_id: number, bank: number, wallet: number
beforeAll(async () => {
  // Stock and balances are far larger than what the tests use up, so that no sale, advance or
  // expense fails for lack of them.
  product = await addProduct({ stock: 100_000 })
  customer_id = await addCustomer({ advance_balance: 10_000_000 })
  bank = await addBank(10_000_000)
  wallet = await addWallet(10_000_000)
})

/** Each sells at 10.000 and costs 6.000. */
const units = (count: number) => [item(product, count, 10_000, 6000)]
/**
 * The standard sale: 100.000 that cost 60.000, so a profit of 40.000 or 40 %. Payments and credit
 * together must make up the 100.000.
 */
const sellTen = (payments: Tender[], credit = 0) => sell(units(10), { payments, credit, customer_id })
const to = (bank_name: string | null, amount: number) => ({ ...transfer(amount, bank), bank_name })
/**
 * Sets the sale to a new count of units. Fewer units give a credit note and more a debit note; the
 * same account serves for both, and without one the note names none.
 */
const edit = (id: number, count: number, account?: CorrectionSourceRef) =>
  editTicket(id, {
    ...cart(units(count), { customer_id }),
    credit_correction_source: account,
    debit_correction_source: account,
  })
const pay = (invoice_id: number, amount: number) =>
  processCreditPayment({ invoice_id, amount, payment_method: "CASH" })
const account = (type: "bank" | "wallet", name: string) => ({
  type,
  id: type === "bank" ? bank : wallet,
  name,
})
/**
 * Orders are left out here, whatever the shop's setting says.
 */
const realProfitOf = async (from: string, until = from) =>
  (await inSnapshot((tx) => fetchRealProfit(tx, parseDateRange(from, until), false))).toNumber()

describe("the money of a sale of 100.000 that cost 60.000", () => {
  interface Case {
    name: string
    paid: () => Tender[]
    /** The units that an edit leaves, and the account that it names. */
    edited?: () => [number, CorrectionSourceRef?]
    cash: number
    /**
     * The reports' list is compared in this order too, so the larger amount has to be written
     * first.
     */
    banks: Record<string, number>
    profit: number
  }

  test.each<Case>([
    {
      name: "change beside a transfer",
      // Cash counts without its change: 100.000 handed over less 40.000 given back is 60.000.
      paid: () => [cash(100_000, 40_000), to("A", 40_000)],
      cash: 60_000,
      banks: { A: 40_000 },
      profit: 40_000,
    },
    {
      name: "banks without a name",
      // A missing name and a blank one are the same unknown bank: 30.000 and 30.000 under one
      // heading.
      paid: () => [to(null, 30_000), to("", 30_000), to("A", 40_000)],
      cash: 0,
      banks: { "Sin especificar": 60_000, A: 40_000 },
      profit: 40_000,
    },
    {
      name: "two payments in cash, refunded from a bank",
      paid: () => [cash(60_000), cash(50_000, 10_000)],
      // Three units go back for 30.000 out of a bank that had received nothing, so it stands below
      // zero while the cash stays whole. Seven units at 4.000 leave a profit of 28.000.
      edited: () => [7, account("bank", "A")],
      cash: 100_000,
      banks: { A: -30_000 },
      profit: 28_000,
    },
    {
      name: "a transfer, refunded from the register",
      paid: () => [to("A", 100_000)],
      // The mirror of the case before: the register pays back a sale that brought it no cash, and
      // the transfer stays at 100.000.
      edited: () => [7, MY_REGISTER],
      cash: -30_000,
      banks: { A: 100_000 },
      profit: 28_000,
    },
    {
      name: "an advance, with more charged into a wallet",
      paid: () => [advance(100_000)],
      // The advance is no money of this day, so just the two added units count: 20.000 into the
      // wallet, with their profit of 8.000.
      edited: () => [12, account("wallet", "Caja fuerte")],
      cash: 0,
      banks: { "Caja fuerte": 20_000 },
      profit: 8000,
    },
    {
      name: "a bank that gave back all it got",
      paid: () => [cash(70_000), to("A", 30_000)],
      // The bank got 30.000 and gave back 30.000. At zero it leaves the list altogether.
      edited: () => [7, account("bank", "A")],
      cash: 70_000,
      banks: {},
      profit: 28_000,
    },
    {
      name: "two banks, cut without an account",
      paid: () => [to("A", 30_000), to("B", 70_000)],
      // With no account named and no cash in the sale, the 10.000 come off both banks as they had
      // paid: 3.000 of A's 30.000 and 7.000 of B's 70.000.
      edited: () => [9],
      cash: 0,
      banks: { B: 63_000, A: 27_000 },
      profit: 36_000,
    },
  ])("$name", async ({ paid, edited, cash, banks, profit }) => {
    const day = freshDay()
    await onDay(day, async () => {
      const { id } = await sellTen(paid())
      if (edited) await edit(id, ...edited())
    })
    // A refund above what came in makes this negative, and the expected total of the day falls
    // with it.
    const transfers = Object.values(banks).reduce((total, amount) => total + amount, 0)
    expect(await closureOf(day)).toMatchObject({
      cashSalesTotal: cash,
      consignacionesVentas: transfers,
      consignacionesDetalle: Object.entries(banks).map(([bankName, amount]) => ({ bankName, amount })),
      finalTotal: cash + transfers,
      directSalesProfit: profit,
    })
    expect(await todayOf(day)).toMatchObject({ cashSales: cash, transferSales: transfers })
    expect((await byCashier(day)).totals).toMatchObject({ cashSales: cash, transferSales: transfers, profit })
    expect((await extendedOf(day, day)).ventas).toMatchObject({ efectivo: cash, electronico: transfers })
  })

  test("a note without an account counts once: in cash for the closure, as the sale was paid for the cashiers", async () => {
    const day = freshDay()
    // Two units go back, so the note is of 20.000. The closure takes it whole from cash: 70.000 -
    // 20.000.
    await onDay(day, async () => edit((await sellTen([cash(70_000), to("A", 30_000)])).id, 8))
    expect(await closureOf(day)).toMatchObject({
      salesBreakdown: { grossSales: 70_000, creditNotes: 20_000, debitNotes: 0, netSales: 50_000 },
      consignacionesVentas: 30_000,
    })
    expect(await todayOf(day)).toMatchObject({ cashSales: 50_000, transferSales: 30_000, totalSales: 80_000 })
    // Here 0,7 of the note, or 14.000, comes off the cash and 6.000 off the transfers. The profits
    // follow at 40 %: 22.400 of 56.000 and 9600 of 24.000.
    expect((await byCashier(day)).cashiers).toMatchObject([
      { cashSales: 56_000, transferSales: 24_000, cashProfit: 22_400, transferProfit: 9600, cashMargin: 40 },
    ])
  })

  test("paid from an advance, it is a sale with its profit and no money", async () => {
    const day = freshDay()
    await onDay(day, () => sellTen([advance(100_000)]))
    expect(await todayOf(day)).toMatchObject({
      totalCollected: 0,
      totalSales: 100_000,
      salesProfit: 40_000,
      salesSurplus: 60_000,
    })
    expect((await extendedOf(day, day)).ventas).toMatchObject({
      total: 100_000,
      ganancia: 40_000,
      margen: 40,
    })
    // The cashier is listed for the ticket, though the summary counts just money that came in and
    // so shows neither sales nor profit.
    expect((await byCashier(day)).cashiers).toMatchObject([{ salesCount: 1, totalSales: 0, profit: 0 }])
  })

  test("a payment that was reversed takes its part of the profit along, to the day on which it is collected again", async () => {
    const [first, second] = [freshDay(), freshDay()]
    const { id, paymentIds } = await onDay(first, () => sellTen([cash(10_000), to("A", 90_000)]))
    await deleteSalePayment({ payment_id: paymentIds[1]! })
    // Of 100.000 the remaining 10.000 in cash earns a tenth of the profit of 40.000.
    expect(await closureOf(first)).toMatchObject({ directSalesProfit: 4000 })
    // The same transfer is now collected on another day and brings its 36.000 of profit there; the
    // first day keeps its 4000.
    await onDay(second, () => addPaymentToSale({ invoice_id: id, payments: [to("A", 90_000)] }))
    expect([(await byCashier(first)).totals, (await byCashier(second)).totals]).toMatchObject([
      { totalSales: 10_000, profit: 4000, margin: 40, surplus: 6000 },
      { totalSales: 90_000, profit: 36_000, margin: 40, surplus: 54_000 },
    ])
  })

  test("collected again, it is back on its own day in the closure and on the new one in the summaries", async () => {
    const [first, second] = [freshDay(), freshDay()]
    const { id, paymentIds } = await onDay(first, () => sellTen([cash(100_000)]))
    await deleteSalePayment({ payment_id: paymentIds[0]! })
    // With its one payment reversed, the sale adds neither money nor profit to its day, although
    // it still stands.
    expect(await closureOf(first)).toMatchObject({ finalTotal: 0, salesProfit: 0 })
    await onDay(second, () => addPaymentToSale({ invoice_id: id, payments: [cash(100_000)] }))
    const cashOn = async (day: string) => [
      (await closureOf(day)).cashSalesTotal,
      (await todayOf(day)).cashSales,
      (await byCashier(day)).totals.cashSales,
    ]
    // The closure goes by the day of the sale and shows the 100.000 there. The two summaries go by
    // the moment of the payment and show them on the second day.
    expect([await cashOn(first), await cashOn(second)]).toEqual([
      [100_000, 0, 0],
      [0, 100_000, 100_000],
    ])
  })
})

test("imported payments that hide their change count up to their ticket, under whoever is named on it", async () => {
  const day = freshDay()
  await onDay(day, async () => {
    const ticket = await addTicket(100, 60, { created_by: "Rosa" })
    // 60 and 50 were handed over for a ticket of 100, with no change noted. The 10 too many must
    // not count, so the cash is 100 and the profit 40.
    for (const handed of [60, 50]) await addPayment(ticket, handed)
    // A payment of 20 on a ticket of 0 has nothing to count up to, so it adds nothing to cash or
    // profit.
    await addPayment(await addTicket(0, 5), 20)
  })
  expect(await closureOf(day)).toMatchObject({ cashSalesTotal: 100, salesProfit: 40 })
  // No user stands behind the ticket, so the row has id 0 and takes the name written on it.
  expect((await byCashier(day)).cashiers).toMatchObject([{ userId: 0, userName: "Rosa", cashSales: 100 }])
})

test("a note changes the day on which its sale was collected, and is listed on any other", async () => {
  const [ordered, sold, later] = [freshDay(), freshDay(), freshDay()]
  // The order is older than its collection, to show that the day of the payment is the one that
  // matters.
  const { invoice_id, ticket_number } = await onDay(ordered, () => createOrder(cart(units(10))))
  const editTo = (count: number) =>
    editTicket(invoice_id, {
      ...cart(units(count)),
      credit_correction_source: MY_REGISTER,
      debit_correction_source: MY_REGISTER,
    })
  await onDay(sold, async () => {
    await processPayment({
      invoice_id,
      amount_due: 100_000,
      payments: [cash(100_000)],
      is_credit: false,
      credit_amount: 0,
    })
    // From 10 to 12 units: a debit note of 20.000, on the same day as the collection.
    await editTo(12)
  })
  // From 12 to 9 units: a credit note of 30.000, on a day without sales.
  const { creditNoteNumber } = await onDay(later, () => editTo(9))

  // 100.000 + 20.000 - 30.000 = 90.000. The later note changes this day's sums but isn't listed
  // here, and neither is the note that was made the same day.
  expect(await closureOf(sold)).toMatchObject({
    salesBreakdown: { grossSales: 100_000, creditNotes: 30_000, debitNotes: 20_000, netSales: 90_000 },
    adjustmentNotes: [],
  })
  // The later day lists the note without losing money by it. The date shown for the original sale
  // is that of its collection, not that of the order.
  expect(await closureOf(later)).toMatchObject({
    finalTotal: 0,
    adjustmentNotes: [
      {
        noteNumber: creditNoteNumber,
        noteType: "CREDIT",
        operationType: "PARTIAL_VOID",
        total: 30_000,
        originalInvoiceNumber: ticket_number,
        originalInvoiceDate: sold,
        customerName: "CONSUMIDOR FINAL",
      },
    ],
    adjustmentNotesSummary: { count: 1, totalCredit: 30_000, totalDebit: 0 },
  })
})

describe("credits", () => {
  test("count whole on their day; their payments recover the cost first in the closure and earn their share elsewhere", async () => {
    const [first, second] = [freshDay(), freshDay()]
    // 70.000 less 20.000 of change is 50.000 down, with the other 50.000 owed.
    const { id } = await onDay(first, () => sellTen([cash(70_000, 20_000)], 50_000))
    await onDay(second, async () => {
      await processCreditPayment({
        invoice_id: id,
        amount: 40_000,
        payment_method: "TRANSFER",
        bank_id: bank,
        bank_name: "A",
      })
      await sellTen([cash(70_000)], 30_000)
    })
    // The down payment of 50.000 doesn't cover the cost of 60.000, so the closure sees no profit
    // in it yet, while the sale as such earned 40.000. The 10.000 still pending already take the
    // next day's instalment into account.
    expect(await closureOf(first)).toMatchObject({
      cashSalesTotal: 0,
      finalTotal: 50_000,
      profit: 0,
      salesProfit: 40_000,
      creditsBreakdown: {
        newCreditsCount: 1,
        newCreditsTotal: 100_000,
        abonosCash: 50_000,
        pendingBalance: 10_000,
      },
    })
    const atA = [{ bankName: "A", amount: 40_000 }]
    // The older credit had 10.000 of its cost left to recover, so 30.000 of its 40.000 are profit,
    // or 75 %. The new one earns 70.000 - 60.000 = 10.000. Together that is 40.000 of 110.000, or
    // 36,36 %.
    expect(await closureOf(second)).toMatchObject({
      creditsProfit: 40_000,
      creditsMargin: 36.36,
      margin: 36.36,
      creditsBreakdown: {
        abonosTotal: 110_000,
        abonosConsignacionDetalle: atA,
        abonosByCreditAge: {
          previous: { cash: 0, consignacion: 40_000, consignacionDetalle: atA, profit: 30_000, margin: 75 },
          today: { cash: 70_000, consignacionDetalle: [], total: 70_000, profit: 10_000 },
        },
      },
    })
    // This summary gives a payment its even share instead: 40 % of 110.000 is 44.000, which leaves
    // a surplus of 66.000.
    expect(await todayOf(second)).toMatchObject({
      creditPaymentsCash: 70_000,
      creditPaymentsTransfer: 40_000,
      totalCollected: 110_000,
      profit: 44_000,
      surplus: 66_000,
      totalSales: 100_000,
      newCredits: { count: 1, total: 100_000, profit: 40_000 },
    })
  })

  // The closures are read after both steps, when seven units cost 42.000. Refunded first, the
  // credit recovers nothing on that day, and later 100.000 - 30.000 - 42.000 = 28.000. Paid first,
  // it earns 100.000 - 42.000 = 58.000, and the refund then takes 30.000 off.
  test.each([
    ["before", ["refund", "pay"], [-30_000, 100_000], [0, 28_000]],
    ["after", ["pay", "refund"], [100_000, -30_000], [58_000, -30_000]],
  ] as const)(
    "a refund %s the instalments is a payment below zero on its own day",
    async (_, steps, cashes, profits) => {
      const sold = freshDay()
      const { id } = await onDay(sold, () => sellTen([], 100_000))
      const work = {
        refund: () => edit(id, 7, MY_REGISTER),
        // Two instalments must run one after the other. They still come to 100.000 after a refund,
        // because that was paid out in cash and did not lower the debt.
        pay: () => pay(id, 50_000).then(() => pay(id, 50_000)),
      }
      const days = [freshDay(), freshDay()]
      for (const [place, step] of steps.entries()) await onDay<unknown>(days[place]!, work[step])
      for (const [place, day] of days.entries()) {
        const paid = cashes[place]!
        expect(await closureOf(day)).toMatchObject({
          finalTotal: paid,
          creditsProfit: profits[place],
          adjustmentNotes: [],
        })
        // Seven units sell at 70.000 with 28.000 of profit, so the share is still 0,4, for the
        // refund below zero as well.
        expect(await todayOf(day)).toMatchObject({ creditPaymentsCash: paid, profit: paid * 0.4 })
        expect((await byCashier(day)).totals.creditPaymentsCash).toBe(paid)
      }
      // Over the whole range the order of the steps no longer matters: 0 + 28.000 and 58.000 -
      // 30.000 are the same.
      expect(await realProfitOf(sold, days[1])).toBe(28_000)
      expect((await closureOf(sold)).creditsBreakdown).toMatchObject({
        newCreditsTotal: 70_000,
        newCreditsProfit: 28_000,
      })
    },
  )

  test("an edit that names no account moves no money", async () => {
    const day = freshDay()
    // Two more units raise the credit to 120.000. The payments stay at the 30.000 that were put
    // down, so the difference is added to the debt.
    await onDay(day, async () => edit((await sellTen([cash(30_000)], 70_000)).id, 12))
    expect((await closureOf(day)).creditsBreakdown).toMatchObject({
      newCreditsTotal: 120_000,
      abonosTotal: 30_000,
    })
  })

  test("a voided one leaves neither its down payment nor its debt", async () => {
    const day = freshDay()
    // Read before the sale, as a baseline: the pending credits are those of the whole shop, and
    // other tests leave debts behind.
    const empty = [await closureOf(day), await byCashier(day), await extendedOf(day, day)] as const
    expect(empty[0]).toMatchObject({ finalTotal: 0, margin: 0, consignacionesDetalle: [] })
    const { id } = await onDay(day, () => sellTen([cash(30_000)], 70_000))
    expect((await closureOf(day)).totalPendingCredits.balance).toBe(
      empty[0].totalPendingCredits.balance + 70_000,
    )
    await onDay(day, () => voidTicket(id))
    // The voided sale must leave both reports equal in all their fields to what they were, not
    // just back at the same totals.
    expect([await closureOf(day), await byCashier(day)]).toEqual(empty.slice(0, 2))
    expect((await extendedOf(day, day)).cartera).toEqual(empty[2].cartera)
  })
})

test("a sale belongs to who created it, a note to who made it, an instalment to who took it", async () => {
  const day = freshDay()
  const [corrector, collector] = [await addUser("owner", "Berta"), await addUser("owner", "Carlos")]
  await onDay(day, async () => {
    // The seller creates the order and the credit; two other users then collect and correct, so
    // each part of the summary can be traced to one person.
    const { invoice_id } = await createOrder(cart(units(10), { customer_id }))
    const credit = await sellTen([], 100_000)
    await runWithHttpUser(collector, async () => {
      await processPayment({
        invoice_id,
        amount_due: 100_000,
        payments: [cash(100_000)],
        is_credit: false,
        credit_amount: 0,
      })
      await pay(credit.id, 25_000)
    })
    await runWithHttpUser(corrector, () => edit(invoice_id, 7, MY_REGISTER))
  })
  // The seller keeps the 100.000 in cash that the collector took, as well as the credit of
  // 100.000. The collector has just the instalment, and the corrector the refund of 30.000. Rows
  // go by sales, so the negative one comes last. A margin on zero or negative sales is 0. The
  // totals are 200.000 - 30.000 = 170.000, with a profit of 80.000 - 12.000 = 68.000.
  expect(await byCashier(day)).toMatchObject({
    date: day,
    cashiers: [
      {
        userId: seller.user_id,
        userName: "Ana Ruiz",
        cashSales: 100_000,
        creditProfit: 40_000,
        totalSales: 200_000,
        surplus: 120_000,
        salesCount: 2,
        newCredits: { count: 1, total: 100_000 },
      },
      { userName: "Carlos Ruiz", totalSales: 0, margin: 0, creditPaymentsTotal: 25_000, salesCount: 0 },
      { userName: "Berta Ruiz", cashSales: -30_000, cashProfit: -12_000, cashMargin: 0 },
    ],
    totals: {
      totalSales: 170_000,
      profit: 68_000,
      margin: 40,
      creditPaymentsTotal: 25_000,
      newCreditsCount: 1,
    },
  })
})

test("open orders count as sales, never as the day's money, where the business says so", async () => {
  const day = freshDay()
  await onDay(day, () => createOrder(cart(units(8))))
  // Until the setting is on, the open order is worth nothing to the report.
  expect(await todayOf(day)).toMatchObject({ ordersTotal: 0, totalSales: 0, profit: 0 })
  await countOrdersInReports()
  // Eight units at 10.000, less their cost of 48.000.
  const figures = { ordersTotal: 80_000, salesProfit: 32_000, profit: 32_000 }
  expect(await closureOf(day)).toMatchObject({ ...figures, directSalesTotal: 80_000, finalTotal: 0 })
  expect(await todayOf(day)).toMatchObject({
    ...figures,
    totalSales: 80_000,
    totalCollected: 80_000,
    salesCount: 0,
  })
  expect((await extendedOf(day, day)).ventas).toMatchObject({
    pedidos: 80_000,
    total: 80_000,
    ganancia: 32_000,
  })
  // The cashiers' summary has no part for orders, so the setting doesn't change it.
  expect((await byCashier(day)).cashiers).toEqual([])
})

test("only the variable expenses that stand come off a day", async () => {
  const day = freshDay()
  const source = { source_type: "wallet", source_id: wallet }
  await onDay(day, async () => {
    await sellTen([cash(100_000)])
    await createExpense({ ...source, amount: 130_000, description: "Nevera" })
    // A voided expense must be gone from both the sum and the list.
    await voidExpense((await createExpense({ ...source, amount: 5, description: "Error" })).id)
    // A day and a half back, so that a period of one day has already come up by the time the
    // periods are listed.
    const start_date = new Date(Date.now() - 36 * 3_600_000).toISOString()
    const rent = await createFixedExpense({
      name: "Arriendo",
      amount: 900,
      period_unit: "day",
      period_quantity: 1,
      start_date,
    })
    // Pays 400 of a period of 900, so that paid amount, balance and total are three different
    // figures.
    await payPeriods(rent.id, { ...source, amount: 400, period_ids: [(await listPeriods(rent.id))[0]!.id] })
  })
  // The closure takes 130.000 off the 100.000 in cash and lands at -30.000. The 400 for the rent
  // are listed apart and lower neither this total nor the profit. Work done in onDay carries the
  // time 23:30 at UTC-5, which the date of the payment confirms.
  expect(await closureOf(day)).toMatchObject({
    expensesTotal: 130_000,
    expensesDetail: [{ concept: "Nevera", source: expect.stringContaining("Billetera"), amount: 130_000 }],
    fixedExpensePaymentsTotal: 400,
    fixedExpensePayments: [
      {
        totalAmount: 900,
        paidAmount: 400,
        balance: 500,
        dueDate: expect.stringMatching(/^\d{4}-.*\.\d{3}Z$/),
        paidAt: new Date(`${day}T23:30-05:00`).toISOString(),
      },
    ],
    finalTotal: -30_000,
    profit: 40_000,
  })
  // 40.000 of profit less 130.000 of variable expenses. The fixed payment of 400 is not in it.
  expect(await todayOf(day)).toMatchObject({
    expenses: 130_000,
    realProfit: -90_000,
    salesRealProfit: -90_000,
  })
  expect(await extendedOf(day, day)).toMatchObject({ gastos: { total: 130_000 }, gananciaReal: -90_000 })
})

test("an archived purchase is out of the books, and what was paid for it came back", async () => {
  const [earlier, day] = [freshDay(), freshDay()]
  const { owe, pay, payFreight, receive, send } = purchasing
  /** Of 1.000, with 100 paid in cash and 200 by transfer, and 30 of its freight of 50. */
  async function buy() {
    // Leaves 1000 - 300 = 700 owed to the supplier.
    const purchase = await owe(1000, 50)
    await pay(purchase, 100, wallet)
    await send(`POST /purchases/${purchase.id}/payments`, {
      amount: 200,
      source_type: "bank",
      source_id: bank,
    })
    await payFreight(purchase, 30, wallet)
    return purchase
  }
  await onDay(earlier, buy)
  await onDay(day, async () => {
    // Two purchases are made on this day: this one is received and stays, the next one is archived
    // and its payments return to the wallet.
    await receive(await buy())
    await send(`PUT /purchases/${(await buy()).id}/archive`, {
      refund_source_type: "wallet",
      refund_source_id: wallet,
    })
  })

  // The archived purchase is out of count and total. Cash is 100 + 100 - 300 = -100 and transfers
  // are 200 + 200 = 400. The debt of 1400 is the 700 of this day and the 700 of the earlier one.
  expect((await todayOf(day)).purchases).toEqual({
    count: 1,
    total: 1000,
    // The wallet got back what the bank had paid, too.
    paymentsCash: -100,
    paymentsTransfer: 400,
    paymentsTotal: 300,
    supplierDebt: 1400,
    todayCreditsBalance: 700,
  })
  // Freight was paid twice, 30 each, and came back once.
  expect(await closureOf(day)).toMatchObject({ carrierPaymentsTotal: 30, finalTotal: 0 })
  // Over both days three purchases were paid and one was refunded: transfers 3 × 200, cash 300 -
  // 300, freight 90 - 30. The earlier purchase was not received, which explains the two groups of
  // 1000.
  expect((await extendedOf(earlier, day)).compras).toEqual({
    total: 2000,
    saldosPorPagar: 1400,
    pagosElectronicos: 600,
    pagosEfectivo: 0,
    recibidas: { count: 1, total: 1000 },
    noRecibidas: { count: 1, total: 1000 },
    abonosTransportistas: 60,
    abonosTransportistasPendientes: 50,
  })
})

test("what suppliers and carriers give back counts on its own day, and no day that is over changes", async () => {
  const [monday, tuesday, wednesday, thursday] = [freshDay(), freshDay(), freshDay(), freshDay()]
  const { owe, pay, payFreight, edit, send } = purchasing
  const into = { refund_source_type: "wallet", refund_source_id: wallet } as const
  const both = { ...into, refund_carrier_source_type: "wallet", refund_carrier_source_id: wallet } as const
  // What was paid to the supplier and to the carrier by day, below zero where more came back than
  // went out.
  const days: Record<string, [number, number]> = {}
  /** Does the work and looks at all days so far: those before must be as they were on their own evening. */
  async function live(day: string, work: () => Promise<PurchaseView>, paid: [number, number]) {
    const purchase = await onDay(day, work)
    days[day] = paid
    // The new day is already in the list, so it is checked along with the earlier ones.
    for (const [date, [supplier, carrier]] of Object.entries(days)) {
      expect((await todayOf(date)).purchases.paymentsTotal, `${date} on ${day}`).toBe(supplier)
      expect((await closureOf(date)).carrierPaymentsTotal, `${date} on ${day}`).toBe(carrier)
    }
    return purchase
  }
  const payBoth = async (purchase: PurchaseView, amount: number, freight: number) => {
    await payFreight(purchase, freight, wallet)
    return pay(purchase, amount, wallet)
  }
  // Reads the first purchase when called, so it can't be used before Monday's work is done.
  const lines = (total: number) => [line(bought.lines[0]!.product_id, 1, total)]
  const bought = await live(monday, async () => payBoth(await owe(500, 50), 500, 50), [500, 50])
  // The price falls from 500 to 300 and the freight from 50 to 20. Both had been paid in full, so
  // 200 and 30 come back on Tuesday, and Monday keeps its 500 and 50.
  const lowered = await live(
    tuesday,
    () => edit(bought, { lines: lines(300), transport_cost: 20, ...both }),
    [-200, -30],
  )
  // Raised to 500 and 50 again, the purchase lacks just what had been given back: 200 and 30.
  await live(
    wednesday,
    async () => payBoth(await edit(lowered, { lines: lines(500), transport_cost: 50 }), 200, 30),
    [200, 30],
  )
  // Archiving gives back what stands paid after the three days, 500 and 50, not the sum of the
  // payments ever made.
  await live(thursday, () => send(`PUT /purchases/${bought.id}/archive`, into), [-500, -50])
})

test("who had a purchase's payment given back, and pays from another account, has paid from that one", async () => {
  const day = freshDay()
  await onDay(day, async () => {
    const { owe, pay, edit, send } = purchasing
    const purchase = await owe(9000)
    const lines = (total: number) => [line(purchase.lines[0]!.product_id, 1, total)]
    const refund = { refund_source_type: "wallet", refund_source_id: wallet } as const
    // Lowered to 900 after 9000 were paid, so 8100 go back to the wallet.
    const lowered = await edit(await pay(purchase, 9000, wallet), { lines: lines(900), ...refund })
    await edit(lowered, { lines: lines(9000) })
    const payment = { amount: 8100, source_type: "bank", source_id: bank }
    await send(`POST /purchases/${purchase.id}/payments`, payment)
  })
  // The wallet has paid 9000 - 8100 = 900 in the end, and the bank the 8100 that followed. Neither
  // side may keep the refunded payment.
  expect((await todayOf(day)).purchases).toMatchObject({ paymentsCash: 900, paymentsTransfer: 8100 })
})

describe("the dates of the routes", () => {
  const NO_DAY = "400 Formato de fecha inválido (YYYY-MM-DD)"
  // A day that isn't in the calendar, one without its zeros, a date given twice and a word are
  // refused alike. A range that runs backwards has its own message.
  test.each([
    ["/reports/daily-closure?date=2024-02-30", NO_DAY],
    ["/dashboard/today?date=2024-1-5", NO_DAY],
    ["/dashboard/today-by-cashier?date=2024-01-05&date=2024-01-06", NO_DAY],
    ["/reports/extended-summary?from=ayer", NO_DAY],
    ["/reports/extended-summary?from=2024-03-02&to=2024-03-01", '400 "to" no puede ser anterior a "from"'],
  ] as const)("%s is refused", async (path, refusal) => {
    expect(refusalOf(await call(`GET ${path}`, { as: OWNER }))).toBe(refusal)
  })

  test("a range is this month so far unless told, and may be all of time", async () => {
    const read = async (query: string) =>
      (await call(`GET /reports/extended-summary?${query}`, { as: OWNER })).reply.payload
    // Today is read before and after the request, so that a run over midnight doesn't fail; the
    // start of the month is then checked against the day that the reply names.
    const before = businessToday()
    const { from, to } = await read("from=&to=")
    expect([before, businessToday()]).toContain(to)
    expect(from).toBe(firstOfMonth(to))
    // The widest range that four-digit years allow must be answered, not refused or cut short.
    expect(await read("from=0001-01-01&to=9999-12-31")).toMatchObject({ to: "9999-12-31" })
  })
})
