import { sql } from "kysely"
import { z } from "zod"
import { BusinessError } from "../../common/business-error.ts"
import type { OrderCreateRequest, OrderItem, OrderOutcome } from "../../common/sales/orders.ts"
import type { Done } from "../../common/sales/replies.ts"
import { getCurrentUserOrNull } from "../access/acting-user.ts"
import { getDataSource, type Tx } from "../database/data-source.ts"
import {
  attachIdempotencyResult,
  claimIdempotencyKey,
  DuplicateOperationError,
} from "../database/idempotency.ts"
import { inTransaction } from "../database/transaction.ts"
import { recordSaleStatus } from "./status-history.ts"
import { freezeUnits } from "./stock-ledger.ts"
import { takeNumber } from "./ticket-numbers.ts"

const amount = z.number({ error: "El pedido tiene un valor que no es un número" })
const itemSchema = z.object({
  item_id: z.int({ error: "Cada línea del pedido necesita un producto" }),
  name: z.string({ error: "Cada línea del pedido necesita un nombre" }),
  cost: amount,
  price: amount,
  quantity: amount.positive({ error: "La cantidad de cada producto debe ser mayor a cero" }),
  total: amount,
  profit: amount,
  margin: amount,
  price_mode: z.enum(["fixed", "manual"], { error: "El modo de precio no es válido" }),
  price_position: z.int().nullish(),
  note: z.string().nullish(),
})
const cartSchema = z.object({
  items: z
    .array(itemSchema, { error: "El pedido no tiene productos" })
    .min(1, "El pedido no tiene productos"),
  total: amount,
  cost: amount,
  profit: amount,
  margin: amount,
  customer_id: z.int().nullish(),
  customer_name: z.string().nullish(),
  client_operation_id: z.uuid({ error: "El identificador de la operación no es válido" }).nullish(),
})

/** A cart from outside; what the till computed is stored as sent. */
export function parseCart(body: unknown): OrderCreateRequest {
  const { data, error } = cartSchema.safeParse(body)
  if (!data) throw new BusinessError(error.issues[0]?.message ?? "El pedido no es válido")
  return data
}

/** Writes a cart's lines with what each unit holds today, so that stock later moves by exactly that. */
export async function insertTicketLines(tx: Tx, invoiceId: number, items: OrderItem[]): Promise<void> {
  const lines = await freezeUnits(tx, items)
  await tx
    .insertInto("sale_invoice_lines")
    .values(
      lines.map((line) => ({
        invoice_id: invoiceId,
        item_id: line.item_id,
        name: line.name,
        cost: line.cost,
        price: line.price,
        quantity: line.quantity,
        total: line.total,
        profit: line.profit,
        margin: line.margin,
        price_mode: line.price_mode,
        price_position: line.price_position ?? null,
        note: line.note ?? null,
        packaging_value: line.packaging_value,
        combo_recipe: line.combo_recipe && JSON.stringify(line.combo_recipe),
      })),
    )
    .execute()
}

/** Stores a cart as an order that waits to be collected. No money and no stock moves. */
export async function createOrder(request: OrderCreateRequest): Promise<Done<OrderOutcome>> {
  const user = getCurrentUserOrNull()
  try {
    return await inTransaction(async (tx) => {
      const claim = await claimIdempotencyKey(tx, request.client_operation_id, "ORDER_CREATE")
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
          created_by: user?.full_name ?? null,
          created_by_id: user?.user_id ?? null,
        })
        .returning(["id as invoice_id", "ticket_number"])
        .executeTakeFirstOrThrow()
      await insertTicketLines(tx, order.invoice_id, request.items)
      await recordSaleStatus(tx, {
        saleInvoiceId: order.invoice_id,
        eventType: "CREATED",
        createdBy: user?.full_name ?? null,
      })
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
  if (!ticket) throw new BusinessError("No se encontró el ticket especificado")
  return ticket
}
