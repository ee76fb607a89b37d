/*
 * Reads the two logs written when costs move, newest first and up to the caller's limit, with the
 * purchase behind a change if there was one.
 */
import type {
  CostDerivedFrom,
  CostEventType,
  CostHistoryEntry,
  PriceHistoryEntry,
} from "../../../../common/catalogue/product-histories.ts"
import { getDataSource } from "../../../database/data-source.ts"
import { withIsoMoments } from "../../../database/iso-moments.ts"

/**
 * A hand edit has no purchase: an inner join would drop its row, while the left join leaves
 * purchase_number null. The id settles the order of rows with equal moments.
 */
export async function listCostHistory(productId: number, limit: number): Promise<CostHistoryEntry[]> {
  const rows = await getDataSource()
    .selectFrom("product_cost_history as change")
    .leftJoin("purchases", "purchases.id", "change.purchase_id")
    .selectAll("change")
    .select("purchases.purchase_number")
    .where("change.product_id", "=", productId)
    .orderBy("change.created_at", "desc")
    .orderBy("change.id", "desc")
    .limit(limit)
    .$narrowType<{ event_type: CostEventType; derived_from: CostDerivedFrom }>()
    .execute()
  return rows.map(withIsoMoments)
}

/**
 * The event and the purchase are stored on the cost change, not on the price row, so they are
 * reached through cost_history_id.
 */
export async function listPriceHistory(priceLevelId: number, limit: number): Promise<PriceHistoryEntry[]> {
  const rows = await getDataSource()
    .selectFrom("product_price_history as price")
    .innerJoin("product_cost_history as change", "change.id", "price.cost_history_id")
    .leftJoin("purchases", "purchases.id", "change.purchase_id")
    .selectAll("price")
    .select(["change.purchase_id", "purchases.purchase_number", "change.event_type"])
    .where("price.product_price_id", "=", priceLevelId)
    .orderBy("price.created_at", "desc")
    .orderBy("price.id", "desc")
    .limit(limit)
    .$narrowType<{ event_type: CostEventType }>()
    .execute()
  return rows.map(withIsoMoments)
}
