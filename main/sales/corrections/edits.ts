/*
 * Replaces the cart of an existing ticket. The ticket's type picks one of two paths, both run in a
 * transaction under a claimed idempotency key: an order has its lines and header overwritten,
 * while a sale is compared with its present consolidated lines and gets notes for the difference.
 * Each path locks the ticket before it compares it with what the client saw, and changes it only
 * after that. A sale whose new cart is empty is handed to the void path with the same transaction
 * and claim.
 */
import { sql } from "kysely"
import { addMoney } from "../../../common/amounts.ts"
import { BusinessError } from "../../../common/business-error.ts"
import { TICKET_CHANGED } from "../../../common/refusal-codes.ts"
import {
  aggregateConsolidatedLines,
  buildConsolidatedLines,
} from "../../../common/sales/consolidated-invoice.ts"
import {
  ORDER_CHANGED,
  SALE_CHANGED,
  type TicketEditOutcome,
  type TicketEditRequest,
} from "../../../common/sales/edits.ts"
import { calculateLineDifferences, noteTotal } from "../../../common/sales/line-differences.ts"
import type { Done } from "../../../common/sales/replies.ts"
import type { Tx } from "../../database/data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import { attachIdempotencyResult, type Claim, claimIdempotencyKey } from "../../service-access/idempotency.ts"
import { wasTakenBefore } from "../payments/late-arrival.ts"
import { getConsolidatedInvoiceInTx, readRevision } from "../tickets/consolidated-invoice.ts"
import { recomputeSalePoints } from "../tickets/customer-points.ts"
import { assertMarginAboveMinimum, MARGIN_SETTINGS } from "../tickets/minimum-margin.ts"
import { assertCustomerExists, replaceOrderLines } from "../tickets/orders.ts"
import { EMPTY_ORDER } from "../tickets/sale-requests.ts"
import { admitCorrection, lockCustomers, lockLiveTicket } from "../tickets/ticket-locks.ts"
import { changeSaleCustomer } from "./customer-change.ts"
import { writeEditNotes } from "./edit-notes.ts"
import { voidSale } from "./voids.ts"

type Edited = Done<TicketEditOutcome>

export const NO_NOTES: TicketEditOutcome = {
  creditNoteId: null,
  creditNoteNumber: null,
  debitNoteId: null,
  debitNoteNumber: null,
}

const changed = (message: string) => new BusinessError(message, { code: TICKET_CHANGED })

/** Gives a ticket a new cart. An order is overwritten; a sale never is: the difference is written as notes. */
export async function editTicket(invoiceId: number, request: TicketEditRequest): Promise<Edited> {
  // The type is read before the transaction opens, so it can go stale while the edit waits. The
  // chosen path passes its own type to lockLiveTicket, which refuses a ticket that has become the
  // other kind.
  const type = await admitCorrection(invoiceId, request.made_for?.ticket_type)
  const edit = type === "ORDER" ? editOrder : editSale
  return inTransaction(async (tx) =>
    edit(tx, await claimIdempotencyKey(tx, request.client_operation_id, "SALE_EDIT"), invoiceId, request),
  )
}

async function editOrder(
  tx: Tx,
  claim: Claim,
  invoiceId: number,
  request: TicketEditRequest,
): Promise<Edited> {
  await lockLiveTicket(tx, invoiceId, "ORDER", {
    otherType: "La venta ya fue cobrada: ábrela de nuevo para editarla.",
    voided: "No se puede editar un pedido anulado",
  })
  const { made_for } = request
  // Read under the ticket's lock, so no other edit can raise the revision between this check and
  // the overwrite. A request without made_for skips the check.
  if (made_for?.ticket_type === "ORDER" && made_for.revision !== (await readRevision(tx, invoiceId))) {
    throw changed(ORDER_CHANGED)
  }
  // A customer left out of the request becomes null and is written as such, so it clears the one
  // stored on the order.
  const { items, total, cost, profit, margin, customer_id = null, customer_name = null } = request
  if (items.length === 0) throw new BusinessError(EMPTY_ORDER)
  await assertCustomerExists(tx, customer_id)
  await replaceOrderLines(tx, invoiceId, items)
  await tx
    .updateTable("sale_invoices")
    .set({ total, cost, profit, margin, customer_id, customer_name, updated_at: sql<Date>`now()` })
    .where("id", "=", invoiceId)
    .execute()
  const result = { invoiceId, kind: "order_edit" }
  await attachIdempotencyResult(tx, claim, { type: "sale_invoice", id: invoiceId }, result)
  return { success: true, message: "Pedido actualizado exitosamente", ...NO_NOTES }
}

