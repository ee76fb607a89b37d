import { formatPesos } from "../../../common/formats/numbers.ts"
import type { TicketView } from "../../../common/sales/ticket-view.ts"
import { bridge } from "../../shell/bridge.ts"

export interface TicketNews {
  ticket: TicketView
  /** What somebody else did to the ticket, so that it could not be collected. */
  news?: string
  /** The ticket can still be collected. */
  isOpen: boolean
}

/** Reads an order again whose payment was refused: another till may have collected it. */
export async function readTicketNews(id: number, total?: number): Promise<TicketNews | undefined> {
  const { ticket } = await bridge().tickets.getById(id)
  if (!ticket) return
  if (ticket.isDeleted) return { ticket, news: "El pedido fue anulado.", isOpen: false }
  if (ticket.ticketType === "SALE") {
    const collector = ticket.statusHistory.find(({ eventType }) => eventType === "COLLECTED")?.createdBy
    return { ticket, news: `El pedido ya fue cobrado${collector ? ` por ${collector}` : ""}.`, isOpen: false }
  }
  const hasChanged = total !== undefined && ticket.total !== total
  const news = hasChanged
    ? `El pedido cambió: ahora son ${formatPesos(ticket.total)}. Cóbralo de nuevo.`
    : undefined
  return { ticket, news, isOpen: true }
}
