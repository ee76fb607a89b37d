import { Decimal, roundMoney, sum } from "../../../common/amounts.ts"
import { BusinessError } from "../../../common/business-error.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { Tx } from "../../database/data-source.ts"
import type { SaleInvoice } from "../../database/tables.ts"
import type { LedgerAccount } from "../../treasury/accounts/bank-movements.ts"
import { standingPayments } from "../payments/settlement.ts"

// How much money a sale may give back, by edits and by its void. The caller holds the sale.

export interface VoidRefunds {
  cash: number
  /** In the order in which the money came in. */
  transfers: { account: LedgerAccount; amount: number }[]
  advance: number
}

const total = (rows: { amount: number }[]) => sum(rows.map((row) => row.amount))

/** What the notes of a sale moved. A note that names no account moved nothing. */
async function readNoteMoney(tx: Tx, saleId: number) {
  const notes = await tx
    .selectFrom("credit_notes")
    .innerJoin("correction_sources", "correction_sources.credit_note_id", "credit_notes.id")
    .select(["note_type", "total as amount", "source_type as type", "source_id as id"])
    .where("original_invoice_id", "=", saleId)
    .where("source_type", "in", ["cash_register", "bank", "wallet"])
    .orderBy("credit_notes.id")
    .execute()
  return {
    charges: notes.filter((note) => note.note_type === "DEBIT"),
    refunds: total(notes.filter((note) => note.note_type === "CREDIT")),
  }
}

/** Goods that an edit added without charging for them can't be refunded: that way any account could be emptied. */
export async function assertRefundsWithinCharges(tx: Tx, sale: SaleInvoice): Promise<void> {
  const { charges, refunds } = await readNoteMoney(tx, sale.id)
  const charged = total(charges).plus(sale.total)
  if (refunds.lte(charged)) return
  throw new BusinessError(
    `Las devoluciones de esta venta (${formatCurrency(refunds.toNumber())}) superarían lo que se cobró por ella (${formatCurrency(charged.toNumber())}).`,
  )
}

/** What came in and what went out. A void ends the sale's debt, so it is refused while more went out. */
async function readMoneyToVoid(tx: Tx, saleId: number) {
  const payments = await standingPayments(tx, saleId)
    .select(["payment_method as method", "amount_due as amount", "bank_id"])
    .where("amount_due", ">", 0)
    .orderBy("id")
    .execute()
  const { charges, refunds } = await readNoteMoney(tx, saleId)
  const unpaid = roundMoney(refunds.minus(total([...payments, ...charges])))
  if (unpaid > 0) {
    throw new BusinessError(
      `No se puede anular la venta: se devolvió más dinero del que el cliente ha pagado. Cobra primero ${formatCurrency(unpaid)}.`,
    )
  }
  return { payments, charges, refunds }
}

/**
 * What a void gives back: the payments that stand and what debit notes charged, each to where it came from,
 * less what credit notes have refunded already. That comes off the cash first, then transfers, then the advance.
 */
export async function planVoidRefunds(tx: Tx, saleId: number): Promise<VoidRefunds> {
  const { payments, charges, refunds } = await readMoneyToVoid(tx, saleId)

  let refunded = refunds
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
