import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { printedCode } from "../../shell/catalogue/scan-buffer.ts"
import { textFinder } from "../../shell/text-finder.ts"

const productFinder = textFinder<NormalizedProduct>(({ name, sku_code, bar_code }) => [
  name,
  sku_code,
  printedCode(bar_code ?? ""),
])

/** The products whose name and codes hold every word, in any order. */
export const searchProducts = (products: NormalizedProduct[], search: string): NormalizedProduct[] =>
  search
    .split(/\s+/)
    .filter(Boolean)
    .reduce((found, word) => productFinder(found)(word), products)
