import { sql } from "kysely"
import type { TicketListRow, TicketsListMode } from "../../../common/sales/ticket-list.ts"
import { FINAL_CONSUMER } from "../../../common/sales/ticket-view.ts"
import { getDataSource } from "../../database/data-source.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { resolveSalesScopeUserId } from "../../identity/rights.ts"

/** The till's day is that of the clock on the wall of this machine. */
function today(): [Date, Date] {
  const start = Temporal.Now.zonedDateTimeISO().startOfDay()
  return [new Date(start.epochMilliseconds), new Date(start.add({ days: 1 }).epochMilliseconds)]
}

const NOTE_SIGN = sql`case note.note_type when 'DEBIT' then 1 else -1 end`

const TOTAL_AFTER_NOTES = sql<number>`ticket.total + coalesce((
  select sum(${NOTE_SIGN} * note.total) from credit_notes note where note.original_invoice_id = ticket.id), 0)`

const COST_AFTER_NOTES = sql<number>`ticket.cost + coalesce((
  select sum(${NOTE_SIGN} * line.cost * line.quantity)
  from credit_notes note join credit_note_lines line on line.credit_note_id = note.id
  where note.original_invoice_id = ticket.id), 0)`

/** Today's tickets that the acting user may see, newest first. Every till asks every few seconds: one query. */
export async function getTickets(limit = 50, mode: TicketsListMode = "mixed"): Promise<TicketListRow[]> {
  const authorId = await resolveSalesScopeUserId()
  const [start, end] = today()
  const rows = await getDataSource()
    .selectFrom("sale_invoices as ticket")
    .leftJoin("sale_credits as credit", "credit.invoice_id", "ticket.id")
    .select([
      "ticket.id",
      "ticket.ticket_type as ticketType",
      "ticket.ticket_number as ticketNumber",
      "ticket.sale_number as saleNumber",
      "ticket.customer_name as customerName",
      "ticket.created_at as createdAt",
      "credit.status as creditStatus",
      TOTAL_AFTER_NOTES.as("total"),
      COST_AFTER_NOTES.as("cost"),
    ])
    .where("ticket.created_at", ">=", start)
    .where("ticket.created_at", "<", end)
    .where("ticket.is_deleted", "=", false)
    .$if(authorId !== null, (query) => query.where("ticket.created_by_id", "=", authorId))
    .$if(mode === "orders_only", (query) => query.where("ticket.ticket_type", "=", "ORDER"))
    .$if(mode === "sales_only", (query) => query.where("ticket.ticket_type", "=", "SALE"))
    .$if(mode === "credit_only", (query) => query.where("credit.id", "is not", null))
    .$if(mode === "orders_first", (query) => query.orderBy(sql`ticket.ticket_type = 'ORDER'`, "desc"))
    .orderBy("ticket.created_at", "desc")
    .orderBy("ticket.id", "desc")
    .limit(limit)
    .execute()
  return rows.map((row) => {
    const profit = row.total - row.cost
    return {
      ...row,
      profit,
      margin: row.total > 0 ? (profit / row.total) * 100 : 0,
      isCredit: row.creditStatus !== null,
      customerName: row.customerName || FINAL_CONSUMER,
      synced: true,
      createdAt: row.createdAt.toISOString(),
    }
  })
}

/** The newest order or sale of the acting user that is not voided: the one to print again. */
export const getLastTicketByUser = (): Promise<{ id: number } | undefined> =>
  getDataSource()
    .selectFrom("sale_invoices")
    .select("id")
    .where("created_by_id", "=", getCurrentUser().user_id)
    .where("is_deleted", "=", false)
    .orderBy("created_at", "desc")
    .orderBy("id", "desc")
    .limit(1)
    .executeTakeFirst()
