import { refresh } from "../operations/refresh.ts"

export const INVENTORY_QUERY_KEYS = {
  /** The beginning of both product lists' keys, with and without the archived ones. */
  products: ["products"] as const,
  product: (id: number) => ["product", id] as const,
  packagings: ["packagings"] as const,
  packagingProducts: ["packaging-products"] as const,
  categories: ["categories"] as const,
  categoryProducts: ["category-products"] as const,
}

/** After any change to products, packagings or categories: or a till would sell at the old price. */
export const invalidateInventoryQueries = () => refresh("catalogue")
