/*
 * Builds the full view of one ticket, with its lines, payments, credit, status history and notes,
 * from separate queries that share one snapshot, so that the sums worked out from them agree. The
 * ticket row comes first, and without it the answer is null. Notes are read once and shaped twice:
 * as documents listed after the ticket's own, and as the summary of the latest one. That summary
 * can also be had alone, by a query outside the snapshot that maps the note row in the same way.
 */
import type { Selectable } from "kysely"
import { Decimal, roundMoney, sum } from "../../../common/amounts.ts"
import type { MoneySourceType } from "../../../common/enumerations.ts"
import {
  type CreditNoteSummary,
  FINAL_CONSUMER,
  type TicketDocument,
  type TicketLineView,
  type TicketView,
} from "../../../common/sales/ticket-view.ts"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import type { CreditNoteTable, SaleInvoice } from "../../database/tables.ts"
import { inSnapshot } from "../../database/transaction.ts"
import { getCustomerPointsConfig } from "./customer-points.ts"
import { mapStatusHistory } from "./status-history.ts"

/** A ticket, voided or not, as it stood at one moment: never an order that already shows its payment. */
export const getTicketById = (id: number): Promise<TicketView | null> =>
  inSnapshot((tx) => readTicket(tx, id))

/** Reads each relation apart: joined, their rows would multiply. */
async function readTicket(tx: Tx, id: number): Promise<TicketView | null> {
  // A left join, since a ticket may have no customer: an inner one would make such a ticket look
  // missing. The contact data and points then come back null.
  const ticket = await tx
    .selectFrom("sale_invoices")
    .leftJoin("customers", "customers.id", "sale_invoices.customer_id")
    .selectAll("sale_invoices")
    .select(["customers.address", "customers.phone", "customers.doc_number", "customers.points"])
    .where("sale_invoices.id", "=", id)
    .executeTakeFirst()
  if (!ticket) return null

  const lines = await tx
    .selectFrom("sale_invoice_lines")
    .select(["id", "name", "quantity", "price", "total", "cost", "note"])
    .where("invoice_id", "=", id)
    .orderBy("id")
    .execute()
  // Where two events bear the same time, the id settles which came first; mapStatusHistory gets
  // them oldest first.
  const history = await tx
    .selectFrom("sale_status_history")
    .selectAll()
    .where("sale_invoice_id", "=", id)
    .orderBy("created_at")
    .orderBy("id")
    .execute()
  const payments = await readPayments(tx, id)
  const notes = await readNoteDocuments(tx, id)
  const points = await getCustomerPointsConfig(tx)

  // Adds up what each payment covers of the ticket (amountDue), not the amountPaid of its row, and
  // leaves voided payments out. With a live payment of 30,000 and a voided one of 20,000,
  // amountPaid is 30,000.
  const amountPaid = roundMoney(sum(payments.filter((row) => !row.isVoided).map((row) => row.amountDue)))
  // On a total of 50,000 with 30,000 paid, 20,000 is left and the ticket is pending. If payments
  // exceed the total, the balance stops at 0 instead of going negative.
  const balanceDue = Math.max(0, roundMoney(new Decimal(ticket.total).minus(amountPaid)))
  // The notes come oldest first, so the last one is the latest, whatever its type. Points are null
  // while the points scheme is off, even if the customer has some stored.
  return {
    id,
    ticketType: ticket.ticket_type,
    ticketNumber: ticket.ticket_number,
    saleNumber: ticket.sale_number,
    total: ticket.total,
    cost: ticket.cost,
    profit: ticket.profit,
    margin: ticket.margin,
    customerName: ticket.customer_name || FINAL_CONSUMER,
    customerId: ticket.customer_id,
    customerAddress: ticket.address,
    customerPhone: ticket.phone,
    customerDocNumber: ticket.doc_number,
    createdBy: ticket.created_by,
    synced: true,
    isDeleted: ticket.is_deleted,
    notes: ticket.notes,
    createdAt: ticket.created_at.toISOString(),
    updatedAt: ticket.updated_at.toISOString(),
    lines,
    payments,
    credit: await readCredit(tx, id),
    statusHistory: mapStatusHistory(history),
    voidCreditNote: notes.at(-1)?.summary ?? null,
    documents: [ownDocument(ticket, lines), ...notes.map((note) => note.document)],
    amountPaid,
    balanceDue,
    isPending: balanceDue > 0,
    customerPoints: points.enabled ? ticket.points : null,
    pointsEnabled: points.enabled,
  }
}

/**
 * Voided payments stay in the list, marked by isVoided; whoever adds up the rows must leave them
 * out, as readTicket does.
 */
