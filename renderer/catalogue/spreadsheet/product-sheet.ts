import { calculateMargin, calculateProfit } from "../../../common/catalogue/price-levels.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { DEFAULT_LOCALE } from "../../../common/formats/numbers.ts"
import type { Cell, Sheet } from "../../shell/export/sheet-file.ts"
import {
  EXPORTED_STOCK,
  type ImportKey,
  type PRICE_KEYS,
  priceHeader,
  SHEET_NAME,
  TEMPLATE_HEADERS,
} from "./template.ts"

interface Column {
  header: string
  value: (product: NormalizedProduct, base: NormalizedProduct | undefined) => Cell | null | undefined
}

export interface FieldOption extends Column {
  key: string
  label: string
}

const yesOrNo = (flag: boolean) => (flag ? "Sí" : "No")

/** The label and the cell of each column that the import reads back; prices have columns of their own. */
const TEMPLATE_FIELDS: Record<Exclude<ImportKey, (typeof PRICE_KEYS)[number]>, [string, Column["value"]]> = {
  name: ["Nombre", (product) => product.name],
  sku_code: ["SKU", (product) => product.sku_code],
  bar_code: ["Código de barras", (product) => product.bar_code],
  category: ["Categoría", (product) => product.category?.name],
  base: ["Base", (_, base) => base?.name],
  packaging: ["Empaque", ({ packaging }) => packaging && `${packaging.name} - ${packaging.value}`],
  // Not rounded: a third of a box must come back as the same units.
  stock: ["Stock", (product) => product.stock_display ?? product.stock],
  cost: ["Costo", (product) => product.cost],
  show_in_pos: ["Mostrar en POS", (product) => yesOrNo(product.show_in_pos)],
  is_purchasable: ["Es comprable", (product) => yesOrNo(product.is_purchasable)],
  description: ["Descripción", (product) => product.description],
}

export const TEMPLATE_FIELD_OPTIONS = (Object.keys(TEMPLATE_FIELDS) as (keyof typeof TEMPLATE_FIELDS)[]).map(
  (key): FieldOption => {
    const [label, value] = TEMPLATE_FIELDS[key]
    return { key, label, header: TEMPLATE_HEADERS[key], value }
  },
)
const AFTER_PRICES = TEMPLATE_FIELD_OPTIONS.findIndex(({ key }) => key === "show_in_pos")

const dateAndTime = new Intl.DateTimeFormat(DEFAULT_LOCALE, {
  ...{ year: "numeric", month: "numeric", day: "numeric" },
  ...{ hour: "numeric", minute: "numeric", second: "numeric" },
})

const ofMoment = (key: "created_at" | "updated_at", label: string): FieldOption => ({
  key,
  label,
  header: label,
  value: (product) => (Date.parse(product[key]) ? dateAndTime.format(Date.parse(product[key])) : ""),
})

/** For reading only: the import ignores them. */
export const ADDITIONAL_FIELD_OPTIONS: FieldOption[] = [
  {
    key: "type",
    label: "Tipo (Base / Presentación)",
    header: "Tipo",
    value: ({ parent_id }, base) =>
      !parent_id ? "Base" : base ? `Presentación de ${base.name}` : "Presentación",
  },
  {
    key: "product_type",
    label: "Tipo de producto",
    header: "Tipo de producto",
    value: (product) => product.product_type,
  },
  ofMoment("created_at", "Fecha de creación"),
  ofMoment("updated_at", "Última actualización"),
]

function priceColumns(slot: number, withBreakdown: boolean): Column[] {
  const column = (header: string, figure: (salePrice: number, cost: number) => number): Column => ({
    header,
    value: ({ prices, cost }) => prices[slot] && figure(prices[slot].sale_price, cost),
  })
  const price = column(priceHeader(slot), (salePrice) => salePrice)
  if (!withBreakdown) return [price]
  return [
    price,
    column(`Ganancia ${slot + 1}`, calculateProfit),
    column(`Margen ${slot + 1} (%)`, (salePrice, cost) => calculateMargin(salePrice, cost, 2)),
  ]
}

export interface ExportSelection {
  fields: ReadonlySet<string>
  /** Positions among a product's price levels. */
  priceSlots: ReadonlySet<number>
  priceBreakdown: boolean
}

export const priceSlotsOf = (products: readonly NormalizedProduct[]): number[] => [
  ...Array(products.reduce((most, { prices }) => Math.max(most, prices.length), 0)).keys(),
]

/** What the import reads back. */
export const templateSelection = (products: readonly NormalizedProduct[]): ExportSelection => ({
  fields: new Set(TEMPLATE_FIELD_OPTIONS.map((option) => option.key)),
  priceSlots: new Set(priceSlotsOf(products)),
  priceBreakdown: false,
})

/**
 * Bases are looked up in the whole catalogue: a presentation written without the base that a filter hides would
 * come back as a product of its own, and its goods would exist twice.
 */
export function buildProductSheet(
  products: readonly NormalizedProduct[],
  catalogue: readonly NormalizedProduct[],
  { fields, priceSlots, priceBreakdown }: ExportSelection,
): Sheet {
  const chosen = (options: FieldOption[]) => options.filter((option) => fields.has(option.key))
  const columns = [
    ...chosen(TEMPLATE_FIELD_OPTIONS.slice(0, AFTER_PRICES)),
    ...[...priceSlots].sort((a, b) => a - b).flatMap((slot) => priceColumns(slot, priceBreakdown)),
    ...chosen([...TEMPLATE_FIELD_OPTIONS.slice(AFTER_PRICES), ...ADDITIONAL_FIELD_OPTIONS]),
    ...(fields.has("stock") ? [{ header: EXPORTED_STOCK, value: TEMPLATE_FIELDS.stock[1] }] : []),
  ]
  const productsById = new Map<number | null, NormalizedProduct>(catalogue.map((one) => [one.id, one]))
  const buildRow = (product: NormalizedProduct) =>
    columns.map(({ value }) => value(product, productsById.get(product.parent_id)) ?? "")
  return {
    name: SHEET_NAME,
    rows: [columns.map((column) => column.header), ...products.map(buildRow)],
    widths: columns.map(({ header }) => Math.max(header.length + 2, 16)),
  }
}
