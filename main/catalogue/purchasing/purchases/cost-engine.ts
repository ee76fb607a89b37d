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
import { isBase } from "./lines.ts"

// A product costs the weighted average of what it had and what came in. Costs of a minimum unit are kept as
// fractions (`BaseCost`) and divided last, so that a base and each of its presentations are rounded once.

/** What a purchase brought of one product. */
export interface Intake {
  units: Decimal
  /** Before IVA, which never enters a cost. */
  subtotal: Decimal
  /**
   * The purchase's freight is shared by what the goods are worth. A kilo counts 1.000 grams and a beer 1: shared by
   * units, loose rice would take all of it.
   */
  freight: number
  /** What all goods of the purchase are worth. */
  goods: Decimal
}

/** By product. One that brought no units, or cost nothing, has no cost of its own to weigh, and no entry. */
export function intakesOf(lines: readonly (LineUnits & { subtotal: number })[], freight: number) {
  const units = unitsByProduct(lines)
  const counted = lines.filter((line) => computeStockDelta(line).gt(0))
  const goods = sum(counted.map((line) => line.subtotal))
  const intakes = new Map<number, Intake>()
  for (const [id, own] of Map.groupBy(counted, (line) => line.product_id)) {
    const subtotal = sum(own.map((line) => line.subtotal))
    if (subtotal.gt(0)) intakes.set(id, { units: units.get(id)!, subtotal, freight, goods })
  }
  return intakes
}

export const isSameIntake = (a: Intake | undefined, b: Intake | undefined): boolean =>
  a && b
    ? a.units.eq(b.units) &&
      a.subtotal.eq(b.subtotal) &&
      a.goods.times(b.freight).eq(b.goods.times(a.freight))
    : a === b

/** Without stock, or without a cost, there is nothing to weigh against, and the purchase alone decides. */
function weightedAverageCost(stockBefore: Decimal.Value, before: BaseCost, intake: Intake): BaseCost {
  const { units, subtotal, freight, goods } = intake
  const stock = new Decimal(before.cost).gt(0) ? Decimal.max(stockBefore, 0) : new Decimal(0)
  const held = stock.times(before.cost).times(goods)
  const bought = subtotal.times(goods.plus(freight)).times(before.units)
  return {
    cost: held.plus(bought),
    units: stock.plus(units).times(goods).times(before.units).toNumber(),
  }
}

/** Goods on their way into a cost. */
export interface Arrival {
  /** What was in stock when they came. */
  stock: Decimal.Value
  intake: Intake
}

export interface Weighing {
  /** Locked with its family. */
  product: Product
  /** In order. Without any the product has the cost from before, and its presentations are set from it again. */
  arrivals: readonly Arrival[]
  /** Of a package, instead of the product's own. */
  costBefore?: number
}

/** Between two arrivals a cost is stored, to the cent; only after the last is it known as a fraction. */
const weighIn = ({ product, arrivals, costBefore = product.cost }: Weighing, units: number): BaseCost =>
  arrivals.reduce<BaseCost>(
    (before, { stock, intake }) =>
      weightedAverageCost(
        stock,
        { cost: computeCostOfUnits(before.cost, before.units, units), units },
        intake,
      ),
    { cost: costBefore, units },
  )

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
  const changes = bases.map((weighing) => {
    const { id, cost, packaging_id } = weighing.product
    const units = safePackagingValue(values.get(packaging_id!))
    const after = weighIn(weighing, units)
    costs.set(id, after)
    return { productId: id, costBefore: cost, costAfter: computeCostOfUnits(after.cost, after.units, units) }
  })
  await applyCostChanges(tx, changes, { ...event, derivedFrom: "PURCHASE" })
  const skipped = await propagateToChildren(tx, costs, event)
  await propagateComponentCostToCombos(tx, componentIds, event)
  return skipped
}
