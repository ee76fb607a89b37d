import { sql } from "kysely"
import {
  aggregateConsolidatedLines,
  buildConsolidatedLines,
  type ConsolidatedInvoice,
} from "../../../common/sales/consolidated-invoice.ts"
import { FINAL_CONSUMER } from "../../../common/sales/ticket-view.ts"
import { type DataSource, getDataSource, type Tx } from "../../database/data-source.ts"

export const getConsolidatedInvoice = (invoiceId: number): Promise<ConsolidatedInvoice | null> =>
  readConsolidated(getDataSource(), invoiceId)

/** Inside a transaction that holds the sale: what is written there counts. */
export const getConsolidatedInvoiceInTx = (tx: Tx, invoiceId: number): Promise<ConsolidatedInvoice | null> =>
  readConsolidated(tx, invoiceId)

/** The sale as it stood right after the given note. */
export const getConsolidatedInvoiceUpTo = (
  invoiceId: number,
  upToNoteId: number,
): Promise<ConsolidatedInvoice | null> => readConsolidated(getDataSource(), invoiceId, upToNoteId)

/** An edit writes an order's lines anew, and gives a sale notes. The free note of a ticket is no part of it. */
const REVISION = sql<string>`concat_ws('.', coalesce(customer_id, 0),
  (select max(id) from sale_invoice_lines where invoice_id = sale_invoices.id),
  (select max(id) from credit_notes where original_invoice_id = sale_invoices.id))`

export async function readRevision(tx: Tx, invoiceId: number): Promise<string> {
  const ticket = tx.selectFrom("sale_invoices").select(REVISION.as("revision")).where("id", "=", invoiceId)
  return (await ticket.executeTakeFirstOrThrow()).revision
}

/** Reads the sale, its lines and its notes apart: joined, their rows would multiply. */
async function readConsolidated(
  source: DataSource | Tx,
  invoiceId: number,
  upToNoteId?: number,
): Promise<ConsolidatedInvoice | null> {
  const sale = await source
    .selectFrom("sale_invoices")
    .select(["id", "ticket_type", "ticket_number", "sale_number", "customer_name", "customer_id"])
    .select(["is_deleted", REVISION.as("revision")])
    .where("id", "=", invoiceId)
    .executeTakeFirst()
  if (!sale) return null

  const sold = await readSoldLines(source, invoiceId)
  const noteLines = await readNoteLines(source, invoiceId, upToNoteId)
  const lines = buildConsolidatedLines(
    sold,
    noteLines.map(({ note_type, ...line }) => ({ note_type, lines: [line] })),
  )
  return {
    id: sale.id,
    ticketType: sale.ticket_type,
    ticketNumber: sale.ticket_number,
    saleNumber: sale.sale_number,
    customerName: sale.customer_name || FINAL_CONSUMER,
    customerId: sale.customer_id,
    revision: sale.revision,
    isDeleted: sale.is_deleted,
    refunds_lower_prices: true,
    ...aggregateConsolidatedLines(lines),
    lines,
  }
}

/** The lines as sold, in the order of the cart. */
export const readSoldLines = (source: DataSource | Tx, invoiceId: number) =>
  source
    .selectFrom("sale_invoice_lines")
    .select([
      "item_id",
      "name",
      "cost",
      "price",
      "quantity",
      "total",
      "profit",
      "margin",
      "price_mode",
      "price_position",
      "note",
      "packaging_value",
      "combo_recipe",
    ])
    .where("invoice_id", "=", invoiceId)
    .orderBy("id")
    .execute()

/** The lines of the notes, in the order in which they apply. */
export const readNoteLines = (source: DataSource | Tx, invoiceId: number, upToNoteId?: number) =>
  source
    .selectFrom("credit_notes")
    .innerJoin("credit_note_lines", "credit_note_lines.credit_note_id", "credit_notes.id")
    .select([
      "credit_notes.note_type",
      "credit_note_lines.item_id",
      "credit_note_lines.name",
      "credit_note_lines.cost",
      "credit_note_lines.price",
      "credit_note_lines.quantity",
      "credit_note_lines.total",
      "credit_note_lines.packaging_value",
      "credit_note_lines.combo_recipe",
    ])
    .where("credit_notes.original_invoice_id", "=", invoiceId)
    .$if(upToNoteId !== undefined, (query) => query.where("credit_notes.id", "<=", upToNoteId!))
    .orderBy("credit_notes.created_at")
    .orderBy("credit_notes.id")
    .orderBy("credit_note_lines.id")
    .execute()
