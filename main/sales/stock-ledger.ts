import { sql } from "kysely"
import { Decimal, roundQuantity } from "../../common/amounts.ts"
import { BusinessError } from "../../common/business-error.ts"
import type { InventoryMovementReason, ProductType } from "../../common/enumerations.ts"
import { INSUFFICIENT_STOCK } from "../../common/refusal-codes.ts"
import type { ComboRecipeEntry } from "../../common/sales/combo-recipe.ts"
import { isStrictInventoryEnabled } from "../access/business-settings.ts"
import type { Tx } from "../database/data-source.ts"
import { lockRow, lockRows } from "../database/row-locks.ts"

// Stock lies on base products, in minimum units. What a line moves is frozen on it when it is written, so
// that a void years later gives back exactly what the sale took, whatever became of the catalogue.

export class InsufficientStockError extends BusinessError {
  constructor(productName: string, available: Decimal.Value, required: Decimal.Value) {
    super(`Stock insuficiente para ${productName}: disponible ${available}, requerido ${required}.`, {
      code: INSUFFICIENT_STOCK,
    })
  }
}

/** A line of a sale or of a note, as far as stock is concerned. */
export interface StockLine {
  item_id: number
  quantity: number
  /** Minimum units in one unit sold; null where none was frozen. */
  packaging_value: number | null
  combo_recipe: ComboRecipeEntry[] | null
}

export interface StockMovementContext {
  reason: InventoryMovementReason
  referenceType: string
  referenceId: number | null
  referenceCode?: string | null
  description?: string | null
  actor: { full_name: string; user_id: number } | null
}

interface ProductRef {
  id: number
  parentId: number | null
  productType: ProductType
  packagingId: number | null
  /** The packaging's value as stored; null without a packaging. */
  packagingValue: number | null
}

async function loadProductRefs(tx: Tx, ids: Iterable<number>): Promise<Map<number, ProductRef>> {
  const wanted = [...new Set(ids)]
  if (wanted.length === 0) return new Map()
  const rows = await tx
    .selectFrom("products")
    .leftJoin("packagings", "packagings.id", "products.packaging_id")
    .select([
      "products.id",
      "products.parent_id as parentId",
      "products.product_type as productType",
      "products.packaging_id as packagingId",
      "packagings.value as packagingValue",
    ])
    .where("products.id", "in", wanted)
    .execute()
  return new Map(rows.map((row) => [row.id, row]))
}

const isValidPackaging = (value: number | null): value is number =>
  value !== null && Number.isFinite(value) && value > 0

/** Minimum units in one unit of each product; a product that is missing or wrongly packaged has none. */
async function resolvePackagingValues(tx: Tx, itemIds: Iterable<number>): Promise<Map<number, number>> {
  const values = new Map<number, number>()
  for (const ref of (await loadProductRefs(tx, itemIds)).values()) {
    if (ref.packagingId === null) values.set(ref.id, 1)
    else if (isValidPackaging(ref.packagingValue)) values.set(ref.id, ref.packagingValue)
  }
  return values
}

/** The recipe of each combo among the products; the others have no entry. */
async function resolveComboRecipes(
  tx: Tx,
  itemIds: Iterable<number>,
): Promise<Map<number, ComboRecipeEntry[]>> {
  const wanted = [...new Set(itemIds)]
  if (wanted.length === 0) return new Map()
  const rows = await tx
    .selectFrom("products")
    .leftJoin("combo_components", "combo_components.combo_product_id", "products.id")
    .select(["products.id", "combo_components.component_product_id", "combo_components.quantity"])
    .where("products.id", "in", wanted)
    .where("products.product_type", "=", "COMBO")
    .orderBy("combo_components.id")
    .execute()
  const recipes = new Map<number, ComboRecipeEntry[]>()
  for (const { id, component_product_id, quantity } of rows) {
    const recipe = recipes.get(id) ?? []
    if (component_product_id !== null && quantity !== null) recipe.push({ component_product_id, quantity })
    recipes.set(id, recipe)
  }
  return recipes
}

