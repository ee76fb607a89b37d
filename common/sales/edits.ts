import type { MoneySourceType } from "../enumerations.ts"
import type { OrderCreateRequest } from "./orders.ts"
import type { TicketNames } from "./outbox.ts"

/** The account from which a credit note is refunded, or into which a debit note is charged. */
export interface CorrectionSourceRef {
  type: MoneySourceType
  /** The bank or wallet; 0 for cash, which always means the acting user's own register. */
  id: number
  name: string
}

/** What the till had before it when it made the edit: by the time it arrives the ticket may be another. */
export type EditedState =
  | { ticket_type: "ORDER"; revision: string }
  /** What the edit's notes were to refund and to charge. */
  | { ticket_type: "SALE"; credit_amount: number; debit_amount: number }

export const ORDER_CHANGED = "El pedido cambió en otra caja: ábrelo de nuevo para editarlo."
export const SALE_CHANGED = "La venta cambió mientras la editabas: ábrela de nuevo para editarla."

/** The cart that a ticket should have from now on. An empty one voids a sale, whose money goes back as a void's does. */
export interface TicketEditRequest extends OrderCreateRequest {
  /** Earlier tills send none. It never reaches the cloud service: there the till itself compares. */
  made_for?: EditedState | null
  /** Honoured for owners only. */
  override_margin?: boolean
  override_stock?: boolean
  /** Without its account a note moves stock but no money. */
  credit_correction_source?: CorrectionSourceRef | null
  debit_correction_source?: CorrectionSourceRef | null
  /** How long ago the edit was made, for one that had to wait for the connection. */
  waited_ms?: number
  /** Stays on this machine: what a refusal that comes late calls the ticket. */
  names?: TicketNames
}

export interface TicketVoidOutcome {
  /** Null for an order, which needs no note. */
  creditNoteId: number | null
  creditNoteNumber: string | null
  /** How much money the customer gets, and by which way, in words. */
  giveBack?: string
}

/** The notes that an edit wrote; null for one that it did not need. */
export interface TicketEditOutcome extends TicketVoidOutcome {
  debitNoteId: number | null
  debitNoteNumber: string | null
}
