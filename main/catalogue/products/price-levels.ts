import { sql } from "kysely"
import { calculateMargin, calculateProfit } from "../../../common/catalogue/price-levels.ts"
import type { PayloadPrice } from "../../../common/catalogue/product-requests.ts"
import type { PriceLevel } from "../../../common/catalogue/products.ts"
import type { DataSource, Tx } from "../../database/data-source.ts"
import type { Filled, ProductPrice } from "../../database/tables.ts"
import type { CurrentUser } from "../../identity/acting-user.ts"
import { stampOf } from "../../identity/acting-user.ts"

type LevelColumns = Filled<ProductPrice, "product_id">

/** By ascending id, as in every read: the first is the main price. */
export const loadPriceLevels = (db: DataSource, productId: number): Promise<PriceLevel[]> =>
  db
    .selectFrom("product_prices")
    .select(["id", "sale_price", "profit", "margin"])
    .where("product_id", "=", productId)
    .orderBy("id")
    .execute()

/** The levels without their profit and margin, so that these are worked out anew. */
export const withoutFigures = (levels: readonly PayloadPrice[]): PayloadPrice[] =>
  levels.map(({ profit: _profit, margin: _margin, ...level }) => level)

const figuresOf = ({ sale_price, profit, margin }: PayloadPrice, cost: number) =>
  ({
    sale_price,
    profit: profit ?? calculateProfit(sale_price, cost),
    margin: margin ?? calculateMargin(sale_price, cost),
  }) satisfies LevelColumns

export async function insertPriceLevels(
  tx: Tx,
  product: { id: number; cost: number },
  levels: readonly PayloadPrice[],
  user: CurrentUser,
) {
  if (levels.length === 0) return
  await tx
    .insertInto("product_prices")
    .values(
      levels.map((level) => ({
        product_id: product.id,
        ...figuresOf(level, product.cost),
        ...stampOf(user),
      })),
    )
    .execute()
}

async function updatePriceLevels(tx: Tx, levels: readonly PriceLevel[]) {
  if (levels.length === 0) return
  const rows = sql<ProductPrice>`json_populate_recordset(null::product_prices, ${JSON.stringify(levels)})`
  await tx
    .updateTable("product_prices")
    .from(rows.as<"level">(sql`level`))
    .set(({ ref }) => {
      const columns = {
        sale_price: ref("level.sale_price"),
        profit: ref("level.profit"),
        margin: ref("level.margin"),
      } satisfies LevelColumns
      return { ...columns, updated_at: sql<Date>`now()` }
    })
    .whereRef("product_prices.id", "=", "level.id")
    .execute()
}

async function deletePriceLevels(tx: Tx, ids: readonly number[]) {
  if (ids.length > 0) await tx.deleteFrom("product_prices").where("id", "in", ids).execute()
}

/** Sale prices stay; profit and margin follow each product's new cost. Answers the levels as they are now. */
export async function refreshPriceLevels(tx: Tx, costs: ReadonlyMap<number, number>) {
  const stored = await tx
    .selectFrom("product_prices")
    .select(["id", "product_id", "sale_price"])
    .where("product_id", "=", sql<number>`any(${[...costs.keys()]}::integer[])`)
    .orderBy("id")
    .execute()
  const levels = stored.map((level) => ({ ...level, ...figuresOf(level, costs.get(level.product_id)!) }))
  await updatePriceLevels(tx, levels)
  return levels
}

/**
 * Which stored level each sent one is: by id as soon as one of them speaks of ids, else by position. An id of
 * another product, or one that is taken already, makes a new level.
 */
function pairFormPrices(incomingPrices: readonly PayloadPrice[], existingPriceIds: readonly number[]) {
  const byId = incomingPrices.some((price) => price.id !== undefined)
  const unpaired = new Set(existingPriceIds)
  const pairs = incomingPrices.map((price, position) => {
    const id = byId ? price.id : existingPriceIds[position]
    return { price, targetId: typeof id === "number" && unpaired.delete(id) ? id : null }
  })
  return { pairs, idsToDelete: [...unpaired] }
}

/** Makes the stored levels (ids ascending) those of a form or of an imported row. */
export async function syncFormPrices(
  tx: Tx,
  product: { id: number; cost: number },
  incomingPrices: readonly PayloadPrice[],
  existingPriceIds: readonly number[],
  user: CurrentUser,
) {
  const { pairs, idsToDelete } = pairFormPrices(incomingPrices, existingPriceIds)
  const kept = pairs.flatMap(({ price, targetId }) =>
    targetId === null ? [] : { id: targetId, ...figuresOf(price, product.cost) },
  )
  const added = pairs.flatMap(({ price, targetId }) => (targetId === null ? price : []))
  await deletePriceLevels(tx, idsToDelete)
  await updatePriceLevels(tx, kept)
  await insertPriceLevels(tx, product, added, user)
}
