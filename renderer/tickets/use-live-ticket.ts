import { useEffect, useState } from "react"
import type { ConsolidatedInvoice } from "../../common/sales/consolidated-invoice.ts"
import type { TicketView } from "../../common/sales/ticket-view.ts"
import { bridge } from "../shell/bridge.ts"
import { hasAdjustments } from "./ticket-standing.ts"

/** A read that fails leaves on screen what was there. */
function logFailure(error: unknown) {
  console.error("Error al leer el ticket:", error)
  return null
}

export const readTicket = (id: number) =>
  bridge()
    .tickets.getById(id)
    .then(({ ticket }) => ticket, logFailure)

/** The ticket as last heard of, from the host or from a reload, and its state after all its notes. */
export function useLiveTicket(given: TicketView) {
  const [held, setHeld] = useState({ given, live: given })
  if (held.given !== given) setHeld({ given, live: given })
  const { live } = held
  const [consolidated, setConsolidated] = useState<ConsolidatedInvoice | null>(null)

  useEffect(() => {
    if (!hasAdjustments(live)) return
    let isCurrent = true
    bridge()
      .tickets.getConsolidated(live.id)
      .then(({ invoice }) => isCurrent && invoice && setConsolidated(invoice), logFailure)
    return () => {
      isCurrent = false
    }
  }, [live])

  const reload = async () => {
    const ticket = await readTicket(given.id)
    if (ticket) setHeld((last) => ({ ...last, live: ticket }))
  }
  return { live, consolidated, reload }
}
