import { useMemo } from "react"
import { normalizeName } from "../../../../common/catalogue/names.ts"
import type { NormalizedProduct } from "../../../../common/catalogue/products.ts"
import { useProducts } from "../../../catalogue/product-service.ts"
import { looksPrinted, normalizeCode, printedCode } from "../../../shell/catalogue/scan-buffer.ts"
import { useShowAllBaseProductsInPurchases } from "../../../shell/profile/company-features.ts"
import { textFinder } from "../../../shell/text-finder.ts"
import type { PurchaseCartLine } from "../purchase-store.ts"
import type { ProductInHand } from "../quick-product/quick-product-form.tsx"

const codesOf = ({ sku_code, bar_code }: NormalizedProduct) =>
  [sku_code, bar_code].flatMap((code) => (code ? printedCode(normalizeCode(code)) : []))

/** Those whose name or one of whose codes holds the text, in their order. */
export const purchaseProductFinder = textFinder<NormalizedProduct>((product) => [
  product.name,
  ...codesOf(product),
])

export function findProductByCode(products: NormalizedProduct[], scanned: string) {
  const code = printedCode(normalizeCode(scanned))
  return products.find((product) => codesOf(product).includes(code))
}

export const isCode = (text: string) => /^\d+$/.test(text) || looksPrinted(text)

/** A presentation with this code, as what is bought: its base, in the presentation's packaging and at its cost. */
export function findPackByCode(
  bases: readonly NormalizedProduct[],
  catalogue: NormalizedProduct[],
  scanned: string,
): NormalizedProduct | undefined {
  const pack = findProductByCode(catalogue, scanned)
  const base = pack?.parent_id && bases.find(({ id }) => id === pack.parent_id)
  if (!base || !pack.packaging || pack.packaging.is_auto) return undefined
  const { packaging_id, packaging, cost, stock_display } = pack
  return { ...base, packaging_id, packaging, cost, stock_display }
}

/** Whether what a line buys is a presentation that is scanned by a code of its own. */
export const hasPackCode = (
  catalogue: readonly NormalizedProduct[],
  { product_id, packaging_id }: Pick<PurchaseCartLine, "product_id" | "packaging_id">,
) =>
  catalogue.some(
    (product) =>
      product.parent_id === product_id &&
      product.packaging_id === packaging_id &&
      codesOf(product).length > 0,
  )

/** What a search says of goods that nobody has entered yet; nothing where the catalogue has that code or name. */
export function productToCreate(catalogue: NormalizedProduct[], search: string): ProductInHand | undefined {
  const text = search.trim()
  const wanted = normalizeName(text)
  const isTaken = ({ name }: NormalizedProduct) => normalizeName(name) === wanted
  if (!text || findProductByCode(catalogue, text) || catalogue.some(isTaken)) return undefined
  return isCode(text) ? { bar_code: text } : { name: text }
}

/** Goods are bought as bases: a presentation is stock of its base, and a combo has none of its own. */
export const isOffered = (product: NormalizedProduct, showsAll: boolean) =>
  product.product_type === "SIMPLE" &&
  product.parent_id === null &&
  !product.archived &&
  (showsAll || product.is_purchasable)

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
