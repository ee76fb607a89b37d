import { normalizeName } from "../../../common/catalogue/names.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { printedCode } from "../../shell/catalogue/scan-buffer.ts"

// The cache keeps an unchanged product's record from one read to the next, so each is folded once.
const foldedTexts = new WeakMap<NormalizedProduct, string>()

function foldedTextOf(product: NormalizedProduct): string {
  let text = foldedTexts.get(product)
  if (text === undefined) {
    text = normalizeName(`${product.name} ${product.sku_code ?? ""} ${printedCode(product.bar_code ?? "")}`)
    foldedTexts.set(product, text)
  }
  return text
}

/** The products whose name and codes hold every word, in any order, whatever the case and the accents. */
export function searchProducts(products: NormalizedProduct[], search: string): NormalizedProduct[] {
  const words = normalizeName(search).split(/\s+/).filter(Boolean)
  if (words.length === 0) return products
  return products.filter((product) => words.every((word) => foldedTextOf(product).includes(word)))
}
