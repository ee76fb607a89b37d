import { sql } from "kysely"
import { businessToday, daysBefore, startOfDay } from "../../../common/business-day.ts"
import {
  OPEN_ORDERS_STAY_MS,
  type TicketListRow,
  type TicketsListMode,
} from "../../../common/sales/ticket-list.ts"
import { FINAL_CONSUMER } from "../../../common/sales/ticket-view.ts"
import { getDataSource } from "../../database/data-source.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { resolveSalesScopeUserId } from "../../identity/rights.ts"
import { CONSOLIDATED } from "./consolidated-sale.ts"

/** Today's tickets, and last night's orders, that the acting user may see, newest first. Every till asks every few seconds: one query. */
export async function getTickets(limit = 50, mode: TicketsListMode = "mixed"): Promise<TicketListRow[]> {
  const authorId = await resolveSalesScopeUserId()
  const today = businessToday()
  const midnight = startOfDay(today)
  const lastNight = new Date(Math.min(midnight.getTime(), Date.now() - OPEN_ORDERS_STAY_MS))
  const rows = await getDataSource()
    .selectFrom("sale_invoices as sale")
    .leftJoin("sale_credits as credit", "credit.invoice_id", "sale.id")
    .crossJoinLateral(CONSOLIDATED.as("consolidated"))
    .select([
      "sale.id",
      "sale.ticket_type as ticketType",
      "sale.ticket_number as ticketNumber",
      "sale.sale_number as saleNumber",
      "sale.customer_name as customerName",
      "sale.created_at as createdAt",
      "credit.status as creditStatus",
      "consolidated.total",
      "consolidated.cost",
    ])
    .where("sale.created_at", ">=", lastNight)
    .where((is) => is.or([is("sale.created_at", ">=", midnight), is("sale.ticket_type", "=", "ORDER")]))
    .where("sale.created_at", "<", startOfDay(daysBefore(today, -1)))
    .where("sale.is_deleted", "=", false)
    .$if(authorId !== null, (query) => query.where("sale.created_by_id", "=", authorId))
    .$if(mode === "orders_only", (query) => query.where("sale.ticket_type", "=", "ORDER"))
    .$if(mode === "sales_only", (query) => query.where("sale.ticket_type", "=", "SALE"))
    .$if(mode === "credit_only", (query) => query.where("credit.id", "is not", null))
    .$if(mode === "orders_first", (query) => query.orderBy(sql`sale.ticket_type = 'ORDER'`, "desc"))
    .orderBy("sale.created_at", "desc")
    .orderBy("sale.id", "desc")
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

/** The newest order or sale of the acting user that is not voided: the one to print again. A clock may have been wrong. */
export const getLastTicketByUser = (): Promise<{ id: number } | undefined> =>
  getDataSource()
    .selectFrom("sale_invoices")
    .select("id")
    .where("created_by_id", "=", getCurrentUser().user_id)
    .where("is_deleted", "=", false)
    .orderBy("id", "desc")
    .limit(1)
    .executeTakeFirst()
