import type { DayText } from "../business-day.ts"

interface CashierFigures {
  cashSales: number
  transferSales: number
  creditSales: number
  creditPaymentsCash: number
  creditPaymentsTransfer: number
  creditPaymentsTotal: number
  /** Without the credit payments. */
  totalSales: number
  profit: number
  margin: number
  /** The part of the sales that is not profit. */
  surplus: number
  salesCount: number
}

/** A sale belongs to who created it, a note to who made it, a credit payment to who took it. */
export interface CashierSummaryRow extends CashierFigures {
  /** 0 for what was recorded without a user. */
  userId: number
  userName: string
  cashProfit: number
  cashMargin: number
  transferProfit: number
  transferMargin: number
  creditProfit: number
  creditMargin: number
  newCredits: { count: number; total: number }
}

export interface CashierDaySummary {
  date: DayText
  /** Who sold most comes first. */
  cashiers: CashierSummaryRow[]
  totals: CashierFigures & { newCreditsCount: number; newCreditsTotal: number }
}
