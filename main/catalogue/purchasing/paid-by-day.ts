import { sql } from "kysely"
import { Decimal } from "../../../common/amounts.ts"
import type { PaymentMethod } from "../../../common/enumerations.ts"
import type { Tx } from "../../database/data-source.ts"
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

export interface PurchaseRefund {
  purchase_id: number
  is_freight: boolean
  amount: number
}

/** Writes down money that came back. It comes off the way in which was paid last, cash or transfer, then off the other. */
export async function writeRefund(tx: Tx, { amount, ...side }: PurchaseRefund): Promise<void> {
  const { rows } = await sql<{ payment_method: PaymentMethod; paid: number }>`
    select payment_method, sum(amount) as paid from ${MOVED}
    where purchase_id = ${side.purchase_id} and is_freight = ${side.is_freight}
    group by payment_method having sum(amount) > 0
    order by max(created_at) filter (where amount > 0) desc, payment_method`.execute(tx)
  let left = new Decimal(amount)
  for (const { payment_method, paid } of rows) {
    const share = Decimal.min(left, paid)
    if (share.lte(0)) return
    left = left.minus(share)
    await tx
      .insertInto("purchase_refunds")
      .values({ ...side, payment_method, amount: share.toNumber() })
      .execute()
  }
}
