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

/** The cart that a ticket should have from now on. An empty one voids a sale. */
export interface TicketEditRequest extends OrderCreateRequest {
  /** Honoured for owners only. */
  override_margin?: boolean
  override_stock?: boolean
  /** Without its account a note moves stock but no money. */
  credit_correction_source?: CorrectionSourceRef | null
  debit_correction_source?: CorrectionSourceRef | null
  /** Stays on this machine: what a refusal that comes late calls the ticket. */
  names?: TicketNames
}

export interface TicketVoidOutcome {
  /** Null for an order, which needs no note. */
  creditNoteId: number | null
  creditNoteNumber: string | null
}

/** The notes that an edit wrote; null for one that it did not need. */
export interface TicketEditOutcome extends TicketVoidOutcome {
  debitNoteId: number | null
  debitNoteNumber: string | null
}
