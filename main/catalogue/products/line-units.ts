import { type RawBuilder, sql } from "kysely"
import type { Tx } from "../../database/data-source.ts"
import type { Product } from "../../database/tables.ts"
import { StaleReadError } from "../../database/transaction.ts"
import { loadPackagingValue } from "./packagings.ts"

/**
 * Stored lines count in minimum units of the product that held the stock when they were written. With another base, or
 * with none, these are others: ten packs were ten units, and are sixty bottles now. Else the ten packs of an open order
 * would take ten bottles, and those of a purchase on its way would arrive as ten bottles at the price of packs.
 */
export async function recountLines(tx: Tx, before: Product, after: Product) {
  const { id, name, parent_id, packaging_id } = after
  const hasMoved = parent_id !== before.parent_id
  const isRenamedPresentation = parent_id !== null && name !== before.name
  // A combo holds no stock: its orders leave by its recipe, and what was bought arrives at the base that it had.
  if (after.product_type === "COMBO" || !(hasMoved || isRenamedPresentation)) return

  // Purchases name the product that holds the stock. What is on its way to a base under a presentation's name was bought
  // as that one: whoever had chosen a wrong base would receive it there.
  const isOnItsWay = sql`purchase_id in (select id from purchases where status = 'PENDING')`
  const boughtAs = (base: number, called: string) =>
    sql`product_id = ${base} and name = ${called} and ${isOnItsWay}`
  if (parent_id !== null) {
    // What was bought as the base, when that was still called so, stays the base's.
    await sql`
      update purchase_lines set name = (select name from products where id = ${parent_id})
      where ${boughtAs(parent_id, name)}`.execute(tx)
  }
  const bought = before.parent_id === null ? sql`product_id = ${id}` : boughtAs(before.parent_id, before.name)
  if (!hasMoved) {
    // Under an old name it would not be found again when the right base is chosen.
    await sql`update purchase_lines set name = ${name} where ${bought}`.execute(tx)
    return
  }

  await holdPurchases(tx, bought)
  const was = await loadPackagingValue(tx, before.packaging_id)
  const is = await loadPackagingValue(tx, packaging_id)
  // Multiplied first, so that what was sold in the product's own packaging comes to the new one's value exactly.
  const recounted = (units: string) => sql`${sql.raw(units)} * ${is}::numeric / ${was}::numeric`
  const isOwn = sql`coalesce(packaging_value, 1) = ${was}::numeric`
  await sql`
    update purchase_lines set product_id = ${parent_id ?? id},
      name = case when ${isOnItsWay} then ${name} else name end,
      packaging_id = case when ${isOwn} then ${packaging_id} else packaging_id end,
      packaging_name = case when ${isOwn}
        then (select name from packagings where id = ${packaging_id} and not is_auto) else packaging_name end,
      packaging_value = ${recounted("coalesce(packaging_value, 1)")},
      unit_qty = ${recounted("unit_qty")}, unit_price = unit_price * ${was}::numeric / ${is}::numeric
    where ${bought}`.execute(tx)

  if (is === was) return
  for (const table of ["sale_invoice_lines", "credit_note_lines"]) {
    await sql`
      update ${sql.table(table)} set packaging_value = ${recounted("packaging_value")}
      where item_id = ${id}`.execute(tx)
    // The recipes of combos that were sold while this was one of their components.
    await sql`
      update ${sql.table(table)} set combo_recipe = (
        select jsonb_agg(case when entry->'component_product_id' = to_jsonb(${id}::integer)
          then jsonb_set(entry, '{quantity}', to_jsonb(round(${recounted("(entry->'quantity')::numeric")}, 4)))
          else entry end order by place)
        from jsonb_array_elements(combo_recipe) with ordinality as recipe (entry, place))
      where combo_recipe @> ${JSON.stringify([{ component_product_id: id }])}`.execute(tx)
  }
}

/**
 * Whoever receives, corrects or archives a purchase holds it, has read its lines, and waits for their products: it goes
 * first, and this runs again. To wait for it here would be a deadlock.
 */
async function holdPurchases(tx: Tx, lines: RawBuilder<unknown>) {
  const { rows } = await sql<{ areFree: boolean }>`
    with concerned as (select distinct purchase_id as id from purchase_lines where ${lines}),
      held as (select from purchases where id in (select id from concerned) for no key update skip locked)
    select (select count(*) from held) = (select count(*) from concerned) as "areFree"`.execute(tx)
  if (!rows[0]!.areFree) throw new StaleReadError("Una compra del producto está cambiando. Intenta de nuevo.")
}
