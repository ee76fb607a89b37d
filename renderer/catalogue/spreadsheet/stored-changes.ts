import { roundMoney } from "../../../common/amounts.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { safePackagingValue } from "../../../common/catalogue/units.ts"
import {
  isCounted,
  newStockOf,
  numberOf,
  type ProductImportRow,
  parsePackaging,
  productFinder,
} from "./import-rows.ts"
import type { ImportColumnPresence } from "./template.ts"

/** Of how many products the rows change the stock, the cost and the size of the packaging, and which of them are archived. */
export function compareWithStored(
  rows: readonly { data: ProductImportRow }[],
  columns: ImportColumnPresence,
  products: readonly NormalizedProduct[],
) {
  const findStored = productFinder(products)
  const changes = { stock: 0, cost: 0, packaging: 0, archived: [] as string[] }
  for (const { data } of rows) {
    const stored = findStored(data)
    if (!stored) continue
    if (stored.archived) changes.archived.push(stored.name)
    if (!isCounted(data, columns, stored)) continue
    const { packaging } = parsePackaging(data.packaging)
    if (packaging && packaging.value !== safePackagingValue(stored.packaging?.value)) changes.packaging++
    const cost = numberOf(data.cost)
    if (newStockOf(data, stored) !== undefined) changes.stock++
    if (cost !== undefined && roundMoney(cost) !== stored.cost) changes.cost++
  }
  return changes
}
