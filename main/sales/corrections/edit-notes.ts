/*
 * Turns the differences of an edited sale into a credit note for what comes off and a debit note
 * for what is added, within the caller's transaction. Units are read first, then numbers are taken
 * and products locked, and only then are the notes written. Money comes last, for notes that have
 * an account in the request, and the account is recorded beside the note.
 */
import type {
  CorrectionSourceRef,
  TicketEditOutcome,
  TicketEditRequest,
} from "../../../common/sales/edits.ts"
import { type LineDifferences, noteTotal } from "../../../common/sales/line-differences.ts"
import type { Tx } from "../../database/data-source.ts"
import { lockRows } from "../../database/row-locks.ts"
import { STRICT_INVENTORY } from "../../database/shop/business-settings.ts"
import type { SaleInvoice } from "../../database/tables.ts"
import { wasTakenBefore } from "../payments/late-arrival.ts"
import { freezeUnits, readStockUnits } from "../stock/stock-units.ts"
import { authorColumns } from "../tickets/author.ts"
import { mayOverride } from "../tickets/minimum-margin.ts"
import { takeNumber } from "../tickets/ticket-numbers.ts"
import { moveNoteMoney, type Note, type NoteDraft, writeNote } from "./notes.ts"
import { assertRefundsWithinCharges } from "./refunds.ts"
import { readReturnedUnits } from "./returned-units.ts"

/** Writes what an edit takes off a sale as a credit note and what it adds as a debit note, with goods and money. */
export async function writeEditNotes(
  tx: Tx,
  sale: SaleInvoice,
  { removedOrReduced: returned, addedOrIncreased }: LineDifferences,
  request: TicketEditRequest,
): Promise<TicketEditOutcome> {
  // From here on the frozen lines in taken are used, for the total, the units and the note alike,
  // rather than the lines that came in.
  const taken = await freezeUnits(tx, addedOrIncreased)
  const unitsReturned = await readReturnedUnits(tx, sale.id, returned)
  const unitsTaken = await readStockUnits(tx, taken)

  // Both numbers and all products before the first write, in the order in which everybody locks.
  const creditNumber = returned.length > 0 ? await takeNumber(tx, "CREDIT_NOTE") : null
  const debitNumber = taken.length > 0 ? await takeNumber(tx, "DEBIT_NOTE") : null
  // Goods of both notes are locked in one call, so that the two notes don't lock them one after
  // the other.
  await lockRows(tx, "products", [...unitsReturned.keys(), ...unitsTaken.keys()])

  let credit: Note | undefined
  // A number exists only if there are lines for the note, so null also means that no credit note
  // is to be written.
  if (creditNumber) {
    const draft: NoteDraft = {
      number: creditNumber,
      operation: "PARTIAL_VOID",
      reason: "Edición de venta - productos removidos o reducidos",
      total: noteTotal(returned),
      lines: returned,
      units: unitsReturned,
    }
    credit = await writeNote(tx, sale.id, draft, {
      reason: "SALE_EDIT_CREDIT",
      description: `Edición venta (NC ${creditNumber})`,
    })
  }
  let debit: Note | undefined
  if (debitNumber) {
    const draft: NoteDraft = {
      number: debitNumber,
      operation: "ADDITION",
      reason: "Edición de venta - productos añadidos o incrementados",
      total: noteTotal(taken),
      lines: taken,
      units: unitsTaken,
    }
    // Short stock is overridden by a request that may do so or, failing that, by a sale edit that
    // waited since before the strict rule. The second is looked up only when the first says no.
    debit = await writeNote(tx, sale.id, draft, {
      reason: "SALE_EDIT_DEBIT",
      description: `Edición venta (ND ${debitNumber})`,
      overrideStock:
        mayOverride(request.override_stock) ||
        (await wasTakenBefore(tx, [STRICT_INVENTORY], sale.id, request.waited_ms)),
    })
  }
  // Credit before debit. With 30 taken off and 8 added, 30 goes out through one account and 8
  // comes in through the other; they aren't netted to 22.
  await settleNotes(tx, sale, [
    ...moneyOf(credit, request.credit_correction_source),
    ...moneyOf(debit, request.debit_correction_source),
  ])
  return {
    creditNoteId: credit?.id ?? null,
    creditNoteNumber: creditNumber,
    debitNoteId: debit?.id ?? null,
    debitNoteNumber: debitNumber,
  }
}

/**
 * Gives a list of one move or of none, so that the caller can spread both notes into one list. A
 * note without an account, or with a total of 0, moves no money and gets no row in
 * correction_sources.
 */
const moneyOf = (note: Note | undefined, account: CorrectionSourceRef | null | undefined) =>
  note && account && note.total > 0 ? [{ note, account, amount: note.total }] : []

/** Moves the money and keeps through which account it went: a later void goes by that. */
async function settleNotes(tx: Tx, sale: SaleInvoice, moves: ReturnType<typeof moneyOf>): Promise<void> {
  // An insert without rows would not be valid SQL.
  if (moves.length === 0) return
  await moveNoteMoney(tx, sale, moves)
  await tx
    .insertInto("correction_sources")
    .values(
      moves.map(({ note, account }) => ({
        credit_note_id: note.id,
        source_type: account.type,
        source_id: account.id,
        source_name: account.name,
        ...authorColumns(),
      })),
    )
    .execute()
  // An addition only charges more, so refunds need checking only when a note of another kind moved
  // money.
  if (moves.some(({ note }) => note.operation !== "ADDITION")) await assertRefundsWithinCharges(tx, sale)
}
