import { roundMoney } from "../../../common/amounts.ts"
import { normalizeName } from "../../../common/catalogue/names.ts"
import type { PackagingPayload } from "../../../common/catalogue/product-requests.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { safePackagingValue, toMinimalStock } from "../../../common/catalogue/units.ts"
import { draftOfAmount, readDraft } from "../../shell/kit/fields/number-draft.ts"
import type { RawRow } from "./read-file.ts"
import {
  EXPORTED_STOCK,
  type ImportColumnPresence,
  type ImportKey,
  normalizeHeader,
  PRICE_KEYS,
  TEMPLATE_HEADERS,
} from "./template.ts"

export const STRING_IMPORT_KEYS = [
  "name",
  "sku_code",
  "bar_code",
  "category",
  "base",
  "packaging",
  "description",
] as const
const BOOLEAN_IMPORT_KEYS = ["show_in_pos", "is_purchasable"] as const
export const NUMBER_IMPORT_KEYS = ["stock", "cost", ...PRICE_KEYS] as const

/** Null for an empty cell; the text as it was written where that is no number beyond doubt. */
type NumberCell = number | null | string

export type ProductImportRow = Record<(typeof STRING_IMPORT_KEYS)[number], string> &
  Record<(typeof NUMBER_IMPORT_KEYS)[number], NumberCell> &
  Record<(typeof BOOLEAN_IMPORT_KEYS)[number], boolean | undefined> & {
    /** Null in a file that is no export. */
    exported_stock: NumberCell
  }

export const isPresentationRow = (row: ProductImportRow) => row.base !== ""

/**
 * Whether the row sets the product's stock and cost. A presentation has those of its base, and remains one if the file
 * has no column for it.
 */
export const isCounted = (row: ProductImportRow, columns: ImportColumnPresence, stored: NormalizedProduct) =>
  !isPresentationRow(row) && stored.product_type !== "COMBO" && (columns.base || stored.parent_id === null)

export const numberOf = (cell: NumberCell) => (typeof cell === "number" ? cell : undefined)

