/*
 * Reads the sales list in two queries: first the tickets that meet the criteria, then their
 * correction notes together with notes of those days whose ticket is not listed. The notes are
 * then handed out to their tickets in memory, and what is left over becomes `orphans`. Filters,
 * dates and names come from shared fragments, which expect the ticket to be called `sale`.
 */
import { sql } from "kysely"
import type {
  CreditStatus,
  NoteType,
  OperationType,
  PaymentMethod,
  TicketType,
} from "../../../common/enumerations.ts"
import type { Tx } from "../../database/data-source.ts"
import { isoTextOf } from "../../database/iso-moments.ts"
import { NOTE_COST } from "../../sales/tickets/consolidated-sale.ts"
import { SALE_MOMENT, within } from "../sale-terms.ts"
import { CUSTOMER_NAME } from "../ticket-heading.ts"
import { dateOf, isListed, type SalesReportCriteria, showsOrphans } from "./sales-criteria.ts"

interface Heading {
  id: number
  ticket_number: string
  sale_number: string | null
  customer_name: string
  sold_at: string
  total: number
  cost: number
  created_by: string | null
  created_at: string
}

/** The numbers, the customer and `sold_at` are those of its ticket; total and cost have no sign. */
export interface ListedNote extends Heading {
  invoice_id: number
  note_number: string
  note_type: NoteType
  operation_type: OperationType
  /**
   * A listed ticket brings its notes from other days too; this tells them from those made within
   * the criteria's bounds.
   */
  is_of_these_days: boolean
}

export interface ListedTicket extends Heading {
  ticket_type: TicketType
  profit: number
  margin: number
  is_deleted: boolean
  credit_status: CreditStatus | null
  /**
   * The balance of its credit or, without one, the total less the payments that stand: 3000 with
   * no payment left is 3000 due.
   */
  balance_due: number
  /** Of the payments that stand; null without any. */
  paid_by: PaymentMethod | "MIXED" | null
  /** All of them, whenever and by whomever they were made, oldest first. */
  notes: ListedNote[]
}

const HEADING = sql`
  sale.ticket_number, sale.sale_number, ${CUSTOMER_NAME} as customer_name, ${isoTextOf(SALE_MOMENT)} as sold_at`

/** Rows of `table` by that author; null stands for anybody. */
export const madeBy = (table: string, authorId: number | null) =>
  authorId === null ? sql`true` : sql`${sql.table(table)}.created_by_id = ${authorId}`

/** The tickets that meet the criteria, and as `orphans` the notes of those days whose ticket is not among them. */
export async function fetchListedSales(tx: Tx, criteria: SalesReportCriteria, authorId: number | null) {
  // The payments are summed in a lateral subquery, which gives one row per ticket, so two payments
  // do not list it twice. Without payments that row holds 0 and a null method. Differing methods
  // show as a lowest and a highest that are not equal.
  const { rows: tickets } = await sql<ListedTicket>`
    select sale.id, ${HEADING}, sale.ticket_type, sale.total, sale.cost, sale.total - sale.cost as profit, sale.margin, sale.is_deleted,
      sale.created_by, ${isoTextOf(sql`sale.created_at`)} as created_at, credit.status as credit_status,
      coalesce(credit.balance, sale.total - paid.amount) as balance_due, paid.method as paid_by
    from sale_invoices sale
      left join sale_credits credit on credit.invoice_id = sale.id,
      lateral (
        select coalesce(sum(amount_due), 0) as amount,
          case when min(payment_method) <> max(payment_method) then 'MIXED' else min(payment_method)::text end as method
        from sale_payments where invoice_id = sale.id and not is_voided
      ) paid
    where ${isListed(criteria)} and ${madeBy("sale", authorId)}
    order by ${dateOf(criteria)} desc, sale.id desc`.execute(tx)

  const ofTheseDays = within(sql`note.created_at`, criteria.bounds)
  // `and` binds tighter than `or`, so days and author narrow only the orphans: a listed ticket
  // gets all its notes, whoever wrote them. With no tickets the first condition matches nothing.
  const { rows: notes } = await sql<ListedNote>`
    select note.id, ${HEADING}, sale.id as invoice_id, note.note_number, note.note_type, note.operation_type,
      note.total, note.created_by, ${isoTextOf(sql`note.created_at`)} as created_at, ${ofTheseDays} as is_of_these_days,
      ${NOTE_COST} as cost
    from credit_notes note,
      -- The limit keeps this a look-up: expecting a note for each id, a join would read every ticket ever sold.
      lateral (select * from sale_invoices where id = note.original_invoice_id limit 1) sale
    where note.original_invoice_id = any(${tickets.map(({ id }) => id)})
      or ${showsOrphans(criteria)} and ${ofTheseDays} and ${madeBy("note", authorId)}
    order by note.created_at, note.id`.execute(tx)

  const unclaimed = Map.groupBy(notes, (note) => note.invoice_id)
  // The rows come from the database without `notes`, although their type promises it; this loop
  // fills it in. Deleting each claimed group leaves only the orphans in the map.
  for (const ticket of tickets) {
    ticket.notes = unclaimed.get(ticket.id) ?? []
    unclaimed.delete(ticket.id)
  }
  // Filtering `notes` again, instead of joining the groups left, keeps the orphans in order of
  // time across tickets.
  return { tickets, orphans: notes.filter((note) => unclaimed.has(note.invoice_id)) }
}
