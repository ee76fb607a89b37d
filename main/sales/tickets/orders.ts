import { type Expression, sql } from "kysely"
import { BusinessError } from "../../../common/business-error.ts"
import type { OrderCreateRequest, OrderItem, OrderOutcome } from "../../../common/sales/orders.ts"
import type { Done } from "../../../common/sales/replies.ts"
import { compiledOnce, type Slots } from "../../database/compiled-once.ts"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import { inPreparedTransaction } from "../../database/transaction.ts"
import {
  type Claim,
  claimIdempotencyKey,
  DuplicateOperationError,
  storeResult,
} from "../../service-access/idempotency.ts"
import { freezeUnits } from "../stock/stock-units.ts"
import { authorColumns } from "./author.ts"
import { lineFields } from "./sale-requests.ts"
import { insertSaleStatus } from "./status-history.ts"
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

const LINE_COLUMNS = sql.raw([...Object.keys(lineFields), "packaging_value", "combo_recipe"].join())

/** The statement that writes a cart's lines, in their order; it is the same for a cart of any length. */
const insertLines = (invoiceId: number | Expression<number>, json: string | Expression<string>) => sql<
  Record<string, never>
>`(
  insert into sale_invoice_lines (invoice_id, ${LINE_COLUMNS})
  select ${invoiceId}, ${LINE_COLUMNS} from json_populate_recordset(null::sale_invoice_lines, ${json}))`

/** Gives an order other lines, with what each unit holds today. */
export async function replaceOrderLines(tx: Tx, invoiceId: number, items: OrderItem[]): Promise<void> {
  const lines = await freezeUnits(tx, items)
  await tx
    .with("lines", () => insertLines(invoiceId, JSON.stringify(lines)))
    .deleteFrom("sale_invoice_lines")
    .where("invoice_id", "=", invoiceId)
    .execute()
}

type NewOrder = Required<
  Pick<OrderCreateRequest, "total" | "cost" | "profit" | "margin" | "customer_id" | "customer_name">
> &
  ReturnType<typeof authorColumns> & { ticket_number: string; lines: string; claimId: number }

/** Ticket, lines, first event and what a repeat is told in one statement: other tills wait for the series meanwhile. */
const writeOrder = compiledOnce((tx, { lines, claimId, ...row }: Slots<NewOrder>) => {
  const saleInvoiceId = sql<number>`(select id from ticket)`
  const outcome = sql<string>`(select jsonb_build_object('invoice_id', id, 'ticket_number', ticket_number) from ticket)`
  return tx
    .with("ticket", (db) =>
      db
        .insertInto("sale_invoices")
        .values({ ticket_type: "ORDER", ...row })
        .returning(["id", "ticket_number"]),
    )
    .with("lines", () => insertLines(saleInvoiceId, lines))
    .with("event", () =>
      insertSaleStatus(tx, { saleInvoiceId, eventType: "CREATED", createdBy: row.created_by }),
    )
    .with("result", () => storeResult(tx, claimId, { type: "sale_invoice", id: saleInvoiceId }, outcome))
    .selectFrom("ticket")
    .select(["id as invoice_id", "ticket_number"])
})

async function insertOrder(tx: Tx, claim: Claim, request: OrderCreateRequest): Promise<OrderOutcome> {
  const { total, cost, profit, margin, customer_id = null, customer_name = null } = request
  const lines = JSON.stringify(await freezeUnits(tx, request.items))
  const ticket_number = await takeNumber(tx, "ORDER")
  const row = { ticket_number, total, cost, profit, margin, customer_id, customer_name, ...authorColumns() }
  return (await writeOrder(tx, { ...row, lines, claimId: claim.id }))[0]!
}

/** Stores a cart as an order that waits to be collected. No money and no stock moves. */
export async function createOrder(request: OrderCreateRequest): Promise<Done<OrderOutcome>> {
  try {
    return await inPreparedTransaction(async (tx) => {
      const claim = await claimIdempotencyKey(tx, request.client_operation_id, "ORDER_CREATE")
      await assertCustomerExists(tx, request.customer_id)
      return registered(await insertOrder(tx, claim, request))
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
