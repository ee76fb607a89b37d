/*
 * Corrects a stored purchase inside one money transaction. The purchase is locked first, then its
 * credits, and the request is held against both: its revision, the payments it has seen and its
 * carrier. Sent lines replace the old ones as a whole, and for a received purchase stock and costs
 * are corrected with them. The heading is written next, and last the credits are brought into
 * line, which refunds what is now overpaid.
 */
import { sql } from "kysely"
import { z } from "zod"
import { sum } from "../../../../common/amounts.ts"
import { BusinessError, conflict, invalidInput } from "../../../../common/business-error.ts"
import { diffStockTotals, type PurchaseTotals, totalsAfterEdit } from "../../../../common/purchasing/lines.ts"
import { EDIT_OUTDATED } from "../../../../common/purchasing/purchase-requests.ts"
import { PURCHASE_CHANGED } from "../../../../common/refusal-codes.ts"
import type { Tx } from "../../../database/data-source.ts"
import { lockRow } from "../../../database/row-locks.ts"
import type { Filled, Purchase, PurchaseLine } from "../../../database/tables.ts"
import { attachIdempotencyResult, claimIdempotencyKey } from "../../../service-access/idempotency.ts"
import { parseBody, textAsSent } from "../../../service-access/rest/request-values.ts"
import { inMoneyTransaction } from "../../../treasury/register/register-updates.ts"
import { lockFamilies } from "../../products/product-family.ts"
import { resolveCarrierName } from "../carriers.ts"
import { intakesOf, isSameIntake, recalculateProductCosts } from "./cost-engine.ts"
import { replayReceipts } from "./cost-replay.ts"
import { assertStillPaid, lockBothCredits } from "./credits.ts"
import { recomputeCredits } from "./edit-credits.ts"
import {
  assertHoldStock,
  assertSomethingOwed,
  insertLines,
  productIdsOf,
  readLines,
  validateLines,
} from "./lines.ts"
import {
  assertMayForce,
  headingFields,
  lineSchema,
  namedAccount,
  parseFreight,
  parseInvoiceDate,
  refundTypeField,
  reversalFields,
  type SentLine,
  soughtId,
} from "./requests.ts"
import { moveStock } from "./stock.ts"
import { PURCHASE_NOT_FOUND, readFreightPayments, revisionOf } from "./views.ts"

/**
 * Anything but an array of lines counts as no lines, which means that the lines are left alone and
 * not that they are emptied.
 */
const editSchema = z.object({
  lines: z.preprocess((lines) => (Array.isArray(lines) ? lines : []), z.array(lineSchema)).default([]),
  ...headingFields,
  ...reversalFields,
  refund_carrier_source_type: refundTypeField,
  refund_carrier_source_id: soughtId,
  made_for: textAsSent("La revisión"),
})

/**
 * Columns of the purchase that no edit writes, whether it sends lines or not.
 */
type Unedited =
  | ("purchase_number" | "supplier_id" | "supplier_name" | "notes")
  | ("status" | "is_deleted" | "received_by" | "received_at")
/** An edit without lines leaves these as they are, too. */
type OfLines = keyof PurchaseTotals | "invoice_number"

/** Corrects a purchase, also one that was received and paid. Without lines only its freight and its date change. */
export function editPurchase(id: number, body: unknown): Promise<void> {
  const request = parseBody(editSchema, body)
  const { lines, invoice_number, force_stock_adjustment: force } = request
  // This function is not async, so this refusal and those of the parsing are thrown at the call
  // itself, before there is a promise to reject.
  if (lines.length > 0 && !request.invoice_date) throw invalidInput("La fecha de factura es obligatoria")
  return inMoneyTransaction(async (tx) => {
    const claim = await claimIdempotencyKey(tx, request.client_operation_id, "PURCHASE_EDIT")
    const invoice_date = parseInvoiceDate(request.invoice_date)
    const freight = parseFreight({ ...request, total_kilos: request.total_kilos ?? 0 })
    assertMayForce(force)
    // Comes before the credits are read, since `lockBothCredits` relies on the caller holding the
    // purchase.
    const purchase = await lockRow(tx, "purchases", id)
    if (!purchase) throw new BusinessError(PURCHASE_NOT_FOUND)
    if (purchase.is_deleted) throw new BusinessError("Compra archivada, no editable")
    // Compared under the lock, with the lines as they are now. A request that names no revision
    // skips the check.
    if (request.made_for && request.made_for !== revisionOf(purchase, await readLines(tx, [id]))) {
      throw conflict(EDIT_OUTDATED, PURCHASE_CHANGED)
    }
    const credits = await lockBothCredits(tx, id)
    assertStillPaid(request.seen_paid, credits)
    const { credit, freightCredit } = credits
    // Asks for payment rows and not for a paid amount: refunds can bring the amount to 0 while the
    // rows remain, and `recomputeCredits` must then keep the credit.
    const hasPayments = !!freightCredit && (await readFreightPayments(tx, freightCredit.id)).length > 0
    // Payments that were all refunded hold nobody.
    if (freightCredit && freightCredit.paid_amount > 0 && freight.carrier_id !== purchase.carrier_id) {
      // Sending no carrier is refused as well, since null differs from the carrier that was paid.
      throw new BusinessError("No se puede cambiar el transportista de una compra con abonos al flete.")
    }

    // Undefined tells both the update and `recomputeCredits` that the lines were left alone, so
    // totals, invoice number and supplier debt stay as they are.
    const totals =
      lines.length > 0
        ? await rewriteLines(tx, purchase, lines, { freight: freight.transport_cost, force })
        : undefined
    const carrier_name = await resolveCarrierName(tx, freight.carrier_id, purchase.carrier_id)
    const heading = { ...freight, carrier_name, invoice_date } satisfies Filled<Purchase, Unedited | OfLines>
    await tx
      .updateTable("purchases")
      .set({ ...heading, ...(totals && { ...totals, invoice_number }), updated_at: sql<Date>`now()` })
      .where("id", "=", id)
      .execute()
    // Gets the credits as they were locked, because it works out refunds and the change in debt
    // from the old figures. With 600 paid and a new total of 500, 100 goes back, and the edit is
    // refused if no account was named for it.
    await recomputeCredits(
      tx,
      purchase,
      {
        credit,
        total: totals?.total,
        refundTo: namedAccount(request.refund_source_type, request.refund_source_id),
      },
      {
        ...freight,
        credit: freightCredit,
        hasPayments,
        refundTo: namedAccount(request.refund_carrier_source_type, request.refund_carrier_source_id),
      },
    )
    await attachIdempotencyResult(tx, claim, { type: "purchase", id }, { purchaseId: id })
  })
}

