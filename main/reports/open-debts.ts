/*
 * Adds up the credits that are still owed, leaving out those of voided sales.
 */
import { sql } from "kysely"
import type { PendingCreditsTotals } from "../../common/reports/daily-closure.ts"
import type { Tx } from "../database/data-source.ts"
import { STILL_OWED } from "./sale-terms.ts"

/** What customers owe now, whenever they bought. */
export async function fetchTotalPendingCredits(tx: Tx): Promise<PendingCreditsTotals> {
  const { rows } = await sql<PendingCreditsTotals>`
    select count(*), coalesce(sum(credit.total_amount), 0) as "totalAmount",
      coalesce(sum(credit.paid_amount), 0) as "paidAmount", coalesce(sum(credit.balance), 0) as balance
    from sale_credits credit where ${STILL_OWED}`.execute(tx)
  // An aggregate without grouping gives one row even when nobody owes anything, and `coalesce`
  // makes its sums 0.
  return rows[0]!
}
