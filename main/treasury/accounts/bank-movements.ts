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

const accountNotFound = () => notFound("Cuenta no encontrada")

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
  { bankId, amount, concept, description, referenceCode, actor }: BankMovementParams,
): Promise<void> {
  const bank = { type: "bank", id: bankId } as const
  if ((await changeBalance(tx, bank, amount)) === undefined) throw accountNotFound()
  await writeFinancialMovement(
    tx,
    { amount, movementType: "INCOME", concept, description, destination: bank, referenceCode },
    actor,
  )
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
  const refund = noteType === "CREDIT"
  if ((await changeBalance(tx, account, refund ? -amount : amount)) === undefined) throw accountNotFound()
  await writeFinancialMovement(
    tx,
    refund
      ? {
          amount,
          movementType: "EXPENSE",
          concept: "REFUND",
          description: `Devolución por ${noteNumber} - Venta #${saleLabel}`,
          source: account,
        }
      : {
          amount,
          movementType: "INCOME",
          concept: "SALE_PAYMENT",
          description: `Cobro adicional por ${noteNumber} - Venta #${saleLabel}`,
          destination: account,
        },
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
  const size = roundMoney(amount)
  const income = movementType === "INCOME"
  const newBalance = (await changeBalance(tx, account, income ? size : -size)) ?? 0
  if (newBalance < 0) throw new BusinessError(refusals.short)
  const movementId = await writeFinancialMovement(
    tx,
    {
      amount: size,
      movementType,
      concept: "ADJUSTMENT",
      description: `Corrección de caja: ${description.trim()}`,
      [income ? "destination" : "source"]: account,
      referenceCode: randomUUID(),
    },
    actor,
  )
  return { newBalance, movementId }
}
