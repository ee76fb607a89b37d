import type { Decimal } from "../../../../common/amounts.ts"
import type { SkippedChild } from "../../../../common/catalogue/product-histories.ts"
import { computeCostOfUnits } from "../../../../common/catalogue/units.ts"
import type { Tx } from "../../../database/data-source.ts"
import { lockRows } from "../../../database/row-locks.ts"
import type { Product } from "../../../database/tables.ts"
import { findCombosUsingComponents, recomputeComboCosts } from "../combo-recipes.ts"
import { loadPackagingValue, loadPackagingValuesById } from "../packagings.ts"
import { findPresentationIds } from "../product-family.ts"
import { applyCostChanges, type CostChange, type CostEvent, HAND_EDIT } from "./cost-changes.ts"

// A base's cost reaches its presentations and the combos that hold it, and goes no further: neither of them can
// be a base or a component. Whoever changes a base's cost locks that whole family first (`lockFamilies`).

/** What so many minimum units of a base cost; kept apart so that each presentation's share is rounded once. */
export interface BaseCost {
  cost: Decimal.Value
  units: number
}

/** The costs are by base. Answers the presentations that cannot follow; they keep their cost. */
export async function propagateToChildren(
  tx: Tx,
  costs: ReadonlyMap<number, BaseCost>,
  event: CostEvent,
): Promise<SkippedChild[]> {
  const found = await lockRows(tx, "products", await findPresentationIds(tx, [...costs.keys()]))
  // One that got another base while this waited for it follows that one.
  const children = found.filter((child) => costs.has(child.parent_id!))
  const values = await loadPackagingValuesById(
    tx,
    children.flatMap((child) => child.packaging_id ?? []),
  )
  const skipped: SkippedChild[] = []
  const changes: CostChange[] = []
  for (const { id, name, parent_id, packaging_id, cost: costBefore } of children) {
    const value = packaging_id === null ? null : values.get(packaging_id)
    if (value === null) skipped.push({ id, name, reason: "NO_PACKAGING" })
    else if (value === undefined) skipped.push({ id, name, reason: "NO_PACKAGING_VALUE" })
    else if (value <= 0) skipped.push({ id, name, reason: "ZERO_PACKAGING_VALUE" })
    else {
      const { cost, units } = costs.get(parent_id!)!
      changes.push({ productId: id, costBefore, costAfter: computeCostOfUnits(cost, units, value) })
    }
  }
  await applyCostChanges(tx, changes, { ...event, derivedFrom: "PARENT" })
  return skipped
}

/** The presentations follow a base as it is stored now. */
async function propagateParentCostToChildren(tx: Tx, base: Product): Promise<SkippedChild[]> {
  const units = await loadPackagingValue(tx, base.packaging_id)
  return propagateToChildren(tx, new Map([[base.id, { cost: base.cost, units }]]), HAND_EDIT)
}

/** Each combo is worked out once, however many of its components moved. */
export async function propagateComponentCostToCombos(
  tx: Tx,
  productIds: readonly number[],
  event: CostEvent = HAND_EDIT,
): Promise<void> {
  const comboIds = (await findCombosUsingComponents(tx, productIds)).map((combo) => combo.id)
  // Locked before it is worked out: of two components edited at once, the later sees the earlier one's cost.
  const combos = await lockRows(tx, "products", comboIds)
  const costs = await recomputeComboCosts(tx, comboIds)
  const changes = combos.map(({ id, cost }) => ({
    productId: id,
    costBefore: cost,
    costAfter: costs.get(id) ?? cost,
  }))
  await applyCostChanges(tx, changes, { ...event, derivedFrom: "COMBO" })
}

/** After an edit by hand. Another packaging at the same cost is another cost of the minimum unit too. */
export async function passOnCostEdit(tx: Tx, before: Product, after: Product): Promise<void> {
  if (after.parent_id !== null || after.product_type === "COMBO") return
  if (before.cost === after.cost && before.packaging_id === after.packaging_id) return
  await propagateParentCostToChildren(tx, after)
  await propagateComponentCostToCombos(tx, [after.id])
}
