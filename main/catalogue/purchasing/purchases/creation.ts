/*
 * Turns an unchecked request body into a stored purchase with its lines, the debt to the supplier
 * and, where freight costs something, the debt to the carrier. The body is parsed before the
 * transaction opens; every later step shares one transaction handle, from claiming the operation
 * id to attaching the result to that claim. Checks on lines, freight, supplier and carrier come
 * before the purchase number is taken. The purchase row is inserted before the lines and credits,
 * because they carry its id.
 */
import { z } from "zod"
import { BusinessError, conflict, invalidInput } from "../../../../common/business-error.ts"
import { computeLineMoney, totalsOfNewPurchase } from "../../../../common/purchasing/lines.ts"
import type { Tx } from "../../../database/data-source.ts"
import type { Filled, Purchase } from "../../../database/tables.ts"
import { inTransaction } from "../../../database/transaction.ts"
import { getCurrentUser, stampOf } from "../../../identity/acting-user.ts"
import { takeNumber } from "../../../sales/tickets/ticket-numbers.ts"
import {
  attachIdempotencyResult,
  claimIdempotencyKey,
  DuplicateOperationError,
} from "../../../service-access/idempotency.ts"
import { optionalText, parseBody } from "../../../service-access/rest/request-values.ts"
import { resolveCarrierName } from "../carriers.ts"
import { changeSupplierDebt } from "../suppliers.ts"
import { openFreightCredit } from "./credits.ts"
import { assertSomethingOwed, insertLines, validateLines } from "./lines.ts"
import { headingFields, lineSchema, parseFreight, parseInvoiceDate, soughtId } from "./requests.ts"

const NO_LINES = "La compra debe contener al menos un producto"

const creationSchema = z.object({
  supplier_id: soughtId.refine((id) => id > 0, "El proveedor es requerido"),
  lines: z.array(lineSchema, NO_LINES).min(1, NO_LINES),
  ...headingFields,
  notes: optionalText("La nota"),
})

/** Records a purchase as still to be received and wholly owed; neither stock nor money moves. Answers its id. */
export async function createPurchase(body: unknown): Promise<number> {
  const request = parseBody(creationSchema, body)
  // The await matters: returning the bare promise would let its rejection pass by this catch, and
  // neither translation below would happen.
  try {
    return await inTransaction((tx) => record(tx, request))
  } catch (error) {
    // Callers know a repeat of this request by 409, and every other refusal by 400.
    if (error instanceof DuplicateOperationError) throw conflict(error.message, error.code)
    throw error instanceof BusinessError ? invalidInput(error.message) : error
  }
}

async function record(tx: Tx, request: z.output<typeof creationSchema>): Promise<number> {
  const { supplier_id, invoice_number, notes } = request
  // Claimed before anything is read or numbered, so that a repeat stops here.
  const claim = await claimIdempotencyKey(tx, request.client_operation_id, "PURCHASE_CREATE")
  const invoice_date = parseInvoiceDate(request.invoice_date)
  const checked = await validateLines(tx, request.lines)
  const freight = parseFreight(request)
  const supplier_name = await resolveSupplierName(tx, supplier_id)
  await resolveCarrierName(tx, freight.carrier_id)
  const purchase_number = await takeNumber(tx, "PURCHASE")

  const lines = checked.map(({ line, product }) => {
    // Tested line by line, since a check of the total alone would let a free line through beside a
    // paid one: 2 at 100 and 1 at 0 still come to 200.
    if (line.packaging_qty === 0 || line.packaging_price === 0) {
      throw new BusinessError(
        `La línea "${product.name}" tiene un subtotal en cero. Verifica cantidad y precio.`,
      )
    }
    // For a line that names a presentation, `line.product_id` is already the base, while `product`
    // is still the presentation, so the fallback packaging and name are those of what was named.
    const packaging_id = line.packaging_id ?? product.packaging_id
    return { ...line, name: line.name ?? product.name, packaging_id, ...computeLineMoney(line) }
  })
  const totals = totalsOfNewPurchase(lines)
  assertSomethingOwed(totals)

  const heading = { purchase_number, supplier_id, supplier_name, invoice_date, invoice_number, notes }
  const values = { ...heading, ...totals, ...freight } satisfies Filled<
    Purchase,
    "status" | "is_deleted" | "carrier_name" | "received_by" | "received_at"
  >
  const { id } = await tx
    .insertInto("purchases")
    .values({ ...values, ...stampOf(getCurrentUser()) })
    .returning("id")
    .executeTakeFirstOrThrow()
  await insertLines(tx, { id, supplier_id }, lines)
  await tx
    .insertInto("purchase_credits")
    .values({ purchase_id: id, total_amount: totals.total, balance: totals.total })
    .execute()
  await openFreightCredit(tx, id, freight)
  // Raised by the same amount as the opening balance of the supplier's credit. Freight stays out
  // of it, being owed to the carrier.
  await changeSupplierDebt(tx, supplier_id, totals.total)
  const result = { purchaseId: id, purchaseNumber: purchase_number }
  await attachIdempotencyResult(tx, claim, { type: "purchase", id }, result)
  return id
}

async function resolveSupplierName(tx: Tx, id: number): Promise<string> {
  // An archived supplier is refused with the same message as one that does not exist.
  const { legal_name } = await tx
    .selectFrom("suppliers")
    .select("legal_name")
    .where("id", "=", id)
    .where("is_archived", "=", false)
    .executeTakeFirstOrThrow(() => new BusinessError("Proveedor no encontrado o archivado"))
  return legal_name
}
