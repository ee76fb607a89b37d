import type { CreditStatus } from "../enumerations.ts"
import type { CloudTicketFields, TicketKind } from "./ticket-view.ts"

/** One row of the day's list. */
export interface TicketListRow extends CloudTicketFields {
  id: number
  ticketType: TicketKind
  ticketNumber: string
  saleNumber: string | null
  /** These four are what is left after the ticket's notes. */
  total: number
  cost: number
  profit: number
  margin: number
  isCredit: boolean
  creditStatus: CreditStatus | null
  customerName: string
  /** False only for what a till still has to send. */
  synced: boolean
  /** ISO text in UTC. */
  createdAt: string
  /** Only the cloud service assigns orders. */
  isAssignedToMe?: boolean
}

const LIST_MODES = ["mixed", "orders_only", "sales_only", "credit_only", "orders_first"] as const
export type TicketsListMode = (typeof LIST_MODES)[number]

/** Whatever names no mode lists everything. */
export const parseTicketsListMode = (text: unknown): TicketsListMode =>
  LIST_MODES.find((mode) => mode === text) ?? "mixed"