async function readPayments(tx: Tx, invoiceId: number): Promise<TicketView["payments"]> {
  const rows = await tx
    .selectFrom("sale_payments")
    .selectAll()
    .where("invoice_id", "=", invoiceId)
    .orderBy("created_at")
    .orderBy("id")
    .execute()
  return rows.map((row) => ({
    id: row.id,
    paymentMethod: row.payment_method,
    amountDue: row.amount_due,
    amountPaid: row.amount_paid,
    changeAmount: row.change_amount,
    bankId: row.bank_id,
    bankName: row.bank_name,
    createdAt: row.created_at.toISOString(),
    isVoided: row.is_voided,
    voidedAt: row.voided_at?.toISOString() ?? null,
  }))
}

async function readCredit(tx: Tx, invoiceId: number): Promise<TicketView["credit"]> {
  const credit = await tx
    .selectFrom("sale_credits")
    .select([
      "id",
      "total_amount as totalAmount",
      "paid_amount as paidAmount",
      "balance",
      "due_date as dueDate",
      "status",
      "created_at as createdAt",
    ])
    .where("invoice_id", "=", invoiceId)
    .executeTakeFirst()
  return credit ? { ...credit, createdAt: credit.createdAt.toISOString() } : null
}

/**
 * The ticket itself as the first of its documents. A ticket without a sale number goes by its
 * ticket number.
 */
const ownDocument = (ticket: SaleInvoice, lines: TicketLineView[]): TicketDocument => ({
  id: ticket.id,
  documentType: "ORIGINAL",
  noteType: null,
  operationType: null,
  documentNumber: ticket.sale_number ?? ticket.ticket_number,
  total: ticket.total,
  reason: null,
  createdBy: ticket.created_by,
  createdAt: ticket.created_at.toISOString(),
  correctionSource: null,
  lines,
})

/**
 * Gives each note in two shapes, oldest first. The left join keeps notes that have no correction
 * source.
 */
async function readNoteDocuments(tx: Tx, invoiceId: number) {
  const notes = await tx
    .selectFrom("credit_notes")
    .leftJoin("correction_sources", "correction_sources.credit_note_id", "credit_notes.id")
    .selectAll("credit_notes")
    .select(["source_type", "source_id", "source_name"])
    .where("original_invoice_id", "=", invoiceId)
    .orderBy("credit_notes.created_at")
    .orderBy("credit_notes.id")
    .execute()
  // An empty list after "in" is not valid SQL in PostgreSQL, so a ticket without notes must leave
  // before the next query.
  if (notes.length === 0) return []
  // One query fetches the lines of all the notes. The view's id is the item's, so the sort names
  // the table: a plain "id" would mean that alias and order by item.
  const lines = await tx
    .selectFrom("credit_note_lines")
    .select(["credit_note_id", "item_id as id", "name", "quantity", "price", "total", "cost"])
    .where(
      "credit_note_id",
      "in",
      notes.map((note) => note.id),
    )
    .orderBy("credit_note_lines.id")
    .execute()
  // Grouping keeps the order of the rows, so each note's lines stay sorted.
  const linesOf = Map.groupBy(lines, (line) => line.credit_note_id)
  return notes.map((note) => {
    // The two fields are taken out because the document carries the number as documentNumber, and
    // neither shape returned here has originalInvoiceId.
    const { noteNumber, originalInvoiceId, ...shared } = summarize(note)
    // The type is put together from the note's own: CREDIT becomes CREDIT_NOTE. A null source_type
    // means that the join found no source; where it is set, the id and name are taken to be set
    // too.
    const document: TicketDocument = {
      ...shared,
      documentType: `${note.note_type}_NOTE`,
      documentNumber: noteNumber,
      createdBy: note.created_by,
      correctionSource: note.source_type
        ? { type: note.source_type as MoneySourceType, id: note.source_id!, name: note.source_name! }
        : null,
      lines: (linesOf.get(note.id) ?? []).map(({ credit_note_id, ...line }) => line),
    }
    return { document, summary: { ...shared, noteNumber } }
  })
}

const summarize = (note: Selectable<CreditNoteTable>): CreditNoteSummary => ({
  id: note.id,
  noteNumber: note.note_number,
  noteType: note.note_type,
  operationType: note.operation_type,
  originalInvoiceId: note.original_invoice_id,
  total: note.total,
  reason: note.reason,
  createdAt: note.created_at.toISOString(),
})

/** The latest note of a sale, whatever its type. */
export async function getCreditNoteByInvoiceId(invoiceId: number): Promise<CreditNoteSummary | null> {
  // The same order as in readNoteDocuments, but reversed, so both choose the same note, also when
  // two have the same time.
  const note = await getDataSource()
    .selectFrom("credit_notes")
    .selectAll()
    .where("original_invoice_id", "=", invoiceId)
    .orderBy("created_at", "desc")
    .orderBy("id", "desc")
    .limit(1)
    .executeTakeFirst()
  return note ? summarize(note) : null
}
