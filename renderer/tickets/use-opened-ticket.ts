import { useRef, useState } from "react"
import type { TicketView } from "../../common/sales/ticket-view.ts"
import { toast } from "../shell/kit/layers/alerts.tsx"
import { readTicket } from "./use-live-ticket.ts"

/** For a list whose rows open their ticket: `openTicket(id)`, and `<TicketViewer {...viewer} />` beside the list. */
export function useOpenedTicket() {
  const [ticket, setTicket] = useState<TicketView | null>(null)
  const lastAsked = useRef(0)

  const openTicket = async (id: number) => {
    lastAsked.current = id
    const read = await readTicket(id)
    if (lastAsked.current !== id) return
    if (read) setTicket(read)
    else toast.fire({ icon: "error", title: "No se pudo abrir el ticket." })
  }
  const onTicketChanged = async () => {
    const read = ticket && (await readTicket(ticket.id))
    setTicket((shown) => (shown && shown.id === read?.id ? read : shown))
  }
  const onClose = () => setTicket(null)

  return {
    openTicket,
    viewer: { variant: "window", ticket, isOpen: true, onClose, onTicketChanged } as const,
  }
}
