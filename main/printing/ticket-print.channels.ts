import { handle } from "../service-access/bridge/channels.ts"
import { readId } from "../service-access/rest/request-values.ts"
import { onThisPrinter } from "./on-this-printer.ts"
import { printSaleTicket } from "./sale-ticket.ts"
import { buildSaleTicketData } from "./sale-ticket-data.ts"

/** A ticket prints on this machine's printer in every mode, wherever its data come from. */
export function registerTicketPrintChannel() {
  handle("ticket:print", {
    access: "signed-in",
    run: ([ticketId, consolidated = false, includeNotes = false, upToNoteId]) =>
      onThisPrinter("ticket", async (config) => {
        // Ids only: they become part of a path on the server.
        const id = readId(ticketId)
        const data = id && (await buildSaleTicketData(id, consolidated, includeNotes, readId(upToNoteId)))
        return data ? printSaleTicket(config, data) : { success: false, message: "Ticket no encontrado" }
      }),
  })
}
