import { plainBlanks } from "../../../common/catalogue/names.ts"
import type { PosCatalogItem } from "../../../common/treasury/till-data.ts"
import { normalizeCode, printedCode } from "../../shell/catalogue/scan-buffer.ts"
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
const entries = new WeakMap<PosCatalogItem, { product: POSProduct; searchText: string }>()

const asTyped = (text: string) => plainBlanks(text).toLowerCase()

function entryOf(row: PosCatalogItem) {
  let entry = entries.get(row)
  if (!entry) {
    const product = mapPosProductToProduct(row)
    // Nobody can type a line break, so no term matches across two of the three.
    const searchText = asTyped(`${product.name}\n${printedCode(product.bar_code)}\n${product.sku_code}`)
    entry = { product, searchText }
    entries.set(row, entry)
  }
  return entry
}

function prepare(rows: readonly PosCatalogItem[]): Catalogue {
  const prepared = rows.map(entryOf)
  const products = prepared.map(({ product }) => product)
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
    filter(text) {
      const term = asTyped(text.trim())
      return term ? products.filter((_, index) => prepared[index]!.searchText.includes(term)) : products
    },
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
