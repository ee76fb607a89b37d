import { sql } from "kysely"
import { Decimal, roundMoney, roundToDecimals } from "../../../../common/amounts.ts"
import { calculateMargin, calculateProfit } from "../../../../common/catalogue/price-levels.ts"
import type { CostDerivedFrom, CostEventType } from "../../../../common/catalogue/product-histories.ts"
import type { PriceLevel } from "../../../../common/catalogue/products.ts"
import type { Tx } from "../../../database/data-source.ts"
import { getCurrentUserOrNull } from "../../../identity/acting-user.ts"
import { refreshPriceLevels } from "../price-levels.ts"

/** Why costs move; presentations and combos that follow are logged under the same event. */
export interface CostEvent {
  eventType: CostEventType
  purchaseId: number | null
}

export const HAND_EDIT: CostEvent = { eventType: "EDIT", purchaseId: null }

export interface CostChange {
  productId: number
  /** This and the cost after are per package. */
  costBefore: Decimal.Value
  costAfter: Decimal.Value
}

type Cause = CostEvent & { derivedFrom: CostDerivedFrom }

const LARGEST_PERCENTAGE = 99_999.9999

/** A cost of 1 corrected to 2,000 grows by more than the histories can hold, and must be logged all the same. */
const clampPercentage = (value: Decimal.Value): number =>
  roundToDecimals(Decimal.clamp(value, -LARGEST_PERCENTAGE, LARGEST_PERCENTAGE), 4)

/** Not the transaction's start: one that began first may have waited for the lock, and then came second. */
const THIS_MOMENT = sql<Date>`clock_timestamp()`

/**
 * The one gate of every cost that is worked out rather than typed, for any number of distinct products in the same few
 * statements: a receipt passes here while tills wait. The caller holds the products' locks.
 */
export async function applyCostChanges(tx: Tx, wanted: readonly CostChange[], cause: Cause): Promise<void> {
  const changes = wanted
    .map(({ productId, costBefore, costAfter }) => ({
      productId,
      costBefore: roundMoney(costBefore),
      costAfter: roundMoney(costAfter),
    }))
    .filter(({ costBefore, costAfter }) => costBefore !== costAfter)
  if (changes.length === 0) return
  const costs = new Map(changes.map(({ productId, costAfter }) => [productId, costAfter]))
  await sql`
    update products set cost = changed.cost, updated_at = now()
    from unnest(${[...costs.keys()]}::integer[], ${[...costs.values()]}::numeric[]) as changed (id, cost)
    where products.id = changed.id`.execute(tx)
  const entries = await insertCostHistory(tx, changes, cause)
  await insertPriceHistory(tx, await refreshPriceLevels(tx, costs), entries)
}

/** Only logs: whoever edits a cost by hand writes it, and its price levels, with the rest of the product. */
export async function recordManualCostEditHistory(
  tx: Tx,
  productId: number,
  costBefore: number,
  costAfter: number,
): Promise<void> {
  if (roundMoney(costBefore) === roundMoney(costAfter)) return
  await insertCostHistory(tx, [{ productId, costBefore, costAfter }], { ...HAND_EDIT, derivedFrom: "MANUAL" })
}

type HistoryEntries = Map<number, { id: number; cost_before: number }>

/** Answers the new rows by product. */
async function insertCostHistory(
  tx: Tx,
  changes: readonly CostChange[],
  cause: Cause,
): Promise<HistoryEntries> {
  const figures = changes.map(({ productId, costBefore, costAfter }) => {
    const before = new Decimal(costBefore)
    return {
      product_id: productId,
      cost_before: roundToDecimals(before, 4),
      cost_after: roundToDecimals(costAfter, 4),
      change_pct: before.gt(0) ? clampPercentage(before.neg().plus(costAfter).times(100).div(before)) : null,
    }
  })
  const { rows } = await sql<{ id: number; product_id: number; cost_before: number }>`
    insert into product_cost_history (product_id, cost_before, cost_after, change_pct,
      purchase_id, event_type, derived_from, created_by_id, created_at)
    select product_id, cost_before, cost_after, change_pct, ${cause.purchaseId}, ${cause.eventType},
      ${cause.derivedFrom}, ${getCurrentUserOrNull()?.user_id ?? null}, ${THIS_MOMENT}
    from json_populate_recordset(null::product_cost_history, ${JSON.stringify(figures)})
    returning id, product_id, cost_before`.execute(tx)
  return new Map(rows.map((row) => [row.product_id, row]))
}

async function insertPriceHistory(
  tx: Tx,
  levels: readonly (PriceLevel & { product_id: number })[],
  entries: HistoryEntries,
) {
  if (levels.length === 0) return
  const figures = levels.map(({ id, product_id, sale_price, profit, margin }) => {
    const entry = entries.get(product_id)!
    return {
      product_price_id: id,
      product_id,
      cost_history_id: entry.id,
      sale_price,
      profit_before: calculateProfit(sale_price, entry.cost_before),
      margin_before: clampPercentage(calculateMargin(sale_price, entry.cost_before)),
      profit_after: profit,
      margin_after: clampPercentage(margin),
    }
  })
  const columns = sql.join(Object.keys(figures[0]!).map((column) => sql.ref(column)))
  await sql`
    insert into product_price_history (${columns}, created_at)
    select ${columns}, ${THIS_MOMENT}
    from json_populate_recordset(null::product_price_history, ${JSON.stringify(figures)})`.execute(tx)
}
