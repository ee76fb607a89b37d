/*
 * Turns listed tickets and notes into the rows of the two sales reports, and adds tickets up net
 * of their notes. The full rows are the brief ones with payment and parent fields added, so a
 * change to a brief row shows in both reports. Totals and costs of notes come in positive, and
 * `signOf` alone decides whether they add or take away.
 */
import { addMoney, marginOf, sum } from "../../../common/amounts.ts"
import type { BriefSalesRow, SalesReportRow } from "../../../common/reports/sales-report.ts"
import type { ListedNote, ListedTicket } from "./listed-sales.ts"

const signOf = (note: ListedNote) => (note.note_type === "CREDIT" ? -1 : 1)

/** What these tickets are worth together after their notes. */
export function netOf(tickets: ListedTicket[]) {
  // A ticket of 100,000 that cost 60,000, with a credit note of 30,000 that cost 18,000, gives
  // total 70,000, cost 42,000, profit 28,000 and margin 40.
  const notes = tickets.flatMap((ticket) => ticket.notes)
  const net = (figure: "total" | "cost") =>
    addMoney(
      sum(tickets.map((ticket) => ticket[figure])),
      sum(notes.map((note) => signOf(note) * note[figure])),
    )
  const [total, cost] = [net("total"), net("cost")]
  const profit = addMoney(total, -cost)
  return { total, cost, profit, margin: marginOf(profit, total) }
}

/** With the ticket's own figures, unless others are given. */
export const briefTicketRow = (
  ticket: ListedTicket,
  figures: ReturnType<typeof netOf> = ticket,
): BriefSalesRow => ({
  id: ticket.id,
  rowType: "INVOICE",
  ticketType: ticket.ticket_type,
  ticketNumber: ticket.ticket_number,
  saleNumber: ticket.sale_number,
  originalTotal: ticket.total,
  consolidatedTotal: figures.total,
  cost: figures.cost,
  profit: figures.profit,
  margin: figures.margin,
  customerName: ticket.customer_name,
  createdBy: ticket.created_by || null,
  synced: true,
  isDeleted: ticket.is_deleted,
  notesCount: ticket.notes.length,
  noteTypes: [...new Set(ticket.notes.map((note) => note.operation_type))].join() || null,
  createdAt: ticket.created_at,
  noteNumber: null,
  noteType: null,
  operationType: null,
  parentInvoiceId: null,
})

export function briefNoteRow(note: ListedNote): BriefSalesRow {
  // Only the consolidated total and the profit carry the sign. That credit note shows cost 18,000
  // and profit -12,000, but its margin is taken from the unsigned amounts and stays at 40.
  const sign = signOf(note)
  return {
    id: note.id,
    rowType: "NOTE",
    ticketType: "NOTE",
    ticketNumber: note.note_number,
    saleNumber: null,
    originalTotal: note.total,
    consolidatedTotal: sign * note.total,
    cost: note.cost,
    profit: addMoney(sign * note.total, -sign * note.cost),
    margin: marginOf(addMoney(note.total, -note.cost), note.total),
    customerName: note.customer_name,
    createdBy: note.created_by || null,
    synced: true,
    isDeleted: false,
    notesCount: 0,
    noteTypes: null,
    createdAt: note.created_at,
    noteNumber: note.note_number,
    noteType: note.note_type,
    operationType: note.operation_type,
    parentInvoiceId: note.invoice_id,
  }
}

export function ticketRow(ticket: ListedTicket): SalesReportRow {
  const { credit_status, balance_due, paid_by } = ticket
  // Any status makes it a credit, whichever it is, and this goes before the way it was paid. An
  // order may show a balance due and still not be pending.
  const isCredit = credit_status !== null
  // Not spread into a new record: a month has thousands of rows.
  return Object.assign(briefTicketRow(ticket), {
    soldAt: ticket.sold_at,
    isCredit,
    creditBalance: isCredit ? balance_due : 0,
    creditStatus: credit_status,
    balanceDue: balance_due,
    isPending: ticket.ticket_type === "SALE" && !ticket.is_deleted && balance_due > 0,
    paymentType: isCredit ? "CREDIT" : paid_by === null || paid_by === "ADVANCE" ? "UNDEFINED" : paid_by,
  } as const)
}

/**
 * Names the parent ticket, since a note can be listed without it. What is owed stands on the
 * ticket's row, so here it is 0.
 */
export const noteRow = (note: ListedNote): SalesReportRow => ({
  ...briefNoteRow(note),
  parentTicketNumber: note.ticket_number,
  parentSaleNumber: note.sale_number,
  parentSoldAt: note.sold_at,
  isCredit: false,
  creditBalance: 0,
  creditStatus: null,
  balanceDue: 0,
  isPending: false,
  paymentType: "UNDEFINED",
})
