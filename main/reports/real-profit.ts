import { sql } from "kysely"
import { roundMoney } from "../../common/amounts.ts"
import type { Tx } from "../database/data-source.ts"
import { IS_INCLUDING_ORDERS } from "../database/shop/business-settings.ts"
import { JOIN_CONSOLIDATED } from "../sales/tickets/consolidated-sale.ts"
import type { Bounds } from "../service-access/rest/date-range.ts"
import { creditPaymentShares } from "./money-rows.ts"
import { LIVE_ORDER, LIVE_SALE, NET_PROFIT, ON_CREDIT, OUTLAYS, soldWithin, within } from "./sale-terms.ts"

/**
 * "Ganancia real": what a span of days earned once its expenses are paid. A sale on credit earns as it is paid, so that
 * days add up to their month, and no later payment changes a day that is over. Every page that says so shows this.
 */
export async function fetchRealProfit(tx: Tx, bounds: Bounds): Promise<number> {
  const { rows } = await sql<{ profit: string }>`
    select coalesce(sum(profit), 0)::text as profit from (
      select sum(${NET_PROFIT}) as profit
      from sale_invoices sale ${JOIN_CONSOLIDATED}
      where ${LIVE_SALE} and not ${ON_CREDIT} and ${soldWithin(bounds)}
      union all
      select sum(profit_share) from ${creditPaymentShares(bounds)} shares
      union all
      select sum(sale.total - sale.cost) from sale_invoices sale
      where ${IS_INCLUDING_ORDERS} and ${LIVE_ORDER} and ${soldWithin(bounds)}
      union all
      select -sum(amount) from ${OUTLAYS} outlay where ${within(sql`created_at`, bounds)}
    ) parts`.execute(tx)
  return roundMoney(rows[0]!.profit)
}
