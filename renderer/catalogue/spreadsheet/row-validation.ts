import { BAR_CODE_REGEX, normalizeName } from "../../../common/catalogue/names.ts"
import { calculateMargin } from "../../../common/catalogue/price-levels.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { safePackagingValue } from "../../../common/catalogue/units.ts"
import { productSchema } from "../forms/product-schemas.ts"
import {
  collectPositivePrices,
  FAILED_FORMULA,
  isCounted,
  isPresentationRow,
  NUMBER_IMPORT_KEYS,
  newPackagingOf,
  newStockOf,
  numberOf,
  type ProductImportRow,
  parsePackaging,
  productFinder,
  readTwoWays,
  STRING_IMPORT_KEYS,
} from "./import-rows.ts"
import { type ImportColumnPresence, type ImportKey, PRICE_KEYS } from "./template.ts"

interface ImportRowError {
  field: ImportKey
  message: string
}

export interface ValidatedImportRow {
  data: ProductImportRow
  errors: ImportRowError[]
  isValid: boolean
  /** A forecast: the server finds existing products again by itself. */
  action: "create" | "update"
}

const errorIf = (isWrong: unknown, field: ImportKey, message: string): ImportRowError[] =>
  isWrong ? [{ field, message }] : []

/** Codes differ by their accents, unlike names, by which the server finds a product whatever its accents. */
const norm = (code: string) => code.trim().toLowerCase()

function buildExistingIndex(products: readonly NormalizedProduct[]) {
  const codes = (key: "sku_code" | "bar_code") =>
    new Set(products.map((product) => norm(product[key] ?? "")).filter(Boolean))
  const namesOf = (some: readonly NormalizedProduct[]) => new Set(some.map(({ name }) => normalizeName(name)))
  const parents = new Set(products.map(({ parent_id }) => parent_id))
  // An archived base still serves the presentations that it has.
  const isBase = ({ id, parent_id, archived }: NormalizedProduct) =>
    parent_id === null && (!archived || parents.has(id))
  return {
    skus: codes("sku_code"),
    barCodes: codes("bar_code"),
    names: namesOf(products),
    baseNames: namesOf(products.filter(isBase)),
  }
}

/**
 * An empty cell leaves the stored value, so there is less to ask of it than of a new product. Nor is a value wrong
 * that is stored already: an oversold product, or one that sells at a loss, must not block its shop's export.
 */
function validateUpdateRow(row: ProductImportRow, stored?: NormalizedProduct): ImportRowError[] {
  const hasWrongBarCode = row.bar_code !== stored?.bar_code && !BAR_CODE_REGEX.test(row.bar_code)
  const lacksMainPrice =
    stored?.prices[0]?.sale_price && !(Number(row.price_1) > 0) && collectPositivePrices(row).length > 0
  const ofEveryRow = [
    ...errorIf(row.name === "", "name", "El nombre del producto es requerido"),
    ...errorIf(hasWrongBarCode, "bar_code", "Solo se permiten letras y números"),
    ...errorIf(lacksMainPrice, "price_1", "Escribe también este precio: otro quedaría en su lugar"),
  ]
  if (isPresentationRow(row) || stored?.product_type === "COMBO") return ofEveryRow
  const cost = numberOf(row.cost) ?? 0
  const hasWrongStock = (newStockOf(row, stored) ?? 0) < 0
  const knownPrices = cost === stored?.cost ? stored.prices.map((level) => level.sale_price) : []
  const hasNewLoss = collectPositivePrices(row).some((price) => price < cost && !knownPrices.includes(price))
  return [
    ...ofEveryRow,
    ...errorIf(cost < 0, "cost", "El costo debe ser mayor o igual a 0"),
    ...errorIf(hasWrongStock, "stock", "El stock no puede ser negativo"),
    ...errorIf(hasNewLoss, "price_1", "El precio de venta debe ser mayor o igual al costo"),
  ]
}

/** A new product needs what the product form needs. */
function validateImportRow(row: ProductImportRow): ImportRowError[] {
  const own = (key: "stock" | "cost") => (isPresentationRow(row) ? 0 : (numberOf(row[key]) ?? 0))
  const cost = own("cost")
  const { error } = productSchema.safeParse({
    ...row,
    stock: own("stock"),
    cost,
    show_in_pos: row.show_in_pos ?? true,
    is_purchasable: row.is_purchasable ?? false,
    catalog_visible: true,
    catalog_out_of_stock: false,
    prices: collectPositivePrices(row).map((price) => ({
      sale_price: price,
      margin: calculateMargin(price, cost),
    })),
  })
  return (error?.issues ?? []).map(({ path: [field], message }) => ({
    field: field === "prices" ? "price_1" : (field as ImportKey),
    message,
  }))
}

/** A presentation's stock and cost are never read, so they may hold anything. */
const validateNumbers = (row: ProductImportRow): ImportRowError[] =>
  (isPresentationRow(row) ? PRICE_KEYS : NUMBER_IMPORT_KEYS).flatMap((key) => {
    const text = row[key]
    if (typeof text !== "string") return []
    const numbers = readTwoWays(text, key === "stock" ? key : "money")
    const how = text.includes(".") ? "Escríbelo sin punto:" : "Puede ser dos números. Escribe"
    return { field: key, message: numbers ? `${how} ${numbers.join(" o ")}` : "Escribe solo el número" }
  })

const validateTexts = (row: ProductImportRow): ImportRowError[] =>
  STRING_IMPORT_KEYS.flatMap((key) =>
    errorIf(FAILED_FORMULA.test(row[key]), key, "La fórmula de esta celda no tiene resultado"),
  )

