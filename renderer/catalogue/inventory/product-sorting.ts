/*
 * Sorts products by one column while keeping families together. The column's id picks a key
 * function, the type of the key picks how two products compare, and the same comparison then
 * orders the bases, the presentations within each base and the strays.
 */
import { compareTexts } from "../../../common/catalogue/names.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import type { Sorting } from "../../shell/kit/lists/sorting.ts"
import { lastPurchaseOrCreated, productInventoryCost } from "./inventory-figures.ts"

/** What each column sorts by; a column without a key does not sort. */
export const SORT_KEYS: Record<string, ((product: NormalizedProduct) => string | number) | undefined> = {
  // Text keys are compared by compareTexts, figures by subtraction, so a key function must give
  // the same type for every product.
  name: (product) => product.name,
  packaging: (product) => product.packaging?.value ?? 0,
  sku_code: (product) => product.sku_code ?? "",
  bar_code: (product) => product.bar_code ?? "",
  stock_display: (product) => product.stock_display ?? 0,
  cost: (product) => product.cost ?? 0,
  // Only the first price counts; a product without prices sorts as 0, before the others when
  // ascending.
  sale_price: (product) => product.prices[0]?.sale_price ?? 0,
  iva: (product) => product.prices[0]?.tax_amount ?? 0,
  inventory_cost: productInventoryCost,
  last_purchase: lastPurchaseOrCreated,
  created: (product) => product.created_at,
}

/** Each base is followed by its own presentations; those whose base is not listed come last. */
export function sortProductsPreservingGroups(products: NormalizedProduct[], [sort]: Sorting) {
  const keyOf = sort && SORT_KEYS[sort.id]
  // Without a sorting, or for a column without a key, the caller gets the very same array back,
  // not a copy.
  if (!keyOf) return products
  const direction = sort.desc ? -1 : 1
  const compare = (a: NormalizedProduct, b: NormalizedProduct) => {
    const [first, second] = [keyOf(a), keyOf(b)]
    return (
      direction * (typeof first === "string" ? compareTexts(first, String(second)) : first - Number(second))
    )
  }

  // The groups are new arrays, so sorting them in place below leaves the caller's list untouched.
  const groups = Map.groupBy(products, (product) => product.parent_id)
  const take = (parentId: number | null) => {
    const group = groups.get(parentId) ?? []
    // A group is removed once taken, so what remains at the end is just the presentations whose
    // base never came up.
    groups.delete(parentId)
    return group.sort(compare)
  }
  // Bases must be taken first, as their ids lead to the other groups. With base 1, presentations 2
  // and 3 under it and product 4 under an absent 99, this gives 1 and its two, and leaves 4 for
  // the next line.
  const families = take(null).flatMap((parent) => [parent, ...take(parent.id)])
  return families.concat([...groups.values()].flat().sort(compare))
}
