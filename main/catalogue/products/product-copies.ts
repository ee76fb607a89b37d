/*
 * Copies a product under a new numbered name, with its price levels and, for a combo, its recipe.
 * All of it runs in one transaction: the related ids are read, the rows are locked, the name is
 * chosen, and the parent and recipe are checked again before anything is inserted. A refusal at
 * any step therefore leaves no partial copy.
 */
import { invalidInput } from "../../../common/business-error.ts"
import type { DuplicateReply } from "../../../common/catalogue/product-requests.ts"
import type { Tx } from "../../database/data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import {
  comboCostFromComponents,
  componentIdsOf,
  loadComboRecipeInputs,
  resolveComboComponents,
  syncComboComponents,
} from "./combo-recipes.ts"
import { loadPriceLevels, withoutFigures } from "./price-levels.ts"
import { assertParentIsBase, lockFamilies } from "./product-family.ts"
import { findProduct, productNotFound } from "./product-reads.ts"
import { toCreateReply } from "./product-saves.ts"
import { createProductWithPrices } from "./product-writer.ts"

const MAX_COPY_ATTEMPTS = 100

/**
 * Only one suffix at the very end is removed: "Té (copia 2)" becomes "Té", while "Té (copia)
 * (copia)" becomes "Té (copia)".
 */
const stripCopySuffix = (name: string) => name.replace(/ \(copia(?: \d+)?\)$/, "")
const buildCopyName = (root: string, attempt: number) =>
  attempt === 1 ? `${root} (copia)` : `${root} (copia ${attempt})`

/** A copy of a copy is numbered on the same root. */
async function resolveCopyName(tx: Tx, sourceName: string): Promise<string> {
  const root = stripCopySuffix(sourceName)
  const candidates = Array.from({ length: MAX_COPY_ATTEMPTS }, (_, index) => buildCopyName(root, index + 1))
  // Archived products are not filtered out, so their names count as taken too.
  const taken = await tx.selectFrom("products").select("name").where("name", "in", candidates).execute()
  // The lowest free number wins: with "(copia)" and "(copia 3)" taken, the next copy is "(copia
  // 2)".
  const free = candidates.find((candidate) => !taken.some(({ name }) => name === candidate))
  if (free) return free
  throw invalidInput(`Hay demasiadas copias de "${root}". Renombra o archiva alguna antes de duplicar.`)
}

/** The copy has no stock and no codes; everything else is the source's. */
export function duplicateProduct(sourceId: number): Promise<DuplicateReply> {
  const user = getCurrentUser()
  return inTransaction(async (tx) => {
    // The recipe and the parent are read before the locks only to learn which rows to lock. The
    // copied product fields come from the locked row.
    const storedRecipe = await loadComboRecipeInputs(tx, sourceId)
    const baseId = (await findProduct(tx, sourceId))?.parent_id
    const source = (await lockFamilies(tx, [sourceId], [baseId, ...componentIdsOf(storedRecipe)])).get(
      sourceId,
    )
    if (!source) throw productNotFound()
    const { description, product_type, parent_id, packaging_id, category_id, show_in_pos, is_purchasable } =
      source
    const name = await resolveCopyName(tx, source.name)
    // The source may be archived and its parent may have changed since, so the parent has to
    // qualify again, as must each component of the recipe below.
    await assertParentIsBase(tx, parent_id)
    const recipe = product_type === "COMBO" ? await resolveComboComponents(tx, null, storedRecipe) : undefined
    // A combo's cost comes from its components as they are now and may differ from the source's,
    // so profit and margin are dropped from the levels and worked out against the copy's cost.
    const copy = await createProductWithPrices(
      tx,
      {
        ...{ name, cost: recipe ? comboCostFromComponents(recipe) : source.cost },
        ...{ stock: 0, bar_code: null, sku_code: null },
        ...{ description, product_type, parent_id, packaging_id, category_id, show_in_pos, is_purchasable },
      },
      withoutFigures(await loadPriceLevels(tx, sourceId)),
      user,
    )
    // The recipe's rows refer to the copy, so they can only be written once it has an id.
    if (recipe) await syncComboComponents(tx, copy.id, recipe)
    return { ...toCreateReply(copy), source_id: sourceId }
  })
}
