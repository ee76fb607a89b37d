import { sql } from "kysely"
import { Decimal, marginOf, roundMoney } from "../../common/amounts.ts"
import type { TopProductRow } from "../../common/reports/top-products.ts"
import { getDataSource } from "../database/data-source.ts"

interface RankedItem {
  item_id: number
  name: string
  quantity: number
  sales: number
  cost: number
}

/** The items sold most of all time; of two that sold alike, the one that was sold first leads. */
export async function getTopProducts(limit = 10): Promise<TopProductRow[]> {
  const { rows } = await sql<RankedItem>`
    with sold as not materialized (
      select line.* from sale_invoice_lines line join sale_invoices sale on sale.id = line.invoice_id
      where sale.ticket_type = 'SALE' and not sale.is_deleted
    ), gross as (
      select item_id, min(id) as first_line, sum(quantity) as quantity, sum(total) as sales,
        sum(cost * quantity) as cost
      from sold group by item_id
    ), corrections as (
      select sold.item_id, sum(sign * line.quantity) as quantity, sum(sign * line.total) as sales,
        sum(sign * line.cost * line.quantity) as cost
      from credit_note_lines line
        join sold on sold.id = line.original_line_id
        join credit_notes note on note.id = line.credit_note_id,
        lateral (select case note.note_type when 'CREDIT' then -1 else 1 end as sign) effect
      group by sold.item_id
    )
    select item_id, (select name from sale_invoice_lines where id = first_line) as name,
      floor(gross.quantity + coalesce(corrections.quantity, 0) + 0.5) as quantity,
      gross.sales + coalesce(corrections.sales, 0) as sales,
      gross.cost + coalesce(corrections.cost, 0) as cost
    from gross left join corrections using (item_id)
    order by 3 desc, first_line
    limit ${limit}`.execute(getDataSource())
  return rows.map(({ item_id, name, quantity, sales, cost }) => {
    const profit = new Decimal(sales).minus(cost)
    return {
      itemId: item_id,
      name,
      quantitySold: quantity,
      totalSales: roundMoney(sales),
      totalCost: roundMoney(cost),
      totalProfit: roundMoney(profit),
      avgMargin: marginOf(profit, sales),
    }
  })
}
