import type { DayText } from "../business-day.ts"
import type { CashAccountsSnapshot } from "../treasury/cash-accounts.ts"

/** Archived purchases are out of the books, and so are their payments. */
export interface DayPurchases {
  count: number
  total: number
  paymentsCash: number
  paymentsTransfer: number
  paymentsTotal: number
  /** Owed now, whatever the date of the purchase. */
  supplierDebt: number
  /** Owed now on the purchases of that day. */
  todayCreditsBalance: number
}

/** One business day, seen as what was collected and as what was sold. A surplus is the part that is not profit. */
export interface TodaySummary {
  date: DayText
  cashSales: number
  transferSales: number
  creditPaymentsCash: number
  creditPaymentsTransfer: number
  creditPaymentsTotal: number
  /** The four figures above and the orders. */
  totalCollected: number
  /** 0 unless the business counts its open orders. */
  ordersTotal: number
  creditSales: number
  /** The day's sales net of their notes, however they were paid, and the orders. */
  totalSales: number
  salesProfit: number
  salesSurplus: number
  salesRealProfit: number
  /** Of what was collected: a credit earns as it is paid. */
  profit: number
  surplus: number
  /** Variable ones only. */
  expenses: number
  realProfit: number
  salesCount: number
  newCredits: { count: number; total: number; profit: number }
  purchases: DayPurchases
  /** As they stand now, not as of that day. */
  cashAccounts: CashAccountsSnapshot
}
