import { Decimal, sum } from "../amounts.ts"
import type { NoteType, PriceMode } from "../enumerations.ts"
import type { ComboRecipeEntry } from "./combo-recipe.ts"
import type { TicketHeading } from "./ticket-view.ts"

// A collected sale is never rewritten: every later correction is a note beside it. What the sale holds is
// therefore computed, by the services that correct it and by the screens that preview a correction.

/** One product of a sale, with all its notes applied. */
export interface ConsolidatedLine {
  item_id: number
  name: string
  cost: number
  price: number
  quantity: number
  total: number
  profit: number
  /** As sold; notes leave it. */
  margin: number
  price_mode: PriceMode
  price_position: number | null
  note: string | null
  packaging_value: number | null
  combo_recipe: ComboRecipeEntry[] | null
}

export interface ConsolidatedInvoice extends TicketHeading {
  customerId: number | null
  lines: ConsolidatedLine[]
  /** Only the cloud service says how far the sale is paid. */
  is_unpaid_credit?: boolean
  has_credit?: boolean
  paid_amount?: number
}

export type NoteLine = Pick<
  ConsolidatedLine,
  "item_id" | "name" | "cost" | "price" | "quantity" | "total" | "packaging_value" | "combo_recipe"
>

export interface AppliedNote {
  note_type: NoteType
  lines: readonly NoteLine[]
}

const times = (a: Decimal.Value, b: Decimal.Value) => new Decimal(a).times(b).toNumber()
const plus = (a: Decimal.Value, b: Decimal.Value) => new Decimal(a).plus(b).toNumber()
const unitProfit = (line: Pick<ConsolidatedLine, "price" | "cost">) =>
  new Decimal(line.price).minus(line.cost)
const percentOf = (part: Decimal.Value, whole: number) =>
  whole > 0 ? new Decimal(part).dividedBy(whole).times(100).toNumber() : 0

/** Lines of one product become one: quantities and totals are added, the first line's price and cost stay. */
function foldLines<Line extends ConsolidatedLine>(lines: readonly Line[]): Line[] {
  const table = new Map<number, Line>()
  for (const line of lines) {
    const first = table.get(line.item_id)
    if (!first) {
      table.set(line.item_id, { ...line })
      continue
    }
    first.quantity = plus(first.quantity, line.quantity)
    first.total = plus(first.total, line.total)
    first.profit = times(unitProfit(first), first.quantity)
    first.packaging_value ??= line.packaging_value
    first.combo_recipe ??= line.combo_recipe
  }
  return [...table.values()]
}

/** A line with another quantity, at its own price. */
const withQuantity = (line: ConsolidatedLine, quantity: number): ConsolidatedLine => ({
  ...line,
  quantity,
  total: times(line.price, quantity),
  profit: times(unitProfit(line), quantity),
})

/** The sale's own lines with all its notes applied, in order. */
export function buildConsolidatedLines(
  sold: readonly ConsolidatedLine[],
  notes: readonly AppliedNote[],
): ConsolidatedLine[] {
  const table = new Map(foldLines(sold).map((line) => [line.item_id, line]))
  for (const note of notes) {
    for (const noteLine of note.lines) {
      const line = table.get(noteLine.item_id)
      if (note.note_type === "DEBIT") {
        table.set(
          noteLine.item_id,
          line ? withQuantity(line, plus(line.quantity, noteLine.quantity)) : broughtIn(noteLine),
        )
      } else if (line) {
        const left = plus(line.quantity, -noteLine.quantity)
        if (left > 0) table.set(line.item_id, withQuantity(line, left))
        else table.delete(line.item_id)
      }
    }
  }
  return [...table.values()]
}

/** Of a line that holds more, only what a note keeps. */
export function noteLineOf(line: NoteLine): NoteLine {
  const { item_id, name, cost, price, quantity, total, packaging_value, combo_recipe } = line
  return { item_id, name, cost, price, quantity, total, packaging_value, combo_recipe }
}

/** A product that a debit note added to the sale. */
const broughtIn = (line: NoteLine): ConsolidatedLine => ({
  ...noteLineOf(line),
  profit: times(unitProfit(line), line.quantity),
  margin: percentOf(unitProfit(line), line.price),
  price_mode: "fixed",
  price_position: null,
  note: null,
})

export function aggregateConsolidatedLines(
  lines: readonly ConsolidatedLine[],
): Pick<ConsolidatedInvoice, "total" | "cost" | "profit" | "margin"> {
  const total = sum(lines.map((line) => line.total)).toNumber()
  const cost = sum(lines.map((line) => times(line.cost, line.quantity))).toNumber()
  const profit = sum(lines.map((line) => line.profit)).toNumber()
  return { total, cost, profit, margin: percentOf(profit, total) }
}
