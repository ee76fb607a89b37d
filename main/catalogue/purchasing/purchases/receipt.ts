/*
 * Takes a purchase into stock. In one transaction it claims the idempotency key, locks the
 * purchase and its products, moves the stock, recalculates the costs and marks the purchase as
 * received. The purchase row is locked before its status is read, so of two receipts at once the
 * second finds it already received.
 */
import { sql } from "kysely"
import { z } from "zod"
import { BusinessError } from "../../../../common/business-error.ts"
import type { SkippedChild } from "../../../../common/catalogue/product-histories.ts"
import { lockRow } from "../../../database/row-locks.ts"
import { inTransaction } from "../../../database/transaction.ts"
import { attachIdempotencyResult, claimIdempotencyKey } from "../../../service-access/idempotency.ts"
import {
  operationIdField,
  parseBody,
  readMoment,
  requiredText,
} from "../../../service-access/rest/request-values.ts"
import { lockFamilies } from "../../products/product-family.ts"
import { intakesOf, recalculateProductCosts } from "./cost-engine.ts"
import { assertHoldStock, productIdsOf, readLines } from "./lines.ts"
import { moveStock } from "./stock.ts"
import { PURCHASE_NOT_FOUND } from "./views.ts"

/**
 * A missing or empty received_at becomes the present moment, while a date that was sent but cannot
 * be read is refused.
 */
const receiptSchema = z.object({
  received_by: requiredText("El nombre de quien recibe es obligatorio"),
  received_at: z
    .preprocess((sent) => (sent ? readMoment(sent) : new Date()), z.date("Fecha de recepción inválida"))
    .default(() => new Date()),
  client_operation_id: operationIdField,
})

/** The goods enter stock and costs follow. Answers the presentations whose cost could not. */
export function receivePurchase(id: number, body: unknown): Promise<SkippedChild[]> {
  // What is left in receipt is written to the purchase as it stands, so a field added to the
  // schema must be a column or be split off here.
  const { client_operation_id, ...receipt } = parseBody(receiptSchema, body)
  return inTransaction(async (tx) => {
    const claim = await claimIdempotencyKey(tx, client_operation_id, "PURCHASE_RECEIVE")
    const purchase = await lockRow(tx, "purchases", id)
    if (!purchase || purchase.is_deleted) throw new BusinessError(PURCHASE_NOT_FOUND)
    if (purchase.status === "RECEIVED") throw new BusinessError("Esta compra ya fue marcada como recibida")
    const lines = await readLines(tx, [id])
    if (lines.length === 0) throw new BusinessError("La compra no tiene líneas para recibir")

    const products = await lockFamilies(tx, productIdsOf(lines))
    assertHoldStock(lines, products)
    // None of these goods counted as stock before, so the move goes from no lines to the
    // purchase's lines: 12 units bought are 12 units added.
    await moveStock(tx, purchase, "PURCHASE_RECEIVE", { from: [], to: lines })
    // The products as they were locked: the average weighs against the stock from before the receipt.
    const weighings = [...intakesOf(lines, purchase.transport_cost)].map(([productId, intake]) => {
      const product = products.get(productId)!
      return { product, arrivals: [{ stock: product.stock, intake }] }
    })
    const event = { eventType: "RECEIVE", purchaseId: id } as const
    const skipped = await recalculateProductCosts(tx, weighings, event, productIdsOf(lines))

    await tx
      .updateTable("purchases")
      .set({ ...receipt, status: "RECEIVED", updated_at: sql<Date>`now()` })
      .where("id", "=", id)
      .execute()
    await attachIdempotencyResult(tx, claim, { type: "purchase", id }, { purchaseId: id, skipped })
    return skipped
  })
}
