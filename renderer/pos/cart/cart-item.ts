import { addMoney, Decimal, roundMoney } from "../../../common/amounts.ts"
import { calculateMargin, calculateProfit } from "../../../common/catalogue/price-levels.ts"
import type { OrderItem } from "../../../common/sales/orders.ts"

/** One line of the cart: an order's item, with an id that tells it from the cart's other lines. */
export interface CartItem extends OrderItem {
  id: string
  price_position: number | null
}

const lineTotal = (price: number, quantity: number) => roundMoney(new Decimal(price).times(quantity))

const lineProfit = (price: number, cost: number, quantity: number) =>
  lineTotal(calculateProfit(price, cost), quantity)

const calculateMarginFromPrices = calculateMargin

/** How much of a product an amount of money buys; not rounded. */
export const quantityFromAmount = (amount: number, price: number) =>
  amount > 0 && price > 0 ? new Decimal(amount).div(price).toNumber() : 0

export const generateCartItemId = () => `cart-${Date.now()}-${Math.random().toString(36).slice(2, 11)}`

/** The line with the total, profit and margin that follow from its price, cost and quantity. */
export const withFigures = (line: Omit<CartItem, "total" | "profit" | "margin">): CartItem => ({
  ...line,
  total: lineTotal(line.price, line.quantity),
  profit: lineProfit(line.price, line.cost, line.quantity),
  margin: calculateMarginFromPrices(line.price, line.cost),
})

/** Sold for a named amount, a line costs just that: what its rounded quantity leaves out is profit. */
export const chargedAt = (line: CartItem, total: number): CartItem => ({
  ...line,
  total,
  profit: addMoney(line.profit, total, -line.total),
})

export type LineTerms = Pick<CartItem, "quantity" | "price" | "price_mode" | "price_position">

export const newCartLine = (product: { id: number; name: string; cost: number }, terms: LineTerms) =>
  withFigures({
    id: generateCartItemId(),
    item_id: product.id,
    name: product.name,
    cost: product.cost,
    ...terms,
  })

/** The line that picking a product again changes, instead of adding a second one. */
export const findEditableCartLine = (cart: readonly CartItem[], productId: number) =>
  cart.findLast((line) => line.item_id === productId)
