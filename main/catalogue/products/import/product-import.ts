import { isDeepStrictEqual } from "node:util"
import { z } from "zod"
import { roundMoney } from "../../../../common/amounts.ts"
import { BusinessError, invalidInput } from "../../../../common/business-error.ts"
import { MAX_PRICES } from "../../../../common/catalogue/price-levels.ts"
import type {
  BulkImportResult,
  PayloadPrice,
  ProductImportItem,
} from "../../../../common/catalogue/product-requests.ts"
import { computeCostOfUnits, toMinimalStock } from "../../../../common/catalogue/units.ts"
import type { Tx } from "../../../database/data-source.ts"
import { besideClaim } from "../../../database/request-claim.ts"
import type { Product } from "../../../database/tables.ts"
import { inTransaction } from "../../../database/transaction.ts"
import { type CurrentUser, getCurrentUser } from "../../../identity/acting-user.ts"
import { describeFailure } from "../../../service-access/rest/failure-reply.ts"
import { nameField, optionalText, parseBody } from "../../../service-access/rest/request-values.ts"
import { recordManualCostEditHistory } from "../costs/cost-changes.ts"
import { passOnCostEdit } from "../costs/cost-propagation.ts"
import { loadPackagingValue, packagingSchema } from "../packagings.ts"
import { loadPriceLevels, refreshPriceLevels, syncFormPrices } from "../price-levels.ts"
import { assertCanBecome, assertParentIsBase, lockFamilies } from "../product-family.ts"
import { costField, productTexts, salePriceField, stockField } from "../product-fields.ts"
import { applyProductUpdate, createProductWithPrices, type ProductValues } from "../product-writer.ts"
import { ImportLookups } from "./import-lookups.ts"

/** The levels with a price above 0. Their profit and margin are worked out against the cost that is stored. */
const buildBulkPrices = (prices: unknown): PayloadPrice[] =>
  (Array.isArray(prices) ? prices : [])
    .map((level) => ({ sale_price: salePriceField.safeParse(level?.sale_price).data ?? 0 }))
    .filter((level) => level.sale_price > 0)

const flag = (label: string) => z.boolean(`${label} debe ser verdadero o falso.`).nullish()

const itemSchema = z.object(
  {
    name: nameField,
    prices: z.unknown().optional().transform(buildBulkPrices),
    stock: stockField.nullish(),
    cost: costField.nullish(),
    ...productTexts,
    category: optionalText("La categoría"),
    show_in_pos: flag("Mostrar en POS"),
    is_purchasable: flag("Es comprable"),
    base_name: z.string("La base debe ser un texto.").trim().nullish(),
    packaging: packagingSchema.nullish(),
  } satisfies Record<Exclude<keyof ProductImportItem, "product_type">, unknown>,
  "Fila inválida.",
)
type Item = z.output<typeof itemSchema>

/** One row on its way, inside its own transaction. */
interface Row {
  tx: Tx
  item: Item
  lookups: ImportLookups
  user: CurrentUser
}

type Outcome = "created" | "updated" | "skipped"

const comboRefusal = () => invalidInput("Es un combo: se edita desde su formulario, no por importación.")

/** The row's product if there is one, and the base that it is to have; both locked. */
async function resolveHierarchy({ tx, item, lookups }: Row): Promise<{ stored?: Product; base?: Product }> {
  const found = await lookups.findExistingByCode(tx, item)
  const namedBaseId = item.base_name
    ? await lookups.findBaseByName(tx, item.base_name, found?.parent_id)
    : undefined
  // A file without the column leaves a presentation with its base.
  const baseId = typeof item.base_name === "string" ? namedBaseId : found?.parent_id
  const locked = await lockFamilies(tx, found ? [found.id] : [], [baseId])
  const stored = found && locked.get(found.id)
  if (stored?.product_type === "COMBO" && item.base_name) throw comboRefusal()
  if (!stored && item.prices.length === 0) throw invalidInput("No tiene precios válidos.")
  if (item.base_name) {
    if (!baseId) throw invalidInput(`Producto base "${item.base_name}" no encontrado.`)
    if (!item.packaging && !(stored?.parent_id && stored.packaging_id)) {
      throw invalidInput('Una presentación requiere un empaque (columna "Empaque").')
    }
  }
  return { stored, base: baseId ? locked.get(baseId) : undefined }
}

/** A spreadsheet makes the number 770123 of a stored "0770123": that is no new code. */
const codeOf = (sent: string | null, stored: string | null = null) =>
  sent === null || sent === stored?.replace(/^0+(?=\d+$)/, "") ? stored : sent

