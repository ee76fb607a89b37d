import { roundMoney } from "../../../common/amounts.ts"
import { normalizeName } from "../../../common/catalogue/names.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { formatNumber } from "../../../common/formats/numbers.ts"
import {
  isCounted,
  isPresentationRow,
  newStockOf,
  numberOf,
  type ProductImportRow,
  productFinder,
} from "./import-rows.ts"
import type { ImportColumnPresence } from "./template.ts"
import { repeatsPrices, salePricesOf } from "./wire-items.ts"

/** Of how many products the rows change stock, cost and prices, and by name what a slip in one cell would do. */
export function compareWithStored(
  rows: readonly { data: ProductImportRow }[],
  columns: ImportColumnPresence,
  products: readonly NormalizedProduct[],
) {
  const findStored = productFinder(products)
  const changes = {
    ...{ stock: 0, cost: 0, prices: 0 },
    archived: [] as string[],
    renamed: [] as string[],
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
    if (prices.length > 0 && !repeatsPrices(prices, stored)) changes.prices++
    if (isPresentationRow(data) && parent_id === null && stored.stock !== 0) changes.toPresentation.push(name)
    if (!isCounted(data, columns, stored)) continue
    const cost = numberOf(data.cost)
    if (parent_id !== null) changes.toBase.push(`${name} (${formatNumber(numberOf(data.stock) ?? 0, 4)})`)
    else if (newStockOf(data, stored) !== undefined) changes.stock++
    if (cost !== undefined && roundMoney(cost) !== stored.cost) changes.cost++
  }
  return changes
}