/** The lines with what each unit holds today, to be stored with them: their stock will always move by that. */
export async function freezeUnits<Line extends { item_id: number }>(
  tx: Tx,
  lines: readonly Line[],
): Promise<(Line & Pick<StockLine, "packaging_value" | "combo_recipe">)[]> {
  const ids = lines.map((line) => line.item_id)
  const packagings = await resolvePackagingValues(tx, ids)
  const recipes = await resolveComboRecipes(tx, ids)
  return lines.map((line) => ({
    ...line,
    packaging_value: packagings.get(line.item_id) ?? null,
    combo_recipe: recipes.get(line.item_id) ?? null,
  }))
}

/** Each combo line gives way to the components of its recipe, which are counted in minimum units already. */
const expandComboLines = (lines: StockLine[], current: Map<number, ComboRecipeEntry[]>): StockLine[] =>
  lines.flatMap((line) => {
    const recipe = line.combo_recipe ?? current.get(line.item_id)
    if (!recipe) return line
    return recipe.map((entry) => ({
      item_id: entry.component_product_id,
      quantity: roundQuantity(new Decimal(line.quantity).times(entry.quantity)),
      packaging_value: 1,
      combo_recipe: null,
    }))
  })

/** Minimum units to move per base product, in the order in which the lines first name them. */
function computeStockDeltas(lines: StockLine[], products: Map<number, ProductRef>): Map<number, Decimal> {
  const deltas = new Map<number, Decimal>()
  for (const line of lines) {
    if (!(Number.isFinite(line.quantity) && line.quantity > 0)) {
      throw new BusinessError(`Cantidad inválida (${line.quantity}) para item_id=${line.item_id}.`)
    }
    const product = products.get(line.item_id)
    if (!product) {
      throw new BusinessError(`El producto #${line.item_id} no existe — no se puede ajustar inventario.`)
    }
    const holder = product.parentId ?? product.id
    const frozen = line.packaging_value !== null && line.packaging_value > 0 ? line.packaging_value : null
    const units = new Decimal(line.quantity).times(frozen ?? product.packagingValue ?? 1)
    deltas.set(holder, units.plus(deltas.get(holder) ?? 0))
  }
  return deltas
}

function assertPackagings(products: Iterable<ProductRef>): void {
  for (const { packagingId, packagingValue } of products) {
    if (packagingId !== null && packagingValue !== null && !isValidPackaging(packagingValue)) {
      throw new BusinessError(
        `Packaging ${packagingId} tiene valor inválido (${packagingValue}). No se puede ajustar inventario hasta corregirlo.`,
      )
    }
  }
}

/** Minimum units that the lines move, per base product. */
async function readStockDeltas(tx: Tx, lines: StockLine[]): Promise<Map<number, Decimal>> {
  const frozenComponents = lines
    .flatMap((line) => line.combo_recipe ?? [])
    .map((entry) => entry.component_product_id)
  const products = await loadProductRefs(tx, [...lines.map((line) => line.item_id), ...frozenComponents])
  const unfrozenCombos = lines
    .filter((line) => line.combo_recipe === null && products.get(line.item_id)?.productType === "COMBO")
    .map((line) => line.item_id)
  const recipes = await resolveComboRecipes(tx, unfrozenCombos)
  const components = [...recipes.values()].flat().map((entry) => entry.component_product_id)
  for (const [id, component] of await loadProductRefs(tx, components)) products.set(id, component)
  const expanded = expandComboLines(lines, recipes)
  assertPackagings(products.values())
  return computeStockDeltas(expanded, products)
}

/** Holds every product of an operation that moves stock more than once, before its first move. */
export async function lockStockOf(tx: Tx, lines: StockLine[]): Promise<void> {
  await lockRows(tx, "products", (await readStockDeltas(tx, lines)).keys())
}

