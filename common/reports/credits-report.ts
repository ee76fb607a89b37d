/*
 * Describes what the credits report is asked for and what it answers: optional filters, one row
 * for each credit with the sale it came from, and a summary of counts and amounts. These are types
 * only, so nothing is checked at run time.
 */
import type { DayText } from "../business-day.ts"
import type { CreditStatus } from "../enumerations.ts"

export interface CreditsReportFilters {
  /** Of the ticket's creation; one without the other filters nothing. */
  dateFrom?: DayText
  dateTo?: DayText
  search?: string
  status?: CreditStatus | "ALL" | "OWED" | "OVERDUE"
}

export interface CreditsReportRow {
  /** Of the sale. */
  id: number
  creditId: number
  ticketNumber: string
  saleNumber: string | null
  customerName: string
  createdBy: string | null
  /**
   * The type admits no other value, so code that builds a row must set it to `true`.
   */
  synced: true
  createdAt: string
  totalAmount: number
  paidAmount: number
  balance: number
  status: CreditStatus
  dueDate: DayText | null
}

export interface CreditsReportData {
  /** Newest first. */
  credits: CreditsReportRow[]
  summary: {
    total_credits_count: number
    pending_count: number
    partial_count: number
    paid_count: number
    total_amount: number
    total_paid: number
    total_balance: number
  }
}
