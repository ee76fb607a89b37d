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

/**
 * The tickets that came after the last one of before last night, by their ids: a wrong clock may have dated them years
 * back. If all older ones are of a single day long ago, the shop began today with an empty battery, and they count too.
 */
const isSince = (lastNight: Date) =>
  sql<boolean>`sale.id > coalesce((
    select id from sale_invoices
    where created_at < ${lastNight} and (
      created_at > ${lastNight}::timestamptz - interval '30 days'
      or created_at > (select min(created_at) from sale_invoices) + interval '1 day')
    order by created_at desc, id desc limit 1), 0)`

/**
 * Today's sales, and the orders since last night, that the acting user may see, newest first. It is one query, since
 * each till asks every few seconds.
 */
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
      "sale.notes",
      "credit.status as creditStatus",
      "consolidated.total",
      "consolidated.cost",
    ])
    .where((is) =>
      is.or([
        is.and([
          is("sale.ticket_type", "=", "SALE"),
          is("sale.created_at", ">=", midnight),
          is("sale.created_at", "<", startOfDay(daysBefore(today, -1))),
        ]),
        is.and([is("sale.ticket_type", "=", "ORDER"), isSince(lastNight)]),
      ]),
    )
    .where("sale.is_deleted", "=", false)
    .$if(authorId !== null, (query) => query.where("sale.created_by_id", "=", authorId))
    .$if(mode === "orders_only", (query) => query.where("sale.ticket_type", "=", "ORDER"))
    .$if(mode === "sales_only", (query) => query.where("sale.ticket_type", "=", "SALE"))
    .$if(mode === "credit_only", (query) => query.where("credit.id", "is not", null))
    .$if(mode === "orders_first", (query) => query.orderBy(sql`sale.ticket_type = 'ORDER'`, "desc"))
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

/**
 * The ticket of the last customer whom the acting user served, unless it is voided: the one to print again. It may be a
 * colleague's order that this user collected. The keys of sales and payments name the user, and their ids give the
 * order even where a clock was wrong. Scripts send no keys: then the latest event counts that has this
 * user's name, on a ticket that this user made or collected.
 */
export async function getLastTicketByUser(): Promise<{ id: number } | undefined> {
  const { user_id, full_name } = getCurrentUser()
  const served = getDataSource()
    .selectFrom("operation_idempotency_keys as work")
    .innerJoin("sale_invoices as sale", "sale.id", "work.reference_id")
    .select("sale.id")
    .where("work.reference_type", "=", "sale_invoice")
    .where("work.created_by_id", "=", user_id)
    .where("sale.is_deleted", "=", false)
    .orderBy("work.id", "desc")
    .limit(1)
  const byTimeline = getDataSource()
    .selectFrom("sale_status_history as event")
    .innerJoin("sale_invoices as sale", "sale.id", "event.sale_invoice_id")
    .select("sale.id")
    .where("event.created_by", "=", full_name)
    .where((is) =>
      is.or([
        is("sale.created_by_id", "=", user_id),
        is.exists(
          is
            .selectFrom("sale_payments as payment")
            .whereRef("payment.invoice_id", "=", "sale.id")
            .where("payment.created_by_id", "=", user_id),
        ),
      ]),
    )
    .where("sale.is_deleted", "=", false)
    .orderBy("event.id", "desc")
    .limit(1)
  return (await served.executeTakeFirst()) ?? byTimeline.executeTakeFirst()
}
