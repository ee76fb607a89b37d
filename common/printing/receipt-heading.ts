import type { TicketDocument, TicketView } from "../sales/ticket-view.ts"

// A receipt names itself alike on paper, on screen and in a file.

export type HeadedTicket = Pick<TicketView, "ticketType" | "ticketNumber" | "saleNumber"> &
  Partial<Pick<TicketDocument, "documentType">>

export const isAdjustment = ({ documentType }: Pick<HeadedTicket, "documentType">) =>
  documentType === "CREDIT_NOTE" || documentType === "DEBIT_NOTE"

export function getTicketTypeLabel(ticket: HeadedTicket): string {
  if (isAdjustment(ticket)) return "TICKET DE AJUSTE"
  if (ticket.ticketType === "LOAN") return "PRÉSTAMO A TERCERO"
  return ticket.ticketType === "ORDER" ? "PEDIDO" : "TICKET DE VENTA"
}

/** An adjustment carries its own number in `ticketNumber`. */
export const getDisplayNumber = (ticket: HeadedTicket): string =>
  (ticket.ticketType === "SALE" && !isAdjustment(ticket) && ticket.saleNumber) || ticket.ticketNumber
