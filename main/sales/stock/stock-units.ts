import { sql } from "kysely"
import { Decimal, roundQuantity } from "../../../common/amounts.ts"
import { BusinessError } from "../../../common/business-error.ts"
import { isUsablePackagingValue } from "../../../common/catalogue/units.ts"
import type { ComboRecipeEntry } from "../../../common/sales/combo-recipe.ts"
import { compiledOnce, type Slots } from "../../database/compiled-once.ts"
import type { Tx } from "../../database/data-source.ts"

// Stock lies on base products, in minimum units. What a line moves is frozen on it when it is written, so
// that a void years later gives back exactly what the sale took, whatever became of the catalogue. Only a product that
// gets another base has its lines counted anew.

/** What one unit of a line holds. */
export interface FrozenUnits {
  /** Minimum units in one unit sold; null where none was frozen. */
  packaging_value: number | null
  combo_recipe: ComboRecipeEntry[] | null
}

/** A line of a sale or of a note, as far as stock is concerned. */
export interface StockLine extends FrozenUnits {
  item_id: number
  quantity: number
}

interface ProductRef {
  id: number
  parentId: number | null
  packagingId: number | null
  /** The packaging's value as stored; null without a packaging. */
  packagingValue: number | null
  /** Today's recipe; null for what is no combo. */
  recipe: ComboRecipeEntry[] | null
}

const RECIPE = sql<ComboRecipeEntry[] | null>`case when products.product_type = 'COMBO' then (
  select coalesce(json_agg(json_build_object('component_product_id', component_product_id, 'quantity', quantity) order by id), '[]')
  from combo_components where combo_product_id = products.id) end`

const PRODUCT_REF = [
  "products.id",
  "products.parent_id as parentId",
  "products.packaging_id as packagingId",
  "packagings.value as packagingValue",
  RECIPE.as("recipe"),
] as const

const selectProductRefs = compiledOnce((tx, { ids }: Slots<{ ids: number[] }>) =>
  tx
    .selectFrom("products")
    .leftJoin("packagings", "packagings.id", "products.packaging_id")
    .select(PRODUCT_REF)
    .where("products.id", "=", sql<number>`any(${ids}::integer[])`),
)

async function loadProductRefs(tx: Tx, ids: number[]): Promise<Map<number, ProductRef>> {
  const rows = ids.length > 0 ? await selectProductRefs(tx, { ids }) : []
  return new Map(rows.map((row) => [row.id, row]))
}

/** Minimum units in one unit of the product; one that is missing or wrongly packaged has none. */
function packagingValueOf(product: ProductRef | undefined): number | null {
  if (product?.packagingId === null) return 1
  return isUsablePackagingValue(product?.packagingValue) ? product.packagingValue : null
}

/** The lines with what each unit holds today, to be stored with them: their stock will always move by that. */
export async function freezeUnits<Line extends { item_id: number }>(
  tx: Tx,
  lines: readonly Line[],
): Promise<(Line & FrozenUnits)[]> {
  const products = await loadProductRefs(
    tx,
    lines.map((line) => line.item_id),
  )
  return lines.map((line) => {
    const product = products.get(line.item_id)
    return { ...line, packaging_value: packagingValueOf(product), combo_recipe: product?.recipe ?? null }
  })
}

/** Each combo line gives way to the components of its recipe, which are counted in minimum units already. */
const expandComboLines = (lines: readonly StockLine[], products: Map<number, ProductRef>): StockLine[] =>
  lines.flatMap((line) => {
    const recipe = line.combo_recipe ?? products.get(line.item_id)?.recipe
    if (!recipe) return line
    return recipe.map((entry) => ({
      item_id: entry.component_product_id,
      quantity: roundQuantity(new Decimal(line.quantity).times(entry.quantity)),
      packaging_value: 1,
      combo_recipe: null,
    }))
  })

