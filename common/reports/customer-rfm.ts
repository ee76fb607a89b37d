import type { DayText } from "../business-day.ts"
import type { DateRange } from "../formats/date-ranges.ts"

/** How recently, how often and how much a customer bought; the money is net of notes. */
export interface CustomerRfmRow {
  customerId: number
  customerName: string
  phone: string | null
  docNumber: string | null
  /** On how many days. */
  purchaseDates: number
  ticketCount: number
  lastPurchaseDate: DayText
  daysSinceLast: number
  /** Null for who came on one day only. */
  avgPeriodDays: number | null
  /** Away for more than one and a half of their usual periods. */
  overdue: boolean
  totalAmount: number
  totalCost: number
  totalProfit: number
  totalMargin: number
  /** Newest first. */
  dailyBreakdown: { date: DayText; total: number; cost: number; ticketCount: number }[]
}

export interface CustomerRfmReport extends DateRange {
  referenceDate: DayText
  /** Who bought most comes first. */
  customers: CustomerRfmRow[]
}

/** A sale as its ticket has it, without its notes. */
export interface RfmDayTicket {
  id: number
  ticketNumber: string
  saleNumber: string | null
  total: number
  cost: number
  profit: number
  createdAt: string
  hasNotes: boolean
}
