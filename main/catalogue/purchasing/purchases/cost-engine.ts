import { sql } from "kysely"
import { Decimal, sum } from "../../../../common/amounts.ts"
import type { SkippedChild } from "../../../../common/catalogue/product-histories.ts"
import { computeCostOfUnits, safePackagingValue } from "../../../../common/catalogue/units.ts"
import { computeStockDelta, type LineUnits, unitsByProduct } from "../../../../common/purchasing/lines.ts"
import type { Tx } from "../../../database/data-source.ts"
import type { Product } from "../../../database/tables.ts"
import { applyCostChanges, type CostEvent } from "../../products/costs/cost-changes.ts"
import {
  type BaseCost,
  propagateComponentCostToCombos,
  propagateToChildren,
} from "../../products/costs/cost-propagation.ts"
import { loadPackagingValuesById } from "../../products/packagings.ts"
import { isBase, readLines } from "./lines.ts"

// A product costs the weighted average of what it had and what came in. Costs of a minimum unit are kept as
// fractions (`BaseCost`) and divided last, so that a base and each of its presentations are rounded once.

/** What a purchase brought of one product. */
export interface Intake {
  units: Decimal
  /** Before IVA, which never enters a cost. */
  subtotal: Decimal
  /** The purchase's freight is spread evenly over all its minimum units, whatever their product. */
  freight: number
  freightUnits: Decimal
}

/** By product. One that brought no units, or cost nothing, has no cost of its own to weigh, and no entry. */
export function intakesOf(lines: readonly (LineUnits & { subtotal: number })[], freight: number) {
  const units = unitsByProduct(lines)
  const freightUnits = sum(units.values())
  const counted = lines.filter((line) => computeStockDelta(line).gt(0))
  const intakes = new Map<number, Intake>()
  for (const [id, own] of Map.groupBy(counted, (line) => line.product_id)) {
    const subtotal = sum(own.map((line) => line.subtotal))
    if (subtotal.gt(0)) intakes.set(id, { units: units.get(id)!, subtotal, freight, freightUnits })
  }
  return intakes
}

export const isSameIntake = (a: Intake | undefined, b: Intake | undefined): boolean =>
  a && b
    ? a.units.eq(b.units) &&
      a.subtotal.eq(b.subtotal) &&
      a.freightUnits.times(b.freight).eq(b.freightUnits.times(a.freight))
    : a === b

/** Without stock, or without a cost, there is nothing to weigh against, and the purchase alone decides. */
function weightedAverageCost(stockBefore: Decimal.Value, before: BaseCost, intake: Intake): BaseCost {
  const { units, subtotal, freight, freightUnits } = intake
  const stock = new Decimal(before.cost).gt(0) ? Decimal.max(stockBefore, 0) : new Decimal(0)
  const held = stock.times(before.cost).times(freightUnits)
  const bought = subtotal.times(freightUnits).plus(units.times(freight)).times(before.units)
  return {
    cost: held.plus(bought),
    units: stock.plus(units).times(freightUnits).times(before.units).toNumber(),
  }
}

export interface Weighing {
  /** Locked with its family. */
  product: Product
  /** Without one the product has the cost from before, and its presentations are set from it again. */
  intake: Intake | undefined
  /** What to weigh against instead of the product's own stock, and its own cost of a package. */
  stockBefore?: Decimal.Value
  costBefore?: number
}

