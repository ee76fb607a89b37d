/*
 * Builds the summary of one business day, first reading the figures in one snapshot and then doing
 * plain arithmetic on them. Two views of the day run side by side: what was sold, whatever was
 * paid for it, and what was collected, which counts a credit through its payments instead of its
 * sale. Orders enter both views in full.
 */
import { addMoney } from "../../../common/amounts.ts"
import type { DayText } from "../../../common/business-day.ts"
import type { TodaySummary } from "../../../common/reports/today-summary.ts"
import { fetchCashAccounts } from "../../treasury/accounts/cash-accounts.ts"
import { fetchCreditTakings } from "./credit-takings.ts"
import { inDaySnapshot } from "./day-snapshot.ts"
import { fetchDirectTakings } from "./direct-takings.ts"
import { fetchExpensesTotal, fetchPurchaseFigures } from "./outflows.ts"
import { fetchSalesTotals } from "./sales-totals.ts"
import { amountOf, byTransfer, inCash } from "./takings.ts"

/**
 * The awaits run one after another on the one transaction, in the order of the keys.
 */
const readDay = (date: DayText) =>
  inDaySnapshot(date, async (tx, bounds) => ({
    sold: await fetchSalesTotals(tx, bounds),
    direct: await fetchDirectTakings(tx, bounds, "moment"),
    onCredits: await fetchCreditTakings(tx, bounds),
    expenses: await fetchExpensesTotal(tx, bounds),
    bought: await fetchPurchaseFigures(tx, bounds),
    cashAccounts: await fetchCashAccounts(tx),
  }))

export async function buildTodaySummary(date: DayText): Promise<TodaySummary> {
  const { sold, direct, onCredits, expenses, bought, cashAccounts } = await readDay(date)
  const [cashSales, transferSales] = [amountOf(inCash(direct)), amountOf(byTransfer(direct))]
  const creditPaymentsCash = amountOf(inCash(onCredits))
  const creditPaymentsTransfer = amountOf(byTransfer(onCredits))
  const creditPaymentsTotal = addMoney(creditPaymentsCash, creditPaymentsTransfer)
  // The credit payments enter once, through their total. The amount of new credits stays out.
  const totalCollected = addMoney(cashSales, transferSales, creditPaymentsTotal, sold.orders.total)
  // A credit adds just the profit share of the payments read for the day, to match the money in
  // totalCollected.
  const profit = addMoney(
    sold.direct.profit,
    ...onCredits.map(({ profitShare }) => profitShare),
    sold.orders.profit,
  )

  // A credit sale of 1000 with a profit of 400 adds these to totalSales and salesProfit, while a
  // payment of 250 with a profit share of 100 adds those to totalCollected and profit.
  const { total: totalSales, profit: salesProfit } = sold.all
  return {
    date,
    cashSales,
    transferSales,
    creditPaymentsCash,
    creditPaymentsTransfer,
    creditPaymentsTotal,
    totalCollected,
    ordersTotal: sold.orders.total,
    creditSales: sold.credits.total,
    totalSales,
    salesProfit,
    salesSurplus: addMoney(totalSales, -salesProfit),
    salesRealProfit: addMoney(salesProfit, -expenses),
    profit,
    surplus: addMoney(totalCollected, -profit),
    expenses,
    realProfit: addMoney(profit, -expenses),
    salesCount: sold.direct.count + sold.credits.count,
    newCredits: {
      count: sold.credits.count,
      total: sold.credits.total,
      profit: sold.credits.profit,
    },
    purchases: {
      count: bought.count,
      total: bought.total,
      paymentsCash: bought.paymentsCash,
      paymentsTransfer: bought.paymentsTransfer,
      paymentsTotal: addMoney(bought.paymentsCash, bought.paymentsTransfer),
      supplierDebt: bought.supplierDebt,
      todayCreditsBalance: bought.todayCreditsBalance,
    },
    cashAccounts,
  }
}
