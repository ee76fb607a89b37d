import { type RawBuilder, sql } from "kysely"
import type { Tx } from "../../database/data-source.ts"

/**
 * When a payment that had to wait was taken. The till says how long it has waited, and no time, since its clock may be
 * wrong. The payment is never older than its order.
 */
const momentOf = (invoiceId: number, waitedMs: number): RawBuilder<Date> => sql<Date>`greatest(
  now() - ${waitedMs} * interval '1 millisecond',
  (select created_at from sale_invoices where id = ${invoiceId}))`

/** A request written by hand could name any age. So a rule that is older than this holds for every payment. */
const LONGEST_WAIT_MS = 7 * 24 * 60 * 60 * 1000

/** Whether a payment was taken before one of the settings was changed: goods that have left obey no newer rule. */
export async function wasTakenBefore(
  tx: Tx,
  settings: readonly string[],
  invoiceId: number,
  waitedMs: number | undefined,
): Promise<boolean> {
  if (!waitedMs) return false
  const newer = await tx
    .selectFrom("app_settings")
    .select("key")
    .where("key", "in", settings)
    .where("updated_at", ">", momentOf(invoiceId, Math.min(waitedMs, LONGEST_WAIT_MS)))
    .executeTakeFirst()
  return newer !== undefined
}

/**
 * Dates a payment back that a till took without the network: it counts on the day on which the money was in the drawer.
 * The order had no payment before, so all its rows of money belong to this one.
 */
export async function dateBack(tx: Tx, invoiceId: number, waitedMs: number): Promise<void> {
  const moment = momentOf(invoiceId, waitedMs)
  await sql`
    with
      events as (
        update sale_status_history set created_at = ${moment}
        where sale_invoice_id = ${invoiceId} and created_at >= now()),
      credits as (update sale_credits set created_at = ${moment} where invoice_id = ${invoiceId}),
      cash as (
        update cash_register_log set created_at = ${moment}
        where payment_id in (select id from sale_payments where invoice_id = ${invoiceId})),
      transfers as (
        update financial_movements set created_at = ${moment}
        where created_at = now()
          and reference_code in (select uuid from sale_payments where invoice_id = ${invoiceId})),
      payments as (update sale_payments set created_at = ${moment} where invoice_id = ${invoiceId})
    update sale_invoices set sold_at = ${moment} where id = ${invoiceId}`.execute(tx)
}
