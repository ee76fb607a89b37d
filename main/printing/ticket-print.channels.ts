import { handle } from "../service-access/bridge/channels.ts"
import { readId } from "../service-access/rest/request-values.ts"
import { errorText } from "./printer-client.ts"
import { getThermalPrinterConfig } from "./printer-settings.ts"
import { printSaleTicket } from "./sale-ticket.ts"
import { buildSaleTicketData } from "./sale-ticket-data.ts"

export const NO_PRINTER =
  "Configurá la impresora térmica en Configuración > Impresora (IP, puerto y marca) antes de imprimir."

/** A ticket prints on this machine's printer in every mode, wherever its data come from. */
export function registerTicketPrintChannel() {
  handle("ticket:print", {
    access: "signed-in",
    run: async ([ticketId, consolidated = false, includeNotes = false, upToNoteId]) => {
      try {
        const config = getThermalPrinterConfig()
        if (!config) return { success: false, message: NO_PRINTER }
        // Ids only: they become part of a path on the server.
        const id = readId(ticketId)
        const data = id && (await buildSaleTicketData(id, consolidated, includeNotes, readId(upToNoteId)))
        return data
          ? await printSaleTicket(config, data)
          : { success: false, message: "Ticket no encontrado" }
      } catch (error) {
        console.error("Error al imprimir ticket:", error)
        return { success: false, message: errorText(error) }
      }
    },
  })
}
