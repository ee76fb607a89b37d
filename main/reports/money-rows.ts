import { sql } from "kysely"
import { JOIN_CONSOLIDATED, NOTE_COST, NOTE_SIGN } from "../sales/tickets/consolidated-sale.ts"
import type { Bounds } from "../service-access/rest/date-range.ts"
import { LIVE_SALE, ON_CREDIT, SALE_MOMENT, within } from "./sale-terms.ts"

const bankLabel = (column: string) => sql`coalesce(nullif(${sql.ref(column)}, ''), 'Sin especificar')`

const OF_THE_SALE = sql`
  sale.id as sale_id, ${SALE_MOMENT} as sold_at, ${ON_CREDIT} as on_credit, sale.total as sale_total,
  sale.cost as sale_cost, sale.total - sale.cost as sale_profit, sale.created_by_id as seller_id, sale.created_by as seller`

/**
 * Every payment that stands and every note, of the sales that are not voided. All reports add up these rows, and so
 * they cannot disagree. Narrow them by `moment`, `sold_at` or one `sale_id`: each has its index.
 *
 * - `kind`: PAYMENT, or the note's CREDIT or DEBIT. Narrow by `is_note`, which spares the other table.
 * - `side`: CASH or TRANSFER (then with its `bank`), or a payment's other method. A note is on the side of the
 *   account through which its money went, whatever paid the sale, and on none where the edit named no account.
 * - `amount`: what the business kept, so without the change, and below zero for a refund. An imported payment may
 *   hide its change: none counts for more than its ticket.
 * - `note_cost`: of the goods that a note moved, with the sign of its amount.
 */
export const MONEY_ROWS = sql`(
  select ${OF_THE_SALE}, false as is_note, 'PAYMENT' as kind, payment.created_at as moment,
    payment.created_by_id as author_id, payment.created_by as author, payment.payment_method::text as side,
    case payment.payment_method when 'TRANSFER' then ${bankLabel("payment.bank_name")} end as bank,
    least(payment.amount_paid - payment.change_amount, sale.total) as amount, 0::numeric as note_cost
  from sale_payments payment join sale_invoices sale on sale.id = payment.invoice_id
  where ${LIVE_SALE} and not payment.is_voided
  union all
  select ${OF_THE_SALE}, true, note.note_type::text, note.created_at, note.created_by_id, note.created_by,
    case source.source_type when 'cash_register' then 'CASH' when 'bank' then 'TRANSFER' when 'wallet' then 'TRANSFER' end,
    case when source.source_type in ('bank', 'wallet') then ${bankLabel("source.source_name")} end,
    ${NOTE_SIGN} * note.total, ${NOTE_SIGN} * ${NOTE_COST}
  from credit_notes note
    join sale_invoices sale on sale.id = note.original_invoice_id
    left join correction_sources source on source.credit_note_id = note.id
  where ${LIVE_SALE}
)`

/**
 * The money rows of credit sales, on their own day. An edit leaves the debt as it is, so what it refunded or
 * charged through an account is one more payment on that credit.
 */
export const creditPayments = (bounds: Bounds) => sql`(
  select * from ${MONEY_ROWS} money where on_credit and side is not null and ${within(sql`moment`, bounds)}
)`

/** Gives each of the rows named `money` the `consolidated` figures of its sale. */
export const JOIN_ITS_SALE = sql`
  cross join lateral (select sale_id as id, sale_total as total, sale_cost as cost) sale ${JOIN_CONSOLIDATED}`

export const PROFIT_SHARE = sql`amount * (consolidated.total - consolidated.cost) / consolidated.total`

/** A sale on credit earns as it is paid: each `amount` is a `cost_share` and a `profit_share`, as its sale is. */
export const creditPaymentShares = (bounds: Bounds) => sql`(
  select moment, amount, amount * consolidated.cost / consolidated.total as cost_share,
    ${PROFIT_SHARE} as profit_share
  from ${creditPayments(bounds)} money ${JOIN_ITS_SALE}
  where consolidated.total > 0
)`
