import { roundMoney } from "../../common/amounts.ts"
import { calculateMargin } from "../../common/catalogue/price-levels.ts"
import type { OrderCreateRequest, OrderItem } from "../../common/sales/orders.ts"
import type { ShopProduct } from "./catalogue.ts"
import type { Chance } from "./chance.ts"

export interface Purchase {
  product: ShopProduct
  quantity: number
}

/** What one customer brings to the till: so many different products, fewer where a favourite comes twice. */
export const drawPurchases = (products: ShopProduct[], count: number, chance: Chance): Purchase[] =>
  [...new Set(Array.from({ length: count }, () => chance.favourite(products)))].map((product) => ({
    product,
    quantity: product.byWeight ? chance.between(1, 6) / 2 : chance.favourite([1, 2, 3, 4]),
  }))

const lineOf = ({ product: { id, name, cost, price }, quantity }: Purchase): OrderItem => ({
  item_id: id,
  name,
  cost,
  price,
  quantity,
  total: roundMoney(price * quantity),
  profit: roundMoney((price - cost) * quantity),
  margin: calculateMargin(price, cost),
  price_mode: "fixed",
  price_position: 0,
})

/** The cart as a till sends it. */
export function cartOf(purchases: Purchase[]): OrderCreateRequest {
  const items = purchases.map(lineOf)
  const total = items.reduce((all, line) => all + line.total, 0)
  const profit = items.reduce((all, line) => all + line.profit, 0)
  return { items, total, cost: total - profit, profit, margin: calculateMargin(total, total - profit) }
}

/** The notes that a customer hands over for this amount. */
export const cashFor = (amount: number): number => {
  const note = [2000, 5000, 10_000, 20_000].find((value) => value >= amount) ?? 10_000
  return Math.ceil(amount / note) * note
}
