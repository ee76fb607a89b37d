import { type CartItem, findEditableCartLine, type LineTerms } from "../cart/cart-item.ts"
import type { POSProduct } from "../catalogue/pos-product.ts"

/** The cart line that the configurator changes instead of adding a new one. */
export interface CartLineEdit extends LineTerms {
  cartItemId: string
  product: POSProduct
  /** Opened by its product, not by its line: its cashier may mean one more. */
  isPickedAgain?: boolean
}

/** Where a price stands in the product's list today; one that is no longer in it is a manual price. */
export function locatePrice(product: POSProduct, price: number): Omit<LineTerms, "quantity" | "price"> {
  const position = product.prices.findIndex((level) => level.sale_price === price)
  return position < 0
    ? { price_mode: "manual", price_position: null }
    : { price_mode: "fixed", price_position: position }
}

export function buildCartItemToEdit(line: CartItem, product: POSProduct): CartLineEdit {
  const { id, quantity, price, price_mode, price_position } = line
  const listChanged =
    price_mode === "fixed" && price_position !== null && product.prices[price_position]?.sale_price !== price
  return {
    cartItemId: id,
    product,
    quantity,
    price,
    ...(listChanged ? locatePrice(product, price) : { price_mode, price_position }),
  }
}

/** The line that picking a product again changes, if the cart has one. */
export function editOfPickedAgain(cart: readonly CartItem[], product: POSProduct): CartLineEdit | null {
  const line = findEditableCartLine(cart, product.id)
  return line ? { ...buildCartItemToEdit(line, product), isPickedAgain: true } : null
}
