import { sql } from "kysely"
import type { Tx } from "../../database/data-source.ts"
import { JOIN_CONSOLIDATED } from "../../sales/tickets/consolidated-sale.ts"
import type { Bounds } from "../../service-access/rest/date-range.ts"
import { creditPayments, MONEY_ROWS } from "../money-rows.ts"
import { within } from "../sale-terms.ts"
import type { Taking } from "./takings.ts"

/** Whether the credit was sold in the same span of days as it was paid. */
export type CreditAge = "today" | "previous"

const ageOf = (bounds: Bounds) =>
  sql`case when ${within(sql`sold_at`, bounds)} then 'today' else 'previous' end`

export async function fetchCreditTakings(tx: Tx, bounds: Bounds) {
  const { rows } = await sql<Taking & { age: CreditAge }>`
    select ${ageOf(bounds)} as age, side, bank, sum(amount) as amount
    from ${creditPayments(bounds)} money
    group by 1, side, bank`.execute(tx)
  return rows
}

/**
 * The payments on a credit recover its cost first: the profit of a span of days is how far they moved the sum beyond
 * that cost. A refund moves it back. Not rounded.
 */
export async function fetchAbonosProfitByAge(tx: Tx, bounds: Bounds): Promise<Record<CreditAge, number>> {
  const { rows } = await sql<{ age: CreditAge; profit: number }>`
    select age, sum(
      greatest(earlier.paid + sale.paid - consolidated.cost, 0) - greatest(earlier.paid - consolidated.cost, 0)
    ) as profit
    from (
      select sale_id as id, sale_total as total, sale_cost as cost, ${ageOf(bounds)} as age, sum(amount) as paid
      from ${creditPayments(bounds)} money
      group by 1, 2, 3, 4
    ) sale ${JOIN_CONSOLIDATED},
      lateral (
        select coalesce(sum(amount), 0) as paid from ${MONEY_ROWS} money
        where sale_id = sale.id and side is not null and moment < ${bounds.dateStart}
      ) earlier
    group by age`.execute(tx)
  return { today: 0, previous: 0, ...Object.fromEntries(rows.map(({ age, profit }) => [age, profit])) }
}
