/*
 * Writes one cash sale straight into the tables, as a lower bound to compare the application's own
 * sale with. It uses two transactions on the caller's connection: the first stores the order, the
 * second turns the same invoice into a sale and moves stock and cash. The ids and numbers returned
 * by earlier statements feed the later ones, so the statements of a sale run strictly in sequence.
 * Statement names are shared by all connections.
 */
import { randomUUID } from "node:crypto"
import type pg from "pg"
import type { OrderCreateRequest } from "../common/sales/orders.ts"
import type { Seller } from "./shop/people.ts"

/**
 * Answers the number from before the increase: a counter at 41 becomes 42 and the ticket gets 41.
 * The updated row stays locked until commit, so tills that sell at once queue here and no number
 * is given twice.
 */
const NEXT_NUMBER = `
  update ticket_settings set current_number = current_number + 1, updated_at = now() where ticket_type = $1
  returning prefix || '-' || (current_number - 1) as number`
const KEY = `
  insert into operation_idempotency_keys (key, operation_type, reference_type, reference_id, result, created_by_id)
  values ($1, $2, 'sale_invoice', $3, $4, $5)`
const EVENT = `insert into sale_status_history (sale_invoice_id, event_type, amount, created_by) values ($1, $2, $3, $4)`

/** Prepared once on each connection, as the application's statements are. */
const names = new Map<string, string>()
/**
 * The same text gets the same name on every connection, as pg demands that a name stand for one
 * text. The first is by_hand_0.
 */
const nameOf = (text: string) => names.getOrInsertComputed(text, () => `by_hand_${names.size}`)

/**
 * The rows of an order and of its collection in cash, written by hand: a statement for each table, and nothing
 * read or checked. The order is committed before it is collected, as at any till.
 */
export async function sellByHand(
  client: pg.PoolClient,
  seller: Seller,
  cart: OrderCreateRequest,
  handed: number,
) {
  // Without values, as for begin and commit, the statement gets no name and is not prepared. The
  // answer is the first row, or undefined where nothing is returned.
  const run = async (text: string, values?: unknown[]) =>
    (await client.query({ text, values, name: values && nameOf(text) })).rows[0]
  const { items, total } = cart
  const author = [seller.full_name, seller.user_id]

  await run("begin")
  const { number: ticketNumber } = await run(NEXT_NUMBER, ["ORDER"])
  const { id } = await run(
    `insert into sale_invoices (ticket_type, ticket_number, total, cost, profit, margin, created_by, created_by_id)
     values ('ORDER', $1, $2, $3, $4, $5, $6, $7) returning id`,
    [ticketNumber, total, cart.cost, cart.profit, cart.margin, ...author],
  )
  // One statement stores all lines, however many: the JSON keys are matched to the table's columns
  // by name.
  await run(
    `insert into sale_invoice_lines (invoice_id, item_id, name, cost, price, quantity, total, profit, margin,
       price_mode, price_position, packaging_value)
     select $1, item_id, name, cost, price, quantity, total, profit, margin, price_mode, price_position, 1
     from json_populate_recordset(null::sale_invoice_lines, $2)`,
    [id, JSON.stringify(items)],
  )
  await run(EVENT, [id, "CREATED", null, seller.full_name])
  await run(KEY, [
    randomUUID(),
    "ORDER_CREATE",
    id,
    { invoice_id: id, ticket_number: ticketNumber },
    seller.user_id,
  ])
  await run("commit")

  await run("begin")
  const { number } = await run(NEXT_NUMBER, ["SALE"])
  // The invoice keeps its ticket number and gains a sale number beside it.
  await run(
    "update sale_invoices set ticket_type = 'SALE', sale_number = $2, sold_at = now(), updated_at = now() where id = $1",
    [id, number],
  )
  await run(EVENT, [id, "COLLECTED", total, seller.full_name])
  // The two arrays are paired by position. The update returns the stock after the sale, so the
  // units are added back for the stock before: 3 sold out of 10 return 7, logged as 10 and 7. An
  // update changes a row only once, so the cart must name each product once.
  await run(
    `with moved as (
       update products set stock = stock - sold.units from unnest($1::int[], $2::numeric[]) as sold (id, units)
       where products.id = sold.id returning products.id, stock, units)
     insert into inventory_movements (product_id, direction, quantity, reason, stock_before, stock_after,
       reference_type, reference_id, reference_code, description, created_by, created_by_id)
     select id, 'OUT', units, 'SALE', stock + units, stock, 'sale_invoice', $3, $4::text, 'Venta ' || $4, $5, $6 from moved`,
    [items.map((line) => line.item_id), items.map((line) => line.quantity), id, number, ...author],
  )
  const { id: paymentId } = await run(
    `insert into sale_payments (invoice_id, payment_method, amount_due, amount_paid, change_amount, uuid, created_by,
       created_by_id) values ($1, 'CASH', $2, $3, $4, $5, $6, $7) returning id`,
    [id, total, handed, handed - total, randomUUID(), ...author],
  )
  // Only the payment counts towards the balance. For a sale of 12,000 paid with 12,500, the log
  // shows 12,500 in, 12,000 as payment and 500 out, and the balance below rises by 12,000.
  await run(
    `insert into cash_register_log (cash_register_id, invoice_id, payment_id, created_by, created_by_id,
       movement_type, direction, amount, affects_balance, description) values
       ($1, $2, $3, $4, $5, 'CASH_RECEIVED', 'IN', $6, false, 'Efectivo recibido del cliente - Venta #' || $9),
       ($1, $2, $3, $4, $5, 'CASH_PAYMENT', 'IN', $7, true, 'Pago de venta - Venta #' || $9),
       ($1, $2, $3, $4, $5, 'CASH_CHANGE', 'OUT', $8, false, 'Devueltas al cliente - Venta #' || $9)`,
    [seller.registerId, id, paymentId, ...author, handed, total, handed - total, number],
  )
  await run("update cash_register set balance = balance + $2, updated_at = now() where id = $1", [
    seller.registerId,
    total,
  ])
  const result = { paymentId, paymentIds: [paymentId], creditId: null, saleNumber: number }
  await run(KEY, [randomUUID(), "SALE_PAYMENT", id, result, seller.user_id])
  await run("commit")
}
