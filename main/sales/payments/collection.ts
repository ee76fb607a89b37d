/*
 * Collects an order in one transaction and turns it into a sale. The tenders and the credit are
 * checked against each other before the database is touched, then against the locked ticket. From
 * there the order of calls matters: locks and refusals come first, the sale number late because it
 * holds up other tills, then stock and money, and then one statement that writes the new ticket
 * type, the event and the stored reply. A waited_ms on the request marks a payment that was taken
 * earlier. It relaxes settings changed since and finally moves the dates of the written rows back.
 */
import { sql } from "kysely"
import { addMoney, Decimal, MONEY_TOLERANCE, roundMoney, sum } from "../../../common/amounts.ts"
import { businessToday } from "../../../common/business-day.ts"
import { BusinessError } from "../../../common/business-error.ts"
import type { PaymentOutcome, PaymentProcessRequest } from "../../../common/sales/payments.ts"
import type { Done } from "../../../common/sales/replies.ts"
import {
  type NormalTender,
  netTotal,
  normalizeTenderList,
  validateTender,
} from "../../../common/sales/tender.ts"
import { compiledOnce, type Slots } from "../../database/compiled-once.ts"
import type { Tx } from "../../database/data-source.ts"
import { lockRow } from "../../database/row-locks.ts"
import { STRICT_INVENTORY } from "../../database/shop/business-settings.ts"
import type { SaleInvoice } from "../../database/tables.ts"
import { inPreparedTransaction } from "../../database/transaction.ts"
import { getCurrentUserOrNull } from "../../identity/acting-user.ts"
import { claimIdempotencyKey, storeResult } from "../../service-access/idempotency.ts"
import { adjustInventory } from "../stock/stock-ledger.ts"
import { freezeOrderUnits } from "../stock/stock-units.ts"
import { authorColumns } from "../tickets/author.ts"
import { recomputeSalePoints } from "../tickets/customer-points.ts"
import { assertMarginAboveMinimum, MARGIN_SETTINGS, mayOverride } from "../tickets/minimum-margin.ts"
import { insertSaleStatus, recordSaleStatus } from "../tickets/status-history.ts"
import { lockCustomers } from "../tickets/ticket-locks.ts"
import { takeNumber } from "../tickets/ticket-numbers.ts"
import { dateBack, wasTakenBefore } from "./late-arrival.ts"
import { applyAllTenders, takeAdvance } from "./tenders.ts"

/**
 * The absolute difference is compared, so over and under count alike, and a difference of exactly
 * MONEY_TOLERANCE still passes as equal.
 */
const differ = (a: Decimal.Value, b: Decimal.Value) => new Decimal(a).minus(b).abs().gt(MONEY_TOLERANCE)

/**
 * A credit_amount sent without is_credit counts as 0, so the tenders then have to cover the whole
 * amount by themselves.
 */
const creditOf = (request: PaymentProcessRequest): number =>
  request.is_credit ? roundMoney(request.credit_amount ?? 0) : 0

/** The tenders and the credit must settle the whole amount, each with money or a debtor behind it. */
function validatePaymentsContract(request: PaymentProcessRequest, tenders: NormalTender[]): void {
  // With an amount_due of 1000, tenders that net 400 need a credit of 600. The sign is checked
  // first, because a negative credit could otherwise balance tenders that are too high.
  const credit = creditOf(request)
  if (credit < 0) throw new BusinessError("El monto del crédito no puede ser negativo")
  if (tenders.length === 0 && credit === 0) throw new BusinessError("Debe registrarse al menos un pago")
  for (const tender of tenders) validateTender(tender)
  if (differ(sum([netTotal(tenders), credit]), request.amount_due)) {
    throw new BusinessError("La suma de los pagos no cuadra con el monto del ticket")
  }
}

/**
 * Runs on the locked row, so what it accepts cannot change before the commit. The asserts return
 * type lets the caller use the ticket without another check for undefined.
 */
function validateInvoiceForPayment(
  ticket: SaleInvoice | undefined,
  request: PaymentProcessRequest,
): asserts ticket is SaleInvoice {
  if (!ticket) throw new BusinessError("Factura no encontrada")
  if (ticket.is_deleted) throw new BusinessError("Este pedido ya fue anulado anteriormente")
  // This also stops a second payment under another key: the first one set the type to SALE, and
  // the second, which waited for the row lock, then sees that.
  if (ticket.ticket_type !== "ORDER") {
    throw new BusinessError("Solo se pueden procesar pagos de pedidos (ORDER)")
  }
  // The tenders were compared with amount_due, which comes from the request. This ties that figure
  // to the stored total, for instance when the order was edited after the till had read it.
  if (differ(ticket.total, request.amount_due)) {
    throw new BusinessError("El monto del ticket no coincide con el monto enviado")
  }
  if (request.is_credit && ticket.customer_id === null) {
    throw new BusinessError("No se puede registrar crédito sin un cliente asignado a la factura")
  }
}

