/*
 * Cancels tickets, a sale in three stages within one transaction. With the sale locked, it first
 * works out what earlier notes left of it, which units return to stock and how much each account
 * gives back; a refusal at this point leaves the sale as it was. It then writes the credit note
 * and marks the ticket. Last it settles the advance, the accounts and the points, and attaches the
 * outcome to the claim. An edit that empties a sale enters at voidSale with its own transaction
 * and claim.
 */
import { sql } from "kysely"
import { roundMoney } from "../../../common/amounts.ts"
import { BusinessError } from "../../../common/business-error.ts"
import type { TicketType } from "../../../common/enumerations.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { TicketVoidOutcome } from "../../../common/sales/edits.ts"
import type { Done } from "../../../common/sales/replies.ts"
import type { Tx } from "../../database/data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import { attachIdempotencyResult, type Claim, claimIdempotencyKey } from "../../service-access/idempotency.ts"
import { restoreCustomerAdvance } from "../../treasury/register/customer-advances.ts"
import { getConsolidatedInvoiceInTx } from "../tickets/consolidated-invoice.ts"
import { recomputeSalePoints } from "../tickets/customer-points.ts"
import { recordSaleStatus } from "../tickets/status-history.ts"
import { admitCorrection, lockCustomers, lockLiveTicket } from "../tickets/ticket-locks.ts"
import { takeNumber } from "../tickets/ticket-numbers.ts"
import { moveNoteMoney, type NoteDraft, writeNote } from "./notes.ts"
import { planVoidRefunds, type VoidRefunds } from "./refunds.ts"
import { readReturnedUnits } from "./returned-units.ts"

/** Ends a ticket for good. An order is only marked; a sale gives back its goods and its money through a note. */
export async function voidTicket(
  invoiceId: number,
  reason?: string | null,
  clientOperationId?: string | null,
  madeFor?: TicketType | null,
): Promise<Done<TicketVoidOutcome>> {
  const type = await admitCorrection(invoiceId, madeFor)
  return inTransaction(async (tx) => {
    // Claimed in the same transaction as the void, so the claim and its stored result are kept or
    // rolled back together with it.
    const claim = await claimIdempotencyKey(tx, clientOperationId, "SALE_VOID")
    return type === "ORDER" ? voidOrder(tx, invoiceId) : voidSale(tx, claim, invoiceId, reason)
  })
}

async function markVoided(tx: Tx, invoiceId: number): Promise<void> {
  await tx
    .updateTable("sale_invoices")
    .set({ is_deleted: true, updated_at: sql<Date>`now()` })
    .where("id", "=", invoiceId)
    .execute()
  await recordSaleStatus(tx, { saleInvoiceId: invoiceId, eventType: "VOIDED" })
}

async function voidOrder(tx: Tx, invoiceId: number): Promise<Done<TicketVoidOutcome>> {
  await lockLiveTicket(tx, invoiceId, "ORDER", {
    otherType: "Solo se pueden anular pedidos con esta función. Para ventas, use la función de nota crédito.",
    voided: "Este pedido ya fue anulado anteriormente",
  })
  await markVoided(tx, invoiceId)
  return { success: true, message: "Pedido anulado exitosamente", creditNoteId: null, creditNoteNumber: null }
}

/** With the ticket's key claimed. An edit that leaves nothing of a sale goes this way too. */
export async function voidSale(
  tx: Tx,
  claim: Claim,
  invoiceId: number,
  reason?: string | null,
): Promise<Done<TicketVoidOutcome>> {
  const sale = await lockLiveTicket(tx, invoiceId, "SALE", {
    otherType:
      "Solo se pueden crear notas crédito para ventas. Para pedidos, use la función de anulación directa.",
    voided: "Esta venta ya fue anulada anteriormente",
  })
  await assertNoVoidNote(tx, invoiceId)
  const { total, lines } = (await getConsolidatedInvoiceInTx(tx, invoiceId))!
  // Must run before the note is written. It replays the sale's notes to find the lots still out,
  // and would count this one as goods already returned. With 10 sold and 4 credited earlier, the
  // lots hold 6, which are the 6 consolidated units.
  const units = await readReturnedUnits(tx, invoiceId, lines)
  // Throws while more was refunded than the customer has paid, so it comes before the first write.
  const refunds = await planVoidRefunds(tx, invoiceId)
  const { cash, transfers, advance } = refunds

  await lockCustomers(tx, [sale.customer_id])
  // The total is what the goods are worth, not the money given back: a sale of 3000 with 1200
  // still on credit gets a note of 3000. A null or blank reason falls back to the default.
  const draft: NoteDraft = {
    number: await takeNumber(tx, "CREDIT_NOTE"),
    operation: "FULL_VOID",
    reason: reason?.trim() || "Anulación total de venta",
    total: roundMoney(total),
    lines,
    units,
  }
  const note = await writeNote(tx, invoiceId, draft, {
    reason: "SALE_VOID",
    description: `Anulación venta (NC ${draft.number})`,
  })
  await markVoided(tx, invoiceId)
  // The advance goes straight to the customer's balance and stays out of the note's money moves.
  if (sale.customer_id !== null) await restoreCustomerAdvance(tx, sale.customer_id, advance)
  // Only the type matters for the register: moveNoteMoney picks the cash writer by it and passes
  // no id on.
  const fromRegister = cash > 0 ? [{ account: { type: "cash_register", id: 0 } as const, amount: cash }] : []
  await moveNoteMoney(
    tx,
    sale,
    [...transfers, ...fromRegister].map((refund) => ({ ...refund, note })),
  )
  // A voided sale is worth nothing, so its points are worked out again from 0.
  await recomputeSalePoints(tx, invoiceId, 0)

  const outcome = { creditNoteId: note.id, creditNoteNumber: note.number }
  await attachIdempotencyResult(tx, claim, { type: "credit_note", id: note.id }, outcome)
  const message = "Venta anulada exitosamente. Se generó nota crédito."
  return { success: true, message, ...outcome, ...(await describeGiveBack(tx, refunds)) }
}

const inWords = new Intl.ListFormat("es-CO")

/** The books have paid it back already; whoever voids has yet to do it. */
async function describeGiveBack(tx: Tx, { cash, transfers }: VoidRefunds): Promise<{ giveBack?: string }> {
  const parts = cash > 0 ? [`${formatCurrency(cash)} en efectivo de tu caja`] : []
  // The names are read only for the message, and each account's type decides which table holds its
  // name.
  for (const { account, amount } of transfers) {
    const { name } = await tx
      .selectFrom(account.type === "bank" ? "banks" : "wallets")
      .select("name")
      .where("id", "=", account.id)
      .executeTakeFirstOrThrow()
    parts.push(`${formatCurrency(amount)} desde ${name}`)
  }
  // With nothing to hand over, the key is left out of the reply altogether.
  return parts.length > 0 ? { giveBack: `Devuelve ${inWords.format(parts)}.` } : {}
}

/** Imported sales can have their void note without being marked. */
async function assertNoVoidNote(tx: Tx, invoiceId: number): Promise<void> {
  // is_deleted alone would let such a sale through the lock's check, and it would get a second
  // void note.
  const note = await tx
    .selectFrom("credit_notes")
    .select("id")
    .where("original_invoice_id", "=", invoiceId)
    .where("operation_type", "=", "FULL_VOID")
    .executeTakeFirst()
  if (note) throw new BusinessError("Esta venta ya tiene una nota crédito de anulación total")
}
