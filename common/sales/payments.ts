import type { TicketNames } from "./outbox.ts"
import type { Tender } from "./tender.ts"

export interface PaymentProcessRequest {
  invoice_id: number
  /** The ticket's total as the till knows it. */
  amount_due: number
  /** In the order entered; empty for a sale entirely on credit. */
  payments?: Tender[]
  is_credit?: boolean
  credit_amount?: number
  /** "2026-12-31" */
  due_date?: string | null
  client_operation_id?: string | null
  /** Honoured for owners only. */
  override_margin?: boolean
  override_stock?: boolean
  /** How long ago the money was taken, for a payment that had to wait for the connection. */
  waited_ms?: number
  /** Stays on this machine: what a refusal that comes late calls the ticket. */
  names?: TicketNames
}

/** What a collection did; a repeat of its key is told the same. */
export interface PaymentOutcome {
  /** The first tender's row; a sale entirely on credit has none. */
  payment_id: number | null
  payment_ids: number[]
  credit_id: number | null
  sale_number: string | null
}