/**
 * Takes the goods of the lines out of stock, or puts them back. All products are locked at once; with strict
 * inventory nothing is taken below zero unless `overrideStock` says so.
 */
export async function adjustInventory(
  tx: Tx,
  lines: StockLine[],
  direction: "DEDUCT" | "RETURN",
  context: StockMovementContext & { overrideStock?: boolean },
): Promise<void> {
  if (lines.length === 0) return
  const deltas = await readStockDeltas(tx, lines)
  const strict = direction === "DEDUCT" && !context.overrideStock && (await isStrictInventoryEnabled(tx))
  const holders = new Map((await lockRows(tx, "products", deltas.keys())).map((row) => [row.id, row]))

  const changes: StockChange[] = []
  for (const [productId, exact] of deltas) {
    const units = roundQuantity(exact)
    if (units === 0) continue
    const holder = holders.get(productId)
    if (!holder) throw notLocked(productId)
    const after = roundQuantity(new Decimal(holder.stock).plus(direction === "DEDUCT" ? -units : units))
    if (strict && after < 0) throw new InsufficientStockError(holder.name, holder.stock, units)
    changes.push({ productId, before: holder.stock, after })
  }
  await writeStockChanges(tx, changes, context)
}

export interface StockChangeRequest {
  productId: number
  /** Signed, in minimum units. */
  delta: Decimal.Value
  /** Stop at 0 instead of refusing to go below. */
  clampOnUnderflow?: boolean
  underflowError?: string
}

/** Changes the stock of one product, as purchases and the product form do. */
export async function applyStockChangeWithLog(
  tx: Tx,
  { productId, delta, clampOnUnderflow, underflowError }: StockChangeRequest,
  context: StockMovementContext,
): Promise<{ stockBefore: number; stockAfter: number; appliedDelta: number }> {
  const change = roundQuantity(delta)
  if (change === 0) return { stockBefore: 0, stockAfter: 0, appliedDelta: 0 }
  const product = await lockRow(tx, "products", productId)
  if (!product) throw notLocked(productId)
  const before = product.stock
  let after = roundQuantity(new Decimal(before).plus(change))
  if (change < 0 && after < 0) {
    if (!clampOnUnderflow) {
      throw new BusinessError(
        underflowError ??
          `Stock insuficiente para ${product.name}: disponible ${before}, intento de descontar ${-change}.`,
      )
    }
    after = 0
  }
  await writeStockChanges(tx, [{ productId, before, after }], context)
  return {
    stockBefore: before,
    stockAfter: after,
    appliedDelta: roundQuantity(new Decimal(after).minus(before)),
  }
}

const notLocked = (productId: number) =>
  new BusinessError(`No se pudo lockear el producto #${productId} para ajustar inventario.`)

interface StockChange {
  productId: number
  before: number
  after: number
}

/** Stores the new stocks and their audit rows, each in one statement. */
async function writeStockChanges(
  tx: Tx,
  changes: StockChange[],
  context: StockMovementContext,
): Promise<void> {
  const real = changes.filter(({ before, after }) => before !== after)
  if (real.length === 0) return
  await sql`
    update products set stock = change.stock
    from unnest(${real.map((change) => change.productId)}::int[], ${real.map((change) => change.after)}::numeric[])
      as change (id, stock)
    where products.id = change.id`.execute(tx)
  await tx
    .insertInto("inventory_movements")
    .values(
      real.map(({ productId, before, after }) => ({
        product_id: productId,
        direction: after > before ? ("IN" as const) : ("OUT" as const),
        quantity: new Decimal(after).minus(before).abs().toNumber(),
        reason: context.reason,
        stock_before: before,
        stock_after: after,
        reference_type: context.referenceType,
        reference_id: context.referenceId,
        reference_code: context.referenceCode ?? null,
        description: context.description ?? null,
        created_by: context.actor?.full_name ?? null,
        created_by_id: context.actor?.user_id ?? null,
      })),
    )
    .execute()
}
