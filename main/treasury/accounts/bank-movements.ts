/*
 * Changes bank and wallet balances inside a transaction that the caller has opened, and keeps the
 * ledger in step. Sales, notes and manual adjustments each turn their own terms into one signed
 * change, which a common step applies to the balance and then records as a single ledger row. The
 * manual adjustment also locks the account and checks its state beforehand.
 */
import { randomUUID } from "node:crypto"
import { type Decimal, roundMoney } from "../../../common/amounts.ts"
import { BusinessError, notFound } from "../../../common/business-error.ts"
import type { MovementConcept, NoteType } from "../../../common/enumerations.ts"
import type { Tx } from "../../database/data-source.ts"
import { changeBalance, lockAccounts } from "./accounts.ts"
import { type Actor, writeFinancialMovement } from "./ledger.ts"

/** A bank or a wallet: the accounts that hold money which is not cash. */
export interface LedgerAccount {
  type: "bank" | "wallet"
  id: number
}

interface FundsMovement {
  account: LedgerAccount
  /** Below zero for money that leaves. */
  change: number
  concept: MovementConcept
  description: string
  referenceCode?: string | null
}

/** Changes what a bank or a wallet holds, and writes it into the business's ledger. */
export async function moveFunds(
  tx: Tx,
  { account, change, ...entry }: FundsMovement,
  actor: Actor,
): Promise<{ newBalance: number; movementId: number }> {
  // The balance goes first because its answer also tells whether the account exists: on undefined
  // the throw comes before a ledger row is written.
  const newBalance = await changeBalance(tx, account, change)
  if (newBalance === undefined) throw notFound("Cuenta no encontrada")
  // The sign picks both direction and side: a change of -25 becomes an EXPENSE of 25 with the
  // account as source, +25 an INCOME with it as destination. Zero counts as INCOME. The other side
  // is left out and stored as null.
  const sides =
    change < 0
      ? ({ movementType: "EXPENSE", source: account } as const)
      : ({ movementType: "INCOME", destination: account } as const)
  const movementId = await writeFinancialMovement(tx, { ...entry, ...sides, amount: Math.abs(change) }, actor)
  return { newBalance, movementId }
}

export interface BankMovementParams {
  bankId: number
  amount: number
  concept: MovementConcept
  description: string
  referenceCode: string | null
  actor: Actor
}

/** Money that a sale brings into a bank. */
export async function registerBankMovement(
  tx: Tx,
  { bankId, amount, actor, ...entry }: BankMovementParams,
): Promise<void> {
  await moveFunds(tx, { ...entry, account: { type: "bank", id: bankId }, change: amount }, actor)
}

export interface CorrectionParams {
  noteType: NoteType
  amount: number
  account: LedgerAccount
  noteNumber: string
  saleLabel: string
  actor: Actor
}

/** The money side of a note: a credit note is refunded from the account, a debit note charged into it. */
export async function registerCorrectionMovement(
  tx: Tx,
  { noteType, amount, account, noteNumber, saleLabel, actor }: CorrectionParams,
): Promise<void> {
  const note = `${noteNumber} - Venta #${saleLabel}`
  // A credit note of 40 becomes a change of -40, hence an expense; a debit note of 40 raises the
  // balance and counts as income.
  await moveFunds(
    tx,
    noteType === "CREDIT"
      ? { account, change: -amount, concept: "REFUND", description: `Devolución por ${note}` }
      : { account, change: amount, concept: "SALE_PAYMENT", description: `Cobro adicional por ${note}` },
    actor,
  )
}

export interface ManualAdjustmentParams {
  account: LedgerAccount
  movementType: "INCOME" | "EXPENSE"
  amount: Decimal.Value
  description: string
  actor: Actor
}

const ADJUSTMENT_REFUSALS = {
  bank: {
    missing: "Cuenta bancaria no encontrada.",
    archived: "La cuenta bancaria está archivada.",
    short: "El monto excede el saldo disponible del banco.",
  },
  wallet: {
    missing: "Billetera no encontrada.",
    archived: "La billetera está archivada.",
    short: "El monto excede el saldo disponible de la billetera.",
  },
}

/** An administrator's correction of a balance. */
export async function applyManualAdjustment(
  tx: Tx,
  { account, movementType, amount, description, actor }: ManualAdjustmentParams,
): Promise<{ newBalance: number; movementId: number }> {
  const [locked] = await lockAccounts(tx, [account])
  const refusals = ADJUSTMENT_REFUSALS[account.type]
  if (!locked) throw notFound(refusals.missing)
  if (locked.isArchived) throw new BusinessError(refusals.archived)
  // The amount has to arrive positive, since the direction comes from `movementType` alone.
  const size = roundMoney(amount)
  const outcome = await moveFunds(
    tx,
    {
      account,
      change: movementType === "INCOME" ? size : -size,
      concept: "ADJUSTMENT",
      description: `Corrección de caja: ${description.trim()}`,
      referenceCode: randomUUID(),
    },
    actor,
  )
  // Judged by the balance that the update returned, so the caller's transaction must undo both
  // writes when this throws. With 50 in the account, an expense of 50 passes at 0, while one of 80
  // gives -30 and is refused.
  if (outcome.newBalance < 0) throw new BusinessError(refusals.short)
  return outcome
}
