/*
 * Lists the credits of live sales, newest sale first, and sums them up. The search, the status and
 * the dates become conditions of a single statement, and the summary is worked out in memory from
 * the rows it returned, so it follows the same filters as the list.
 */
import { sql } from "kysely"
import { sum } from "../../../common/amounts.ts"
import type { CreditStatus } from "../../../common/enumerations.ts"
import type { CreditsReportData, CreditsReportRow } from "../../../common/reports/credits-report.ts"
import { getDataSource } from "../../database/data-source.ts"
import { isoTextOf } from "../../database/iso-moments.ts"
import { parseDateRange, parseOptionalDay } from "../../service-access/rest/date-range.ts"
import { matchingSearch } from "../../service-access/rest/list-filters.ts"
import { isOverdue, LIVE_SALE, STILL_OWED, within } from "../sale-terms.ts"
import { CUSTOMER_NAME, matchingTicket } from "../ticket-heading.ts"

/**
 * OWED and OVERDUE stand for conditions of their own. Other values are compared with the column as
 * text, so an unknown one such as "paid" matches no row instead of being an error.
 */
function inStatus(status: unknown) {
  if (!status || status === "ALL") return sql`true`
  if (status === "OWED") return STILL_OWED
  if (status === "OVERDUE") return isOverdue()
  return sql`credit.status::text = ${status}`
}

/** Also by the name that the customer has now: the list of customers leads here with it. */
const matchingDebtor = (search: unknown) => sql`(${matchingTicket(search)}
  or sale.customer_id in (select id from customers where ${matchingSearch({ search }, ["name"])}))`

export async function getCreditsReport(query: Record<string, unknown>): Promise<CreditsReportData> {
  // The span applies if both ends are given. One alone is still parsed, so a malformed day is
  // refused, but it filters nothing. The days are those of the sale, not of the due date.
  const [from, to] = [parseOptionalDay(query.dateFrom), parseOptionalDay(query.dateTo)]
  const { rows: credits } = await sql<CreditsReportRow>`
    select sale.id, credit.id as "creditId", sale.ticket_number as "ticketNumber", sale.sale_number as "saleNumber",
      ${CUSTOMER_NAME} as "customerName", nullif(sale.created_by, '') as "createdBy", true as synced,
      ${isoTextOf(sql`sale.created_at`)} as "createdAt", credit.total_amount as "totalAmount",
      credit.paid_amount as "paidAmount", credit.balance, credit.status, credit.due_date as "dueDate"
    from sale_credits credit join sale_invoices sale on sale.id = credit.invoice_id
    where ${LIVE_SALE} and ${matchingDebtor(query.search)} and ${inStatus(query.status)}
      and ${from && to ? within(sql`sale.created_at`, parseDateRange(from, to)) : sql`true`}
    order by sale.created_at desc, sale.id desc`.execute(getDataSource())
  const countOf = (status: CreditStatus) => credits.filter((credit) => credit.status === status).length
  // Adds with the shared helper and converts to a number once, at the end: 1000 and 500.25 paid
  // make 1500.25.
  const totalOf = (figure: "totalAmount" | "paidAmount" | "balance") =>
    sum(credits.map((credit) => credit[figure])).toNumber()
  return {
    credits,
    summary: {
      total_credits_count: credits.length,
      pending_count: countOf("PENDING"),
      partial_count: countOf("PARTIAL"),
      paid_count: countOf("PAID"),
      total_amount: totalOf("totalAmount"),
      total_paid: totalOf("paidAmount"),
      total_balance: totalOf("balance"),
    },
  }
}
