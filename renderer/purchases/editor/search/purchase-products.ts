import { useMemo } from "react"
import { plainBlanks } from "../../../../common/catalogue/names.ts"
import type { NormalizedProduct } from "../../../../common/catalogue/products.ts"
import { computeStockDisplay } from "../../../../common/catalogue/units.ts"
import { formatNumber } from "../../../../common/formats/numbers.ts"
import { useProducts } from "../../../catalogue/product-service.ts"
import { formatPackagingLabel } from "../../../shell/catalogue/packaging-label.ts"
import { normalizeCode, printedCode } from "../../../shell/catalogue/scan-buffer.ts"
import { useShowAllBaseProductsInPurchases } from "../../../shell/profile/company-features.ts"

// The cache keeps an unchanged product's record from one read to the next, so each is prepared once.
const searchTexts = new WeakMap<NormalizedProduct, string>()

const asTyped = (text: string) => plainBlanks(text).toLowerCase()
const codesOf = ({ sku_code, bar_code }: NormalizedProduct) =>
  [sku_code, bar_code].flatMap((code) => (code ? printedCode(normalizeCode(code)) : []))

function searchTextOf(product: NormalizedProduct): string {
  let text = searchTexts.get(product)
  if (text === undefined) {
    // Nobody can type a line break, so no term matches across two of the three.
    text = asTyped([product.name, ...codesOf(product)].join("\n"))
    searchTexts.set(product, text)
  }
  return text
}

/** Those whose name or one of whose codes holds the text, in their order. */
export function filterPurchaseProducts(products: NormalizedProduct[], search: string): NormalizedProduct[] {
  const term = asTyped(search.trim())
  return term ? products.filter((product) => searchTextOf(product).includes(term)) : products
}

/** Whether goods of the catalogue have this code, be they offered here or not. */
export const hasProductCode = (products: NormalizedProduct[], scanned: string) =>
  products.some((product) => codesOf(product).includes(printedCode(normalizeCode(scanned))))

/** Goods are bought as bases: a presentation is stock of its base, and a combo has none of its own. */
export const isOffered = (product: NormalizedProduct, showsAll: boolean) =>
  product.product_type === "SIMPLE" &&
  product.parent_id === null &&
  !product.archived &&
  (showsAll || product.is_purchasable)

/** "12 (2 Sixpack)": stock counts minimum units, and goods are bought in packs. */
export function describeStock({ stock, packaging }: NormalizedProduct): string {
  const packs = computeStockDisplay(stock, packaging?.value)
  const units = formatNumber(stock, 4)
  return packs === stock ? units : `${units} (${formatNumber(packs, 2)} ${formatPackagingLabel(packaging)})`
}

export function usePurchaseProducts() {
  const { data, isLoading, error, refetch } = useProducts()
  const { enabled: showsAll } = useShowAllBaseProductsInPurchases()
  const products = useMemo(() => data.filter((product) => isOffered(product, showsAll)), [data, showsAll])
  const isUnread = isLoading || (error && data.length === 0)
  return { data: isUnread ? undefined : products, error, refetch }
}

const byId = new WeakMap<NormalizedProduct[], Map<number, NormalizedProduct>>()

/** Any product of the catalogue, for a line that knows only its id; also one that is no longer offered. */
export function useCatalogueProduct(id: number | undefined): NormalizedProduct | undefined {
  const { data } = useProducts()
  let catalogue = byId.get(data)
  if (!catalogue) {
    catalogue = new Map(data.map((product) => [product.id, product]))
    byId.set(data, catalogue)
  }
  return id === undefined ? undefined : catalogue.get(id)
}
