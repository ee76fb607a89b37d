import { saleTicketView } from "../../tickets/sale-ticket-view.ts"
import { TicketViewer } from "../../tickets/ticket-viewer.tsx"
import { useOpenedTicket } from "../../tickets/use-opened-ticket.ts"

/** Shows in this window the ticket that a ticket window hands back. */
export function SaleTicketWindowHost() {
  const { openTicket, viewer } = useOpenedTicket()
  saleTicketView.useReturn(({ saleId }) => openTicket(saleId))
  return <TicketViewer {...viewer} />
}
