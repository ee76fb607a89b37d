import { sql } from "kysely"
import type { OperationType, TicketType } from "../../../common/enumerations.ts"
import type {
  BriefSalesSummary,
  DashboardSales,
  SalesMonths,
  SalesReport,
  SalesReportRow,
} from "../../../common/reports/sales-report.ts"
import { giveWay } from "../../database/restore-flag.ts"
import { isIncludeOrdersInReportsEnabled } from "../../database/shop/business-settings.ts"
import { inSnapshot } from "../../database/transaction.ts"
import { resolveSalesScopeUserId } from "../../identity/rights.ts"
import { businessTimeOf, LIVE_ORDER, LIVE_SALE, SALE_MOMENT } from "../sale-terms.ts"
import { fetchListedSales, type ListedTicket, madeBy } from "./listed-sales.ts"
import { parseSalesCriteria } from "./sales-criteria.ts"
import { briefNoteRow, briefTicketRow, netOf, noteRow, ticketRow } from "./sales-rows.ts"

type Query = Record<string, unknown>

const TICKETS_AT_ONCE = 200

/** A note counts with its ticket alone, so that two months add up to what both together give. */
function summarize(tickets: ListedTicket[], includeOrders: boolean): BriefSalesSummary {
  const live = tickets.filter((ticket) => !ticket.is_deleted)
  const ofType = (type: TicketType) => live.filter((ticket) => ticket.ticket_type === type)
  const countWith = (operation: OperationType) =>
    live.filter(({ notes }) => notes.some((note) => note.operation_type === operation)).length
  const { total, cost, profit, margin } = netOf(includeOrders ? live : ofType("SALE"))
  return {
    total_sales_count: ofType("SALE").length,
    total_orders_count: ofType("ORDER").length,
    total_voided_count: tickets.length - live.length,
    total_partial_void_count: countWith("PARTIAL_VOID"),
    total_debit_note_count: countWith("ADDITION"),
    total_revenue: total,
    total_cost: cost,
    total_profit: profit,
    average_margin: margin,
  }
}

/** Of the tickets that the acting user may see. */
export async function getSalesReport(query: Query): Promise<SalesReport> {
  const criteria = parseSalesCriteria(query)
  const authorId = await resolveSalesScopeUserId()
  const { tickets, orphans, includeOrders } = await inSnapshot(async (tx) => ({
    ...(await fetchListedSales(tx, criteria, authorId)),
    includeOrders: await isIncludeOrdersInReportsEnabled(tx),
  }))
  const rows: SalesReportRow[] = []
  for (const [place, ticket] of tickets.entries()) {
    // A month has thousands of rows, and meanwhile no till would be answered.
    if (place % TICKETS_AT_ONCE === 0) await giveWay()
    rows.push(ticketRow(ticket), ...ticket.notes.map(noteRow))
  }
  for (const note of orphans) rows.push(noteRow(note))
  await giveWay()
  return {
    tickets: rows,
    summary: {
      ...summarize(tickets, includeOrders),
      total_notes_count: rows.length - tickets.length,
      include_orders_in_reports: includeOrders,
    },
  }
}

/** A ticket's row holds all its notes already, so only those of these days are shown beside it. */
export async function getDashboardSales({
  dateFrom,
  dateTo,
  noteFilter,
  showDeleted,
}: Query): Promise<DashboardSales> {
  const criteria = parseSalesCriteria({ dateFrom, dateTo, noteFilter, showDeleted })
  const { tickets, orphans } = await inSnapshot((tx) => fetchListedSales(tx, criteria, null))
  const rows = tickets.flatMap((ticket) => [
    briefTicketRow(ticket, netOf([ticket])),
    ...ticket.notes.filter((note) => note.is_of_these_days).map(briefNoteRow),
  ])
  return { tickets: rows.concat(orphans.map(briefNoteRow)), summary: summarize(tickets, false) }
}

/** The months in which the acting user has a statement to ask for. It groups by exactly what is indexed. */
export async function getSalesMonths(): Promise<SalesMonths> {
  const authorId = await resolveSalesScopeUserId()
  const { rows } = await inSnapshot(async (tx) =>
    sql<SalesMonths["months"][number]>`
      select to_char(start, 'YYYY-MM') as month, count as "salesCount" from (
        select date_trunc('month', ${businessTimeOf(SALE_MOMENT)}) as start, count(*)
        from sale_invoices sale
        where (${LIVE_SALE} or ${await isIncludeOrdersInReportsEnabled(tx)} and ${LIVE_ORDER})
          and ${madeBy("sale", authorId)}
        group by 1
      ) months order by start`.execute(tx),
  )
  return { months: rows }
}
