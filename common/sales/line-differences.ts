import { Decimal, roundMoney, roundQuantity, sum } from "../amounts.ts"
import { type NoteLine, noteLineOf } from "./consolidated-invoice.ts"
import type { OrderItem } from "./orders.ts"

// The service writes its notes from this comparison and the till asks for their money by it, so that the
// cashier is never asked for a refund or a charge that will not be written.

type NotedLine = Pick<OrderItem, "item_id" | "note">

type CartLine = Pick<NoteLine, "item_id" | "name" | "cost" | "price" | "quantity" | "total">

interface LineDifference extends NoteLine {
  type: "removed" | "reduced" | "added" | "increased"
}

export interface LineDifferences {
  /** The lines of the credit note, with the units frozen at the sale. */
  removedOrReduced: LineDifference[]
  /** The lines of the debit note; their units are still to be frozen. */
  addedOrIncreased: LineDifference[]
}

/** One line for each product, at the average of its prices; the first line's cost stays. */
function foldCart(lines: readonly CartLine[]): Map<number, NoteLine> {
  const table = new Map<number, NoteLine>()
  for (const { item_id, name, cost, price, quantity: exact, total } of lines) {
    // A stored quantity has four decimals: what differs beyond them is no difference.
    const quantity = roundQuantity(exact)
    const first = table.get(item_id)
    if (!first) {
      const units = { packaging_value: null, combo_recipe: null }
      table.set(item_id, { item_id, name, cost, price, quantity, total, ...units })
      continue
    }
    const all = sum([first.quantity, quantity])
    const worth = sum([first.total, total])
    const average = first.price === price ? price : roundMoney(worth.dividedBy(all))
    table.set(item_id, { ...first, price: average, quantity: all.toNumber(), total: worth.toNumber() })
  }
  return table
}

/** One side of the comparison: its names for all of a product and for a part, and what a part is worth. */
interface Side {
  whole: LineDifference["type"]
  part: LineDifference["type"]
  worth: (line: NoteLine, quantity: number) => Decimal
}

/** Goods come back at their share of what was charged, so that no return pays out more than the sale brought in. */
const RETURNED: Side = {
  whole: "removed",
  part: "reduced",
  worth: (line, quantity) => new Decimal(line.total).times(quantity).dividedBy(line.quantity),
}

const TAKEN: Side = {
  whole: "added",
  part: "increased",
  worth: (line, quantity) => new Decimal(line.price).times(quantity),
}

/** What the lines hold beyond the others. */
function surplus(
  lines: Iterable<NoteLine>,
  others: Map<number, NoteLine>,
  { whole, part, worth }: Side,
): LineDifference[] {
  return [...lines].flatMap((line) => {
    const other = others.get(line.item_id)
    const quantity = roundQuantity(new Decimal(line.quantity).minus(other?.quantity ?? 0))
    if (quantity <= 0) return []
    const total = roundMoney(other ? worth(line, quantity) : line.total)
    return { ...noteLineOf(line), type: other ? part : whole, quantity, total }
  })
}

/** Compares a sale as it stands with a new cart, product by product. Only quantities count, no price or name. */
export function calculateLineDifferences(
  consolidated: readonly NoteLine[],
  cart: readonly CartLine[],
): LineDifferences {
  const before = new Map(consolidated.map((line) => [line.item_id, line]))
  const after = foldCart(cart)
  return {
    removedOrReduced: surplus(before.values(), after, RETURNED),
    addedOrIncreased: surplus(after.values(), before, TAKEN),
  }
}

/**
 * Whether an order of the same goods still has the notes of these items, too. Its next edit writes them anew, and would
 * wipe out the allergy that a colleague has added.
 */
export function hasNotesOf(lines: readonly NotedLine[], items: readonly NotedLine[]): boolean {
  const written = ({ note }: NotedLine) => note?.trim() || null
  return lines.every((line) =>
    items.some((item) => item.item_id === line.item_id && written(item) === written(line)),
  )
}

/** What a note of these lines refunds or charges. */
export const noteTotal = (lines: readonly Pick<NoteLine, "total">[]): number =>
  roundMoney(sum(lines.map((line) => line.total)))
