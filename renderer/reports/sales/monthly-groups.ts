import { addStoredMoney, percentOf } from "../../../common/amounts.ts"
import { capitalize, formatDayText, formatInBogota } from "../../../common/formats/date-time.ts"
import { daysOfMonth, formatMonthLabel, type MonthText } from "../../../common/formats/months.ts"
import type { SalesReportRow } from "../../../common/reports/sales-report.ts"
import { isSaleRow, notesByTicket } from "./sales-rows.ts"

export interface MonthlySalesGroup {
  key: MonthText
  /** "Marzo 2025" */
  label: string
  /** "01 – 31 mar", whatever days the report holds. */
  rangeLabel: string
  total: number
  profit: number
  margin: number
  count: number
}

/**
 * The same sales that the report's summary counts, by the month in which they were registered: those that stand,
 * each with all its notes. Newest month first.
 */
export function buildMonthlyGroups(
  tickets: readonly SalesReportRow[],
  includeOrders = false,
): MonthlySalesGroup[] {
  const notes = notesByTicket(tickets)
  const counted = tickets.filter((row) => isSaleRow(row, includeOrders) && !row.isDeleted)
  const months = Map.groupBy(counted, ({ createdAt }) => formatInBogota(createdAt, "YYYY-MM"))
  return [...months]
    .sort(([a], [b]) => (a < b ? 1 : -1))
    .map(([key, sales]) => {
      const rows = sales.flatMap((sale) => [sale, ...(notes.get(sale.id) ?? [])])
      const total = addStoredMoney(rows.map((row) => row.consolidatedTotal))
      const profit = addStoredMoney(rows.map((row) => row.profit))
      return {
        key,
        label: capitalize(formatMonthLabel(key)),
        rangeLabel: `01 – ${formatDayText(daysOfMonth(key).to, "DD MMM")}`,
        total,
        profit,
        margin: percentOf(profit, total),
        count: sales.length,
      }
    })
}
