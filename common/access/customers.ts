import type { DayText } from "../business-day.ts"
import type { CreditStatus, MoneySourceType, PersonType, TicketType } from "../enumerations.ts"

/** What creating or changing a customer sends; a change writes all six, so an absent one is cleared. */
export interface CustomerFields {
  person_type?: PersonType
  name: string
  email?: string | null
  phone?: string | null
  doc_number?: string | null
  address?: string | null
}

export interface CustomerRecord extends Required<CustomerFields> {
  id: number
  balance: number
  /** Money left with the business to pay later purchases. */
  advance_balance: number
  points: number
  is_archived: boolean
  created_by: string
  created_at: string
}

export interface CustomerAdvanceRecord {
  id: number
  customer_id: number
  amount: number
  description: string
  destination_type: MoneySourceType
  destination_id: number
  reference_code: string | null
  created_by: string | null
  created_by_id: number | null
  created_at: string
}

export interface CustomerAnalytics {
  customers_count: number
  /** Since the first of this month. */
  new_customers: number
  /** Whole per cent against the new customers of last month. */
  evolution: number
}

interface CustomerTicket {
  id: number
  invoiceNumber: string
  paymentType: "CREDITO" | "CONTADO"
  isPaid: boolean
  creditStatus: CreditStatus | null
  total: number
  cost: number
  profit: number
  margin: number
  createdAt: string
  createdBy: string
  creditBalance: number
  creditPaid: number
  creditTotal: number
  productNames: string[]
}

/** Orders and sales alike, newest first. */
export interface CustomerSalesHistory {
  invoices: CustomerTicket[]
  summary: {
    salesCount: number
    totalSales: number
    totalProfit: number
    totalCost: number
    averageMargin: number
  }
}

/** The lines of the customer's latest tickets. */
export interface CustomerProductHistory {
  lines: {
    productName: string
    quantity: number
    price: number
    profit: number
    margin: number
    ticketNumber: string
    invoiceId: number
    createdAt: string
    ticketType: TicketType
  }[]
}

export interface CustomerSalesChart {
  startDate: DayText
  endDate: DayText
  /** One for each day, with or without sales. */
  points: { date: DayText; total: number; profit: number; margin: number }[]
}
