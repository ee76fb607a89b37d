/*
 * Checks, costs, stores and reads the recipes of combos. A recipe from outside goes through
 * resolveComboComponents, first line by line and then against the products table, and its result
 * fits syncComboComponents, which writes it. Stored recipes are read through readRecipeLines,
 * which works out each line's cost from the component's present cost and packaging. Recipes may
 * not hold other combos, so a single pass over the lines gives a combo's cost. The functions run
 * on the caller's connection or transaction and open none themselves.
 */
import { sql } from "kysely"
import { roundQuantity, sum } from "../../../common/amounts.ts"
import { BusinessError } from "../../../common/business-error.ts"
import type { ComboComponentView } from "../../../common/catalogue/products.ts"
import { type ComboCostInput, computeComponentCost } from "../../../common/catalogue/recipes.ts"
import type { ComboRecipeEntry } from "../../../common/sales/combo-recipe.ts"
import type { DataSource, Tx } from "../../database/data-source.ts"
import { readId } from "../../service-access/rest/request-values.ts"

class ComboValidationError extends BusinessError {
  constructor(message: string) {
    super(message, { status: 400 })
  }
}

/**
 * One checked line: what was sent, the figures its cost was worked out from, and the result.
 */
interface ResolvedComboComponent extends ComboRecipeEntry, ComboCostInput {
  name: string
  /** What the line adds to the combo's cost. */
  cost: number
}

/**
 * The lines are added up by sum, and the total becomes a plain number only at the end. Lines of
 * 500 and 250 give 750.
 */
export const comboCostFromComponents = (lines: readonly { cost: number }[]): number =>
  sum(lines.map((line) => line.cost)).toNumber()

/** The products that a recipe from outside names, whatever else is wrong with it. */
export const componentIdsOf = (components: unknown): number[] =>
  Array.isArray(components) ? components.flatMap((line) => readId(line?.component_product_id) ?? []) : []

/**
 * Checks only what can be told without the database, and stops at the first bad line. The result
 * has at least one line, no product twice and quantities above zero, which the queries further
 * down rely on.
 */
function normalizeComponentInputs(components: unknown): ComboRecipeEntry[] {
  if (!Array.isArray(components) || components.length === 0) {
    throw new ComboValidationError("Un combo debe tener al menos un producto en su receta.")
  }
  const seen = new Set<number>()
  return components.map((line) => {
    // The optional chaining lets a null line end in the refusal below instead of a TypeError. Once
    // an id has been read, line.quantity can be reached without it.
    const id = readId(line?.component_product_id)
    if (!id) throw new ComboValidationError("Hay un producto inválido en la receta del combo.")
    // Repeats cannot be left to the upsert in syncComboComponents: PostgreSQL refuses to update
    // the same row twice in one ON CONFLICT statement.
    if (seen.has(id)) {
      throw new ComboValidationError(
        "Un mismo producto no puede aparecer dos veces en la receta. Suma las cantidades en una sola línea.",
      )
    }
    seen.add(id)
    const sent = Number(line.quantity)
    if (!Number.isFinite(sent) || sent <= 0) {
      throw new ComboValidationError("La cantidad de cada producto de la receta debe ser mayor que 0.")
    }
    const quantity = roundQuantity(sent)
    // Rounding can turn a positive quantity into nothing: 0.00004 passes the test above but is 0
    // at four decimals, so zero is tested again.
    if (quantity === 0) {
      throw new ComboValidationError(
        "La cantidad de cada producto de la receta debe ser mayor que 0 (máximo 4 decimales).",
      )
    }
    return { component_product_id: id, quantity }
  })
}

/** Holds a recipe from outside against today's catalogue, and costs its lines. */
export async function resolveComboComponents(
  tx: Tx,
  comboId: number | null,
  components: unknown,
): Promise<ResolvedComboComponent[]> {
  const lines = normalizeComponentInputs(components)
  const ids = lines.map((line) => line.component_product_id)
  // A null comboId means there is no id yet that the recipe could name.
  if (comboId !== null && ids.includes(comboId)) {
    throw new ComboValidationError("Un combo no puede incluirse a sí mismo en su receta.")
  }
  // One query fetches the products of all lines. The list of ids cannot be empty, since an empty
  // recipe was refused above.
  const rows = await tx
    .selectFrom("products")
    .leftJoin("packagings", "packagings.id", "products.packaging_id")
    .select(["products.id", "products.name", "cost", "parent_id", "product_type", "archived", "value"])
    .where("products.id", "in", ids)
    .execute()
  // The query promises no order, so rows are looked up by id and the result keeps the order in
  // which the lines were sent.
  const products = new Map(rows.map((row) => [row.id, row]))
  return lines.map((line) => {
    const product = products.get(line.component_product_id)
    // A missing id and an archived product get the same refusal, before the checks that need the
    // product's name.
    if (!product || product.archived) {
      throw new ComboValidationError("Uno de los productos de la receta ya no existe o está archivado.")
    }
    const { name } = product
    // Keeps recipes one level deep; costing does not descend into a component's own recipe.
    if (product.product_type === "COMBO") {
      throw new ComboValidationError(`"${name}" es un combo. Un combo no puede contener otro combo.`)
    }
    if (product.parent_id !== null) {
      throw new ComboValidationError(`"${name}" es una presentación. La receta solo admite productos base.`)
    }
    // The packaging value is null for a product without a packaging, because of the left join.
    const costed = { ...line, component_cost: product.cost, component_packaging_value: product.value }
    return { ...costed, name, cost: computeComponentCost(costed) }
  })
}

