import { roundMoney } from "../../../common/amounts.ts"
import { calculatePriceFields } from "../../../common/catalogue/price-levels.ts"
import type { ProductImportItem } from "../../../common/catalogue/product-requests.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import {
  collectPositivePrices,
  isPresentationRow,
  newStockOf,
  numberOf,
  type ProductImportRow,
  parsePackaging,
  productFinder,
} from "./import-rows.ts"
import { type ImportColumnPresence, PRICE_KEYS } from "./template.ts"

export const lacksPriceColumns = (presence: ImportColumnPresence) => PRICE_KEYS.some((key) => !presence[key])

/** The server replaces all levels with those that come, so those of absent columns travel back as they are. */
export function salePricesOf(
  row: ProductImportRow,
  presence: ImportColumnPresence,
  stored?: NormalizedProduct,
): number[] {
  if (collectPositivePrices(row).length === 0) return []
  return PRICE_KEYS.map((key, slot) =>
    roundMoney((presence[key] ? numberOf(row[key]) : stored?.prices[slot]?.sale_price) ?? 0),
  ).filter((price) => price > 0)
}

export const repeatsPrices = (prices: readonly number[], seen?: NormalizedProduct) =>
  prices.join() ===
  seen?.prices
    .slice(0, PRICE_KEYS.length)
    .flatMap(({ sale_price }) => sale_price || [])
    .join()

const ifNew = <Value>(value: Value, seen: unknown) => (value === seen ? undefined : value)

/**
 * What a cell leaves empty is left out: the server keeps what it has, even of a product this window doesn't know. So
 * is what the row repeats: while thousands of rows travel, tills sell, goods arrive and somebody raises a price.
 */
function buildWirePayload(
  row: ProductImportRow,
  presence: ImportColumnPresence,
  stored?: NormalizedProduct,
  seen?: NormalizedProduct,
): ProductImportItem {
  const [stock, cost] = isPresentationRow(row) ? [] : [newStockOf(row, seen), numberOf(row.cost)]
  const prices = salePricesOf(row, presence, stored)
  return {
    name: row.name,
    product_type: "SIMPLE",
    prices: (repeatsPrices(prices, seen) ? [] : prices).map((sale_price) => ({
      sale_price,
      ...calculatePriceFields(sale_price, cost ?? 0),
    })),
    stock,
    cost: ifNew(cost, seen?.cost),
    sku_code: row.sku_code || undefined,
    bar_code: row.bar_code || undefined,
    description: ifNew(row.description || undefined, seen?.description),
    category: ifNew(row.category || undefined, seen?.category?.name),
    show_in_pos: ifNew(row.show_in_pos, seen?.show_in_pos),
    is_purchasable: ifNew(row.is_purchasable, seen?.is_purchasable),
    base_name: presence.base ? row.base : undefined,
    packaging: parsePackaging(row.packaging).packaging,
  } satisfies Record<keyof ProductImportItem, unknown> & ProductImportItem
}

/** Bases first, so that no presentation travels in a batch before that of its base. */
export function mapValidatedRowsToWireItems(
  rows: readonly { data: ProductImportRow }[],
  presence: ImportColumnPresence,
  storedProducts: readonly NormalizedProduct[],
  /** As they were when the person was asked. */
  seenProducts: readonly NormalizedProduct[] = [],
): ProductImportItem[] {
  const [findStored, findSeen] = [productFinder(storedProducts), productFinder(seenProducts)]
  return rows
    .map(({ data }) => data)
    .sort((a, b) => Number(isPresentationRow(a)) - Number(isPresentationRow(b)))
    .map((row) => buildWirePayload(row, presence, findStored(row), findSeen(row)))
}
