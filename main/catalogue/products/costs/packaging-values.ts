import type { PackagingRow } from "../../../../common/catalogue/products.ts"
import { safePackagingValue } from "../../../../common/catalogue/units.ts"
import { inTransaction } from "../../../database/transaction.ts"
import { parseBody } from "../../../service-access/rest/request-values.ts"
import { changePackaging, loadPackagingValuesById, packagingSchema } from "../packagings.ts"
import { lockFamilies } from "../product-family.ts"
import { HAND_EDIT } from "./cost-changes.ts"
import { type BaseCost, propagateComponentCostToCombos, propagateToChildren } from "./cost-propagation.ts"

/**
 * Stocks and prices stay as they are, and so does what a package of a base cost. But its unit costs another sum then,
 * and a presentation costs what it holds of its base.
 */
export async function updatePackaging(id: number, body: unknown): Promise<PackagingRow> {
  const values = parseBody(packagingSchema, body)
  return inTransaction(async (tx) => {
    const naming = await tx
      .selectFrom("products")
      .select(["id", "parent_id"])
      .where("packaging_id", "=", id)
      .where("product_type", "<>", "COMBO")
      .execute()
    const baseIds = [...new Set(naming.map((product) => product.parent_id ?? product.id))]
    // Locked before the value changes: a purchase that is being received weighs its costs by one value throughout.
    const family = await lockFamilies(tx, baseIds)
    const before = (await loadPackagingValuesById(tx, [id])).get(id)
    const packaging = await changePackaging(tx, id, values)
    if (packaging.value === before) return packaging

    // One without a cost has none to give: its presentations keep what they were entered with.
    const bases = baseIds.flatMap((baseId) => family.get(baseId) ?? []).filter((base) => base.cost > 0)
    const units = await loadPackagingValuesById(
      tx,
      bases.flatMap((base) => base.packaging_id ?? []),
    )
    const costs = new Map<number, BaseCost>(
      bases.map((base) => [
        base.id,
        { cost: base.cost, units: safePackagingValue(units.get(base.packaging_id!)) },
      ]),
    )
    const repackaged = new Set(bases.filter((base) => base.packaging_id === id).map((base) => base.id))
    await propagateToChildren(
      tx,
      costs,
      HAND_EDIT,
      (child) => child.packaging_id === id || repackaged.has(child.parent_id!),
    )
    await propagateComponentCostToCombos(tx, [...repackaged])
    return packaging
  })
}
