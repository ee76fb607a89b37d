import { sql } from "kysely"
import { BusinessError } from "../../common/business-error.ts"
import type { OrderCreateRequest, OrderItem, OrderOutcome } from "../../common/sales/orders.ts"
import type { Done } from "../../common/sales/replies.ts"
import { getDataSource, type Tx } from "../database/data-source.ts"
import {
  attachIdempotencyResult,
  claimIdempotencyKey,
  DuplicateOperationError,
} from "../database/idempotency.ts"
import { inTransaction } from "../database/transaction.ts"
import { authorColumns } from "./author.ts"
import { storedLine } from "./notes.ts"
import { recordSaleStatus } from "./status-history.ts"
import { freezeUnits } from "./stock-ledger.ts"
import { TICKET_NOT_FOUND } from "./ticket-locks.ts"
import { takeNumber } from "./ticket-numbers.ts"

/** A till can hold a customer that a restored backup no longer knows. */
export async function assertCustomerExists(tx: Tx, customerId: number | null | undefined): Promise<void> {
  if (customerId === null || customerId === undefined) return
  const customer = await tx
    .selectFrom("customers")
    .select("id")
    .where("id", "=", customerId)
    .executeTakeFirst()
  if (!customer) throw new BusinessError("El cliente seleccionado ya no existe")
}

/** Writes a cart's lines with what each unit holds today, so that stock later moves by exactly that. */
export async function insertTicketLines(tx: Tx, invoiceId: number, items: OrderItem[]): Promise<void> {
  const lines = await freezeUnits(tx, items)
  await tx
    .insertInto("sale_invoice_lines")
    .values(
      lines.map((line) => ({
        invoice_id: invoiceId,
        ...storedLine(line),
        profit: line.profit,
        margin: line.margin,
        price_mode: line.price_mode,
        price_position: line.price_position ?? null,
        note: line.note ?? null,
      })),
    )
    .execute()
}

/** Stores a cart as an order that waits to be collected. No money and no stock moves. */
export async function createOrder(request: OrderCreateRequest): Promise<Done<OrderOutcome>> {
  try {
    return await inTransaction(async (tx) => {
      const claim = await claimIdempotencyKey(tx, request.client_operation_id, "ORDER_CREATE")
      await assertCustomerExists(tx, request.customer_id)
      const order = await tx
        .insertInto("sale_invoices")
        .values({
          ticket_type: "ORDER",
          ticket_number: await takeNumber(tx, "ORDER"),
          total: request.total,
          cost: request.cost,
          profit: request.profit,
          margin: request.margin,
          customer_id: request.customer_id ?? null,
          customer_name: request.customer_name ?? null,
          ...authorColumns(),
        })
        .returning(["id as invoice_id", "ticket_number"])
        .executeTakeFirstOrThrow()
      await insertTicketLines(tx, order.invoice_id, request.items)
      await recordSaleStatus(tx, { saleInvoiceId: order.invoice_id, eventType: "CREATED" })
      await attachIdempotencyResult(tx, claim, { type: "sale_invoice", id: order.invoice_id }, order)
      return registered(order)
    })
  } catch (error) {
    // The till never learned of its first success: to it, the order is being created now.
    if (error instanceof DuplicateOperationError && isOrder(error.previousResult)) {
      return registered(error.previousResult)
    }
    throw error
  }
}

const registered = (order: OrderOutcome): Done<OrderOutcome> => ({
  success: true,
  message: "Pedido registrado exitosamente",
  ...order,
})

const isOrder = (result: unknown): result is OrderOutcome =>
  typeof result === "object" && result !== null && "ticket_number" in result

/** Sets or clears the free note of any ticket, whatever its state. */
export async function updateTicketNote(
  invoiceId: number,
  notes: string | null,
): Promise<{ id: number; notes: string | null }> {
  const ticket = await getDataSource()
    .updateTable("sale_invoices")
    .set({ notes, updated_at: sql<Date>`now()` })
    .where("id", "=", invoiceId)
    .returning(["id", "notes"])
    .executeTakeFirst()
  if (!ticket) throw new BusinessError(TICKET_NOT_FOUND, { status: 500 })
  return ticket
}
