import { Decimal, roundMoney, sum } from "../../../common/amounts.ts"
import type { CartItem } from "./cart-item.ts"

export function computeCartTotals(items: readonly Pick<CartItem, "total" | "profit">[]) {
  const total = roundMoney(sum(items.map((line) => line.total)))
  const profit = roundMoney(sum(items.map((line) => line.profit)))
  return { total, profit, margin: total > 0 ? new Decimal(profit).times(100).div(total).toNumber() : 0 }
}
