import { invalidInput } from "../../../common/business-error.ts"
import type { Tx } from "../../database/data-source.ts"
import { lockRow, lockRows } from "../../database/row-locks.ts"
import type { Product } from "../../database/tables.ts"
import { assertNotUsedInActiveCombos, findCombosUsingComponents } from "./combo-recipes.ts"

// A family is one level deep: a base, its presentations, and the combos that hold it. A sale moves the stock of a
// presentation's parent and looks no further, so a deeper one would move a stock that nobody sees.

/** The presentations in use of these bases. */
export async function findPresentationIds(tx: Tx, baseIds: readonly number[]): Promise<number[]> {
  if (baseIds.length === 0) return []
  const rows = await tx
    .selectFrom("products")
    .select("id")
    .where("parent_id", "in", baseIds)
    .where("archived", "=", false)
    .execute()
  return rows.map((row) => row.id)
}

/**
 * Locks products, all that follows their cost, and the products that they are about to lean on (a base, a recipe's
 * components). In one ascending sweep, as sales take theirs, so that the two wait for each other and never deadlock.
 */
export async function lockFamilies(
  tx: Tx,
  productIds: readonly number[],
  leanedOn: readonly (number | null | undefined)[] = [],
): Promise<Map<number, Product>> {
  const rows = await lockRows(tx, "products", [
    ...productIds,
    ...leanedOn.flatMap((id) => id ?? []),
    ...(await findPresentationIds(tx, productIds)),
    ...(await findCombosUsingComponents(tx, productIds)).map((combo) => combo.id),
  ])
  return new Map(rows.map((row) => [row.id, row]))
}

export async function assertParentIsBase(tx: Tx, parentId: number | null) {
  if (parentId === null) return
  const parent = await lockRow(tx, "products", parentId)
  if (!parent) throw invalidInput("Producto padre no encontrado.")
  const kind = parent.product_type === "COMBO" ? "un combo" : parent.parent_id !== null && "una presentación"
  if (kind) {
    throw invalidInput(`"${parent.name}" es ${kind}: no puede tener presentaciones. Elige un producto base.`)
  }
}

/** Refuses to give a stored product a place that would leave its family, or itself, without a base. */
export async function assertCanBecome(
  tx: Tx,
  stored: Product,
  { product_type, parent_id }: Pick<Product, "product_type" | "parent_id">,
) {
  if (parent_id === stored.id) throw invalidInput("Un producto no puede ser presentación de sí mismo.")
  const action =
    product_type === "COMBO"
      ? stored.product_type !== "COMBO" && "convertir en combo"
      : parent_id !== null && stored.parent_id === null && "convertir en presentación"
  if (action) {
    await assertNotUsedInActiveCombos(tx, [stored.id], action)
    if ((await findPresentationIds(tx, [stored.id])).length > 0) {
      throw invalidInput(
        `No se puede ${action}: "${stored.name}" tiene presentaciones. Archívalas o asígnales otro producto base primero.`,
      )
    }
  }
  await assertParentIsBase(tx, parent_id)
}
