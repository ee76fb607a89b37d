import { sql } from "kysely"

/** What the ticket named `sale` is worth after all its notes, whenever those were made. */
export const CONSOLIDATED = sql<{ total: number; cost: number }>`(
  select sale.total + coalesce(sum(sign * note.total), 0) as total,
    sale.cost + coalesce(sum(sign * lines.cost), 0) as cost
  from credit_notes note,
    lateral (select case note.note_type when 'CREDIT' then -1 else 1 end as sign) effect,
    lateral (select sum(cost * quantity) as cost from credit_note_lines where credit_note_id = note.id) lines
  where note.original_invoice_id = sale.id
)`

/** Joined to tickets named `sale`, gives each its `consolidated.total` and `consolidated.cost`. */
export const JOIN_CONSOLIDATED = sql`cross join lateral ${CONSOLIDATED} consolidated`