async function editSale(
  tx: Tx,
  claim: Claim,
  invoiceId: number,
  request: TicketEditRequest,
): Promise<Edited> {
  const sale = await lockLiveTicket(tx, invoiceId, "SALE", {
    otherType: "Esta función solo es para editar ventas. Para pedidos, use la función correspondiente.",
    voided: "No se puede editar una venta anulada",
  })
  // NO_NOTES is spread first so that the void's credit note replaces its nulls while the debit
  // fields stay null. voidSale attaches its own result to the claim.
  if (request.items.length === 0) return { ...NO_NOTES, ...(await voidSale(tx, claim, invoiceId)) }
  const { lines, total } = (await getConsolidatedInvoiceInTx(tx, invoiceId))!
  // The comparison is with the sale as earlier notes left it. If 10 units at 100 became 12 and the
  // request says 5, then 7 units are credited, 700 in all.
  const differences = calculateLineDifferences(lines, request.items)
  const adds = differences.addedOrIncreased.length > 0
  const linesChanged = adds || differences.removedOrReduced.length > 0
  const credited = noteTotal(differences.removedOrReduced)
  const charged = noteTotal(differences.addedOrIncreased)
  const { made_for } = request
  // The client's amounts must equal those worked out under the lock. Another edit in between would
  // shift the differences, and the user would have agreed to other sums.
  if (
    made_for?.ticket_type === "SALE" &&
    (made_for.credit_amount !== credited || made_for.debit_amount !== charged)
  ) {
    throw changed(SALE_CHANGED)
  }
  const customerId = request.customer_id ?? null
  const customerChanged = customerId !== sale.customer_id
  if (!linesChanged && !customerChanged) {
    return { success: true, message: "No hay cambios que procesar", ...NO_NOTES }
  }

  // Taking goods back is never refused for the margin that is left.
  if (adds && !(await wasTakenBefore(tx, MARGIN_SETTINGS, invoiceId, request.waited_ms))) {
    // By what the sale will be worth: a price typed over goods that are paid already changes nothing.
    const after = buildConsolidatedLines(lines, [
      { note_type: "CREDIT", lines: differences.removedOrReduced },
      { note_type: "DEBIT", lines: differences.addedOrIncreased },
    ])
    await assertMarginAboveMinimum(tx, {
      ...aggregateConsolidatedLines(after),
      overrideMargin: request.override_margin,
      subject: "El margen consolidado de la venta",
    })
  }
  // Old and new customer are locked in one call, ahead of the notes, the customer change and the
  // points. Either id may be null, and both are the same when only lines changed.
  await lockCustomers(tx, [sale.customer_id, customerId])
  const notes = linesChanged ? await writeEditNotes(tx, sale, differences, request) : undefined
  if (customerChanged) await changeSaleCustomer(tx, invoiceId, request)
  // The total was read before these notes were written, so they are applied by hand: 1200 less 700
  // credited gives 500. An even exchange counts as onlyGaveBack, but a mere change of customer
  // does not, since nothing was credited.
  await recomputeSalePoints(tx, invoiceId, addMoney(total, -credited, charged), {
    oldCustomerId: sale.customer_id,
    onlyGaveBack: credited > 0 && charged <= credited,
  })
  const result = { ...notes, customerChanged }
  await attachIdempotencyResult(tx, claim, { type: "sale_invoice", id: invoiceId }, result)

  // Without notes the customer must have changed, because an edit that changes neither has
  // returned already.
  if (!notes) return { success: true, message: "Cliente de la venta actualizado", ...NO_NOTES }
  const sentences = [
    "Venta editada exitosamente.",
    notes.creditNoteNumber && `Nota crédito: ${notes.creditNoteNumber}.`,
    notes.debitNoteNumber && `Nota débito: ${notes.debitNoteNumber}.`,
    customerChanged && "Cliente actualizado.",
  ]
  return { success: true, message: sentences.filter(Boolean).join(" "), ...notes }
}
