/*
 * Spreads the tickets sold on one business day over the 24 hours of the shop's clock, then adds up
 * the hours for the day's total and count.
 */
import { sql } from "kysely"
import { addMoney, sum } from "../../../common/amounts.ts"
import type { DayText } from "../../../common/business-day.ts"
import type { SalesByHourReport } from "../../../common/reports/performance.ts"
import { getDataSource } from "../../database/data-source.ts"
import { parseDateRange } from "../../service-access/rest/date-range.ts"
import { businessTimeOf, LIVE_SALE, SALE_MOMENT, soldWithin } from "../sale-terms.ts"

export async function getSalesByHour(date: DayText): Promise<SalesByHourReport> {
  // `count(total)` skips the null that the left join leaves in an empty hour, where `count(*)`
  // would report one ticket.
  const { rows: hours } = await sql<SalesByHourReport["hours"][number]>`
    select hour, coalesce(sum(total), 0) as total, count(total)
    from generate_series(0, 23) hour left join (
      select extract(hour from ${businessTimeOf(SALE_MOMENT)})::integer as hour, total
      from sale_invoices sale where ${LIVE_SALE} and ${soldWithin(parseDateRange(date, date))}
    ) sold using (hour)
    group by hour order by hour`.execute(getDataSource())
  return {
    date,
    hours,
    total: addMoney(...hours.map(({ total }) => total)),
    count: sum(hours.map(({ count }) => count)).toNumber(),
  }
}
