import { Decimal, roundMoney } from "../amounts.ts"
import type { TicketLineView } from "../sales/ticket-view.ts"

/** Half of the last digit that a weight is stored with: 10.000 of cheese at 45.000 are 0,2222 kg, and 9.999 by that. */
const WEIGHT_ROUNDING = 0.00005

/**
 * The price beside a line's quantity and total. Customers multiply: where units went at several prices, or came back at
 * their share of what was charged, it is what one of them cost on average.
 */
export function unitPrice({ price, quantity, total }: Pick<TicketLineView, "price" | "quantity" | "total">) {
  const difference = new Decimal(price).times(quantity).minus(total)
  const rounding = Number.isInteger(Number(quantity)) ? 0 : Number(price) * WEIGHT_ROUNDING
  return difference.abs().lt(Math.max(1, rounding)) || Number(quantity) === 0
    ? Number(price)
    : roundMoney(new Decimal(total).dividedBy(quantity))
}
