/*
 * Finds a cart line's picture by its product id; products without one are left out, so they give
 * null.
 */
import type { CartItem } from "../cart/cart-item.ts"
import type { POSProduct } from "../catalogue/pos-product.ts"

export const buildCartImageIndex = (products: readonly POSProduct[]) =>
  new Map(products.flatMap(({ id, image_url }) => (image_url ? [[id, image_url]] : [])))

export const cartItemImageFrom = (images: Map<number, string>, { item_id }: CartItem) =>
  images.get(item_id) ?? null
