/*
 * Answers the two dashboard reports that set sales against expenses over a range of days. Both
 * check the range first, which yields the bounds their SQL filters on, and both take their sales
 * from `soldRows`. The performance report gives a credit in full on the day of its sale, while the
 * expense impact replaces credit sales by the payments on them.
 */
import { sql } from "kysely"
import { addMoney, marginOf } from "../../../common/amounts.ts"
import type { DateRange } from "../../../common/formats/date-ranges.ts"
import type {
  ExpenseImpactSummary,
  PerformanceFigures,
  PerformanceReport,
} from "../../../common/reports/performance.ts"
import { getDataSource } from "../../database/data-source.ts"
import { isIncludeOrdersInReportsEnabled } from "../../database/shop/business-settings.ts"
import { inSnapshot } from "../../database/transaction.ts"
import { parseDateRange } from "../../service-access/rest/date-range.ts"
import { creditPaymentShares } from "../money-rows.ts"
import { everyDay, expensesByDay } from "./daily-series.ts"
import { soldRows } from "./sold-rows.ts"

/**
 * Turns the null of an unmatched day or an empty sum into 0. The text goes into the query
 * unescaped, so pass literals from this code, never input.
 */
const inCents = (figure: string) => sql`round(coalesce(${sql.raw(figure)}, 0), 2)`

/**
 * The left joins from `everyDay` keep a row for days without sales or expenses. `credits` and
 * `orders` are parts of `sales`, not additions to it.
 */
export async function getPerformance(range: DateRange): Promise<PerformanceReport> {
  const bounds = parseDateRange(range.from, range.to)
  const { rows: series } = await inSnapshot(async (tx) =>
    sql<PerformanceReport["series"][number]>`
      select date, ${inCents("sales")} as sales, ${inCents("profit")} as profit, ${inCents("expenses")} as expenses,
        ${inCents("credits")} as credits, ${inCents("orders")} as orders
      from ${everyDay(range)} days
        left join (
          select date, sum(sales) as sales, sum(profit) as profit,
            sum(sales) filter (where on_credit) as credits, sum(sales) filter (where is_order) as orders
          from ${soldRows([bounds], { includeOrders: await isIncludeOrdersInReportsEnabled(tx) })} sold
          group by date
        ) sold using (date)
        left join ${expensesByDay(bounds)} spent using (date)
      order by date`.execute(tx),
  )
  const totalOf = (figure: keyof PerformanceFigures) => addMoney(...series.map((day) => day[figure]))
  // The margin comes from the summed figures, not from an average of the days.
  const [sales, profit] = [totalOf("sales"), totalOf("profit")]
  return {
    ...range,
    series,
    totals: {
      sales,
      profit,
      expenses: totalOf("expenses"),
      credits: totalOf("credits"),
      orders: totalOf("orders"),
      margin: marginOf(profit, sales),
    },
  }
}

export async function getExpenseImpact(range: DateRange): Promise<ExpenseImpactSummary> {
  const bounds = parseDateRange(range.from, range.to)
  const { rows } = await sql<Omit<ExpenseImpactSummary, keyof DateRange>>`
    select ${inCents("sum(sales)")} as sales, ${inCents("sum(profit)")} as profit,
      (select ${inCents("sum(expenses)")} from ${expensesByDay(bounds)} spent) as expenses,
      ${inCents("sum(cost)")} as cost
    from (
      select sales, cost, profit from ${soldRows([bounds])} sold where not on_credit
      union all
      select amount, cost_share, profit_share from ${creditPaymentShares(bounds)} shares
    ) collected`.execute(getDataSource())
  // Sums without a `group by` give exactly one row, even over no sales.
  return { ...range, ...rows[0]! }
}
