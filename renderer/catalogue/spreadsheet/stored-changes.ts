import { roundMoney } from "../../../common/amounts.ts"
import { normalizeName } from "../../../common/catalogue/names.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { formatNumber } from "../../../common/formats/numbers.ts"
import {
  isCounted,
  isPresentationRow,
  newPackagingOf,
  newStockOf,
  numberOf,
  type ProductImportRow,
  productFinder,
} from "./import-rows.ts"
import { type ImportColumnPresence, PRICE_KEYS } from "./template.ts"
import { repeatsPrices, salePricesOf } from "./wire-items.ts"

/** The names of the products of which the rows change stock, cost and prices, and of those that a slip in one cell harms. */
export function compareWithStored(
  rows: readonly { data: ProductImportRow }[],
  columns: ImportColumnPresence,
  products: readonly NormalizedProduct[],
) {
  const findStored = productFinder(products)
  const changes = {
    stock: [] as string[],
    cost: [] as string[],
    prices: [] as string[],
    lostPrices: [] as string[],
    archived: [] as string[],
    renamed: [] as string[],
    repacked: [] as string[],
    toPresentation: [] as string[],
    toBase: [] as string[],
  }
  for (const { data } of rows) {
    const stored = findStored(data)
    if (!stored) continue
    const { name, parent_id } = stored
    if (stored.archived) changes.archived.push(name)
    // The server takes no change of it.
    if (stored.product_type === "COMBO") continue
    if (normalizeName(data.name) !== normalizeName(name)) changes.renamed.push(`${name} → ${data.name}`)
    const prices = salePricesOf(data, columns, stored)
    if (prices.length > 0 && !repeatsPrices(prices, stored)) {
      changes.prices.push(name)
      const isLost = (key: (typeof PRICE_KEYS)[number], slot: number) =>
        columns[key] && !numberOf(data[key]) && stored.prices[slot]?.sale_price
      if (PRICE_KEYS.some(isLost)) changes.lostPrices.push(name)
    }
    const becomesPresentation = isPresentationRow(data) && parent_id === null
    if (becomesPresentation && stored.stock !== 0) {
      changes.toPresentation.push(`${name} (${formatNumber(stored.stock_display, 4)})`)
    }
    // A pack that becomes a presentation stays the same pack: its row only says now how much that holds.
    if (!becomesPresentation && newPackagingOf(data, stored)) {
      changes.repacked.push(`${name} → ${data.packaging}`)
    }
    if (!isCounted(data, columns, stored)) continue
    const cost = numberOf(data.cost)
    if (parent_id !== null) changes.toBase.push(`${name} (${formatNumber(numberOf(data.stock) ?? 0, 4)})`)
    else if (newStockOf(data, stored) !== undefined) changes.stock.push(name)
    if (cost !== undefined && roundMoney(cost) !== stored.cost) changes.cost.push(name)
  }
  return changes
}
