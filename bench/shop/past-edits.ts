/*
 * Writes the correction of one past sale: a note with its single line, the stock movement, the
 * source of the money and the register log, then the change in the day's takings. The invoice
 * itself is left as it was. The row buffer gives the note's id at once, so the rows after it can
 * refer to the note before anything reaches the database.
 */
import type { NoteType } from "../../common/enumerations.ts"
import { cartOf, type Purchase } from "./carts.ts"
import { addTakings, type Books, moveStock, type Sale } from "./past-books.ts"

/**
 * Amounts are stored positive in both cases, and sign and direction tell which way they go. The
 * two must agree, or the register's log and its takings would drift apart.
 */
const KINDS = {
  CREDIT: {
    sign: -1,
    operation_type: "PARTIAL_VOID",
    reason: "Edición de venta - productos removidos o reducidos",
    initials: "NC",
    cash: { movement_type: "CREDIT_NOTE_PARTIAL_VOID", direction: "OUT" },
    cashText: "Devolución por anulación parcial",
  },
  DEBIT: {
    sign: 1,
    operation_type: "ADDITION",
    reason: "Edición de venta - productos añadidos o incrementados",
    initials: "ND",
    cash: { movement_type: "DEBIT_NOTE", direction: "IN" },
    cashText: "Ingreso por nota débito",
  },
} as const

/** The customer gives one line of the sale back, or takes as much again; the money goes through the seller's drawer. */
export function writeEdit(books: Books, sale: Sale, note_type: NoteType, purchase: Purchase) {
  const { sign, operation_type, reason, initials, cash, cashText } = KINDS[note_type]
  const { rows } = books
  const { item_id, name, cost, price, quantity, total } = cartOf([purchase]).items[0]!
  // Credits and debits are numbered apart, in the series CREDIT_NOTE and DEBIT_NOTE.
  const note_number = books.takeNumber(`${note_type}_NOTE`)
  const credit_note_id = rows.add("credit_notes", {
    note_number,
    note_type,
    operation_type,
    original_invoice_id: sale.id,
    total,
    reason,
    ...sale.stamp,
  })
  rows.add("credit_note_lines", {
    credit_note_id,
    ...{ item_id, name, cost, price, quantity, total },
    packaging_value: purchase.product.packagingValue,
    combo_recipe: purchase.product.recipe as never,
    created_at: sale.stamp.created_at,
  })
  moveStock(books, sale, [purchase], sign > 0 ? "OUT" : "IN", {
    reason: `SALE_EDIT_${note_type}`,
    reference_type: "credit_note",
    reference_id: credit_note_id,
    reference_code: note_number,
    description: `Edición venta (${initials} ${note_number})`,
  })
  rows.add("correction_sources", {
    credit_note_id,
    source_type: "cash_register",
    source_id: 0,
    source_name: "Mi Caja",
    ...sale.stamp,
  })
  rows.add("cash_register_log", {
    cash_register_id: sale.seller.registerId,
    ...cash,
    amount: total,
    ...sale.stamp,
    invoice_id: sale.id,
    payment_id: null,
    credit_note_id,
    description: `${cashText} - Venta #${sale.number}, ${note_number}`,
    affects_balance: true,
    is_credit_related: false,
  })
  // A credit of 4900 lowers the takings by 4900, so that the evening's close moves just what is
  // left in the drawer.
  addTakings(books, sale, sign * total)
}
