import { calculatePriceFields } from "../../../common/catalogue/price-levels.ts"
import type { ProductImportItem } from "../../../common/catalogue/product-requests.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import {
  collectPositivePrices,
  isPresentationRow,
  numberOf,
  type ProductImportRow,
  parsePackaging,
  productFinder,
} from "./import-rows.ts"
import { type ImportColumnPresence, PRICE_KEYS } from "./template.ts"

export const lacksPriceColumns = (presence: ImportColumnPresence) => PRICE_KEYS.some((key) => !presence[key])

/** The server replaces all levels with those that come, so those of absent columns travel back as they are. */
function salePricesOf(row: ProductImportRow, presence: ImportColumnPresence, stored?: NormalizedProduct) {
  if (collectPositivePrices(row).length === 0) return []
  return PRICE_KEYS.map(
    (key, slot) => (presence[key] ? numberOf(row[key]) : stored?.prices[slot]?.sale_price) ?? 0,
  ).filter((price) => price > 0)
}

/** What a cell leaves empty is left out: the server keeps what it has, even of a product this window doesn't know. */
function buildWirePayload(
  row: ProductImportRow,
  presence: ImportColumnPresence,
  stored?: NormalizedProduct,
): ProductImportItem {
  const [stock, cost] = isPresentationRow(row) ? [] : [numberOf(row.stock), numberOf(row.cost)]
  return {
    name: row.name,
    product_type: "SIMPLE",
    prices: salePricesOf(row, presence, stored).map((sale_price) => ({
      sale_price,
      ...calculatePriceFields(sale_price, cost ?? 0),
    })),
    stock,
    cost,
    sku_code: row.sku_code || undefined,
    bar_code: row.bar_code || undefined,
    description: row.description || undefined,
    category: row.category || undefined,
    show_in_pos: row.show_in_pos,
    is_purchasable: row.is_purchasable,
    base_name: presence.base ? row.base : undefined,
    packaging: parsePackaging(row.packaging).packaging,
  } satisfies Record<keyof ProductImportItem, unknown> & ProductImportItem
}

/** Bases first, so that no presentation travels in a batch before that of its base. */
export function mapValidatedRowsToWireItems(
  rows: readonly { data: ProductImportRow }[],
  presence: ImportColumnPresence,
  storedProducts: readonly NormalizedProduct[],
): ProductImportItem[] {
  const findStored = productFinder(storedProducts)
  return rows
    .map(({ data }) => data)
    .sort((a, b) => Number(isPresentationRow(a)) - Number(isPresentationRow(b)))
    .map((row) => buildWirePayload(row, presence, findStored(row)))
}