/** Gives the products their new costs, then their presentations, then the combos that hold the components. */
export async function recalculateProductCosts(
  tx: Tx,
  weighings: readonly Weighing[],
  event: CostEvent,
  componentIds = weighings.map(({ product }) => product.id),
): Promise<SkippedChild[]> {
  // What has become a presentation or a combo since it was bought takes its cost from elsewhere.
  const bases = weighings.filter(({ product }) => isBase(product))
  const values = await loadPackagingValuesById(tx, [
    ...new Set(bases.flatMap(({ product }) => product.packaging_id ?? [])),
  ])
  const costs = new Map<number, BaseCost>()
  const changes = bases.map(({ product, intake, stockBefore = product.stock, costBefore = product.cost }) => {
    const before = { cost: costBefore, units: safePackagingValue(values.get(product.packaging_id!)) }
    const after = intake ? weightedAverageCost(stockBefore, before, intake) : before
    costs.set(product.id, after)
    const costAfter = computeCostOfUnits(after.cost, after.units, before.units)
    return { productId: product.id, costBefore: product.cost, costAfter }
  })
  await applyCostChanges(tx, changes, { ...event, derivedFrom: "PURCHASE" })
  const skipped = await propagateToChildren(tx, costs, event)
  await propagateComponentCostToCombos(tx, componentIds, event)
  return skipped
}

/** What each product came in at with the last received purchase but this one: the stand-in for one that is undone. */
export async function findLastOtherIntakes(tx: Tx, productIds: readonly number[], purchaseId: number) {
  if (productIds.length === 0) return new Map<number, Intake | undefined>()
  const latest = await tx
    .selectFrom("purchase_lines")
    .innerJoin("purchases", "purchases.id", "purchase_id")
    .select(["product_id", "purchase_id", "transport_cost"])
    .distinctOn("product_id")
    .where("product_id", "=", sql<number>`any(${productIds}::integer[])`)
    .where("purchase_id", "<>", purchaseId)
    .where("is_deleted", "=", false)
    .where("status", "=", "RECEIVED")
    .orderBy("product_id")
    .orderBy("received_at", (order) => order.desc().nullsLast())
    .orderBy("purchase_id", "desc")
    .execute()
  const freights = new Map(latest.map((row) => [row.purchase_id, row.transport_cost]))
  const lines = Map.groupBy(await readLines(tx, [...freights.keys()]), (line) => line.purchase_id)
  const intakes = new Map([...lines].map(([id, own]) => [id, intakesOf(own, freights.get(id)!)]))
  return new Map(latest.map((row) => [row.product_id, intakes.get(row.purchase_id)?.get(row.product_id)]))
}

/**
 * What the products cost before this purchase came in, for those whose cost nothing else has had a say in since. A box
 * that cost 12,000 came in at a mistyped 132,000: its correction to 13,200 is weighed against the 12,000. Had a hand or
 * another receipt moved the cost in between, it would be weighed against today's.
 *
 * A receipt at the standing cost leaves no history; its stock movement tells when it came. Where that was this purchase,
 * its first entry comes from an edit, and counts only while no other change is younger than the goods.
 */
export async function findCostsBefore(tx: Tx, productIds: readonly number[], purchaseId: number) {
  const { rows } = await sql<{ product_id: number; cost_before: number }>`
    select wanted.product_id, first.cost_before
    from unnest(${productIds}::integer[]) as wanted (product_id)
    left join lateral (
      select id, created_at from product_cost_history
      where product_id = wanted.product_id and purchase_id is distinct from ${purchaseId}
      order by id desc limit 1
    ) other on true
    join lateral (
      select cost_before, event_type from product_cost_history
      where product_id = wanted.product_id and purchase_id = ${purchaseId} and id > coalesce(other.id, 0)
      order by id limit 1
    ) first on true
    cross join lateral (
      select min(created_at) as created_at from inventory_movements
      where reference_type = 'purchase' and reference_id = ${purchaseId} and product_id = wanted.product_id
    ) arrival
    where (first.event_type = 'RECEIVE' or coalesce(other.created_at, '-infinity') < arrival.created_at)
      and not exists (
        select from inventory_movements
        where product_id = wanted.product_id and created_at > arrival.created_at and direction = 'IN'
          and reference_type = 'purchase' and reference_id <> ${purchaseId}
      )`.execute(tx)
  return new Map(rows.map((row) => [row.product_id, row.cost_before]))
}
