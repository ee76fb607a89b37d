/** The changes to a sale that a till keeps for later when its server cannot be reached; named for their channels. */
export type OutboxKind = "order:create" | "payment:process" | "ticket:edit"

export interface OutboxStatus {
  enabled: boolean
  /** Everything that waits on this machine, whichever server and user it waits for. */
  pending: number
  /** Tickets of the current server whose edit has not arrived yet. */
  pendingEditInvoiceIds: number[]
  /** Orders for the current server that have no number yet. */
  pendingOrderCreateCount: number
  /** Who must sign in again on this machine before what they sold can be sent. */
  awaitingSignIn: string[]
  /** Servers other than the current one that something still waits for. */
  otherServers: string[]
}

interface OutboxEvent {
  id: string
  kind: OutboxKind
  clientOperationId: string
}

export interface OutboxSynced extends OutboxEvent {
  invoiceId: number | null
  ticketNumber: string | null
  saleNumber: string | null
}

export interface OutboxFailed extends OutboxEvent {
  code?: string
  reason: string
}
