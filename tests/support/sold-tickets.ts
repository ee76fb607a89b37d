/*
 * Inserts sale invoices with their lines, notes, credits and payments, without going through any
 * sale service. A test starts with `addTicket` and hands its id to the other helpers. None of them
 * updates a row that another wrote, so the test itself chooses figures that agree.
 */
import { randomUUID } from "node:crypto"
import type { Insertable } from "kysely"
import type { NoteType } from "../../common/enumerations.ts"
import { getDataSource } from "../../main/database/data-source.ts"
import type { SaleInvoiceTable, SalePaymentTable } from "../../main/database/tables.ts"

// Tickets written straight into their tables, at any moment of the past, for the tests of what only reads them.

const insert = async (query: { executeTakeFirstOrThrow(): Promise<{ id: number }> }) =>
  (await query.executeTakeFirstOrThrow()).id

/**
 * Profit follows from the arguments, but margin stays 0 unless `values` brings one. `values` comes
 * last, so it can also replace the type, the number or any figure.
 */
export function addTicket(total: number, cost: number, values: Partial<Insertable<SaleInvoiceTable>> = {}) {
  const figures = { total, cost, profit: total - cost, margin: 0 }
  return insert(
    getDataSource()
      .insertInto("sale_invoices")
      .values({ ticket_type: "SALE", ticket_number: `PED-${randomUUID()}`, ...figures, ...values })
      .returning("id"),
  )
}

/** Of an item that costs 6 and sells at 10. */
const lineOf = (item_id: number, quantity: number) => ({
  item_id,
  name: `Producto ${item_id}`,
  quantity,
  cost: 6,
  price: 10,
  total: quantity * 10,
})

/**
 * Three units give a total of 30, a profit of 12 and a margin of 40. The ticket's own figures stay
 * as they are, so it would be made with a total of 30 and a cost of 18 to match.
 */
export const addLine = (invoice_id: number, itemId: number, quantity: number) =>
  insert(
    getDataSource()
      .insertInto("sale_invoice_lines")
      .values({
        invoice_id,
        ...lineOf(itemId, quantity),
        profit: quantity * 4,
        margin: 40,
        price_mode: "fixed",
      })
      .returning("id"),
  )

/** A note of one line: 10 of total and 6 of cost for each unit. */
export async function addNote(
  original_invoice_id: number,
  note_type: NoteType,
  itemId: number,
  quantity: number,
): Promise<void> {
  // The same line feeds the note's total and its only row, so the two agree: 2 units make 20 in
  // both.
  const line = lineOf(itemId, quantity)
  const operation_type = note_type === "CREDIT" ? "PARTIAL_VOID" : "ADDITION"
  // The note goes in first because its line needs the new id.
  const credit_note_id = await insert(
    getDataSource()
      .insertInto("credit_notes")
      .values({
        note_number: randomUUID(),
        note_type,
        operation_type,
        original_invoice_id,
        total: line.total,
      })
      .returning("id"),
  )
  await getDataSource()
    .insertInto("credit_note_lines")
    .values({ credit_note_id, ...line })
    .execute()
}

/**
 * Paying 40 of 100 leaves a balance of 60 and "PENDING"; only a payment equal to the total gives
 * "PAID".
 */
export const addCredit = (invoice_id: number, total_amount: number, paid_amount = 0) =>
  getDataSource()
    .insertInto("sale_credits")
    .values({
      invoice_id,
      total_amount,
      paid_amount,
      balance: total_amount - paid_amount,
      status: paid_amount === total_amount ? "PAID" : "PENDING",
      due_date: "2030-01-01",
    })
    .execute()

/**
 * The amount due and the amount paid are the same unless `values` changes one, which leaves the
 * other as it was.
 */
export const addPayment = (
  invoice_id: number,
  amount: number,
  values: Partial<Insertable<SalePaymentTable>> = {},
) =>
  getDataSource()
    .insertInto("sale_payments")
    .values({ invoice_id, payment_method: "CASH", amount_due: amount, amount_paid: amount, ...values })
    .execute()
