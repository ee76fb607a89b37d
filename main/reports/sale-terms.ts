import { type RawBuilder, sql } from "kysely"
import { BUSINESS_TZ, businessToday } from "../../common/business-day.ts"
import type { Bounds } from "../service-access/rest/date-range.ts"

// The words in which every report speaks. They call the ticket `sale`.

type Sql = RawBuilder<unknown>

export const within = (moment: Sql, { dateStart, dateEnd }: Bounds) =>
  sql`(${moment} between ${dateStart} and ${dateEnd})`

/** What the shop's clock showed at a moment, whatever the zone of the connection. */
export const businessTimeOf = (moment: Sql) => sql`(${moment} at time zone ${sql.lit(BUSINESS_TZ)})`
export const businessDayOf = (moment: Sql) => sql`${businessTimeOf(moment)}::date`

/** Exactly the expression that is indexed. */
export const SALE_MOMENT = sql`coalesce(sale.sold_at, sale.created_at)`
export const soldWithin = (bounds: Bounds) => within(SALE_MOMENT, bounds)

export const LIVE_SALE = sql`(sale.ticket_type = 'SALE' and not sale.is_deleted)`
export const LIVE_ORDER = sql`(sale.ticket_type = 'ORDER' and not sale.is_deleted)`
export const ON_CREDIT = sql`exists (select from sale_credits where invoice_id = sale.id)`

/** The profit of a ticket, for a query with `JOIN_CONSOLIDATED`. The one that its till stored may be some cents off. */
export const NET_PROFIT = sql`(consolidated.total - consolidated.cost)`

/**
 * Of a `credit`. A void leaves it as it was, but nobody owes it any more. Such credits are few and are read once: to
 * look at the sale of every open credit takes three times as long.
 */
export const STILL_OWED = sql`(credit.balance > 0 and credit.invoice_id not in (
  select voided.invoice_id from sale_credits voided join sale_invoices sale on sale.id = voided.invoice_id
  where voided.balance > 0 and not ${LIVE_SALE}))`
/** What is due today is not late yet. */
export const isOverdue = () => sql`(${STILL_OWED} and credit.due_date < ${businessToday()})`

/** Of an `expense`. The fixed ones are no outlay of a day: they are what the profit has to cover. */
export const VARIABLE_EXPENSE = sql`(not expense.is_archived and not expense.is_fixed)`
