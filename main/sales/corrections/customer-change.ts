import { sql } from "kysely"
import { BusinessError } from "../../../common/business-error.ts"
import type { TicketEditRequest } from "../../../common/sales/edits.ts"
import type { Tx } from "../../database/data-source.ts"
import { standingPayments } from "../payments/settlement.ts"
import { assertCustomerExists } from "../tickets/orders.ts"

/**
 * Whether instalments were paid on the sale's credit. After a reversal its paid amount doesn't tell: it has in it what
 * was collected with the sale. Those payments have the same moment as the credit, compared in SQL, where moments are
 * exact.
 */
async function hasInstalments(tx: Tx, saleId: number): Promise<boolean> {
  const later = await standingPayments(tx, saleId)
    .select("id")
    .where(
      "created_at",
      "<>",
      tx.selectFrom("sale_credits").select("created_at").where("invoice_id", "=", saleId),
    )
    .executeTakeFirst()
  return later !== undefined
}

/** Gives a sale to another customer, or to none, unless money of the present one hangs on it. */
export async function changeSaleCustomer(
  tx: Tx,
  saleId: number,
  { customer_id = null, customer_name = null }: TicketEditRequest,
): Promise<void> {
  const credit = await tx
    .selectFrom("sale_credits")
    .select(["paid_amount", "status"])
    .where("invoice_id", "=", saleId)
    .executeTakeFirst()
  if (credit && credit.paid_amount > 0 && (await hasInstalments(tx, saleId))) {
    throw new BusinessError(
      "No se puede cambiar el cliente: la venta tiene abonos a crédito ya recibidos. Anula los abonos antes de reasignar el cliente.",
    )
  }
  if (credit && credit.status !== "PAID" && customer_id === null) {
    throw new BusinessError("No se puede quitar el cliente: la venta tiene un crédito pendiente.")
  }
  // A void or a reversal would hand this advance to whoever the sale then belongs to.
  const advance = await standingPayments(tx, saleId)
    .select("id")
    .where("payment_method", "=", "ADVANCE")
    .executeTakeFirst()
  if (advance) {
    throw new BusinessError(
      "No se puede cambiar el cliente: la venta fue pagada con su anticipo. Anúlala y hazla de nuevo con el cliente correcto.",
    )
  }
  await assertCustomerExists(tx, customer_id)
  await tx
    .updateTable("sale_invoices")
    .set({ customer_id, customer_name, updated_at: sql<Date>`now()` })
    .where("id", "=", saleId)
    .execute()
}
