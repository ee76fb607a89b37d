import type { CreditStatus, NoteType, OperationType, PaymentMethod, TicketType } from "../enumerations.ts"
import type { CorrectionSourceRef } from "./edits.ts"
import type { SaleStatusEvent } from "./status-event.ts"

// Moments travel as ISO text in UTC.

/** What a customer without a name is called on screen and on paper. */
export const FINAL_CONSUMER = "CONSUMIDOR FINAL"

/** Goods lent to a third party are a ticket too, but only the cloud service keeps them. */
export type TicketKind = TicketType | "LOAN"

/** What every record of a ticket begins with; each says whether its figures are as sold or after the notes. */
export interface TicketHeading {
  id: number
  ticketType: TicketKind
  /** The order number; a sale keeps it beside its own. */
  ticketNumber: string
  saleNumber: string | null
  total: number
  cost: number
  profit: number
  margin: number
  customerName: string
}

/** What only the cloud service says of a ticket. */
export interface CloudTicketFields {
  turnNumber?: number | null
  tableName?: string | null
  salonName?: string | null
  deliveryAddress?: string | null
  createdById?: number | null
  assignedToUserId?: number | null
  assignedToName?: string | null
}

export interface TicketLineView {
  /** The line's id; in a note, the product's. */
  id: number
  name: string
  quantity: number
  price: number
  total: number
  /** Of one unit. The cloud service may leave it out. */
  cost?: number
  /** The lines of a credit or debit note have none. */
  note?: string | null
}

export interface TicketPaymentView {
  id: number
  paymentMethod: PaymentMethod
  /** What counts towards the ticket: handed over, less the change. */
  amountDue: number
  amountPaid: number
  changeAmount: number
  bankId: number | null
  bankName: string | null
  createdAt: string
  /** A reversed payment stays on the ticket and no longer counts. */
  isVoided: boolean
  voidedAt: string | null
}

export interface TicketCreditView {
  id: number
  totalAmount: number
  paidAmount: number
  balance: number
  /** "2026-12-31" */
  dueDate: string
  status: CreditStatus
  createdAt: string
}

/** The ticket as sold, or one of its notes. Their ids come from two tables: only type and id together name one. */
export interface TicketDocument {
  id: number
  documentType: "ORIGINAL" | "CREDIT_NOTE" | "DEBIT_NOTE"
  noteType: NoteType | null
  operationType: OperationType | null
  documentNumber: string
  total: number
  reason: string | null
  createdBy: string | null
  createdAt: string
  /** The account that paid a refund or received an extra charge. */
  correctionSource: CorrectionSourceRef | null
  lines: TicketLineView[]
}

export interface CreditNoteSummary {
  id: number
  noteNumber: string
  noteType: NoteType
  operationType: OperationType
  originalInvoiceId: number
  total: number
  reason: string | null
  createdAt: string
}

/** One ticket, with its figures as sold, and all that the viewer, the receipt and the printer show of it. */
export interface TicketView extends TicketHeading, CloudTicketFields {
  customerId: number | null
  customerAddress: string | null
  customerPhone: string | null
  customerDocNumber: string | null
  createdBy: string | null
  /** False only for what a till still has to send. */
  synced: boolean
  isDeleted: boolean
  notes: string | null
  createdAt: string
  updatedAt: string
  lines: TicketLineView[]
  /** Oldest first, the reversed ones included. */
  payments: TicketPaymentView[]
  credit: TicketCreditView | null
  statusHistory: SaleStatusEvent[]
  /** The latest note, credit or debit. */
  voidCreditNote: Omit<CreditNoteSummary, "originalInvoiceId"> | null
  /** The ticket itself, then its notes from oldest to newest. */
  documents: TicketDocument[]
  amountPaid: number
  balanceDue: number
  isPending: boolean
  /** Null while points are off. */
  customerPoints: number | null
  pointsEnabled: boolean
}