function validateFamily(row: ProductImportRow, baseNames: Set<string>): ImportRowError[] {
  const { error } = parsePackaging(row.packaging)
  const ofPackaging = errorIf(error, "packaging", error ?? "")
  if (!isPresentationRow(row)) return ofPackaging
  const unknownBase = `Producto base «${row.base}» no encontrado (ni en el archivo ni en el inventario).`
  return [
    ...errorIf(!baseNames.has(normalizeName(row.base)), "base", unknownBase),
    ...errorIf(
      row.packaging === "",
      "packaging",
      'Una presentación requiere un empaque (columna "Empaque").',
    ),
    ...ofPackaging,
  ]
}

/**
 * A product that was exported without a packaging may have got one since: the 50 units of the file would then be taken
 * for 50 packs. A file without that column is counted as the product is today.
 */
function validateCount(
  row: ProductImportRow,
  columns: ImportColumnPresence,
  stored?: NormalizedProduct,
): ImportRowError[] {
  const saysNothing = row.packaging !== "" || (row.stock === null && row.cost === null)
  if (!columns.packaging || saysNothing || !stored?.packaging || !isCounted(row, columns, stored)) return []
  const { name, value } = stored.packaging
  const message = `Hoy se cuenta en «${name} - ${value}»: escribe aquí el empaque de esta fila; si es otro, con costo y precios`
  return errorIf(safePackagingValue(value) !== 1, "packaging", message)
}

/** Cost and prices are of one package: a row that leaves them out would sell each bottle at the price of six. */
function validateRepacking(
  row: ProductImportRow,
  columns: ImportColumnPresence,
  stored?: NormalizedProduct,
): ImportRowError[] {
  if (!stored || !newPackagingOf(row, stored)) return []
  const lacksCost = row.cost === null && isCounted(row, columns, stored)
  const lacksPrices = collectPositivePrices(row).length === 0
  return [
    ...errorIf(lacksCost, "cost", `Cambia el empaque: escribe el costo de «${row.packaging}»`),
    ...errorIf(lacksPrices, "price_1", `Cambia el empaque: escribe el precio de «${row.packaging}»`),
  ]
}

/** "MOÑO ROJO" may be the stored "MONO ROJO" spelt rightly, or another product: both have codes of their own. */
function validateSpelling(row: ProductImportRow, stored?: NormalizedProduct): ImportRowError[] {
  const isSpeltAlike = !stored || norm(stored.name) === norm(row.name)
  if (isSpeltAlike || normalizeName(stored.name) !== normalizeName(row.name)) return []
  // A spreadsheet takes the zeros from the front of a code.
  const bare = (code: string) => norm(code).replace(/^0+/, "")
  const codes = (["sku_code", "bar_code"] as const).filter((key) => row[key] && stored[key])
  const isOther = codes.length > 0 && codes.every((key) => bare(row[key]) !== bare(stored[key]!))
  const message = `Ya existe «${stored.name}» con otro código: cambia el nombre, o deja el código vacío para actualizarlo`
  return errorIf(isOther, "name", message)
}

const UNIQUE_FIELDS = [
  ["name", "Nombre duplicado dentro del archivo", normalizeName],
  ["sku_code", "SKU duplicado dentro del archivo", norm],
  ["bar_code", "Código de barras duplicado dentro del archivo", norm],
] as const

/** Every row comes back, valid or not, with its errors in the order of the checks. */
export function validateRowsWithDuplicates(
  rows: readonly ProductImportRow[],
  columns: ImportColumnPresence,
  existingProducts: readonly NormalizedProduct[],
): ValidatedImportRow[] {
  const { skus, barCodes, names, baseNames } = buildExistingIndex(existingProducts)
  for (const row of rows) if (!isPresentationRow(row)) baseNames.add(normalizeName(row.name))
  const findStored = productFinder(existingProducts)
  const duplicateChecks = UNIQUE_FIELDS.map(([field, message, fold]) => {
    // "Pan" and "PAN" can both be stored; then each of the rows is a product of its own.
    const storedAsSpelt = (row: ProductImportRow) =>
      findStored(row)?.[field] === row[field] ? row[field] : []
    const groups = Map.groupBy(rows, (row) => fold(row[field])).values()
    const duplicates = new Set(
      groups.flatMap((group) =>
        group.length > Math.max(1, new Set(group.flatMap(storedAsSpelt)).size) ? group : [],
      ),
    )
    return (row: ProductImportRow) => errorIf(row[field] !== "" && duplicates.has(row), field, message)
  })
  const rowsByProduct = Map.groupBy(rows, findStored)
  return rows.map((data) => {
    const stored = findStored(data)
    const exists =
      skus.has(norm(data.sku_code)) ||
      barCodes.has(norm(data.bar_code)) ||
      names.has(normalizeName(data.name))
    const duplicates = duplicateChecks.flatMap((check) => check(data))
    const isMetTwice = stored && duplicates.length === 0 && rowsByProduct.get(stored)!.length > 1
    const errors = [
      ...(exists ? validateUpdateRow(data, stored) : validateImportRow(data)),
      ...validateNumbers(data),
      ...validateTexts(data),
      ...validateFamily(data, baseNames),
      ...validateCount(data, columns, stored),
      ...validateRepacking(data, columns, stored),
      ...validateSpelling(data, stored),
      ...duplicates,
      ...errorIf(
        isMetTwice,
        "name",
        `Otra fila también es «${stored?.name}»: corrige una, o importa antes, sola, la que le cambia el nombre`,
      ),
    ]
    return { data, errors, isValid: errors.length === 0, action: exists ? "update" : "create" }
  })
}
