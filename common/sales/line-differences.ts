import { Decimal, roundMoney, roundQuantity, sum } from "../amounts.ts"
import { type NoteLine, noteLineOf } from "./consolidated-invoice.ts"

// The service writes its notes from this comparison and the till asks for their money by it, so that the
// cashier is never asked for a refund or a charge that will not be written.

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

/** One line for each product: quantities and totals are added, the first line's price and cost stay. */
function foldCart(lines: readonly CartLine[]): Map<number, NoteLine> {
  const table = new Map<number, NoteLine>()
  for (const { item_id, name, cost, price, quantity, total } of lines) {
    const first = table.get(item_id)
    table.set(item_id, {
      ...(first ?? { item_id, name, cost, price, packaging_value: null, combo_recipe: null }),
      // A stored quantity has four decimals: what differs beyond them is no difference.
      quantity: sum([first?.quantity ?? 0, roundQuantity(quantity)]).toNumber(),
      total: sum([first?.total ?? 0, total]).toNumber(),
    })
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

/**
 * Goods that are to stay at a lower price. They come back and leave again, so that the customer gets the difference, as
 * for a lower quantity. A higher price charges nothing for goods that are paid.
 */
function findLowered(
  before: Map<number, NoteLine>,
  after: Map<number, NoteLine>,
  cart: readonly CartLine[],
): Map<number, NoteLine> {
  const isLower = ({ item_id, price }: NoteLine) =>
    cart.every((line) => line.item_id !== item_id || line.price < price)
  const lowered = [...after.values()].flatMap((line) => {
    const sold = before.get(line.item_id)
    if (!sold || line.quantity > sold.quantity || !isLower(sold)) return []
    if (RETURNED.worth(sold, line.quantity).lte(line.total)) return []
    // The same goods, in the units in which they left.
    const { packaging_value, combo_recipe } = sold
    return [[line.item_id, { ...line, packaging_value, combo_recipe }] as const]
  })
  return new Map(lowered)
}

/** Compares a sale as it stands with a new cart, product by product. A name counts for nothing, a price only if it falls. */
export function calculateLineDifferences(
  consolidated: readonly NoteLine[],
  cart: readonly CartLine[],
): LineDifferences {
  const before = new Map(consolidated.map((line) => [line.item_id, line]))
  const after = foldCart(cart)
  const lowered = findLowered(before, after, cart)
  const others = (table: Map<number, NoteLine>) =>
    new Map([...table].filter(([item_id]) => !lowered.has(item_id)))
  return {
    removedOrReduced: surplus(before.values(), others(after), RETURNED),
    addedOrIncreased: surplus(
      [...after.values()].map((line) => lowered.get(line.item_id) ?? line),
      others(before),
      TAKEN,
    ),
  }
}

/** What a note of these lines refunds or charges. */
export const noteTotal = (lines: readonly Pick<NoteLine, "total">[]): number =>
  roundMoney(sum(lines.map((line) => line.total)))
