import { Decimal, roundMoney } from "../amounts.ts"
import type { TicketLineView } from "../sales/ticket-view.ts"

/**
 * The price beside a line's quantity and total. Customers multiply: where units went at several prices, or came back at
 * their share of what was charged, it is what one of them cost on average.
 */
export function unitPrice({ price, quantity, total }: Pick<TicketLineView, "price" | "quantity" | "total">) {
  const difference = new Decimal(price).times(quantity).minus(total)
  return difference.abs().lt(1) || Number(quantity) === 0
    ? Number(price)
    : roundMoney(new Decimal(total).dividedBy(quantity))
}
