import type { DayText } from "../business-day.ts"
import type { CreditStatus, MoneySourceType, PersonType, TicketType } from "../enumerations.ts"

export interface CustomerCategory {
  id: number
  name: string
}

/** What an electronic invoice says of its customer. */
export interface FiscalFields {
  type_document_identification_id: number | null
  /** The check digit of a NIT. */
  dv: string | null
  type_regime_id: number | null
  type_liability_id: number | null
  municipality_id: number | null
  merchant_registration: string | null
}

/** Only the cloud service keeps these; an absent one stays as it is. */
interface CloudFields extends Partial<FiscalFields> {
  category_id?: number | null
}

interface GeneralFields {
  person_type: PersonType
  name: string
  email: string | null
  phone: string | null
  doc_number: string | null
  address: string | null
}

/** What the server takes. A change clears each general field that it leaves out. */
export interface CustomerFields extends Partial<GeneralFields>, CloudFields {
  name: string
}

/** What the form sends: every general field, so that a save clears none by mistake. */
export interface WholeCustomer extends GeneralFields, CloudFields {}

export interface CustomerRecord extends WholeCustomer {
  id: number
  category?: Pick<CustomerCategory, "name"> | null
  balance: number
  /** Money left with the business to pay later purchases. */
  advance_balance: number
  /** Owed on credit. The answer to a change leaves it out, and so does the cloud service. */
  debt?: number
  points: number
  is_archived: boolean
  created_by: string
  created_at: string
}

export interface CustomerAdvancePayload {
  amount: number
  description: string
  destination_type: MoneySourceType
  /** Of a bank or a wallet; the register is always the acting user's own. */
  destination_id?: number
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

export interface CustomerTicket {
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

export interface PurchaseHistoryLine {
  /** Only from the cloud service. */
  productId?: number
  productName: string
  quantity: number
  price: number
  profit: number
  margin?: number | null
  ticketNumber: string
  invoiceId?: number
  createdAt: string
  ticketType: TicketType
}

/** The lines of the customer's latest tickets. */
export interface CustomerProductHistory {
  lines: PurchaseHistoryLine[]
}

export interface CustomerChartRange {
  startDate: DayText
  endDate: DayText
}

export interface CustomerSalesChart extends CustomerChartRange {
  /** One for each day, with or without sales. */
  points: { date: DayText; total: number; profit: number; margin: number }[]
}

export interface CustomerPointsConfig {
  enabled: boolean
  /** So many pesos earn … */
  pesoBase: number
  /** … so many points. */
  perBase: number
}
