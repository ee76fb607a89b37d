import type { PrintResult, ThermalPrinterConfig } from "../../common/printing/printers.ts"
import { findWaitingChange } from "../sales/outbox/outbox-store.ts"
import { handle } from "../service-access/bridge/channels.ts"
import { getAppMode } from "../service-access/machine/machine-settings.ts"
import { readId } from "../service-access/rest/request-values.ts"
import { onThisPrinter } from "./on-this-printer.ts"
import { printSaleTicket } from "./sale-ticket.ts"
import { buildSaleTicketData, TICKET_NOT_FOUND } from "./sale-ticket-data.ts"
import { buildTurnTicketData, printTurnTicket } from "./turn-ticket.ts"

const DONE: PrintResult = { success: true }
const EDIT_WAITS =
  "Hay cambios de esta venta pendientes de sincronizar; espera a que sincronice para imprimirla."
const PAYMENT_WAITS =
  "El cobro de esta venta está pendiente de sincronizar; espera a que sincronice para imprimirla."

/** Tickets print on this machine's printer in every mode, wherever their data come from. */
export function registerTicketPrintChannels() {
  handle("ticket:print", {
    access: "signed-in",
    run: ([ticketId, consolidated = false, includeNotes = false, upToNoteId]) =>
      onThisPrinter("ticket", async (config) => {
        // Ids only: they become part of a path on the server.
        const id = readId(ticketId)
        if (!id) return { success: false, message: TICKET_NOT_FOUND }
        // The server would give the goods and the total from before the edit, or an order in place of a paid sale.
        const waiting = await findWaitingChange(id)
        if (waiting)
          return { success: false, message: waiting.kind === "ticket:edit" ? EDIT_WAITS : PAYMENT_WAITS }
        return printSaleTicket(
          config,
          await buildSaleTicketData(id, consolidated, includeNotes, readId(upToNoteId)),
        )
      }),
  })

  handle("turn:print", {
    access: "signed-in",
    run: ([ticketId]) => {
      // Only the cloud service hands out turns.
      const id = getAppMode() === "cloud" && readId(ticketId)
      if (!id) return DONE
      const print = async (config: ThermalPrinterConfig) => {
        const data = await buildTurnTicketData(id)
        return data ? printTurnTicket(config, data) : DONE
      }
      return onThisPrinter("turno", print, "Impresora no configurada")
    },
  })
}
