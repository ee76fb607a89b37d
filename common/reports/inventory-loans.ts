import type { DayText } from "../business-day.ts"

// Goods lent to third parties. Only the cloud service keeps such tickets.

/** An empty day leaves that end open. */
export interface InventoryLoansParams {
  dateFrom: DayText
  dateTo: DayText
  search?: string
  showDeleted: boolean
}

export interface InventoryLoanRow {
  /** Of the ticket. */
  id: number
  createdBy: string | null
  customerName: string
  ticketNumber: string
  total: number
  profit: number
  margin: number
  isDeleted: boolean
  date: string
}

export interface InventoryLoansReportData {
  loans: InventoryLoanRow[]
  summary: {
    total_loans_count: number
    total_voided_count: number
    total_value: number
    total_cost: number
    total_profit: number
    average_margin: number
  }
}
