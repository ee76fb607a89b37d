import { bridge } from "../../shell/bridge.ts"
import { printOnPaper } from "../../shell/documents/print-on-paper.ts"

/**
 * The one way to a ticket's paper, for every button and key: it names what the ticket holds now. With a note's id,
 * later notes are left out.
 */
export const printTicket = (ticketId: number, includeNotes = false, upToNoteId?: number) =>
  bridge().tickets.print(ticketId, true, includeNotes, upToNoteId)

const handlePrint = (...ticket: Parameters<typeof printTicket>) => printOnPaper(printTicket(...ticket))

export type PrintHandler = typeof handlePrint

export const useTicketActions = () => ({ handlePrint })
