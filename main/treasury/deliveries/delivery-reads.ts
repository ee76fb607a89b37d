/*
 * Reads deliveries for the list, for a single view and for a sale, and gathers what a new delivery
 * can take over from its sale. The delivery reads share one base query, newest first, and turn
 * their dates into ISO text before answering. Voided deliveries are hidden from the list by
 * default and from the lookup by sale, but can still be opened by their id.
 */
import { sql } from "kysely"
import { notFound } from "../../../common/business-error.ts"
import type { DeliveryPrefill, DeliveryView } from "../../../common/treasury/deliveries.ts"
import { getDataSource } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import { createdWithin, matchingSearch } from "../../service-access/rest/list-filters.ts"
import { readId } from "../../service-access/rest/request-values.ts"

/**
 * The id breaks ties between deliveries created at the same moment, which keeps the order stable.
 */
const newestFirst = () =>
  getDataSource().selectFrom("deliveries").selectAll().orderBy("created_at", "desc").orderBy("id", "desc")

export async function listDeliveries(query: Record<string, unknown>): Promise<DeliveryView[]> {
  const { include_archived, company_id, payment_method } = query
  // Filters that are absent or empty are skipped. A company id that cannot be read becomes 0,
  // which no created delivery carries, so the list comes back empty and not unfiltered.
  const deliveries = await newestFirst()
    .$if(include_archived !== "true", (rows) => rows.where("is_archived", "=", false))
    .$if(Boolean(company_id), (rows) => rows.where("delivery_company_id", "=", readId(company_id) ?? 0))
    .$if(Boolean(payment_method), (rows) =>
      rows.where(sql<boolean>`payment_method = ${String(payment_method)}`),
    )
    .where(createdWithin(query))
    .where(
      matchingSearch(query, [
        "recipient_name",
        "destination_address",
        "ticket_number",
        "delivery_company_name",
      ]),
    )
    .execute()
  return deliveries.map(withIsoMoments)
}

export async function getDelivery(id: number): Promise<DeliveryView> {
  const delivery = await newestFirst().where("id", "=", id).executeTakeFirst()
  if (!delivery) throw notFound("Domicilio no encontrado.")
  return withIsoMoments(delivery)
}

/** The newest that is not voided. */
export async function getDeliveryByInvoice(invoiceId: number): Promise<DeliveryView | null> {
  // A sale can have several deliveries, for instance a new one after a void; the order of the base
  // query makes the limit pick the latest.
  const delivery = await newestFirst()
    .where("invoice_id", "=", invoiceId)
    .where("is_archived", "=", false)
    .limit(1)
    .executeTakeFirst()
  // Having no delivery is a normal answer for a sale, so this gives null where the lookup by id
  // throws.
  return delivery ? withIsoMoments(delivery) : null
}

/** The number on the receipt that goes along; an order has none yet. */
export const RECEIPT_NUMBER = sql<string>`coalesce(sale.sale_number, sale.ticket_number)`

export async function getDeliveryPrefill(invoiceId: number): Promise<DeliveryPrefill> {
  // The left join keeps sales without a customer: their name comes from the sale itself, the
  // address is null and has_customer is false. With a linked customer, the customer's current name
  // wins over the one on the sale.
  const prefill = await getDataSource()
    .selectFrom("sale_invoices as sale")
    .leftJoin("customers as customer", "customer.id", "sale.customer_id")
    .select(({ fn }) => [
      "sale.id as invoice_id",
      RECEIPT_NUMBER.as("ticket_number"),
      fn.coalesce("customer.name", "sale.customer_name").as("customer_name"),
      "customer.address as customer_address",
      sql<boolean>`customer.id is not null`.as("has_customer"),
    ])
    .where("sale.id", "=", invoiceId)
    .executeTakeFirst()
  if (!prefill) throw notFound("Venta no encontrada.")
  return prefill
}
