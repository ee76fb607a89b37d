import { sql } from "kysely"
import { BUSINESS_TZ } from "../../../common/business-day.ts"
import type { Bounds } from "../../service-access/rest/date-range.ts"

// An archived purchase still has rows of payments. They count nowhere, since all that money came back.

/** When money came back, the payments of the last day are taken back first, and of those the oldest. */
const rank = (payment: string) =>
  sql`((${sql.ref(`${payment}.created_at`)} at time zone ${sql.lit(BUSINESS_TZ)})::date, -${sql.ref(`${payment}.id`)})`

/**
 * What still counts of a `payment` on a `credit`. A correction gives money back but leaves the rows of the payments: of
 * 100 paid on Monday and 50 on Tuesday, with 30 given back, 100 and 20 count. If somebody then pays 30 from another
 * account, those 30 count in full.
 */
export const standingPaid = (payments: "purchase_payments" | "carrier_payments", document: string) => {
  const paidSoFar = sql`(
    select sum(amount) from ${sql.table(payments)} other
    where other.${sql.ref(document)} = payment.${sql.ref(document)} and ${rank("other")} <= ${rank("payment")})`
  return sql`payment.amount - least(payment.amount, greatest(0, ${paidSoFar} - credit.paid_amount))`
}

/** What carriers were paid within these bounds. */
export const carriersPaid = ({ dateStart, dateEnd }: Bounds) => sql<number>`(
  select coalesce(sum(${standingPaid("carrier_payments", "carrier_credit_id")}), 0) from carrier_payments payment
    join carrier_credits credit on credit.id = payment.carrier_credit_id
    join purchases purchase on purchase.id = credit.purchase_id
  where not purchase.is_deleted and payment.created_at between ${dateStart} and ${dateEnd})`
