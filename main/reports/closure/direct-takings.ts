import { sql } from "kysely"
import type { NoteType } from "../../../common/enumerations.ts"
import type { Tx } from "../../database/data-source.ts"
import type { Bounds } from "../../service-access/rest/date-range.ts"
import { MONEY_ROWS } from "../money-rows.ts"
import { within } from "../sale-terms.ts"
import type { Taking } from "./takings.ts"

/** A payment collected again counts on the day of its sale, or on its own. */
type PaymentDay = "sold_at" | "moment"

/** What was paid for the sales without a credit. In however many payments of cash, none brought more than its total. */
export const directPayments = (bounds: Bounds, day: PaymentDay) => sql`(
  select sale_id, side, bank, min(seller_id) as seller_id, min(seller) as seller, min(sale_total) as sale_total,
    min(sale_cost) as sale_cost, min(sale_profit) as sale_profit,
    case side when 'CASH' then least(sum(amount), min(sale_total)) else sum(amount) end as amount
  from ${MONEY_ROWS} money
  where not is_note and not on_credit and ${within(sql.ref(day), bounds)}
  group by sale_id, side, bank
)`

/** A note changes the day of its sale, whenever it was made. */
export const directNotes = (bounds: Bounds) => sql`(
  select * from ${MONEY_ROWS} money where is_note and not on_credit and ${within(sql`sold_at`, bounds)}
)`

/**
 * Gives each `note` the `place` or places where it counts. One that named no account follows its sale: wholly to
 * the cash if any was paid, else to the banks as they shared the payment.
 */
const JOIN_PLACES = sql`
  cross join lateral (
    select note.side, note.bank, 1 as share where note.side is not null
    union all
    select side, bank, share from (
      select side, bank, bool_or(side = 'CASH') over () as has_cash,
        case side when 'CASH' then 1 else sum(amount) / nullif(sum(sum(amount)) over (), 0) end as share
      from ${MONEY_ROWS} payment
      where sale_id = note.sale_id and not is_note and side in ('CASH', 'TRANSFER')
      group by side, bank
    ) paid where note.side is null and (side = 'CASH' or not has_cash and share is not null)
  ) place`

export interface DirectTaking extends Taking {
  kind: "PAYMENT" | NoteType
  /** Of the goods: a sale's cost is spread over its payments. */
  cost: number
}

/** The money of the sales without a credit, and of their notes; not rounded. */
export async function fetchDirectTakings(tx: Tx, bounds: Bounds, day: PaymentDay): Promise<DirectTaking[]> {
  const { rows } = await sql<DirectTaking>`
    select 'PAYMENT' as kind, side, bank, sum(amount) as amount,
      coalesce(sum(sale_cost * amount / nullif(sale_total, 0)), 0) as cost
    from ${directPayments(bounds, day)} payment
    group by side, bank
    union all
    select kind, place.side, place.bank, sum(amount * share), sum(note_cost * share)
    from ${directNotes(bounds)} note ${JOIN_PLACES}
    group by kind, place.side, place.bank`.execute(tx)
  return rows
}
