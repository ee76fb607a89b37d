import type { CreditStatus } from "../enumerations.ts"
import type { CloudTicketFields, TicketHeading } from "./ticket-view.ts"

/** One row of the day's list, with the figures that are left after the ticket's notes. */
export interface TicketListRow extends TicketHeading, CloudTicketFields {
  /** A shop without tables tells its open orders apart by it. An older server leaves it out. */
  notes?: string | null
  isCredit: boolean
  creditStatus: CreditStatus | null
  /** False only for what a till still has to send. */
  synced: boolean
  /** ISO text in UTC. */
  createdAt: string
  /** Only the cloud service assigns orders. */
  isAssignedToMe?: boolean
}

/** An unpaid order of last night stays in today's lists: a bar must not lose its open orders at midnight. */
export const OPEN_ORDERS_STAY_MS = 12 * 60 * 60 * 1000

const LIST_MODES = ["mixed", "orders_only", "sales_only", "credit_only", "orders_first"] as const
export type TicketsListMode = (typeof LIST_MODES)[number]

/** Whatever names no mode lists everything. */
export const parseTicketsListMode = (text: unknown): TicketsListMode =>
  LIST_MODES.find((mode) => mode === text) ?? "mixed"
