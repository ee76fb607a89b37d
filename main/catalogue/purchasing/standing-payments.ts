import { sql } from "kysely"
import { BUSINESS_TZ } from "../../../common/business-day.ts"
import type { Bounds } from "../../service-access/rest/date-range.ts"

// An archived purchase keeps its payments' rows, but all that money came back: they count nowhere.

/** The order in which the payments of a document keep standing: those of earlier days first, on one day the newest. */
const rank = (payment: string) =>
  sql`((${sql.ref(`${payment}.created_at`)} at time zone ${sql.lit(BUSINESS_TZ)})::date, -${sql.ref(`${payment}.id`)})`

/**
 * What still stands of a `payment` on a `credit`. A correction gives money back and leaves the rows of the payments as
 * they are. It changes no earlier day, and who then pays again, from another account, has paid from that one.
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
