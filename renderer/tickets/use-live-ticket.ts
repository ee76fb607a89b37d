import { useEffect, useState } from "react"
import {
  type ConsolidatedInvoice,
  hasAdjustments,
  withAdjustments,
} from "../../common/sales/consolidated-invoice.ts"
import type { TicketView } from "../../common/sales/ticket-view.ts"
import { bridge } from "../shell/bridge.ts"

/** Named in the failure when the notes can't be read. */
export const WITH_NOTES = "la venta con sus ajustes"

async function readNow(id: number): Promise<TicketView> {
  const { ticket, message } = await bridge().tickets.getById(id)
  if (!ticket) throw new Error(message)
  return ticket
}

/** For callers that can go on without it: null when the ticket can't be read. */
export const readTicket = (id: number) =>
  readNow(id).catch((error) => {
    console.error("Error al leer el ticket:", error)
    return null
  })

async function readConsolidated(id: number): Promise<ConsolidatedInvoice> {
  const { invoice, message } = await bridge().tickets.getConsolidated(id)
  if (!invoice) throw new Error(message)
  return invoice
}

/** The ticket, from the host or read again since, and `withNotes`: what it holds after all of them. */
export function useLiveTicket(given: TicketView) {
  const [held, setHeld] = useState({ given, live: given })
  if (held.given !== given) setHeld({ given, live: given })
  const { live } = held
  const [read, setRead] = useState<{ notes: string; invoice?: ConsolidatedInvoice; error?: unknown }>()
  // A ticket only ever gets more notes: another payment leaves what is read.
  const notes = hasAdjustments(live) ? `${live.id} ${live.documents.length}` : ""
  const known = read?.notes === notes ? read : undefined

  useEffect(() => {
    if (!notes || known) return
    let isAwaited = true
    const tell = (outcome: object) => isAwaited && setRead({ notes, ...outcome })
    readConsolidated(live.id).then(
      (invoice) => tell({ invoice }),
      (error) => tell({ error }),
    )
    return () => {
      isAwaited = false
    }
  }, [live.id, notes, known])

  const reread = async () => {
    const ticket = await readNow(given.id)
    setHeld((last) => ({ ...last, live: ticket }))
  }
  return {
    live,
    withNotes: {
      data: notes ? known?.invoice && withAdjustments(live, known.invoice) : live,
      error: known?.error,
      refetch: () => setRead(undefined),
    },
    /** Reads the ticket again, or throws. */
    reread,
    /** Reads the ticket again. If that fails, the screen stays as it is. */
    reload: () => reread().catch((error) => console.error("Error al leer el ticket:", error)),
  }
}
