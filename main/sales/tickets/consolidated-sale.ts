import { sql } from "kysely"

/** Of a `note`: whether it takes from its sale or adds to it. */
export const NOTE_SIGN = sql`(case note.note_type when 'CREDIT' then -1 else 1 end)`

/** Of the goods that a `note` moved. In cents, like a ticket's cost: however notes are grouped, they add up alike. */
export const NOTE_COST = sql`(
  select round(coalesce(sum(cost * quantity), 0), 2) from credit_note_lines where credit_note_id = note.id)`

/** What the ticket named `sale` is worth after all its notes, whenever those were made. */
export const CONSOLIDATED = sql<{ total: number; cost: number }>`(
  select sale.total + coalesce(sum(${NOTE_SIGN} * note.total), 0) as total,
    sale.cost + coalesce(sum(${NOTE_SIGN} * ${NOTE_COST}), 0) as cost
  from credit_notes note where note.original_invoice_id = sale.id
)`

/** Joined to tickets named `sale`, gives each its `consolidated.total` and `consolidated.cost`. */
export const JOIN_CONSOLIDATED = sql`cross join lateral ${CONSOLIDATED} consolidated`
