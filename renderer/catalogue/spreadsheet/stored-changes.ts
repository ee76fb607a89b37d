import { roundMoney } from "../../../common/amounts.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { isCounted, newStockOf, numberOf, type ProductImportRow, productFinder } from "./import-rows.ts"
import type { ImportColumnPresence } from "./template.ts"

/** Of how many products the rows change the stock and the cost, and which of them are archived. */
export function compareWithStored(
  rows: readonly { data: ProductImportRow }[],
  columns: ImportColumnPresence,
  products: readonly NormalizedProduct[],
) {
  const findStored = productFinder(products)
  const changes = { stock: 0, cost: 0, archived: [] as string[] }
  for (const { data } of rows) {
    const stored = findStored(data)
    if (!stored) continue
    if (stored.archived) changes.archived.push(stored.name)
    if (!isCounted(data, columns, stored)) continue
    const cost = numberOf(data.cost)
    if (newStockOf(data, stored) !== undefined) changes.stock++
    if (cost !== undefined && roundMoney(cost) !== stored.cost) changes.cost++
  }
  return changes
}