function assertPackagings(products: Iterable<ProductRef>): void {
  for (const { packagingId, packagingValue } of products) {
    if (packagingValue !== null && !isUsablePackagingValue(packagingValue)) {
      throw new BusinessError(
        `Packaging ${packagingId} tiene valor inválido (${packagingValue}). No se puede ajustar inventario hasta corregirlo.`,
      )
    }
  }
}

interface HeldUnits {
  units: Decimal
  /** The holder was a base product when this was worked out; that of an archived presentation need not be. */
  wasBase: boolean
}

/** Minimum units per base product, in the order in which the lines first name them. */
export type StockUnits = Map<number, HeldUnits>

function computeStockDeltas(lines: StockLine[], products: Map<number, ProductRef>): StockUnits {
  const deltas: StockUnits = new Map()
  for (const line of lines) {
    if (!(Number.isFinite(line.quantity) && line.quantity > 0)) {
      throw new BusinessError(`Cantidad inválida (${line.quantity}) para item_id=${line.item_id}.`)
    }
    const product = products.get(line.item_id)
    if (!product) {
      throw new BusinessError(`El producto #${line.item_id} no existe — no se puede ajustar inventario.`)
    }
    const holder = product.parentId ?? product.id
    const frozen = isUsablePackagingValue(line.packaging_value) ? line.packaging_value : null
    const units = new Decimal(line.quantity).times(frozen ?? product.packagingValue ?? 1)
    const held = products.get(holder)
    deltas.set(holder, {
      units: units.plus(deltas.get(holder)?.units ?? 0),
      wasBase: held?.parentId === null && held.recipe === null,
    })
  }
  return deltas
}

/** What the lines move. It locks nothing, so it can be read before the locks for which others wait. */
export async function readStockUnits(tx: Tx, lines: readonly StockLine[]): Promise<StockUnits> {
  const ids = lines.map((line) => line.item_id)
  return unitsOf(tx, lines, await loadProductRefs(tx, ids))
}

const selectOrderLines = compiledOnce((tx, { invoiceId }: Slots<{ invoiceId: number }>) =>
  tx
    .selectFrom("sale_invoice_lines as line")
    .leftJoin("products", "products.id", "line.item_id")
    .leftJoin("packagings", "packagings.id", "products.packaging_id")
    .select(["line.item_id", "line.quantity", "line.packaging_value", "line.combo_recipe", ...PRODUCT_REF])
    .where("line.invoice_id", "=", invoiceId)
    .orderBy("line.id"),
)

/**
 * What the lines of an order move when it is charged; they come with their products in one query. A product that has
 * become a combo since it was ordered leaves by today's recipe, which is then its line's: a void gives back the same.
 */
export async function freezeOrderUnits(tx: Tx, invoiceId: number): Promise<StockUnits> {
  const lines = await selectOrderLines(tx, { invoiceId })
  const late = lines.filter((line) => line.recipe && !line.combo_recipe)
  if (late.length > 0) {
    await sql`
      update sale_invoice_lines as line set combo_recipe = late.recipe
      from json_to_recordset(${JSON.stringify(late)}) as late (item_id integer, recipe jsonb)
      where invoice_id = ${invoiceId} and line.item_id = late.item_id and combo_recipe is null`.execute(tx)
  }
  const products = lines.flatMap(({ id, ...product }) => (id === null ? [] : { id, ...product }))
  return unitsOf(tx, lines, new Map(products.map((product) => [product.id, product])))
}

async function unitsOf(tx: Tx, lines: readonly StockLine[], products: Map<number, ProductRef>) {
  const expanded = expandComboLines(lines, products)
  const behind = [
    ...expanded.map((line) => line.item_id),
    ...products.values().map((product) => product.parentId),
  ]
  const missing = behind.filter((id) => id !== null && !products.has(id)) as number[]
  for (const [id, product] of await loadProductRefs(tx, missing)) products.set(id, product)
  assertPackagings(products.values())
  return computeStockDeltas(expanded, products)
}
