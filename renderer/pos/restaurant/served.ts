import type { Comanda } from "../../../common/sales/restaurant.ts"

/** On the note of a dish that was taken off one order, to be charged with another: it isn't cooked again. */
const SERVED = "Ya servido"

const isServed = (note: string | null | undefined) => note?.includes(SERVED) ?? false

export const noteAsServed = (note: string | null | undefined) =>
  isServed(note) ? note! : [note?.trim(), SERVED].filter(Boolean).join(" · ")

/** The order with what the kitchen has to make of it; none, if all of it has been served. */
export function toCook<Order extends Comanda>(order: Order): Order | undefined {
  const lines = order.lines.filter(({ note }) => !isServed(note))
  return lines.length > 0 || order.lines.length === 0 ? { ...order, lines } : undefined
}
