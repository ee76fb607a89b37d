import { sql } from "kysely"
import type { Tx } from "../../database/data-source.ts"
import type { Bounds } from "../../service-access/rest/date-range.ts"
import { creditPayments, JOIN_ITS_SALE, MONEY_ROWS, PROFIT_SHARE } from "../money-rows.ts"
import { within } from "../sale-terms.ts"
import type { Taking } from "./takings.ts"

/** Neither profit is rounded. */
export interface CreditTaking extends Taking {
  /** Whether the credit was sold in the same span of days as it was paid. */
  age: "today" | "previous"
  /** With the cost recovered first: how far the payments moved their sale's sum beyond it. A refund moves it back. */
  profitBeyondCost: number
  /** With every payment being cost and profit as its sale is. */
  profitShare: number
}

export async function fetchCreditTakings(tx: Tx, bounds: Bounds): Promise<CreditTaking[]> {
  const { rows } = await sql<CreditTaking>`
    select age, side, bank, sum(amount) as amount, sum(share) as "profitShare",
      sum(greatest(beyond_cost, 0) - greatest(beyond_cost - amount, 0)) as "profitBeyondCost"
    from (
      select case when ${within(sql`sold_at`, bounds)} then 'today' else 'previous' end as age, side, bank, amount,
        case when consolidated.total > 0 then ${PROFIT_SHARE} else 0 end as share,
        earlier.paid - consolidated.cost
          + sum(amount) over (partition by sale_id order by moment rows unbounded preceding) as beyond_cost
      from ${creditPayments(bounds)} money ${JOIN_ITS_SALE},
        lateral (
          select coalesce(sum(amount), 0) as paid from ${MONEY_ROWS} before
          where sale_id = money.sale_id and side is not null and moment < ${bounds.dateStart}
        ) earlier
    ) payments
    group by age, side, bank`.execute(tx)
  return rows
}