/** Turns an order into a sale: its number, stock, money, credit and points in one transaction, or nothing. */
export async function processPayment(request: PaymentProcessRequest): Promise<Done<PaymentOutcome>> {
  // Both steps need no database, so a request that does not add up is refused before a transaction
  // opens or a lock is taken.
  const tenders = normalizeTenderList(request.payments ?? [])
  validatePaymentsContract(request, tenders)

  const outcome = await inPreparedTransaction(async (tx): Promise<PaymentOutcome> => {
    const claim = await claimIdempotencyKey(tx, request.client_operation_id, "SALE_PAYMENT")
    const ticket = await lockRow(tx, "sale_invoices", request.invoice_id)
    validateInvoiceForPayment(ticket, request)
    // Binds the ticket and the waiting time, as two different rules ask the same question about
    // different settings. Without waited_ms it answers false and the current settings apply.
    const precedes = (settings: readonly string[]) =>
      wasTakenBefore(tx, settings, ticket.id, request.waited_ms)
    if (!(await precedes(MARGIN_SETTINGS)))
      await assertMarginAboveMinimum(tx, {
        total: ticket.total,
        cost: ticket.cost,
        overrideMargin: request.override_margin,
        subject: "El margen de la venta",
      })
    // What the tenders leave, to the cent: a request in parts of a cent is rounded amount by amount.
    const credit = creditOf(request) > 0 ? Math.max(0, addMoney(ticket.total, -netTotal(tenders))) : 0
    // A total of 1000 with tenders netting 400 opens a credit of 600. If rounding leaves nothing
    // over, no credit row is written, even though the request asked for one.
    const creditId = credit > 0 ? await openCredit(tx, ticket.id, credit, request.due_date) : null
    // The points change last, long after the turn of customers in the order of locks.
    await lockCustomers(tx, [ticket.customer_id])
    // Comes before the number is taken, so that an advance that does not suffice is refused while
    // no other till is waiting for the series.
    await takeAdvance(tx, ticket.customer_id, tenders)
    const units = await freezeOrderUnits(tx, ticket.id)

    // From here to the commit every other till waits for the series.
    const saleNumber = await takeNumber(tx, "SALE")
    // The stock movement carries the sale number in its reference and text, which is why the
    // number has to exist by now. STRICT_INVENTORY is looked up only if the override does not
    // already decide.
    await adjustInventory(tx, units, "DEDUCT", {
      reason: "SALE",
      referenceType: "sale_invoice",
      referenceId: ticket.id,
      referenceCode: saleNumber,
      description: `Venta ${saleNumber}`,
      actor: getCurrentUserOrNull(),
      overrideStock: mayOverride(request.override_stock) || (await precedes([STRICT_INVENTORY])),
    })
    // The ids come back for the stored reply. A sale wholly on credit has no tenders, so the list
    // is empty and paymentId below becomes null.
    const paymentIds = await applyAllTenders(tx, tenders, {
      invoiceId: ticket.id,
      saleLabel: saleNumber,
      operationId: request.client_operation_id,
      isCredit: request.is_credit === true,
    })
    const result = { paymentId: paymentIds[0] ?? null, paymentIds, creditId, saleNumber }
    // The amount is the net of the tenders without the credit, so the COLLECTED event tells the
    // money received and not the ticket total.
    await becomeSale(tx, {
      id: ticket.id,
      saleNumber,
      amount: netTotal(tenders),
      createdBy: authorColumns().created_by,
      claimId: claim.id,
      result: JSON.stringify(result),
    })
    // Written after becomeSale, so that the opening of the credit follows the collection in the
    // history.
    if (creditId !== null) {
      await recordSaleStatus(tx, {
        saleInvoiceId: ticket.id,
        eventType: "CREDIT_OPENED",
        amount: credit,
      })
    }
    // Has to follow the writes above, since it updates rows that must already exist: events,
    // credit, cash log, bank movements and payments.
    if (request.waited_ms) await dateBack(tx, ticket.id, request.waited_ms)
    if (ticket.customer_id !== null) await recomputeSalePoints(tx, ticket.id, ticket.total)
    return {
      payment_id: result.paymentId,
      payment_ids: paymentIds,
      credit_id: creditId,
      sale_number: saleNumber,
    }
  })
  return { success: true, message: "Pago procesado exitosamente", ...outcome }
}

/**
 * Nothing is paid yet, so the balance starts at the full amount. A due date that is missing or
 * empty becomes the current business day.
 */
async function openCredit(
  tx: Tx,
  invoiceId: number,
  amount: number,
  dueDate: string | null | undefined,
): Promise<number> {
  const credit = await tx
    .insertInto("sale_credits")
    .values({
      invoice_id: invoiceId,
      total_amount: amount,
      paid_amount: 0,
      balance: amount,
      due_date: dueDate || businessToday(),
      status: "PENDING",
    })
    .returning("id")
    .executeTakeFirstOrThrow()
  return credit.id
}

type NewSale = {
  id: number
  saleNumber: string
  amount: number
  createdBy: string | null
  claimId: number
  result: string
}

/** The ticket, its event and what a repeat is told in one statement. */
const becomeSale = compiledOnce((tx, { id, saleNumber, claimId, result, ...collected }: Slots<NewSale>) => {
  // In PostgreSQL now() is the start of the transaction, so sold_at and updated_at are equal, and
  // dateBack can recognise rows of the same transaction by it.
  const now = sql<Date>`now()`
  return tx
    .with("event", () => insertSaleStatus(tx, { saleInvoiceId: id, eventType: "COLLECTED", ...collected }))
    .with("result", () => storeResult(tx, claimId, { type: "sale_invoice", id }, result))
    .updateTable("sale_invoices")
    .set({ ticket_type: "SALE", sale_number: saleNumber, sold_at: now, updated_at: now })
    .where("id", "=", id)
})
