import { sql } from "kysely"
import { Decimal, marginOf, roundMoney } from "../../common/amounts.ts"
import type { TopProductRow } from "../../common/reports/top-products.ts"
import { getDataSource } from "../database/data-source.ts"
import { NOTE_SIGN } from "../sales/tickets/consolidated-sale.ts"

interface RankedItem {
  item_id: number
  name: string
  quantity: number
  sales: number
  cost: number
}

/**
 * The items sold most of all time; of two that sold alike, the one that was sold first leads. A note counts by its
 * items: an edit names no line of the ticket, and can add an item that the ticket never had.
 */
export async function getTopProducts(limit = 10): Promise<TopProductRow[]> {
  const { rows } = await sql<RankedItem>`
    with sale as not materialized (
      select id from sale_invoices where ticket_type = 'SALE' and not is_deleted
    ), gross as (
      select item_id, min(line.id) as first_line, sum(quantity) as quantity, sum(total) as sales,
        sum(cost * quantity) as cost
      from sale_invoice_lines line join sale on sale.id = line.invoice_id
      group by item_id
    ), corrections as (
      select item_id, min(line.name) as name, sum(sign * quantity) as quantity, sum(sign * line.total) as sales,
        sum(sign * cost * quantity) as cost
      from credit_note_lines line
        join credit_notes note on note.id = line.credit_note_id
        join sale on sale.id = note.original_invoice_id,
        lateral (select ${NOTE_SIGN} as sign) effect
      group by item_id
    )
    select item_id, coalesce((select name from sale_invoice_lines where id = first_line), name) as name,
      floor(coalesce(gross.quantity, 0) + coalesce(corrections.quantity, 0) + 0.5) as quantity,
      coalesce(gross.sales, 0) + coalesce(corrections.sales, 0) as sales,
      coalesce(gross.cost, 0) + coalesce(corrections.cost, 0) as cost
    from gross full join corrections using (item_id)
    order by 3 desc, first_line, item_id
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
