import { sql } from "kysely"
import { addMoney } from "../../../common/amounts.ts"
import type { Tx } from "../../database/data-source.ts"
import { isIncludeOrdersInReportsEnabled } from "../../database/shop/business-settings.ts"
import { JOIN_CONSOLIDATED } from "../../sales/tickets/consolidated-sale.ts"
import type { Bounds } from "../../service-access/rest/date-range.ts"
import { DIRECT_PROFIT, LIVE_ORDER, LIVE_SALE, soldWithin } from "../sale-terms.ts"

/** Net of all their notes. */
interface Sold {
  count: number
  total: number
  profit: number
  /** What is owed on them now. */
  balance: number
}

type Kind = "direct" | "credits" | "orders"

const NOTHING: Sold = { count: 0, total: 0, profit: 0, balance: 0 }

/** What was sold in a span of days, whatever was paid for it. Orders count only where the business says so. */
export async function fetchSalesTotals(tx: Tx, bounds: Bounds) {
  const includeOrders = await isIncludeOrdersInReportsEnabled(tx)
  const { rows } = await sql<Sold & { kind: Kind }>`
    select case when sale.ticket_type = 'ORDER' then 'orders' when credit.id is null then 'direct' else 'credits' end as kind,
      count(*), sum(consolidated.total) as total, coalesce(sum(credit.balance), 0) as balance,
      sum(case when sale.ticket_type = 'SALE' and credit.id is null then ${DIRECT_PROFIT}
        else consolidated.total - consolidated.cost end) as profit
    from sale_invoices sale left join sale_credits credit on credit.invoice_id = sale.id ${JOIN_CONSOLIDATED}
    where ${soldWithin(bounds)} and (${LIVE_SALE} or ${includeOrders} and ${LIVE_ORDER})
    group by 1`.execute(tx)
  const of = (kind: Kind) => rows.find((row) => row.kind === kind) ?? NOTHING
  const all = {
    total: addMoney(...rows.map(({ total }) => total)),
    profit: addMoney(...rows.map(({ profit }) => profit)),
  }
  return { direct: of("direct"), credits: of("credits"), orders: of("orders"), all }
}
