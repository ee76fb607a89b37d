import { useState } from "react"
import type { TicketView } from "../../../common/sales/ticket-view.ts"
import { saleTicketView } from "../../tickets/sale-ticket-view.ts"
import { TicketViewer } from "../../tickets/ticket-viewer.tsx"
import { readTicket } from "../../tickets/use-live-ticket.ts"

/** Shows in this window the ticket that a ticket window hands back. */
export function SaleTicketWindowHost() {
  const [ticket, setTicket] = useState<TicketView | null>(null)
  const [isOpen, setIsOpen] = useState(false)

  saleTicketView.useReturn(async ({ saleId }) => {
    setTicket(await readTicket(saleId))
    setIsOpen(true)
  })

  return (
    <TicketViewer
      variant="window"
      ticket={ticket}
      isOpen={isOpen}
      onClose={() => setIsOpen(false)}
      onTicketChanged={async () => setTicket((await readTicket(ticket!.id)) ?? ticket)}
    />
  )
}
