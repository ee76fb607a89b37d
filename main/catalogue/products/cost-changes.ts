import { sql } from "kysely"
import { Decimal, roundMoney, roundToDecimals } from "../../../common/amounts.ts"
import { calculateMargin, calculateProfit } from "../../../common/catalogue/price-levels.ts"
import type { CostDerivedFrom, CostEventType } from "../../../common/catalogue/product-histories.ts"
import type { Tx } from "../../database/data-source.ts"
import { getCurrentUserOrNull } from "../../identity/acting-user.ts"
import { refreshPriceLevels } from "./price-levels.ts"

/** Why costs move; presentations and combos that follow are logged under the same event. */
export interface CostEvent {
  eventType: CostEventType
  purchaseId: number | null
}

export const HAND_EDIT: CostEvent = { eventType: "EDIT", purchaseId: null }

interface CostChange extends CostEvent {
  productId: number
  /** This and the cost after are per package. */
  costBefore: Decimal.Value
  costAfter: Decimal.Value
  derivedFrom: CostDerivedFrom
}

const LARGEST_PERCENTAGE = 99_999.9999

/** A cost of 1 corrected to 2,000 grows by more than the histories can hold, and must be logged all the same. */
const clampPercentage = (value: Decimal.Value): number =>
  roundToDecimals(Decimal.clamp(value, -LARGEST_PERCENTAGE, LARGEST_PERCENTAGE), 4)

/** Not the transaction's start: one that began first may have waited for the lock, and then came second. */
const THIS_MOMENT = sql<Date>`clock_timestamp()`

/** The one gate of every cost that is worked out rather than typed. The caller holds the product's lock. */
export async function applyCostChange(tx: Tx, change: CostChange): Promise<void> {
  const costBefore = roundMoney(change.costBefore)
  const costAfter = roundMoney(change.costAfter)
  if (costBefore === costAfter) return
  await tx
    .updateTable("products")
    .set({ cost: costAfter, updated_at: sql`now()` })
    .where("id", "=", change.productId)
    .execute()
  const costHistoryId = await insertCostHistory(tx, { ...change, costBefore, costAfter })
  await refreshAndLogProductPrices(tx, { productId: change.productId, costBefore, costAfter, costHistoryId })
}

/** Only logs: whoever edits a cost by hand writes it, and its price levels, with the rest of the product. */
export async function recordManualCostEditHistory(
  tx: Tx,
  productId: number,
  costBefore: number,
  costAfter: number,
): Promise<void> {
  if (roundMoney(costBefore) === roundMoney(costAfter)) return
  await insertCostHistory(tx, { ...HAND_EDIT, derivedFrom: "MANUAL", productId, costBefore, costAfter })
}

async function insertCostHistory(tx: Tx, change: CostChange): Promise<number> {
  const before = new Decimal(change.costBefore)
  const after = new Decimal(change.costAfter)
  const { id } = await tx
    .insertInto("product_cost_history")
    .values({
      product_id: change.productId,
      purchase_id: change.purchaseId,
      event_type: change.eventType,
      derived_from: change.derivedFrom,
      cost_before: roundToDecimals(before, 4),
      cost_after: roundToDecimals(after, 4),
      change_pct: before.gt(0) ? clampPercentage(after.minus(before).times(100).div(before)) : null,
      created_by_id: getCurrentUserOrNull()?.user_id ?? null,
      created_at: THIS_MOMENT,
    })
    .returning("id")
    .executeTakeFirstOrThrow()
  return id
}

async function refreshAndLogProductPrices(
  tx: Tx,
  change: { productId: number; costBefore: number; costAfter: number; costHistoryId: number },
) {
  const { productId, costBefore, costAfter } = change
  const levels = await refreshPriceLevels(tx, productId, costAfter)
  if (levels.length === 0) return
  await tx
    .insertInto("product_price_history")
    .values(
      levels.map(({ id, sale_price, profit, margin }) => ({
        product_price_id: id,
        product_id: productId,
        cost_history_id: change.costHistoryId,
        sale_price,
        profit_before: calculateProfit(sale_price, costBefore),
        margin_before: clampPercentage(calculateMargin(sale_price, costBefore)),
        profit_after: profit,
        margin_after: clampPercentage(margin),
        created_at: THIS_MOMENT,
      })),
    )
    .execute()
}
