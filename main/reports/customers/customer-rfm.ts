/*
 * Measures how often and for how much customers buy, and who has stayed away longer than their
 * habit. The report gathers sales into one row per customer and business day, then those rows into
 * one per customer, and judges the delay in memory. A second query opens one such day into its
 * sales, using the same visit moment and live-sale condition so that both agree on which sales
 * belong to the day.
 */
import { sql } from "kysely"
import { marginOf } from "../../../common/amounts.ts"
import { readDay } from "../../../common/business-day.ts"
import { invalidInput } from "../../../common/business-error.ts"
import type { DateRange } from "../../../common/formats/date-ranges.ts"
import type { CustomerRfmReport, CustomerRfmRow, RfmDayTicket } from "../../../common/reports/customer-rfm.ts"
import { getDataSource } from "../../database/data-source.ts"
import { isoTextOf } from "../../database/iso-moments.ts"
import { JOIN_CONSOLIDATED } from "../../sales/tickets/consolidated-sale.ts"
import { parseDateRange } from "../../service-access/rest/date-range.ts"
import { readId } from "../../service-access/rest/request-values.ts"
import { businessDayOf, LIVE_SALE, within } from "../sale-terms.ts"

/** A customer came when the order was taken, whenever it was collected. */
const VISIT = sql`sale.created_at`

/** How many of their usual periods a customer may stay away. */
const GRACE_PERIODS = 1.5

export async function getCustomerRfm({ from, to }: DateRange): Promise<CustomerRfmReport> {
  // In the outer select count(*) counts days and sum(tickets) counts sales, so two sales on one
  // day are one purchase date. Days on 1, 11 and 21 January span 20 days over 2 gaps, an average
  // of 10. A single day makes the divisor 0, which nullif turns into a null average.
  const { rows } = await sql<Omit<CustomerRfmRow, "overdue" | "totalMargin">>`
    with days as (
      select sale.customer_id, ${businessDayOf(VISIT)} as date, count(*) as tickets,
        sum(consolidated.total) as total, sum(consolidated.cost) as cost
      from sale_invoices sale ${JOIN_CONSOLIDATED}
      where ${LIVE_SALE} and sale.customer_id is not null and ${within(VISIT, parseDateRange(from, to))}
      group by 1, 2
    )
    select customer.id as "customerId", customer.name as "customerName", customer.phone,
      customer.doc_number as "docNumber", count(*) as "purchaseDates", sum(tickets) as "ticketCount",
      max(date) as "lastPurchaseDate", ${to}::date - max(date) as "daysSinceLast",
      round((max(date) - min(date))::numeric / nullif(count(*) - 1, 0), 2) as "avgPeriodDays",
      sum(total) as "totalAmount", sum(cost) as "totalCost", sum(total - cost) as "totalProfit",
      json_agg(
        json_build_object('date', date, 'total', total, 'cost', cost, 'ticketCount', tickets)
        order by date desc
      ) as "dailyBreakdown"
    from days join customers customer on customer.id = days.customer_id
    group by customer.id
    order by "totalAmount" desc, customer.id`.execute(getDataSource())
  // Without an average nobody is overdue, which covers customers with a single day. With an
  // average of 10 the limit is 15: 15 days away is still in time, 16 is not.
  const customers = rows.map((row) => ({
    ...row,
    overdue: row.avgPeriodDays !== null && row.daysSinceLast > GRACE_PERIODS * row.avgPeriodDays,
    totalMargin: marginOf(row.totalProfit, row.totalAmount),
  }))
  return { from, to, referenceDate: to, customers }
}

/** The sales behind one day of a customer's breakdown, oldest first. */
export async function getDayTickets(query: Record<string, unknown>): Promise<{ tickets: RfmDayTicket[] }> {
  const customerId = readId(query.customerId)
  if (!customerId) throw invalidInput("customerId inválido")
  const day = readDay(query.date)?.toString()
  if (!day) throw invalidInput("date inválida (YYYY-MM-DD)")
  // Reads the invoice's own amounts, without the consolidated join: a sale of 10,000 later cut to
  // 7000 shows 10,000 here and 7000 in the breakdown, and hasNotes marks such a sale.
  const { rows } = await sql<RfmDayTicket>`
    select id, ticket_number as "ticketNumber", sale_number as "saleNumber", total, cost, total - cost as profit,
      ${isoTextOf(VISIT)} as "createdAt",
      exists (select from credit_notes where original_invoice_id = sale.id) as "hasNotes"
    from sale_invoices sale
    where ${LIVE_SALE} and customer_id = ${customerId} and ${within(VISIT, parseDateRange(day, day))}
    order by ${VISIT}, id`.execute(getDataSource())
  return { tickets: rows }
}
