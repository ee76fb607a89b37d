import { Decimal, sum } from "../amounts.ts"
import type { NoteType } from "../enumerations.ts"
import type { ComboRecipeEntry } from "./combo-recipe.ts"
import type { OrderItem } from "./orders.ts"
import type { TicketHeading, TicketView } from "./ticket-view.ts"

// A collected sale is never rewritten: every later correction is a note beside it. What the sale holds is
// therefore computed, by the services that correct it and by the screens that preview a correction.

/** One product of a sale, with all its notes applied. */
export interface ConsolidatedLine extends Required<OrderItem> {
  /** What was charged for these units, which is not `price` times `quantity` when they went at several prices. */
  total: number
  /** As sold; notes leave it. */
  margin: number
  packaging_value: number | null
  combo_recipe: ComboRecipeEntry[] | null
}

export interface ConsolidatedInvoice extends TicketHeading {
  customerId: number | null
  lines: ConsolidatedLine[]
  /** Another one after each change to the goods or the customer. The cloud service gives none, so the till makes it. */
  revision?: string
  /** An older server, or the cloud service, may leave it out. */
  isDeleted?: boolean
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

/** Whether a sale was corrected after it was collected. The cloud service may leave the list out. */
export const hasAdjustments = ({ documents }: Partial<Pick<TicketView, "documents">>) =>
  (documents?.length ?? 0) > 1

/** What a sale holds now: the ticket as every receipt of it shows it, on paper, on screen and in a file. */
export function withAdjustments(ticket: TicketView, invoice: ConsolidatedInvoice): TicketView {
  const { total, cost, profit, margin } = invoice
  const lines = invoice.lines.map(({ name, quantity, price, total, note }, id) => ({
    id,
    name,
    quantity,
    price,
    total,
    note,
  }))
  return { ...ticket, total, cost, profit, margin, lines }
}

const times = (a: Decimal.Value, b: Decimal.Value) => new Decimal(a).times(b).toNumber()
const plus = (a: Decimal.Value, b: Decimal.Value) => new Decimal(a).plus(b).toNumber()
const unitProfit = (line: Pick<ConsolidatedLine, "price" | "cost">) =>
  new Decimal(line.price).minus(line.cost)
const profitOf = ({ total, cost, quantity }: NoteLine) => plus(total, -times(cost, quantity))
const percentOf = (part: Decimal.Value, whole: number) =>
  whole > 0 ? new Decimal(part).dividedBy(whole).times(100).toNumber() : 0

/**
 * A line with more units and what was charged for them, or with fewer and what was credited. Its price stays. Units that
 * cost something else make an average: whatever comes back later takes its share of the cost along.
 */
function adjusted(line: ConsolidatedLine, by: Pick<NoteLine, "quantity" | "total" | "cost">, sign: 1 | -1) {
  const quantity = plus(line.quantity, sign * by.quantity)
  // An imported note may have credited more than was charged.
  const total = Math.max(0, plus(line.total, sign * by.total))
  const cost = sign > 0 && by.cost !== line.cost ? averageCost(line, by) : line.cost
  return { ...line, quantity, total, cost, profit: profitOf({ ...line, quantity, total, cost }) }
}

const averageCost = (a: Pick<NoteLine, "quantity" | "cost">, b: Pick<NoteLine, "quantity" | "cost">) =>
  new Decimal(a.cost)
    .times(a.quantity)
    .plus(new Decimal(b.cost).times(b.quantity))
    .dividedBy(plus(a.quantity, b.quantity))
    .toNumber()

/** Lines of one product become one. */
function foldLines(lines: readonly ConsolidatedLine[]): Map<number, ConsolidatedLine> {
  const table = new Map<number, ConsolidatedLine>()
  for (const line of lines) {
    const first = table.get(line.item_id)
    const folded = first ? adjusted(first, line, 1) : { ...line }
    folded.packaging_value ??= line.packaging_value
    folded.combo_recipe ??= line.combo_recipe
    table.set(line.item_id, folded)
  }
  return table
}

/** The sale's own lines with all its notes applied, in order. */
export function buildConsolidatedLines(
  sold: readonly ConsolidatedLine[],
  notes: readonly AppliedNote[],
): ConsolidatedLine[] {
  const table = foldLines(sold)
  for (const note of notes) {
    for (const noteLine of note.lines) {
      const line = table.get(noteLine.item_id)
      if (note.note_type === "DEBIT") {
        table.set(noteLine.item_id, line ? adjusted(line, noteLine, 1) : broughtIn(noteLine))
      } else if (line) {
        const left = adjusted(line, noteLine, -1)
        if (left.quantity > 0) table.set(line.item_id, left)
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
  profit: profitOf(line),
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
