import type { SaleStatusEventType } from "../enumerations.ts"

/** One entry of a ticket's timeline, as the windows show it. */
export interface SaleStatusEvent {
  eventType: SaleStatusEventType
  amount: number | null
  createdBy: string | null
  /** ISO text in UTC. */
  createdAt: string
}
