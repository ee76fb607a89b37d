import { sql } from "kysely"
import { Decimal } from "../../common/amounts.ts"
import type { Tx } from "../database/data-source.ts"
import { JOIN_CONSOLIDATED } from "../sales/tickets/consolidated-sale.ts"
import type { Bounds } from "../service-access/rest/date-range.ts"
import { creditPaymentShares } from "./money-rows.ts"
import {
  LIVE_ORDER,
  LIVE_SALE,
  NET_PROFIT,
  ON_CREDIT,
  soldWithin,
  VARIABLE_EXPENSE,
  within,
} from "./sale-terms.ts"

/** What was earned in a span of days once its expenses are paid; not rounded. */
export async function fetchRealProfit(tx: Tx, bounds: Bounds, includeOrders: boolean): Promise<Decimal> {
  const { rows } = await sql<{ profit: string }>`
    select coalesce(sum(profit), 0)::text as profit from (
      select sum(${NET_PROFIT}) as profit
      from sale_invoices sale ${JOIN_CONSOLIDATED}
      where ${LIVE_SALE} and not ${ON_CREDIT} and ${soldWithin(bounds)}
      union all
      select sum(profit_share) from ${creditPaymentShares(bounds)} shares
      union all
      select sum(sale.total - sale.cost) from sale_invoices sale
      where ${includeOrders} and ${LIVE_ORDER} and ${soldWithin(bounds)}
      union all
      select -sum(amount) from expenses expense where ${VARIABLE_EXPENSE} and ${within(sql`created_at`, bounds)}
    ) parts`.execute(tx)
  return new Decimal(rows[0]!.profit)
}
