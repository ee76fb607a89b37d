import { sql } from "kysely"
import type { Bounds } from "../../service-access/rest/date-range.ts"
import { MONEY_ROWS } from "../money-rows.ts"
import { businessDayOf, LIVE_ORDER, LIVE_SALE, ON_CREDIT, SALE_MOMENT, within } from "../sale-terms.ts"

/**
 * What was sold in those spans, as `date`, `sales`, `cost` and `profit` with `on_credit` and `is_order`: a row for
 * each ticket and, on the day of its sale, one for each note. Over months that is far cheaper than asking every
 * ticket for the notes that few of them have.
 */
export function soldRows(spans: Bounds[], { includeOrders = false } = {}) {
  const inSpans = (moment: typeof SALE_MOMENT) =>
    sql`(${sql.join(
      spans.map((span) => within(moment, span)),
      sql` or `,
    )})`
  return sql`(
    select ${businessDayOf(SALE_MOMENT)} as date, sale.total as sales, sale.cost,
      sale.total - sale.cost as profit,
      ${ON_CREDIT} as on_credit, sale.ticket_type = 'ORDER' as is_order
    from sale_invoices sale
    where ${inSpans(SALE_MOMENT)} and (${LIVE_SALE} or ${includeOrders} and ${LIVE_ORDER})
    union all
    select ${businessDayOf(sql`sold_at`)}, amount, note_cost, amount - note_cost, on_credit, false
    from ${MONEY_ROWS} money where is_note and ${inSpans(sql`sold_at`)}
  )`
}
