import { useRef, useState } from "react"
import type { TicketView } from "../../common/sales/ticket-view.ts"
import { bridge } from "../shell/bridge.ts"
import { toast } from "../shell/kit/layers/alerts.tsx"
import { readTicket } from "./use-live-ticket.ts"

/** What there is instead of a ticket. */
interface NoTicket {
  message?: string | undefined
}

const toastUnread = () => toast.fire({ icon: "error", title: "No se pudo abrir el ticket." })

/**
 * For a list whose rows open their ticket: `openTicket(id)`, and `<TicketViewer {...viewer} />` beside the list.
 * `onUnread` tells that there is none.
 */
export function useOpenedTicket(onUnread: (reply: NoTicket) => void = toastUnread) {
  const [ticket, setTicket] = useState<TicketView | null>(null)
  const lastAsked = useRef(0)

  const openTicket = async (id: number) => {
    lastAsked.current = id
    const reply = await bridge()
      .tickets.getById(id)
      .catch((failure: Error) => ({ ticket: null, message: failure.message }))
    if (lastAsked.current !== id) return
    if (reply.ticket) setTicket(reply.ticket)
    else onUnread(reply)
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
