import { sql } from "kysely"
import type { Tx } from "../../database/data-source.ts"
import type { Bounds } from "../../service-access/rest/date-range.ts"
import { creditPayments, JOIN_ITS_SALE, PROFIT_SHARE } from "../money-rows.ts"
import { within } from "../sale-terms.ts"
import type { Taking } from "./takings.ts"

export interface CreditTaking extends Taking {
  /** Whether the credit was sold in the same span of days as it was paid. */
  age: "today" | "previous"
  /** Every payment is cost and profit as its sale is. Not rounded. */
  profit: number
}

export async function fetchCreditTakings(tx: Tx, bounds: Bounds): Promise<CreditTaking[]> {
  const { rows } = await sql<CreditTaking>`
    select case when ${within(sql`sold_at`, bounds)} then 'today' else 'previous' end as age, side, bank,
      sum(amount) as amount, sum(case when consolidated.total > 0 then ${PROFIT_SHARE} else 0 end) as profit
    from ${creditPayments(bounds)} money ${JOIN_ITS_SALE}
    group by age, side, bank`.execute(tx)
  return rows
}
