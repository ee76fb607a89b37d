import { sql } from "kysely"
import type { CustomerProductHistory, CustomerSalesHistory } from "../../../common/access/customers.ts"
import { marginOf, sum } from "../../../common/amounts.ts"
import { getDataSource } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"

/** Orders and sales alike, newest first. */
const ticketsOf = (customerId: number) =>
  getDataSource()
    .selectFrom("sale_invoices as sale")
    .where("sale.customer_id", "=", customerId)
    .where("sale.is_deleted", "=", false)
    .orderBy("sale.created_at", "desc")
    .orderBy("sale.id", "desc")

const TICKET_NUMBER = sql<string>`coalesce(nullif(sale.sale_number, ''), sale.ticket_number)`

export async function getCustomerSalesHistory(customerId: number): Promise<CustomerSalesHistory> {
  const tickets = await ticketsOf(customerId)
    .leftJoin("sale_credits as credit", "credit.invoice_id", "sale.id")
    .select([
      "sale.id",
      TICKET_NUMBER.as("invoiceNumber"),
      "credit.status as creditStatus",
      "sale.ticket_type as ticketType",
      "sale.total",
      "sale.cost",
      "sale.profit",
      "sale.margin",
      "sale.created_at as createdAt",
      sql<string>`coalesce(sale.created_by, '')`.as("createdBy"),
      sql<number>`coalesce(credit.balance, 0)`.as("creditBalance"),
      sql<number>`coalesce(credit.paid_amount, 0)`.as("creditPaid"),
      sql<number>`coalesce(credit.total_amount, 0)`.as("creditTotal"),
      sql<string[]>`array(select name from sale_invoice_lines where invoice_id = sale.id order by id)`.as(
        "productNames",
      ),
      sql<string | null>`(
        select payment_method from sale_payments where invoice_id = sale.id and not is_voided order by id limit 1
      )`.as("firstMethod"),
      // As the list of sales has it: a payment that was reversed is owed again.
      sql<boolean>`sale.total > (
        select coalesce(sum(amount_due), 0) from sale_payments where invoice_id = sale.id and not is_voided
      )`.as("isOwed"),
    ])
    .execute()
  const totalOf = (field: "total" | "profit" | "cost") =>
    sum(tickets.map((ticket) => ticket[field])).toNumber()
  const totalSales = totalOf("total")
  const totalProfit = totalOf("profit")
  return {
    invoices: tickets.map(({ firstMethod, isOwed, ticketType, ...ticket }) => {
      const onCredit = ticket.creditStatus !== null || firstMethod === "CREDIT"
      return {
        ...withIsoMoments(ticket),
        paymentType: onCredit ? "CREDITO" : "CONTADO",
        // An order becomes a sale when it is collected.
        isPaid: onCredit ? ticket.creditStatus === "PAID" : ticketType !== "ORDER" && !isOwed,
      }
    }),
    summary: {
      salesCount: tickets.length,
      totalSales,
      totalProfit,
      totalCost: totalOf("cost"),
      averageMargin: marginOf(totalProfit, totalSales),
    },
  }
}

const LATEST_TICKETS = 20

export async function getCustomerProductHistory(customerId: number): Promise<CustomerProductHistory> {
  const lines = await getDataSource()
    .selectFrom(ticketsOf(customerId).selectAll().limit(LATEST_TICKETS).as("sale"))
    .innerJoin("sale_invoice_lines as line", "line.invoice_id", "sale.id")
    .select([
      "line.name as productName",
      "line.quantity",
      "line.price",
      "line.profit",
      "line.margin",
      TICKET_NUMBER.as("ticketNumber"),
      "sale.id as invoiceId",
      "sale.created_at as createdAt",
      "sale.ticket_type as ticketType",
    ])
    .orderBy("sale.created_at", "desc")
    .orderBy("sale.id", "desc")
    .orderBy("line.id")
    .execute()
  return { lines: lines.map(withIsoMoments) }
}
