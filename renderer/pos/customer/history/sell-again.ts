import { useQuery } from "@tanstack/react-query"
import { normalizeName } from "../../../../common/catalogue/names.ts"
import { POS_ITEMS_QUERY } from "../../../shell/till-data/till-queries.ts"
import { catalogueOf } from "../../catalogue/catalogue.ts"
import type { POSProduct } from "../../catalogue/pos-product.ts"
import { editOfPickedAgain } from "../../configurator/cart-line-edit.ts"
import { usePOSStore } from "../../pos-store.ts"

interface SoldProduct {
  productId?: number | null
  productName: string
}

export type ProductFinder = (line: SoldProduct) => POSProduct | undefined
export type ConfigureLine = (product: POSProduct, price: number) => void

const indexOf = (products: POSProduct[]) => ({
  byId: Map.groupBy(products, ({ id }) => id),
  byName: Map.groupBy(products, ({ name }) => normalizeName(name) || null),
})

// A history asks for every one of its lines: each catalogue is gone through once.
const indexes = new WeakMap<POSProduct[], ReturnType<typeof indexOf>>()

/** The product of a past line, if it can still be sold. A name that two products share names neither. */
export function findHistoryProduct(products: POSProduct[], { productId, productName }: SoldProduct) {
  if (!indexes.has(products)) indexes.set(products, indexOf(products))
  const { byId, byName } = indexes.get(products)!
  const [product, another] = (productId ? byId.get(productId) : byName.get(normalizeName(productName))) ?? []
  return product && !another && product.prices.length > 0 ? product : undefined
}

/** There is no `findProduct` until the catalogue is read: nothing must pass for withdrawn from it before. */
export function useHistoryCatalog(enabled: boolean) {
  const { data, error, refetch } = useQuery({ ...POS_ITEMS_QUERY, enabled })
  const findProduct: ProductFinder | undefined =
    enabled && data ? (line) => findHistoryProduct(catalogueOf(data).products, line) : undefined
  return { findProduct, error: enabled && !data ? error : null, refetch }
}

/** Opens the till's configurator at a past price, on the product's line if the cart has one. */
export function configureFromHistory(product: POSProduct, price: number): boolean {
  if (!(price > 0) || product.prices.length === 0) return false
  const { cart, openConfiguratorWithPrice } = usePOSStore.getState()
  openConfiguratorWithPrice(product, price, editOfPickedAgain(cart, product))
  return true
}
