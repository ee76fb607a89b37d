import type { OrderCreateRequest, OrderItem } from "./orders.ts"

/** The changes to a sale that a till keeps for later when its server cannot be reached; named for their channels. */
export type OutboxKind = "order:create" | "payment:process" | "ticket:edit"

export interface OutboxStatus {
  enabled: boolean
  /** Everything that waits on this machine, whichever server and user it waits for; not what is on its way. */
  pending: number
  /** Tickets of the current server whose edit has not been answered yet. */
  pendingEditInvoiceIds: number[]
  /** The same for payments: whoever lists these orders must not offer them for charging again. */
  pendingPaymentInvoiceIds: number[]
  /** Orders for the current server that have no number yet. */
  pendingOrderCreateCount: number
  /** The tables that those orders have taken. */
  pendingTableIds: number[]
  /** Cash that lies in this machine's drawer, and that no register of a server knows yet. */
  pendingCash: number
  /** What was refused for good and is for whoever is signed in to read, unless a message on screen says it. */
  refused: number
  /** Whose refused sales wait for them to sign in on this machine. */
  refusedToOthers: string[]
  /** Who must sign in again on this machine before what they sold can be sent. */
  awaitingSignIn: string[]
  /** For whom the changes of the current server's tickets wait. */
  ticketsAwaitingSignIn: { id: number; name: string }[]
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

/** What a cashier knows a ticket by. */
export interface TicketNames {
  ticket_number?: string | null
  customer_name?: string | null
}

export interface OutboxFailed extends OutboxEvent, TicketNames {
  code?: string
  reason: string
  /** Absent for a new order. */
  invoiceId?: number
  /** The ticket's total as the till sent it. */
  amount?: number
  /** What was in the order or the edit; a payment's goods are its ticket's. */
  items?: Pick<OrderItem, "name" | "quantity" | "note">[]
  /** The order that never came to be. */
  order?: Pick<OrderCreateRequest, "items" | "customer_id">
}