const WITH_EXPONENT = /^-?\d+(\.\d+)?e[+-]?\d+$/i
/** What a failed formula leaves in its cell, in any language: "#N/A", "#¡REF!", "Err:502". */
export const FAILED_FORMULA = /^(#N\/[AD]|#[¡¿]?[A-Z/0]+[!?]|#ERROR|#SIN CALCULAR|Err:\d+)$/

/** "2.375" is more than two thousand to whoever typed it, and was kilos in older exports, which had no 0 at the end. */
const KILOS_OR_THOUSANDS = /^-?[1-9]\d*\.\d\d[1-9]$/
/** "4,500" is 4500 to a program in English. "2,375" are kilos, as a spreadsheet in Spanish writes them; no money is. */
const GROUPED_BY_COMMA = { stock: /^-?[1-9]\d{0,2},\d\d0$/, money: /^-?[1-9]\d{0,2},\d{3}$/ }

/** The two numbers that a text may mean; nothing where it means one, or none. */
export function readTwoWays(text: string, kind: keyof typeof GROUPED_BY_COMMA): [string, string] | undefined {
  const digits = draftOfAmount(text).trim()
  const isKilos = kind === "stock" && KILOS_OR_THOUSANDS.test(digits)
  if (!isKilos && !GROUPED_BY_COMMA[kind].test(digits)) return
  const decimal = Number(digits.replace(",", "."))
  return [digits.replace(/[.,]/, ""), String(isKilos ? decimal : roundMoney(decimal)).replace(".", ",")]
}

/** Undefined where the text is no number beyond doubt. */
function numberOfText(text: string): number | undefined {
  const number = WITH_EXPONENT.test(text) ? Number(text) : readDraft(draftOfAmount(text))
  return number !== null && Number.isFinite(number) ? number : undefined
}

function parseNumericValue(cell: RawRow[string], kind: "stock" | "money"): NumberCell {
  if (typeof cell === "number") return cell
  const text = String(cell).trim()
  if (text === "") return null
  return (readTwoWays(text, kind) ? undefined : numberOfText(text)) ?? text
}

const ANSWERS = new Map([
  ...["si", "1", "true"].map((text) => [text, true] as const),
  ...["no", "0", "false"].map((text) => [text, false] as const),
])

export function parseRows(rawRows: readonly RawRow[]): ProductImportRow[] {
  // Of two columns with the same header the later wins.
  const headers = new Map(Object.keys(rawRows[0] ?? {}).map((header) => [normalizeHeader(header), header]))
  const reader = (
    key: keyof ProductImportRow,
    parse: (cell: RawRow[string]) => unknown,
    title = TEMPLATE_HEADERS[key as ImportKey],
  ) => {
    const header = headers.get(normalizeHeader(title))
    return (raw: RawRow) => [key, parse(header === undefined ? "" : (raw[header] ?? ""))]
  }
  const readers = [
    ...STRING_IMPORT_KEYS.map((key) => reader(key, (cell) => String(cell).trim())),
    ...NUMBER_IMPORT_KEYS.map((key) =>
      reader(key, (cell) => parseNumericValue(cell, key === "stock" ? key : "money")),
    ),
    reader("exported_stock", (cell) => parseNumericValue(cell, "stock"), EXPORTED_STOCK),
    ...BOOLEAN_IMPORT_KEYS.map((key) => reader(key, (cell) => ANSWERS.get(normalizeName(String(cell))))),
  ]
  return rawRows.map((raw) => Object.fromEntries(readers.map((read) => read(raw))))
}

/** "MEDIA - LIBRA - 0.5": the value stands after the last hyphen. An empty cell gives neither packaging nor error. */
export function parsePackaging(text: string): { packaging?: PackagingPayload; error?: string } {
  if (text === "") return {}
  const hyphen = text.lastIndexOf("-")
  if (hyphen < 0) return { error: 'El empaque debe tener el formato "NOMBRE - VALOR" (ej. "UNIDAD - 1").' }
  const name = text.slice(0, hyphen).trim()
  const value = text.slice(hyphen + 1).trim()
  if (name === "") return { error: "El nombre del empaque no puede estar vacío." }
  if (value === "") return { error: 'Falta el valor numérico del empaque tras el "-".' }
  const [large, small] = readTwoWays(value, "stock") ?? []
  if (large) return { error: `El valor del empaque puede ser ${large} o ${small}: escribe uno de los dos.` }
  const number = numberOfText(value)
  if (number === undefined) return { error: `El valor del empaque debe ser numérico (recibido: "${value}").` }
  if (number <= 0) return { error: "El valor del empaque debe ser mayor que 0." }
  if (number !== roundMoney(number)) return { error: "El valor del empaque admite hasta 2 decimales." }
  return { packaging: { name, value: number } }
}

/** What the row packs its product in, where that holds another quantity than today. */
export function newPackagingOf(row: ProductImportRow, stored: NormalizedProduct) {
  const { packaging } = parsePackaging(row.packaging)
  return packaging?.value === safePackagingValue(stored.packaging?.value) ? undefined : packaging
}

/**
 * The stock that the row gives its product, in packages. Nothing where it repeats what its export found, or what is
 * there: tills sell while a list is edited, and while it is sent.
 */
export function newStockOf(row: ProductImportRow, stored?: NormalizedProduct): number | undefined {
  const stock = numberOf(row.stock)
  if (stock === undefined || stored?.parent_id !== null) return stock
  const [now, then] = [parsePackaging(row.packaging).packaging ?? stored.packaging, stored.packaging].map(
    (packaging) => safePackagingValue(packaging?.value),
  )
  const repeatsExport = stock === row.exported_stock && now === then
  return repeatsExport || toMinimalStock(stock, now) === stored.stock ? undefined : stock
}

/** The prices above 0 close ranks: a row with only its third has one level. */
export const collectPositivePrices = (row: ProductImportRow): number[] =>
  PRICE_KEYS.map((key) => numberOf(row[key]) ?? 0).filter((price) => price > 0)

/** Finds a row's product as the server will. */
export function productFinder(products: readonly NormalizedProduct[]) {
  const by = (keyOf: (product: NormalizedProduct) => string | null) =>
    new Map(products.map((product) => [keyOf(product) || null, product]))
  const [skus, barCodes, names] = [
    by((one) => one.sku_code),
    by((one) => one.bar_code),
    by((one) => one.name),
  ]
  const foldedNames = by((one) => normalizeName(one.name))
  return ({ sku_code, bar_code, name }: ProductImportRow) =>
    skus.get(sku_code) ?? barCodes.get(bar_code) ?? names.get(name) ?? foldedNames.get(normalizeName(name))
}
