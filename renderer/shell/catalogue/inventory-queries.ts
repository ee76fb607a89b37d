import { queryClient } from "../http/query-client.ts"

export const INVENTORY_QUERY_KEYS = {
  /** The beginning of both product lists' keys, with and without the archived ones. */
  products: ["products"] as const,
  product: (id: number) => ["product", id] as const,
  packagings: ["packagings"] as const,
  packagingProducts: ["packaging-products"] as const,
  categories: ["categories"] as const,
  categoryProducts: ["category-products"] as const,
  posItems: ["pos-items"] as const,
}

const { product: _, ...LISTS } = INVENTORY_QUERY_KEYS
const CATALOGUE_KEYS = [...Object.values(LISTS), ["product"]]

let otherWindows: BroadcastChannel | undefined

const refreshThisWindow = async () => {
  await Promise.all(CATALOGUE_KEYS.map((queryKey) => queryClient.invalidateQueries({ queryKey })))
}

/**
 * After any change to products, packagings, categories or stock. Every open window reads the catalogue again,
 * or a till would sell at the old price; the promise waits for this window only.
 */
export const invalidateInventoryQueries = (): Promise<void> => {
  otherWindows?.postMessage("changed")
  return refreshThisWindow()
}

/** Once, when a window starts. */
export const followCatalogueChanges = () => {
  otherWindows = new BroadcastChannel("catalogue")
  otherWindows.onmessage = refreshThisWindow
}