/** What the row leaves out stays as it is stored. Only a base's stock and cost are the row's. */
async function resolveValues(row: Row, stored?: Product, base?: Product): Promise<ProductValues> {
  const { tx, item, lookups, user } = row
  const storedPackagingId = stored?.packaging_id ?? null
  const units = item.packaging?.value ?? (await loadPackagingValue(tx, storedPackagingId))
  const values: ProductValues = {
    name: item.name,
    bar_code: codeOf(item.bar_code, stored?.bar_code),
    sku_code: codeOf(item.sku_code, stored?.sku_code),
    description: item.description ?? stored?.description ?? null,
    stock: typeof item.stock === "number" ? toMinimalStock(item.stock, units) : (stored?.stock ?? 0),
    cost: roundMoney(item.cost ?? stored?.cost ?? 0),
    product_type: stored?.product_type ?? "SIMPLE",
    parent_id: base?.id ?? null,
    packaging_id: item.packaging
      ? await lookups.resolvePackagingIdByName(tx, item.packaging, storedPackagingId, user)
      : storedPackagingId,
    category_id: stored?.category_id ?? null,
    show_in_pos: item.show_in_pos ?? stored?.show_in_pos ?? true,
    is_purchasable: item.is_purchasable ?? stored?.is_purchasable ?? false,
  }
  if (base) {
    values.stock = 0
    // A receipt set the stored cost from more than the base's cents; worked out again it would be another.
    const isSamePart = stored?.parent_id === base.id && stored.packaging_id === values.packaging_id
    values.cost = isSamePart
      ? stored.cost
      : computeCostOfUnits(base.cost, await loadPackagingValue(tx, base.packaging_id), units)
  } else if (stored?.product_type === "COMBO") {
    values.stock = stored.stock
    values.cost = stored.cost
  }
  if (base && item.base_name) values.category_id = base.category_id
  else if (item.category) values.category_id = await lookups.resolveCategoryIdByName(tx, item.category, user)
  return values
}

/** A spreadsheet has room for four prices and takes a 0 for none, so that is all it can repeat of the levels. */
const repeatsLevels = (prices: readonly PayloadPrice[], levels: readonly PayloadPrice[]) =>
  isDeepStrictEqual(
    prices.map((price) => price.sale_price),
    levels.slice(0, MAX_PRICES).flatMap((level) => level.sale_price || []),
  )

async function bulkUpdate({ tx, item, user }: Row, stored: Product, values: ProductValues): Promise<Outcome> {
  const storedLevels = await loadPriceLevels(tx, stored.id)
  const keepsLevels = item.prices.length === 0 || repeatsLevels(item.prices, storedLevels)
  // Not by the hash, which sales and receipts leave behind.
  const columns = Object.keys(values) as (keyof ProductValues)[]
  if (keepsLevels && columns.every((column) => values[column] === stored[column])) return "skipped"
  if (stored.product_type === "COMBO") throw comboRefusal()

  await assertCanBecome(tx, stored, values)
  const product = await applyProductUpdate(tx, stored, values, keepsLevels ? storedLevels : item.prices, user)
  if (keepsLevels) await refreshPriceLevels(tx, new Map([[product.id, product.cost]]))
  else {
    // The levels stay the same rows: a form that is open meanwhile would take new ones for prices beside its own.
    const levelIds = storedLevels.map((level) => level.id)
    await syncFormPrices(tx, product, item.prices, levelIds, user)
  }
  if (product.parent_id === null) await recordManualCostEditHistory(tx, product.id, stored.cost, product.cost)
  await passOnCostEdit(tx, stored, product)
  return "updated"
}

async function processBulkItem(row: Row): Promise<{ outcome: Outcome; id: number }> {
  const { stored, base } = await resolveHierarchy(row)
  const values = await resolveValues(row, stored, base)
  if (stored) return { outcome: await bulkUpdate(row, stored, values), id: stored.id }
  await assertParentIsBase(row.tx, values.parent_id)
  const { id } = await createProductWithPrices(row.tx, values, row.item.prices, row.user)
  return { outcome: "created", id }
}

const textOf = (value: unknown) => (typeof value === "string" ? value.trim() : "")

/**
 * Each row is a transaction of its own, so that a bad one never undoes the others. The import counts as done after
 * the last: sent again after a crash it goes on, for the rows that are in change nothing.
 */
export const importProducts = (items: unknown): Promise<BulkImportResult> =>
  besideClaim(() => importEach(items))

async function importEach(items: unknown): Promise<BulkImportResult> {
  if (!Array.isArray(items)) throw invalidInput("items debe ser un arreglo.")
  const user = getCurrentUser()
  const lookups = await ImportLookups.load()
  const result: BulkImportResult = { created: 0, updated: 0, skipped: 0, conflicts: [] }
  const rank = (item: { base_name?: unknown } | null) => (textOf(item?.base_name) ? 1 : 0)
  // Bases first, so that a presentation finds the one that comes with it.
  for (const sent of items.toSorted((a, b) => rank(a) - rank(b))) {
    try {
      const item = parseBody(itemSchema, sent)
      const { outcome, id } = await inTransaction((tx) => processBulkItem({ tx, item, lookups, user }))
      lookups.noteProduct({ id, name: item.name })
      result[outcome]++
    } catch (error) {
      if (!(error instanceof BusinessError)) console.error("[import]", error)
      result.conflicts.push({
        name: textOf(sent?.name) || "unknown",
        reason: describeFailure(error).reply.error,
      })
    }
  }
  return result
}
