import type { DayText } from "../business-day.ts"
import type { CreditStatus, NoteType, OperationType, TicketType } from "../enumerations.ts"

export type NoteFilter =
  "ACTIVE_ONLY" | "VOIDED_ONLY" | "FULL_VOID" | "PARTIAL_VOID" | "DEBIT_NOTES" | "WITH_ADJUSTMENTS"

export interface SalesReportParams {
  dateFrom: DayText
  dateTo: DayText
  /** In the customer's name and in both numbers. */
  search?: string
  /** "NOTE" lets through the notes whose ticket is not listed. */
  ticketTypes?: (TicketType | "NOTE")[]
  categoryIds?: number[]
  noteFilter?: NoteFilter
  /** Without it and without a note filter, a voided ticket shows only where it has a note of these days. */
  showDeleted?: boolean
  /** Which moment must lie in the days; by default the creation. */
  dateField?: "created_at" | "sold_at"
}

/** A ticket or a note. They come from two tables, so only `rowType` and `id` together name a row. */
export interface BriefSalesRow {
  id: number
  rowType: "INVOICE" | "NOTE"
  ticketType: TicketType | "NOTE"
  ticketNumber: string
  saleNumber: string | null
  originalTotal: number
  /** Below zero for a credit note, as its `profit` is; its `cost` and `margin` have no sign. */
  consolidatedTotal: number
  cost: number
  profit: number
  margin: number
  customerName: string
  createdBy: string | null
  synced: true
  isDeleted: boolean
  notesCount: number
  /** The operations of a ticket's notes, joined by commas. */
  noteTypes: string | null
  createdAt: string
  noteNumber: string | null
  noteType: NoteType | null
  operationType: OperationType | null
  parentInvoiceId: number | null
}

/** Here a ticket's figures are those of its sale: its notes follow it as rows of their own. */
export interface SalesReportRow extends BriefSalesRow {
  /** Of a ticket. */
  soldAt?: string
  /** These three of a note. */
  parentTicketNumber?: string
  parentSaleNumber?: string | null
  parentSoldAt?: string
  /**
   * Of a note of the cloud service, whose tickets hold their notes already: what the note shows. Its
   * `consolidatedTotal` and `profit` are zero there, so that sums come out the same.
   */
  signedTotal?: number | null
  signedProfit?: number | null
  isCredit: boolean
  creditBalance: number
  creditStatus: CreditStatus | null
  balanceDue: number
  isPending: boolean
  paymentType: "CASH" | "TRANSFER" | "CREDIT" | "MIXED" | "UNDEFINED"
}

/** The money is that of the listed tickets that are not voided, with all their notes. */
export interface BriefSalesSummary {
  total_sales_count: number
  total_orders_count: number
  total_voided_count: number
  total_partial_void_count: number
  total_debit_note_count: number
  total_revenue: number
  total_cost: number
  total_profit: number
  average_margin: number
}

export interface SalesReportSummary extends BriefSalesSummary {
  total_notes_count: number
  include_orders_in_reports: boolean
}

/** Each ticket, newest first, followed by its notes; then the notes of these days whose ticket is not listed. */
export interface SalesReport {
  tickets: SalesReportRow[]
  summary: SalesReportSummary
}

/** Everybody's tickets, each with the figures that its notes leave it. */
export interface DashboardSales {
  tickets: BriefSalesRow[]
  summary: BriefSalesSummary
}

export interface SalesMonths {
  /** "2025-03", oldest first. */
  months: { month: string; salesCount: number }[]
}

/** The filters as an address carries them. */
export const buildSalesReportQuery = (params: SalesReportParams) => ({
  dateFrom: params.dateFrom,
  dateTo: params.dateTo,
  search: params.search || undefined,
  ticketTypes: params.ticketTypes?.join() || undefined,
  categoryIds: params.categoryIds?.join() || undefined,
  noteFilter: params.noteFilter,
  showDeleted: params.showDeleted || undefined,
  dateField: params.dateField,
})
