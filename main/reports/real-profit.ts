import { type RawBuilder, sql } from "kysely"
import { Decimal, sum } from "../../common/amounts.ts"
import { getDataSource } from "../database/data-source.ts"
import { JOIN_CONSOLIDATED } from "../sales/tickets/consolidated-sale.ts"
import type { Bounds } from "../service-access/rest/date-range.ts"

/** The one figure of an aggregate, unrounded; 0 where no row counts. */
async function fetchFigure(query: RawBuilder<unknown>): Promise<Decimal> {
  const { rows } = await sql<{ figure: string }>`select coalesce((${query}), 0)::text as figure`.execute(
    getDataSource(),
  )
  return new Decimal(rows[0]!.figure)
}

const within = (moment: RawBuilder<unknown>, { dateStart, dateEnd }: Bounds) =>
  sql`${moment} between ${dateStart} and ${dateEnd}`
const soldWithin = (bounds: Bounds) => within(sql`coalesce(sale.sold_at, sale.created_at)`, bounds)

const LIVE_SALE = sql`sale.ticket_type = 'SALE' and not sale.is_deleted`
const ON_CREDIT = sql`exists (select from sale_credits where invoice_id = sale.id)`

/** Of the sales paid at once, net of their notes. */
const fetchDirectProfitTotal = (bounds: Bounds) =>
  fetchFigure(sql`
    select sum(sale.profit + (consolidated.total - sale.total) - (consolidated.cost - sale.cost))
    from sale_invoices sale ${JOIN_CONSOLIDATED}
    where ${LIVE_SALE} and not ${ON_CREDIT} and ${soldWithin(bounds)}`)

/** A sale on credit earns as it is paid: each payment carries its share of the sale's profit. */
const fetchCreditPaymentsProfitTotal = (bounds: Bounds) =>
  fetchFigure(sql`
    select sum(
      least(payment.amount_paid - payment.change_amount, consolidated.total)
        * (consolidated.total - consolidated.cost) / consolidated.total
    )
    from sale_payments payment join sale_invoices sale on sale.id = payment.invoice_id ${JOIN_CONSOLIDATED}
    where ${LIVE_SALE} and ${ON_CREDIT} and consolidated.total > 0
      and not payment.is_voided and ${within(sql`payment.created_at`, bounds)}`)

const fetchProfitTotal = async (bounds: Bounds) =>
  sum(await Promise.all([fetchDirectProfitTotal(bounds), fetchCreditPaymentsProfitTotal(bounds)]))

const fetchOrdersProfit = (bounds: Bounds) =>
  fetchFigure(sql`
    select sum(sale.total - sale.cost) from sale_invoices sale
    where sale.ticket_type = 'ORDER' and not sale.is_deleted and ${soldWithin(bounds)}`)

/** Variable expenses only: the fixed ones are what the profit has to cover. */
const fetchExpensesTotal = (bounds: Bounds) =>
  fetchFigure(sql`
    select sum(amount) from expenses where not is_archived and not is_fixed and ${within(sql`created_at`, bounds)}`)

/** What was earned in a span of days once its expenses are paid; not rounded. */
export async function fetchRealProfit(bounds: Bounds, includeOrders: boolean): Promise<Decimal> {
  const [profit, orders, expenses] = await Promise.all([
    fetchProfitTotal(bounds),
    includeOrders ? fetchOrdersProfit(bounds) : 0,
    fetchExpensesTotal(bounds),
  ])
  return profit.plus(orders).minus(expenses)
}
