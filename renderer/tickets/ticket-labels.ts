/*
 * Short texts by which a ticket is known in lists and in the viewer: number, type, table and hour.
 */
import { formatInBogota } from "../../common/formats/date-time.ts"
import type { TicketListRow } from "../../common/sales/ticket-list.ts"
import type { CloudTicketFields } from "../../common/sales/ticket-view.ts"

/** A sale that was paid a moment ago has no number of its own yet. */
export const shownTicketNumber = (
  ticket: Pick<TicketListRow, "ticketType" | "ticketNumber" | "saleNumber">,
) => (ticket.ticketType === "SALE" && ticket.saleNumber) || ticket.ticketNumber

/**
 * Keyed by ticket type, with the tone that goes with each label.
 */
export const TICKET_TYPES = {
  ORDER: { label: "Pedido", tone: "due" },
  SALE: { label: "Venta", tone: "good" },
  LOAN: { label: "Préstamo", tone: "info" },
} as const

/**
 * An absent part is dropped along with its separator: "Terraza · Mesa 4", "Mesa 4" alone, or an
 * empty string.
 */
export const formatTableLabel = ({ salonName, tableName }: CloudTicketFields) =>
  [salonName, tableName].filter(Boolean).join(" · ")

export const formatTimeOfDay = (moment: string) => formatInBogota(moment, "HH:mm")
