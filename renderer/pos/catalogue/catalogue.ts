import type { PosCatalogItem } from "../../../common/treasury/till-data.ts"
import { normalizeCode, printedCode } from "../../shell/catalogue/scan-buffer.ts"
import { textFinder } from "../../shell/text-finder.ts"
import { mapPosProductToProduct, type POSProduct } from "./pos-product.ts"

/** The till's products, prepared once for each list of rows so that a key or a scan costs one look. */
export interface Catalogue {
  products: POSProduct[]
  /** In the catalogue's order, whatever matched. */
  filter(searchText: string): POSProduct[]
  /** The first product with this bar code, else the first with this SKU. */
  findProductByCode(code: string): POSProduct | undefined
}

// By row: one that did not change keeps its product, and its card is not redrawn.
const known = new WeakMap<PosCatalogItem, POSProduct>()

function productOf(row: PosCatalogItem) {
  const product = known.get(row) ?? mapPosProductToProduct(row)
  known.set(row, product)
  return product
}

const productFinder = textFinder<POSProduct>(({ name, bar_code, sku_code }) => [
  name,
  printedCode(bar_code),
  sku_code,
])

function prepare(rows: readonly PosCatalogItem[]): Catalogue {
  const products = rows.map(productOf)
  const byCode = new Map<string, POSProduct>()
  // A code that is spelt just like the scanned one comes first.
  for (const spell of [normalizeCode, (code: string) => printedCode(normalizeCode(code))]) {
    for (const field of ["bar_code", "sku_code"] as const) {
      for (const product of products) {
        const code = spell(product[field])
        if (code && !byCode.has(code)) byCode.set(code, product)
      }
    }
  }
  return {
    products,
    filter: productFinder(products),
    findProductByCode(scanned) {
      const code = normalizeCode(scanned)
      return byCode.get(code) ?? byCode.get(printedCode(code))
    },
  }
}

const catalogues = new WeakMap<readonly PosCatalogItem[], Catalogue>()

export function catalogueOf(rows: readonly PosCatalogItem[]): Catalogue {
  if (!catalogues.has(rows)) catalogues.set(rows, prepare(rows))
  return catalogues.get(rows)!
}
