/*
 * Fills a shop with three years of tickets and times five reports, each by turns with one SQL
 * statement that reads comparable rows. The table of measurements pairs each report with its
 * statement and the highest ratio allowed, and the loop at the end runs through it. The shop must
 * be filled and its owner made the current user before the first report is called.
 */
import { type RawBuilder, sql } from "kysely"
import { businessToday, daysBefore } from "../common/business-day.ts"
import { getDataSource } from "../main/database/data-source.ts"
import { setCurrentUser } from "../main/identity/acting-user.ts"
import { getCustomerRfm } from "../main/reports/customers/customer-rfm.ts"
import { getSalesMonths, getSalesReport } from "../main/reports/sales-list/sales-report.ts"
import { getComparativeReport } from "../main/reports/trends/comparisons.ts"
import { getPerformance } from "../main/reports/trends/performance.ts"
import { parseDateRange } from "../main/service-access/rest/date-range.ts"
import { timeByTurns } from "./by-turns.ts"
import { withDatabase } from "./database.ts"
import { report } from "./report.ts"
import { fillShop } from "./shop/fill-shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"

// The reports over a month or a year of a shop with three years behind it, each beside one statement written by hand.
// Both sides end as the JSON that would be sent.

const { tickets, runs } = readSizeOptions({ tickets: 300_000, runs: 15 })
const to = businessToday()
/**
 * Counting both ends, 29 days back makes a month of 30 days, and 364 back makes a year of 365.
 */
const month = { from: daysBefore(to, 29), to }
const year = { from: daysBefore(to, 364), to }

/**
 * Turns the days into bounds with the application's own parser, so that the statement covers the
 * same hours as a report given those days.
 */
function between({ from }: typeof year) {
  const { dateStart, dateEnd } = parseDateRange(from, to)
  return sql`between ${dateStart} and ${dateEnd}`
}

/**
 * Ends inside its where clause, so whoever uses it goes on with "and" and closes with a group by.
 * The notes are summed by invoice before the join, since joining them one by one would repeat a
 * sale that has two. A sale of 100 with a credit note of 20 counts as 80; a note of another type
 * is added instead.
 */
const NET_SALES = sql`
  sum(total + coalesce(noted_total, 0)) as total, sum(cost + coalesce(noted_cost, 0)) as cost, count(*)
  from sale_invoices left join (
    select original_invoice_id as id, sum(sign * line.total) as noted_total, sum(sign * cost * quantity) as noted_cost
    from credit_notes note join credit_note_lines line on line.credit_note_id = note.id,
      lateral (select case note_type when 'CREDIT' then -1 else 1 end as sign) effect
    group by 1
  ) notes using (id)
  where ticket_type = 'SALE' and not is_deleted`

/**
 * Days are cut in Bogotá time, so a sale late in the evening stays on its own day rather than
 * falling on the next one in UTC.
 */
const SALES_BY_DAY = sql`
  select (coalesce(sold_at, created_at) at time zone 'America/Bogota')::date, ${NET_SALES}
    and coalesce(sold_at, created_at) ${between(year)}
  group by 1`

const MEASURED: [name: string, road: () => Promise<unknown>, floor: RawBuilder<unknown>, atMost: number][] = [
  [
    "a month's sales report",
    () => getSalesReport({ dateFrom: month.from, dateTo: to }),
    sql`
      select id, ticket_type, ticket_number, sale_number, total, cost, profit, margin, customer_name, created_by,
        is_deleted, created_at, sold_at
      from sale_invoices where created_at ${between(month)} order by created_at desc`,
    4,
  ],
  ["a year's performance", () => getPerformance(year), SALES_BY_DAY, 3],
  ["twelve months compared", () => getComparativeReport({ count: "12", offset: "1" }), SALES_BY_DAY, 3],
  [
    "a year's customer habits",
    () => getCustomerRfm(year),
    sql`
      select customer_id, (created_at at time zone 'America/Bogota')::date, ${NET_SALES}
        and customer_id is not null and created_at ${between(year)}
      group by 1, 2`,
    3,
  ],
  ["the months with sales", getSalesMonths, sql`select count(*) from sale_invoices where not is_deleted`, 3],
]

await withDatabase(async () => {
  console.log(`  filling ${tickets} tickets…`)
  const { owner } = await fillShop({ tickets, days: 3 * 365, customers: 2000, cashiers: 5 })
  setCurrentUser(owner)
  for (const [name, road, floor, atMost] of MEASURED) {
    // The rows are turned into JSON inside the timed work, so a report that returns more than its
    // statement also pays for writing it out.
    const times = await timeByTurns(
      runs,
      async () => JSON.stringify(await road()),
      async () => JSON.stringify((await floor.execute(getDataSource())).rows),
    )
    report(name, { ...times, atMost })
  }
})
