import { addMoney, Decimal, roundMoney, sum } from "../../../common/amounts.ts"
import type { CartItem } from "./cart-item.ts"

/**
 * The profit is the total less the rounded cost, to the cent: some reports read it, and others work it out like that.
 */
export function computeCartTotals(items: readonly Pick<CartItem, "total" | "cost" | "quantity">[]) {
  const total = roundMoney(sum(items.map((line) => line.total)))
  const cost = roundMoney(sum(items.map((line) => new Decimal(line.cost).times(line.quantity))))
  const profit = addMoney(total, -cost)
  const margin = total > 0 ? new Decimal(profit).times(100).div(total).toNumber() : 0
  return { total, cost, profit, margin }
}