interface Terms {
  /** The new one. */
  freight: number
  /**
   * Reaches only `moveStock`, so it has no effect on the lines of a purchase that was not
   * received.
   */
  force: boolean | undefined
}

/** Answers what the purchase now comes to. */
async function rewriteLines(
  tx: Tx,
  purchase: Purchase,
  sent: SentLine[],
  terms: Terms,
): Promise<PurchaseTotals> {
  // Must be read before the delete below: the old lines decide which archived products may stay,
  // how far stock moves and what the totals start from.
  const before = await readLines(tx, [purchase.id])
  const checked = await validateLines(tx, sent, before)
  const lines = checked.map(({ line, product }) => ({ ...line, name: product.name }))
  await tx.deleteFrom("purchase_lines").where("purchase_id", "=", purchase.id).execute()
  // The stored rows, and not the sent ones, feed the stock, the costs and the totals from here on.
  const after = await insertLines(tx, purchase, lines)
  // A purchase that is still to be received has put nothing into stock, so there is nothing to
  // correct.
  if (purchase.status === "RECEIVED") await correctReceipt(tx, purchase, { before, sent, after }, terms)
  assertSomethingOwed({ total: sum(after.map((line) => line.total)).toNumber() })
  return totalsAfterEdit({ ...purchase, lines: before }, after)
}

/** Stock and costs become what they would be had the new lines been received. */
async function correctReceipt(
  tx: Tx,
  purchase: Purchase,
  { before, sent, after }: { before: PurchaseLine[]; sent: SentLine[]; after: PurchaseLine[] },
  { freight, force }: Terms,
): Promise<void> {
  // Covers old and new lines alike, since a product that was taken off has to give its stock back.
  const products = await lockFamilies(tx, productIdsOf([...before, ...after]))
  // A line can still name what became a presentation before such lines were recounted: it counts units of its own.
  const named = new Set(productIdsOf(sent))
  // The sent ids are used because `after` already names bases. If an old line names product 7,
  // since made a presentation of 3, sending 7 again yields 3 in `after`, and only the sent id
  // still catches the old line. An old line whose product is not sent again does not block the
  // edit.
  assertHoldStock([...before.filter((line) => named.has(line.product_id)), ...after], products)
  await moveStock(tx, purchase, "PURCHASE_EDIT", { from: before, to: after, force })

  // What a hand has typed since stands for all that did not change.
  const received = intakesOf(before, purchase.transport_cost)
  // The old lines are taken with the old freight and the new ones with the new freight, so that a
  // change of freight can show in the comparison even where the lines are equal.
  const intakes = intakesOf(after, freight)
  // The first part looks only at products in the new lines. The second adds those whose stock
  // totals differ, which is how one that was taken off altogether can come in.
  const changed = new Set([
    ...productIdsOf(after).filter((id) => !isSameIntake(received.get(id), intakes.get(id))),
    ...diffStockTotals(before, after).map(({ productId }) => productId),
  ])
  // `purchase` is still the row as it was locked, so the new freight has to be put in before the
  // receipts are replayed.
  const corrected = { ...purchase, transport_cost: freight }
  const weighings = await replayReceipts(tx, products, [...changed], corrected)
  await recalculateProductCosts(tx, weighings, { eventType: "EDIT", purchaseId: purchase.id })
}
