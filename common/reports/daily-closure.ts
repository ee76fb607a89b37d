import type { DayText } from "../business-day.ts"
import type { NoteType, OperationType } from "../enumerations.ts"

// "Consignación" is money that came by transfer, "abono" a payment on a credit. Margins are per cent.

export interface BankAmount {
  bankName: string
  amount: number
}

/** Payments on credits. The refunds of their edits count against them, so any figure can be below zero. */
export interface AbonoGroup {
  cash: number
  consignacion: number
  consignacionDetalle: BankAmount[]
  total: number
  /** What is left once each sale's cost has been recovered. */
  profit: number
  margin: number
}

export interface AbonosByCreditAge {
  previous: AbonoGroup
  /** On the credits that were sold that same day. */
  today: AbonoGroup
}

export interface CreditsBreakdown {
  newCreditsCount: number
  /** The whole sales, net of their notes, whatever was paid down. */
  newCreditsTotal: number
  newCreditsProfit: number
  newCreditsMargin: number
  abonosCash: number
  abonosConsignacion: number
  abonosConsignacionDetalle: BankAmount[]
  abonosTotal: number
  abonosByCreditAge: AbonosByCreditAge
  /** What is owed now on the day's new credits. */
  pendingBalance: number
}

export interface ExpenseDetailLine {
  concept: string
  source: string | null
  amount: number
}

export interface FixedExpensePaymentLine {
  concept: string
  source: string | null
  /** Of the period, like `balance` and `dueDate`. */
  totalAmount: number
  paidAmount: number
  balance: number
  dueDate: string | null
  paidAt: string
}

/** The credits that customers still owe, whatever their date. */
export interface PendingCreditsTotals {
  count: number
  totalAmount: number
  paidAmount: number
  balance: number
}

/** A note made that day on a sale of another. It changes the figures of that other day. */
export interface AdjustmentNoteLine {
  noteNumber: string
  noteType: NoteType
  operationType: OperationType
  total: number
  originalInvoiceNumber: string
  originalInvoiceDate: DayText
  customerName: string
}

/** The money and the profit of one business day. It is no count of the drawer. */
export interface DailyClosureReport {
  date: DayText
  cashSalesTotal: number
  salesBreakdown: { grossSales: number; creditNotes: number; debitNotes: number; netSales: number }
  consignacionesVentas: number
  consignacionesDetalle: BankAmount[]
  /** 0 unless the business counts its open orders. */
  ordersTotal: number
  /** Cash, transfers and orders: what was not sold on credit. */
  directSalesTotal: number
  directSalesProfit: number
  directSalesMargin: number
  creditsBreakdown: CreditsBreakdown
  /** Variable ones only. */
  expensesTotal: number
  /** Taken off no figure: freight is part of the products' cost. */
  carrierPaymentsTotal: number
  expensesDetail: ExpenseDetailLine[]
  fixedExpensePaymentsTotal: number
  fixedExpensePayments: FixedExpensePaymentLine[]
  /** Cash and transfers, of sales and of credit payments, less the variable expenses. */
  finalTotal: number
  /** Of the direct sales and the credit payments. */
  profit: number
  margin: number
  /** Of the direct sales and the new credits. */
  salesProfit: number
  salesMargin: number
  /** Of the credit payments alone. */
  creditsProfit: number
  creditsMargin: number
  totalPendingCredits: PendingCreditsTotals
  adjustmentNotes: AdjustmentNoteLine[]
  adjustmentNotesSummary: { count: number; totalCredit: number; totalDebit: number }
}
