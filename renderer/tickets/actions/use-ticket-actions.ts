import { bridge } from "../../shell/bridge.ts"
import { printOnPaper } from "../../shell/documents/print-on-paper.ts"

/** With a note's id, later notes are left out. */
const handlePrint = (ticketId: number, consolidated = false, includeNotes = false, upToNoteId?: number) =>
  printOnPaper(bridge().tickets.print(ticketId, consolidated, includeNotes, upToNoteId))

export type PrintHandler = typeof handlePrint

export const useTicketActions = () => ({ handlePrint })