/** A line that stays keeps its row, and so its place in the recipe. */
export async function syncComboComponents(tx: Tx, comboId: number, lines: readonly ComboRecipeEntry[]) {
  // Needs at least one line, as neither "not in" nor the insert below can be written for an empty
  // list; clearComboComponents is there to empty a recipe. With A×2 and B×1 stored and A×2 and C×3
  // sent, this step removes B.
  await tx
    .deleteFrom("combo_components")
    .where("combo_product_id", "=", comboId)
    .where("component_product_id", "not in", componentIdsOf(lines))
    .execute()
  // New products are inserted and known ones updated only where the quantity differs. In the same
  // example C is inserted, while A keeps its row and its updated_at untouched.
  await tx
    .insertInto("combo_components")
    .values(
      lines.map(({ component_product_id, quantity }) => ({
        combo_product_id: comboId,
        component_product_id,
        quantity,
      })),
    )
    .onConflict((conflict) =>
      conflict
        .columns(["combo_product_id", "component_product_id"])
        .doUpdateSet({ quantity: sql`excluded.quantity`, updated_at: sql`now()` })
        .whereRef("combo_components.quantity", "<>", "excluded.quantity"),
    )
    .execute()
}

export async function clearComboComponents(tx: Tx, comboId: number) {
  await tx.deleteFrom("combo_components").where("combo_product_id", "=", comboId).execute()
}

/** Every stored line of the combos, costed as its component stands now, in the order of their writing. */
async function readRecipeLines(db: DataSource, comboIds: readonly number[]) {
  if (comboIds.length === 0) return []
  // The left join keeps components without a packaging. Archived components come along as well, so
  // each caller decides whether they count.
  const rows = await db
    .selectFrom("combo_components as line")
    .innerJoin("products", "products.id", "line.component_product_id")
    .leftJoin("packagings", "packagings.id", "products.packaging_id")
    .select([
      "line.combo_product_id",
      "line.component_product_id",
      "line.quantity",
      "products.name",
      "products.archived",
      "products.stock as component_stock",
      "products.cost as component_cost",
      "packagings.id as packaging_id",
      "packagings.name as packaging_name",
      "packagings.value as component_packaging_value",
    ])
    .where("line.combo_product_id", "=", sql<number>`any(${comboIds})`)
    .orderBy("line.id")
    .execute()
  return rows.map((row) => ({ ...row, cost: computeComponentCost(row) }))
}

/**
 * Archived components are included, unlike in loadComboComponentsByCombo. The rows also carry
 * names, stock and costs that the return type does not show.
 */
export const loadComboRecipeInputs = (tx: Tx, comboId: number): Promise<ComboRecipeEntry[]> =>
  readRecipeLines(tx, [comboId])

/** The recipes as the windows show them, without archived components. A combo with none left has no entry. */
export async function loadComboComponentsByCombo(
  db: DataSource,
  comboIds: readonly number[],
): Promise<Map<number, ComboComponentView[]>> {
  const recipes = new Map<number, ComboComponentView[]>()
  for (const line of await readRecipeLines(db, comboIds)) {
    // Skipped before the map is touched, which is why a combo with only archived components gets
    // no entry. recomputeComboCosts does count such lines, so the costs shown can add up to less
    // than its figure.
    if (line.archived) continue
    const { component_product_id, name, quantity, cost, component_stock } = line
    // The left join brings the packaging's columns together or not at all, so the id decides for
    // name and value as well.
    const packaging =
      line.packaging_id === null
        ? null
        : { id: line.packaging_id, name: line.packaging_name!, value: line.component_packaging_value! }
    const recipe = recipes.get(line.combo_product_id) ?? []
    recipe.push({ component_product_id, name, quantity, cost, packaging, component_stock })
    recipes.set(line.combo_product_id, recipe)
  }
  return recipes
}

/** By combo; one without a recipe has no entry. */
export async function recomputeComboCosts(tx: Tx, comboIds: readonly number[]): Promise<Map<number, number>> {
  // Only works the costs out; storing them is up to the caller. Component changes must already be
  // written in this transaction to be counted.
  const recipes = Map.groupBy(await readRecipeLines(tx, comboIds), (line) => line.combo_product_id)
  return new Map([...recipes].map(([id, lines]) => [id, comboCostFromComponents(lines)]))
}

/** The combos in use whose recipe holds any of the products, each once, by ascending id. */
export async function findCombosUsingComponents(tx: Tx, productIds: readonly number[]) {
  if (productIds.length === 0) return []
  // Without distinct, a combo holding two of the products would come back twice, once for each
  // matching line.
  return tx
    .selectFrom("combo_components")
    .innerJoin("products as combo", "combo.id", "combo_product_id")
    .select(["combo.id", "combo.name"])
    .distinct()
    .where("component_product_id", "=", sql<number>`any(${productIds})`)
    .where("combo.archived", "=", false)
    .orderBy("combo.id")
    .execute()
}

/**
 * To be called before the change: it throws if a combo in use holds any of the products and
 * otherwise does nothing. Archived combos do not block. The action is a Spanish infinitive because
 * it is set into the message as it stands.
 */
export async function assertNotUsedInActiveCombos(
  tx: Tx,
  productIds: readonly number[],
  action: "archivar" | "convertir en presentación" | "convertir en combo",
) {
  const combos = await findCombosUsingComponents(tx, productIds)
  if (combos.length === 0) return
  const which = combos.length === 1 ? "el combo" : "los combos"
  const names = combos.map(({ name }) => `"${name}"`).join(", ")
  throw new ComboValidationError(
    `No se puede ${action}: el producto forma parte de ${which} ${names}. Quítalo de la receta primero.`,
  )
}
