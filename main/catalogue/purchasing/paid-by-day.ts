import { sql } from "kysely"
import type { Bounds } from "../../service-access/rest/date-range.ts"

/**
 * What was paid for purchases, less what came back: each counts on its own day, so that no later correction or archive
 * changes a day that is over. Of 500 paid on Monday and 200 given back on Tuesday, Monday has 500 and Tuesday -200.
 */
const MOVED = sql`(
  select purchase_id, false as is_freight, payment_method, amount, created_at from purchase_payments
  union all
  select purchase_id, true, (case payment_method when 'BANK' then 'TRANSFER' else 'CASH' end)::payment_method,
    amount, payment.created_at
  from carrier_payments payment join carrier_credits credit on credit.id = carrier_credit_id
  union all
  select purchase_id, is_freight, payment_method, -amount, created_at from purchase_refunds) moved`

const movedWithin = (kind: ReturnType<typeof sql>, { dateStart, dateEnd }: Bounds) => sql<number>`(
  select coalesce(sum(amount), 0) from ${MOVED} where ${kind} and created_at between ${dateStart} and ${dateEnd})`

export const carriersPaid = (bounds: Bounds) => movedWithin(sql`is_freight`, bounds)

export const suppliersPaid = (method: "CASH" | "TRANSFER", bounds: Bounds) =>
  movedWithin(sql`not is_freight and payment_method = ${method}`, bounds)
