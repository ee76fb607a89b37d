/*
 * Registers the channels that read tickets: the list, one ticket, the last one, its credit note
 * and its consolidated invoice. Reads that must find something pass through readOne, which turns
 * an empty payload into a failure with a message; the list and the credit note go by the success
 * flag instead, since nothing found is a proper answer there. Two reads don't rest on the route
 * alone: the last ticket looks first at what waits in the outbox, and the consolidated invoice
 * gets its revision here in cloud mode.
 */
import type { ConsolidatedInvoice } from "../../../common/sales/consolidated-invoice.ts"
import type { ReadReply } from "../../../common/sales/replies.ts"
import { parseTicketsListMode, type TicketListRow } from "../../../common/sales/ticket-list.ts"
import type { CreditNoteSummary } from "../../../common/sales/ticket-view.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { ask, type RouteCall, routeCall } from "../../service-access/bridge/route-calls.ts"
import { getAppMode } from "../../service-access/machine/machine-settings.ts"
import { revisionOf } from "../outbox/cloud-edits.ts"
import { findLastWaiting, invoiceIdOf } from "../outbox/outbox-store.ts"
import { sales } from "../sales.routes.ts"
import { TICKET_NOT_FOUND } from "../tickets/ticket-locks.ts"

/**
 * Told by ticket:last when the newest waiting entry has no invoice id to print by.
 */
const ORDER_WAITS =
  "El último pedido está pendiente de sincronizar y aún no tiene número; espera a que sincronice para imprimirlo."

/** A read that must find something. */
async function readOne<Name extends string, Value>(
  channel: string,
  name: Name,
  call: RouteCall,
  missing: string,
): Promise<ReadReply<Name, Value>> {
  // The payload decides, not the success flag, so a successful answer of null is a failure too.
  // The route's own error goes before the caller's text for what is missing.
  const { payload, error } = await ask<Value>(channel, call)
  const reply = payload ? { success: true } : { success: false, message: error || missing }
  // The key is there on failure as well, without a value. The cast is needed because TypeScript
  // doesn't tie a computed key to the reply's type.
  return { ...reply, [name]: payload } as ReadReply<Name, Value>
}

/** What is missing here is told in the words of an edit, for which the till reads this. */
function readConsolidated(channel: string, call: RouteCall) {
  // A 404 thrown by the local run becomes null, so that readOne finds no error text and falls back
  // to TICKET_NOT_FOUND. Other errors are rejected again unchanged.
  const runHere = () => call.runHere().catch((error) => (error.status === 404 ? null : Promise.reject(error)))
  return readOne<"invoice", ConsolidatedInvoice>(channel, "invoice", { ...call, runHere }, TICKET_NOT_FOUND)
}

export function registerTicketReadChannels(): void {
  handle("tickets:get", {
    access: "by-route",
    run: async ([limit, mode]) => {
      // Only a limit of null or undefined becomes 50; a 0 is passed on as 0.
      const query = { limit: limit ?? 50, mode: parseTicketsListMode(mode) }
      const list = await ask<TicketListRow[] | null>("tickets:get", routeCall(sales, "GET /", { query }))
      return list.success
        ? { success: true as const, tickets: list.payload ?? [] }
        : { success: false as const, tickets: [], message: list.error || "Error desconocido" }
    },
  })
  handle("ticket:get", {
    access: "by-route",
    run: ([id]) =>
      readOne(
        "ticket:get",
        "ticket",
        routeCall(sales, "GET /:id", { params: { id } }),
        "Ticket no encontrado",
      ),
  })
  handle("ticket:last", {
    access: "by-route",
    run: async () => {
      // The server knows nothing of it, and would name the ticket before.
      const waiting = await findLastWaiting()
      if (!waiting)
        return readOne("ticket:last", "ticket", routeCall(sales, "GET /last"), "No se encontraron tickets")
      // A waiting entry with an invoice id is answered with that id alone, not with a whole ticket
      // as from the route.
      const id = invoiceIdOf(waiting)
      return id ? { success: true, ticket: { id } } : { success: false, ticket: null, message: ORDER_WAITS }
    },
  })
  handle("ticket:getCreditNote", {
    access: "by-route",
    run: async ([id]) => {
      const call = routeCall(sales, "GET /:id/credit-note", { params: { id } })
      const note = await ask<CreditNoteSummary | null>("ticket:getCreditNote", call)
      // A ticket without a credit note is a success with creditNote null; only a failed call gives
      // a message.
      return note.success
        ? { success: true as const, creditNote: note.payload }
        : { success: false as const, creditNote: null, message: note.error || "Error desconocido" }
    },
  })
  handle("ticket:getConsolidated", {
    access: "by-route",
    run: async ([id]) => {
      const call = routeCall(sales, "GET /:id/consolidated", { params: { id } })
      const reply = await readConsolidated("ticket:getConsolidated", call)
      // The revision is worked out from the invoice as it arrived, before the field is set on it.
      // An invoice that wasn't found has nothing to mark.
      if (reply.invoice && getAppMode() === "cloud") reply.invoice.revision = revisionOf(reply.invoice)
      return reply
    },
  })
  handle("ticket:getConsolidatedUpTo", {
    access: "by-route",
    run: ([id, noteId]) =>
      readConsolidated(
        "ticket:getConsolidatedUpTo",
        routeCall(sales, "GET /:id/consolidated-upto/:noteId", { params: { id, noteId } }),
      ),
  })
}
