import { sql } from "kysely"
import type { CustomerAnalytics, CustomerSalesChart } from "../../../common/access/customers.ts"
import { evolutionOf, marginOf, roundMoney } from "../../../common/amounts.ts"
import { readDay } from "../../../common/business-day.ts"
import { invalidInput } from "../../../common/business-error.ts"
import { getDataSource } from "../../database/data-source.ts"
import { JOIN_CONSOLIDATED } from "../../sales/tickets/consolidated-sale.ts"

// Months and days are those of this machine's clock here; the reports go by the business day.
const localStartOf = (day: Temporal.PlainDate) =>
  day.toZonedDateTime(Temporal.Now.timeZoneId()).toInstant().toString()

export async function getCustomerAnalytics(): Promise<CustomerAnalytics> {
  const firstOfMonth = Temporal.Now.plainDateISO().with({ day: 1 })
  const thisMonth = localStartOf(firstOfMonth)
  const lastMonth = localStartOf(firstOfMonth.subtract({ months: 1 }))
  const { all, recent, previous } = await getDataSource()
    .selectFrom("customers")
    .select([
      sql<number>`count(*)`.as("all"),
      sql<number>`count(*) filter (where created_at >= ${thisMonth})`.as("recent"),
      sql<number>`count(*) filter (where created_at >= ${lastMonth} and created_at < ${thisMonth})`.as(
        "previous",
      ),
    ])
    .executeTakeFirstOrThrow()
  return { customers_count: all, new_customers: recent, evolution: evolutionOf(recent, previous) }
}

/** A year typed halfway would ask for a point for each of 700,000 days. */
const LONGEST_CHART_DAYS = 36_600

function parseChartRange({ startDate, endDate }: Record<string, unknown>) {
  const given = (value: unknown) => typeof value === "string" && value !== ""
  const end = given(endDate) ? readDay(endDate) : Temporal.Now.plainDateISO()
  const start = given(startDate) ? readDay(startDate) : end?.subtract({ days: 30 })
  const days = start && end ? start.until(end).days : -1
  if (!start || !end || days < 0 || days > LONGEST_CHART_DAYS) throw invalidInput("Rango de fechas inválido")
  return { start, end, days }
}

/** A sale counts on the day on which its ticket was made, and so do its notes. */
export async function getCustomerSalesChart(
  customerId: number,
  query: Record<string, unknown>,
): Promise<CustomerSalesChart> {
  const { start, end, days } = parseChartRange(query)
  const { rows } = await sql<{ date: string; total: number; profit: number }>`
    with sales as (
      select (sale.created_at at time zone ${Temporal.Now.timeZoneId()})::date as date,
        sum(consolidated.total) as total, sum(consolidated.total - consolidated.cost) as profit
      from sale_invoices sale ${JOIN_CONSOLIDATED}
      where sale.customer_id = ${customerId} and sale.ticket_type = 'SALE' and not sale.is_deleted
        and sale.created_at >= ${localStartOf(start)} and sale.created_at < ${localStartOf(end.add({ days: 1 }))}
      group by 1
    )
    select date, coalesce(total, 0) as total, coalesce(profit, 0) as profit
    from (select ${start.toString()}::date + generate_series(0, ${days}::integer) as date) days
      left join sales using (date)
    order by date`.execute(getDataSource())
  return {
    startDate: start.toString(),
    endDate: end.toString(),
    points: rows.map(({ date, total, profit }) => ({
      date,
      total,
      profit: roundMoney(profit),
      margin: marginOf(profit, total),
    })),
  }
}
