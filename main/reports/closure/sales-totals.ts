import { sql } from "kysely"
import { addMoney } from "../../../common/amounts.ts"
import type { Tx } from "../../database/data-source.ts"
import { IS_INCLUDING_ORDERS } from "../../database/shop/business-settings.ts"
import { JOIN_CONSOLIDATED } from "../../sales/tickets/consolidated-sale.ts"
import type { Bounds } from "../../service-access/rest/date-range.ts"
import { LIVE_ORDER, LIVE_SALE, NET_PROFIT, soldWithin } from "../sale-terms.ts"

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

/** Orders count only where the business says so. */
async function fetchSold(tx: Tx, bounds: Bounds, wanted = sql`true`) {
  const { rows } = await sql<Sold & { kind: Kind }>`
    select case when sale.ticket_type = 'ORDER' then 'orders' when credit.id is null then 'direct' else 'credits' end as kind,
      count(*), sum(consolidated.total) as total, coalesce(sum(credit.balance), 0) as balance,
      sum(${NET_PROFIT}) as profit
    from sale_invoices sale left join sale_credits credit on credit.invoice_id = sale.id ${JOIN_CONSOLIDATED}
    where ${soldWithin(bounds)} and (${LIVE_SALE} or ${IS_INCLUDING_ORDERS} and ${LIVE_ORDER}) and (${wanted})
    group by 1`.execute(tx)
  const of = (kind: Kind) => rows.find((row) => row.kind === kind) ?? NOTHING
  return { direct: of("direct"), credits: of("credits"), orders: of("orders") }
}

/** What was sold in a span of days, whatever was paid for it. */
export async function fetchSalesTotals(tx: Tx, bounds: Bounds) {
  const sold = await fetchSold(tx, bounds)
  const totalOf = (figure: keyof Sold) => addMoney(...Object.values(sold).map((kind) => kind[figure]))
  return { ...sold, all: { total: totalOf("total"), profit: totalOf("profit") } }
}

/** For the closure, which knows the other sales by their money alone. */
export async function fetchCreditsAndOrders(tx: Tx, bounds: Bounds) {
  const { credits, orders } = await fetchSold(tx, bounds, sql`credit.id is not null or ${LIVE_ORDER}`)
  return { credits, orders }
}
