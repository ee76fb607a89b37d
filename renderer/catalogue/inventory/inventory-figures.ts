import type { NormalizedProduct } from "../../../common/catalogue/products.ts"

export interface InventoryAnalytics {
  products_count: number
  inventory_cost: number
  out_of_stock_count: number
}

export const withoutPresentations = (products: NormalizedProduct[]) =>
  products.filter((product) => product.parent_id === null)

/** What a base's stock cost; below zero when it is oversold. The goods of a combo are counted in its components. */
export const productInventoryCost = ({ product_type, cost, stock_display }: NormalizedProduct) =>
  product_type === "COMBO" ? 0 : cost * stock_display

export const lastPurchaseOrCreated = (product: NormalizedProduct) =>
  product.last_purchase_date ?? product.created_at

/** Of the active catalogue, also while the list shows archived products. */
export function calculateAnalytics(products: NormalizedProduct[]): InventoryAnalytics {
  const counted = withoutPresentations(products).filter((product) => !product.archived)
  const inStock = counted.filter((product) => product.stock_display > 0)
  return {
    products_count: counted.length,
    inventory_cost: inStock.reduce((total, product) => total + productInventoryCost(product), 0),
    out_of_stock_count: counted.length - inStock.length,
  }
}
