/*
 * Declares the REST resources for sales, payments, credits and credit notes, each route with the
 * access it asks for and the function that serves it. A handler turns path, query and body into
 * typed values first, so malformed input is refused before any ticket is touched, and then hands
 * over to the ticket or payment code. Reads of one ticket turn an empty result into a 404. Edits
 * and voids do the opposite and turn a 404 from below into a plain refusal.
 */
import { BusinessError, invalidInput, notFound } from "../../common/business-error.ts"
import { PERMISSION_KEYS } from "../../common/permission-keys.ts"
import { parseTicketsListMode } from "../../common/sales/ticket-list.ts"
import { pathId, readCount, readId } from "../service-access/rest/request-values.ts"
import { resource } from "../service-access/rest/resource.ts"
import { editTicket } from "./corrections/edits.ts"
import { voidTicket } from "./corrections/voids.ts"
import { processPayment } from "./payments/collection.ts"
import { processCreditPayment } from "./payments/instalments.ts"
import { deleteSalePayment } from "./payments/payment-reversal.ts"
import { addPaymentToSale } from "./payments/top-up.ts"
import { getConsolidatedInvoice, getConsolidatedInvoiceUpTo } from "./tickets/consolidated-invoice.ts"
import { createOrder, updateTicketNote } from "./tickets/orders.ts"
import {
  parseCart,
  parseCorrection,
  parseEdit,
  parseInstalment,
  parsePayment,
  parseVoid,
} from "./tickets/sale-requests.ts"
import { getLastTicketByUser, getTickets } from "./tickets/ticket-list.ts"
import { CHARGES_ORDERS } from "./tickets/ticket-locks.ts"
import { getCreditNoteByInvoiceId, getTicketById } from "./tickets/ticket-view.ts"

/**
 * Zero is refused along with text that is no id, since both are falsy here. The message names the
 * field, so the caller learns which id was wrong.
 */
function validId(text: unknown, message: string): number {
  const id = readId(text)
  if (!id) throw invalidInput(message)
  return id
}

/**
 * Waits for the read and treats both null and undefined as missing. Use it only where absence is
 * an error.
 */
async function found<Record>(read: Promise<Record | null | undefined>, message = "Ticket no encontrado") {
  const record = await read
  if (!record) throw notFound(message)
  return record
}

/** An account that is gone refuses the sale; a 404 would tell the till that the ticket is. */
const refusing = <Result>(change: Promise<Result>) =>
  change.catch((error) => {
    // Only the message is carried over, so the new error has the default status, 422 for the till.
    // Other errors pass through unchanged.
    throw error instanceof BusinessError && error.status === 404 ? new BusinessError(error.message) : error
  })

export const sales = resource("/sales", {
  "GET /last": { access: "signed-in", run: () => found(getLastTicketByUser(), "No se encontraron tickets") },
  "GET /": {
    access: ["canAccessPOS", "canAccessSalesReport"],
    run: ({ query }) => getTickets(readCount(query.limit), parseTicketsListMode(query.mode)),
  },
  "GET /:id/consolidated-upto/:noteId": {
    access: "signed-in",
    run: (request) => found(getConsolidatedInvoiceUpTo(pathId(request), pathId(request, "noteId"))),
  },
  "GET /:id/consolidated": {
    access: "signed-in",
    run: (request) => found(getConsolidatedInvoice(pathId(request))),
  },
  "GET /:id/credit-note": {
    access: "signed-in",
    // Not wrapped in found: most tickets have no credit note to show, and null says so.
    run: (request) => getCreditNoteByInvoiceId(pathId(request)),
  },
  "GET /:id": { access: "signed-in", run: (request) => found(getTicketById(pathId(request))) },
  "POST /": { access: "canAccessPOS", status: 201, run: ({ body }) => createOrder(parseCart(body)) },
  "POST /:id/void": {
    // For an order; a sale asks for more.
    access: "canAccessPOS",
    // The ticket type from the body goes along with the id, so the void can compare what the
    // caller saw with what is stored.
    run: (request) => {
      const { reason, client_operation_id, ticket_type } = parseVoid(request.body)
      return refusing(voidTicket(pathId(request), reason, client_operation_id, ticket_type))
    },
  },
  "DELETE /:id/payments/:paymentId": {
    access: { allOf: PERMISSION_KEYS },
    // The payment decides the sale, not the path.
    run: ({ params, body }) =>
      deleteSalePayment({
        payment_id: validId(params.paymentId, "Id de pago inválido"),
        ...parseCorrection(body),
      }),
  },
  "POST /:id/collect": {
    access: CHARGES_ORDERS,
    run: ({ params, body }) => {
      const invoice_id = validId(params.id, "Id de venta inválido")
      const { payments } = body
      // Only the list itself is checked here. Its entries are normalized and validated later, so a
      // list holding null gets past this line and, for an unknown sale, fails on the missing sale.
      if (!Array.isArray(payments)) throw invalidInput("El campo payments debe ser una lista de pagos")
      return addPaymentToSale({ invoice_id, payments, ...parseCorrection(body) })
    },
  },
  "PATCH /:id/note": {
    access: "canAccessPOS",
    // The default applies when notes is absent, so an empty body clears the note. An explicit null
    // does the same, while a number or an object is refused.
    run: ({ params, body: { notes = null } }) => {
      const id = validId(params.id, "Id de ticket inválido")
      if (notes !== null && typeof notes !== "string")
        throw invalidInput("El campo notes debe ser texto o null")
      return updateTicketNote(id, notes)
    },
  },
  "PUT /:id": {
    // For an order; a sale asks for more.
    access: "canAccessPOS",
    // The body is parsed before the edit starts, so a parse error never passes through refusing
    // and keeps its own status.
    run: (request) => refusing(editTicket(pathId(request), parseEdit(request.body))),
  },
})

export const payments = resource("/payments", {
  "POST /": { access: CHARGES_ORDERS, status: 201, run: ({ body }) => processPayment(parsePayment(body)) },
})

export const credits = resource("/credits", {
  "POST /": {
    access: CHARGES_ORDERS,
    status: 201,
    // Guarded by the same access as charging an order, since an instalment brings in money too: a
    // seller with only canAccessPOS gets a 403.
    run: ({ body }) => processCreditPayment(parseInstalment(body)),
  },
})

export const creditNotes = resource("/credit-notes", {
  "GET /invoice/:invoiceId": {
    access: "signed-in",
    run: (request) => getCreditNoteByInvoiceId(pathId(request, "invoiceId")),
  },
})
