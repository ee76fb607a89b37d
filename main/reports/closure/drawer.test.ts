import { sql } from "kysely"
import { expect, test } from "vitest"
import { seededChance } from "../../../bench/shop/chance.ts"
import { addMoney, roundMoney } from "../../../common/amounts.ts"
import { BusinessError } from "../../../common/business-error.ts"
import type { CorrectionSourceRef } from "../../../common/sales/edits.ts"
import type { Tender } from "../../../common/sales/tender.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { accountRow, addCashier } from "../../../tests/support/fixtures/money.ts"
import { freshDay, onDay } from "../../../tests/support/fixtures/past-days.ts"
import { cash, MY_REGISTER, sell, transfer } from "../../../tests/support/fixtures/sales.ts"
import {
  addBank,
  addCustomer,
  addProduct,
  addWallet,
  cart,
  item,
} from "../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../database/data-source.ts"
import { runWithHttpUser } from "../../identity/acting-user.ts"
import { editTicket } from "../../sales/corrections/edits.ts"
import { voidTicket } from "../../sales/corrections/voids.ts"
import { processCreditPayment } from "../../sales/payments/instalments.ts"
import { deleteSalePayment } from "../../sales/payments/payment-reversal.ts"
import { addPaymentToSale } from "../../sales/payments/top-up.ts"
import { getDashboardSales } from "../sales-list/sales-report.ts"
import { getDayComparativeReport } from "../trends/comparisons.ts"
import { getPerformance } from "../trends/performance.ts"
import { buildTodayByCashier } from "./cashier-summary.ts"
import { buildDailyClosureResult } from "./daily-closure.ts"
import { buildExtendedSummaryResult } from "./extended-summary.ts"
import { buildTodaySummary } from "./today-summary.ts"

useTestDatabase()

const SALES = 200
const OPENING = 50_000_000

interface Sale {
  id: number
  paymentIds: number[]
  hadRefund: boolean
}

async function openShop() {
  const chance = seededChance(16)
  const users = [
    await addCashier(OPENING, 0, "Ana"),
    await addCashier(OPENING, 0, "Berta"),
    await addCashier(OPENING, 0, "Carlos"),
  ]
  const products = [await addProduct({ stock: 100_000 }), await addProduct({ stock: 100_000 })]
  const customer_id = await addCustomer()
  const named = async (type: "bank" | "wallet", id: number) => ({
    type,
    id,
    name: (await accountRow(`${type}s`, id)).name,
  })
  const banks = [await named("bank", await addBank(OPENING)), await named("bank", await addBank(OPENING))]
  const ledgerAccounts = [...banks, await named("wallet", await addWallet(OPENING))]
  const accounts: CorrectionSourceRef[] = [MY_REGISTER, MY_REGISTER, ...ledgerAccounts]
  const sales: Sale[] = []

  // Quarters of a peso: cents that the fixtures' doubles hold exactly.
  const lines = () =>
    products.map((id, place) => item(id, chance.between(1, 9), 3333.25 + 1000 * place, 2111.75))
  function tenders(amount: number): Tender[] {
    const parts = chance.oneIn(2) ? [amount] : [Math.floor(amount / 3), amount - Math.floor(amount / 3)]
    return parts.map((part) => {
      const { id, name } = chance.pick(banks)
      const change = chance.oneIn(2) ? 0 : chance.between(1, 20_000)
      return chance.oneIn(3) ? { ...transfer(part, id), bank_name: name } : cash(part + change, change)
    })
  }

  const deeds: Record<string, (sale: Sale) => Promise<unknown>> = {
    async edit(sale) {
      const { creditNoteId } = await editTicket(sale.id, {
        ...cart(lines(), { customer_id }),
        credit_correction_source: chance.pick(accounts),
        debit_correction_source: chance.pick(accounts),
      })
      sale.hadRefund ||= creditNoteId !== null
    },
    async instalment(sale) {
      const { id: bank_id, name: bank_name } = chance.pick(banks)
      const way = chance.oneIn(2)
        ? ({ payment_method: "CASH" } as const)
        : ({ payment_method: "TRANSFER", bank_id, bank_name } as const)
      const amount = chance.between(100, 300_000) / 100
      sale.paymentIds.push((await processCreditPayment({ invoice_id: sale.id, amount, ...way })).payment_id)
    },
    async reversal(sale) {
      await deleteSalePayment({ payment_id: chance.pick(sale.paymentIds) ?? 0 })
    },
    async topUp(sale) {
      sale.paymentIds.push(
        ...(await addPaymentToSale({ invoice_id: sale.id, payments: tenders(1500) })).payment_ids,
      )
    },
    async void(sale) {
      // It would leave money in single accounts, of which no report speaks.
      if (sale.hadRefund) throw new BusinessError("Not this one")
      await voidTicket(sale.id)
    },
  }
  const done = Object.fromEntries(Object.keys(deeds).map((name) => [name, 0]))

  async function sellAndMeddle() {
    const items = lines()
    const { total } = cart(items)
    const credit = chance.oneIn(3) ? chance.pick([total, Math.floor(total / 2)]) : 0
    const payments = credit === total ? [] : tenders(total - credit)
    const sold = await runWithHttpUser(chance.pick(users), () =>
      sell(items, { payments, credit, customer_id }),
    )
    sales.push({ ...sold, hadRefund: false })
    for (const [name, deed] of Object.entries(deeds)) {
      if (!chance.oneIn(name === "void" ? 6 : 2)) continue
      try {
        await runWithHttpUser(chance.pick(users), () => deed(chance.pick(sales)))
        done[name]!++
      } catch (error) {
        // Chance asks for much that the shop refuses, such as an instalment on a sale without a credit.
        if (!(error instanceof BusinessError)) throw error
      }
    }
  }
  return { sellAndMeddle, done, ledgerAccounts }
}

