/*
 * Receives a purchase with a fixed list of SQL statements in one transaction, as a floor for the
 * application's own receipt. The statements lock the rows, work out new costs, move the stock and
 * mark the purchase as received. They run strictly in order, since later ones read what earlier
 * ones stored.
 */
import { randomUUID } from "node:crypto"
import type pg from "pg"

// The rows that receiving a purchase writes, by as few hand-made statements as can write them.

/** Stores the costs that the query gives as (id, before, after), with their history and their price levels. */
const changeCosts = (derivedFrom: string, query: string) => `
  with costs as (select * from (${query}) worked_out where before <> after),
  stored as (update products set cost = after, updated_at = now() from costs where products.id = costs.id),
  history as (
    insert into product_cost_history (product_id, purchase_id, event_type, derived_from, cost_before, cost_after, change_pct)
    select id, $1, 'RECEIVE', '${derivedFrom}', before, after, (after - before) * 100 / before from costs
    returning id, product_id, cost_before, cost_after
  ),
  levels as (
    update product_prices set profit = sale_price - after, margin = (sale_price - after) * 100 / sale_price, updated_at = now()
    from costs where product_id = costs.id returning product_prices.*
  )
  insert into product_price_history (product_price_id, product_id, cost_history_id, sale_price,
    profit_before, margin_before, profit_after, margin_after)
  select levels.id, product_id, history.id, sale_price,
    sale_price - cost_before, (sale_price - cost_before) * 100 / sale_price, profit, margin
  from levels join history using (product_id)`

/**
 * In every statement $1 is the id of the purchase, which lets one loop run them all with the same
 * parameter.
 */
const BOUGHT = "select product_id from purchase_lines where purchase_id = $1"
const COMBOS = `select combo_product_id from combo_components where component_product_id in (${BOUGHT})`

/**
 * Products are locked in order of id, so that two receipts sharing products wait for each other
 * instead of deadlocking. Purchase costs come first, then children, then combos, as each reads
 * costs stored before it. The average needs the stock from before the receipt, so the movement
 * follows: 10 units at 100 plus 5 for 750, without packaging, give 1750 / 15 = 116.67. A child
 * packaging of 12 then costs 1400.04. The movement reads the stock after its update, 15, and
 * subtracts 5 to record the 10 before.
 */
const STATEMENTS = [
  "select from purchases where id = $1 for no key update",
  `select from products
   where id in (${BOUGHT} union select id from products where parent_id in (${BOUGHT}) union ${COMBOS})
   order by id for no key update`,
  changeCosts(
    "PURCHASE",
    `select p.id, cost as before,
       round((greatest(stock, 0) * cost + subtotal * coalesce(value, 1)) / (greatest(stock, 0) + unit_qty), 2) as after
     from purchase_lines join products p on p.id = product_id left join packagings on packagings.id = p.packaging_id
     where purchase_id = $1`,
  ),
  changeCosts(
    "PARENT",
    `select child.id, child.cost as before, round(base.cost * value, 2) as after
     from products child join products base on base.id = child.parent_id
       join packagings on packagings.id = child.packaging_id
     where base.id in (${BOUGHT})`,
  ),
  changeCosts(
    "COMBO",
    `select combo.id, combo.cost as before, sum(round(part.cost * quantity, 2)) as after
     from products combo join combo_components on combo_product_id = combo.id
       join products part on part.id = component_product_id
     where combo.id in (${COMBOS}) group by combo.id`,
  ),
  `with moved as (
     update products set stock = stock + unit_qty from purchase_lines where purchase_id = $1 and products.id = product_id
     returning product_id, unit_qty, stock
   )
   insert into inventory_movements (product_id, direction, quantity, stock_before, stock_after, reason,
     reference_type, reference_id, description)
   select product_id, 'IN', unit_qty, stock - unit_qty, stock, 'PURCHASE_RECEIVE', 'purchase', $1, 'Recepción compra'
   from moved`,
  "update purchases set status = 'RECEIVED', received_by = 'Luis', received_at = now(), updated_at = now() where id = $1",
]

/** For a purchase without freight that names each product once. */
export async function receiveByHand(client: pg.Client, purchaseId: number): Promise<void> {
  // One transaction holds the row locks until the commit, and makes the key, costs, stock and
  // status visible together.
  await client.query("begin")
  // A fresh key for each receipt adds the row that records the operation.
  await client.query(
    `insert into operation_idempotency_keys (key, operation_type, reference_type, reference_id)
     values ($1, 'PURCHASE_RECEIVE', 'purchase', $2)`,
    [randomUUID(), purchaseId],
  )
  // Awaited one at a time, so each statement sees the changes of those before it.
  for (const statement of STATEMENTS) await client.query(statement, [purchaseId])
  await client.query("commit")
}
