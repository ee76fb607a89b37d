import { normalizeName } from "../../../common/catalogue/names.ts"
import type { Cell, Sheet } from "../../shell/export/sheet-file.ts"

export const SHEET_NAME = "Productos"

export const priceHeader = (slot: number) => `Precio de venta ${slot + 1}`

/** The columns of the product spreadsheet in their order: the export writes them and the import reads them. */
export const TEMPLATE_HEADERS = {
  name: "Nombre del producto",
  sku_code: "Codigo SKU",
  bar_code: "Codigo de barras",
  category: "Categoria",
  base: "Base",
  packaging: "Empaque",
  stock: "Stock",
  cost: "Costo",
  price_1: priceHeader(0),
  price_2: priceHeader(1),
  price_3: priceHeader(2),
  price_4: priceHeader(3),
  show_in_pos: "Mostrar en POS",
  is_purchasable: "Es comprable",
  description: "Descripcion",
}

/**
 * What the stock was when the file was written. The export adds it, so that a list whose prices were edited sets back
 * nothing that tills have sold since.
 */
export const EXPORTED_STOCK = "Stock al exportar"

export type ImportKey = keyof typeof TEMPLATE_HEADERS
const IMPORT_KEYS = Object.keys(TEMPLATE_HEADERS) as ImportKey[]
export const PRICE_KEYS = ["price_1", "price_2", "price_3", "price_4"] as const

const OPTIONAL_IMPORT_KEYS: readonly ImportKey[] = ["base", "packaging", ...PRICE_KEYS.slice(1)]

/** Which columns a file has. One that is absent leaves alone what an empty cell would change. */
export type ImportColumnPresence = Record<ImportKey, boolean>

export const normalizeHeader = (header: string) => normalizeName(header).replace(/\s+/g, " ")

export function detectColumnPresence(headers: readonly string[]): ImportColumnPresence {
  const present = new Set(headers.map(normalizeHeader))
  const entries = IMPORT_KEYS.map((key) => [key, present.has(normalizeHeader(TEMPLATE_HEADERS[key]))])
  return Object.fromEntries(entries)
}

export const findMissingHeaders = (presence: ImportColumnPresence): string[] =>
  IMPORT_KEYS.filter((key) => !presence[key] && !OPTIONAL_IMPORT_KEYS.includes(key)).map(
    (key) => TEMPLATE_HEADERS[key],
  )

const EXAMPLES: Partial<Record<ImportKey, Cell>>[] = [
  {
    name: "LINAZA X LIBRA",
    sku_code: "SKU001",
    category: "Granos",
    packaging: "LIBRA - 1",
    stock: 20,
    cost: 3705,
    price_1: 5000,
    show_in_pos: "Si",
    is_purchasable: "Si",
    description: "Producto base de ejemplo",
  },
  {
    name: "LINAZA MEDIA LIBRA",
    sku_code: "SKU002",
    base: "LINAZA X LIBRA",
    packaging: "MEDIA LIBRA - 0.5",
    price_1: 3000,
    show_in_pos: "Si",
    is_purchasable: "No",
    description: "Presentación de ejemplo (costo/stock derivados del base)",
  },
]

const headers = Object.values(TEMPLATE_HEADERS)

export const TEMPLATE: Sheet = {
  name: SHEET_NAME,
  rows: [headers, ...EXAMPLES.map((example) => IMPORT_KEYS.map((key) => example[key] ?? ""))],
  widths: headers.map((header) => Math.max(header.length + 4, 18)),
}
