import { Decimal, roundMoney, sum } from "../../../common/amounts.ts"
import type { Tx } from "../../database/data-source.ts"
import type { LedgerAccount } from "../../treasury/accounts/bank-movements.ts"
import { standingPayments } from "../payments/settlement.ts"

export interface VoidRefunds {
  cash: number
  /** In the order in which the money came in. */
  transfers: { account: LedgerAccount; amount: number }[]
  advance: number
}

/**
 * What a void gives back: the payments that stand and what debit notes charged, each to where it came from,
 * less what credit notes have refunded already. That comes off the cash first, then transfers, then the advance.
 */
export async function planVoidRefunds(tx: Tx, saleId: number): Promise<VoidRefunds> {
  const payments = await standingPayments(tx, saleId)
    .select(["payment_method as method", "amount_due as amount", "bank_id"])
    .where("amount_due", ">", 0)
    .orderBy("id")
    .execute()
  const notes = await tx
    .selectFrom("credit_notes")
    .innerJoin("correction_sources", "correction_sources.credit_note_id", "credit_notes.id")
    .select(["note_type", "total as amount", "source_type as type", "source_id as id"])
    .where("original_invoice_id", "=", saleId)
    .where("source_type", "in", ["cash_register", "bank", "wallet"])
    .orderBy("credit_notes.id")
    .execute()
  const charges = notes.filter((note) => note.note_type === "DEBIT")
  const total = (rows: { amount: number }[]) => sum(rows.map((row) => row.amount))

  let refunded = total(notes.filter((note) => note.note_type === "CREDIT"))
  const stillDue = (amount: Decimal.Value) => {
    const covered = Decimal.min(amount, refunded)
    refunded = refunded.minus(covered)
    return roundMoney(new Decimal(amount).minus(covered))
  }

  const cash = stillDue(
    total([
      ...payments.filter((payment) => payment.method === "CASH"),
      ...charges.filter((charge) => charge.type === "cash_register"),
    ]),
  )
  const transfers = [
    ...payments
      .filter((payment) => payment.method === "TRANSFER" && payment.bank_id !== null)
      .map(({ bank_id, amount }) => ({ type: "bank", id: bank_id, amount })),
    ...charges.filter((charge) => charge.type !== "cash_register"),
  ]
    .map(({ type, id, amount }) => ({ account: { type, id } as LedgerAccount, amount: stillDue(amount) }))
    .filter((transfer) => transfer.amount > 0)
  const advance = stillDue(total(payments.filter((payment) => payment.method === "ADVANCE")))
  return { cash, transfers, advance }
}
