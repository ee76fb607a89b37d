import { sql } from "kysely"
import type { InventoryMovementReason, NoteType, OperationType } from "../../../common/enumerations.ts"
import { type NoteLine, noteLineOf } from "../../../common/sales/consolidated-invoice.ts"
import type { Tx } from "../../database/data-source.ts"
import type { CreditNoteLine, Filled, SaleInvoice } from "../../database/tables.ts"
import { getCurrentUserOrNull } from "../../identity/acting-user.ts"
import { registerCorrectionMovement } from "../../treasury/accounts/bank-movements.ts"
import { lockNamedAccounts, type NamedAccount } from "../../treasury/register/payment-sources.ts"
import {
  registerCreditNoteFullVoid,
  registerCreditNotePartialVoid,
  registerDebitNoteIncome,
  saleReference,
} from "../payments/sale-cash.ts"
import { adjustInventory } from "../stock/stock-ledger.ts"
import type { StockUnits } from "../stock/stock-units.ts"
import { authorColumns, ledgerActor } from "../tickets/author.ts"

// What edits and voids share: a note beside the sale, the goods that it moves, and its money.

export interface NoteDraft {
  number: string
  operation: OperationType
  reason: string
  total: number
  lines: NoteLine[]
  /** What those lines move. */
  units: StockUnits
}

export interface Note extends NoteDraft {
  id: number
}

type NoteColumns = Filled<CreditNoteLine, "credit_note_id" | "original_line_id">

const typeOf = ({ operation }: NoteDraft): NoteType => (operation === "ADDITION" ? "DEBIT" : "CREDIT")

/** Writes a note of a sale that the caller holds; a credit note returns its goods, a debit note takes them. */
export async function writeNote(
  tx: Tx,
  saleId: number,
  draft: NoteDraft,
  stock: { reason: InventoryMovementReason; description: string; overrideStock?: boolean },
): Promise<Note> {
  const { id } = await tx
    .insertInto("credit_notes")
    .values({
      note_number: draft.number,
      note_type: typeOf(draft),
      operation_type: draft.operation,
      original_invoice_id: saleId,
      total: draft.total,
      reason: draft.reason,
      ...authorColumns(),
      // Notes apply in this order, and this transaction may have waited for the sale behind one that began later.
      created_at: sql<Date>`clock_timestamp()`,
    })
    .returning("id")
    .executeTakeFirstOrThrow()
  if (draft.lines.length > 0) {
    await tx
      .insertInto("credit_note_lines")
      .values(
        draft.lines.map((line) => {
          const combo_recipe = line.combo_recipe && JSON.stringify(line.combo_recipe)
          const columns = { ...noteLineOf(line), combo_recipe } satisfies NoteColumns
          return { credit_note_id: id, ...columns }
        }),
      )
      .execute()
  }
  await adjustInventory(tx, draft.units, typeOf(draft) === "CREDIT" ? "RETURN" : "DEDUCT", {
    ...stock,
    referenceType: "credit_note",
    referenceId: id,
    referenceCode: draft.number,
    actor: getCurrentUserOrNull(),
  })
  return { ...draft, id }
}

export interface NoteMoney {
  note: Note
  account: NamedAccount
  amount: number
}

const CASH_WRITERS = {
  FULL_VOID: registerCreditNoteFullVoid,
  PARTIAL_VOID: registerCreditNotePartialVoid,
  ADDITION: registerDebitNoteIncome,
}

/** Pays the refunds of credit notes and takes the charges of debit notes, in order. No balance is tested. */
export async function moveNoteMoney(tx: Tx, sale: SaleInvoice, moves: NoteMoney[]): Promise<void> {
  await lockNamedAccounts(
    tx,
    moves.map((move) => move.account),
  )
  const reference = saleReference(sale)
  for (const {
    note,
    account: { type, id },
    amount,
  } of moves) {
    if (type === "cash_register") {
      await CASH_WRITERS[note.operation](tx, reference, { noteId: note.id, noteLabel: note.number }, amount)
    } else {
      await registerCorrectionMovement(tx, {
        noteType: typeOf(note),
        amount,
        account: { type, id },
        noteNumber: note.number,
        saleLabel: reference.saleLabel,
        actor: ledgerActor(),
      })
    }
  }
}