test("after a day of everything, the reports say what the drawers and the accounts gained, and agree", async () => {
  const { sellAndMeddle, done, ledgerAccounts } = await openShop()
  const day = freshDay()
  await onDay(day, async () => {
    for (let count = 0; count < SALES; count++) await sellAndMeddle()
  })
  for (const [deed, count] of Object.entries(done)) expect(count, deed).toBeGreaterThan(10)

  const closure = await buildDailyClosureResult(day)
  const credits = closure.creditsBreakdown
  const { rows } = await sql<{ gained: number }>`
    select sum(case direction when 'IN' then amount else -amount end) as gained from cash_register_log
    where movement_type in ('CASH_PAYMENT', 'CREDIT_PAYMENT', 'DEBIT_NOTE', 'CREDIT_NOTE_FULL_VOID',
      'CREDIT_NOTE_PARTIAL_VOID', 'PAYMENT_REVERSAL')`.execute(getDataSource())
  expect(addMoney(closure.cashSalesTotal, credits.abonosCash)).toBe(rows[0]!.gained)

  const transfers = [...closure.consignacionesDetalle, ...credits.abonosConsignacionDetalle]
  for (const { type, id, name } of ledgerAccounts) {
    const reported = transfers.filter(({ bankName }) => bankName === name).map(({ amount }) => amount)
    expect(addMoney(OPENING, ...reported), name).toBe((await accountRow(`${type}s`, id)).balance)
  }

  const today = await buildTodaySummary(day)
  expect(closure.finalTotal).toBe(roundMoney(today.cashAccounts.totals.grand - 6 * OPENING))
  const money = {
    cashSales: closure.cashSalesTotal,
    transferSales: closure.consignacionesVentas,
    creditSales: credits.newCreditsTotal,
    creditPaymentsCash: credits.abonosCash,
    creditPaymentsTransfer: credits.abonosConsignacion,
  }
  expect(today).toMatchObject({ ...money, totalCollected: closure.finalTotal })
  expect((await buildTodayByCashier(day)).totals).toMatchObject({ ...money, salesCount: SALES - done.void! })
  expect((await buildExtendedSummaryResult(day, day)).ventas).toMatchObject({
    efectivo: money.cashSales,
    electronico: money.transferSales,
    credito: money.creditSales,
    total: today.totalSales,
    ganancia: today.salesProfit,
  })

  const sold = { sales: today.totalSales, profit: today.salesProfit }
  expect((await getPerformance({ from: day, to: day })).totals).toMatchObject(sold)
  expect((await getDayComparativeReport({ reference: day, count: "1" })).periods).toMatchObject([sold])
  expect((await getDashboardSales({ dateFrom: day, dateTo: day })).summary).toMatchObject({
    total_revenue: sold.sales,
    total_profit: sold.profit,
    total_sales_count: today.salesCount,
  })
})
