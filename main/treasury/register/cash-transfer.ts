/*
 * Moves cash out of a register to another user, a wallet or a bank. `transferCash` reads the
 * request and opens the transaction, `ownCashSource` finds the register to take from, and
 * `executeCashTransferOut` does the move for whatever source it is given. That step locks both
 * ends, refuses before any money moves, then writes the register's side, the destination's side
 * and the ledger of the business, all in one transaction.
 */
import { parseAmount, plainMoney } from "../../../common/amounts.ts"
import { operationFailed } from "../../../common/business-error.ts"
import type { TransferTarget } from "../../../common/treasury/cash-close.ts"
import type { Tx } from "../../database/data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { type Actor, writeFinancialMovement } from "../accounts/ledger.ts"
import { getOrCreateCashRegisterForCurrentUser, moveCash, registerLabel } from "./cash-register.ts"
import { creditDestination, lockTransferEnds, readTransferTarget } from "./transfer-target.ts"

/** The register that cash leaves, and who takes it out. */
export interface CashSource {
  registerId: number
  /** "Caja de Ana Ruiz" */
  label: string
  actor: Actor
  /** Named where it need not be the holder, who answers for what is missing. */
  countedBy?: string
}

export async function ownCashSource(tx: Tx): Promise<CashSource> {
  const actor = getCurrentUser()
  const { id } = await getOrCreateCashRegisterForCurrentUser(tx)
  return { registerId: id, label: registerLabel(actor.full_name), actor }
}

const MISSING_DESTINATION = {
  user: "Usuario destino no encontrado",
  wallet: "Wallet destino no encontrado",
  bank: "Banco destino no encontrado",
}

export async function executeCashTransferOut(
  tx: Tx,
  { registerId, label, actor }: CashSource,
  target: TransferTarget,
  amount: number,
  descriptions?: { log: string; financial: string },
): Promise<void> {
  const register = { type: "cash_register", id: registerId } as const
  // Both ends are locked before the balance is read, so that no parallel transfer can spend the
  // same cash between the check and `moveCash`.
  const { source, destination } = await lockTransferEnds(tx, register, target)
  // A register that is not found counts as empty. The whole balance may leave: with 100 in the
  // drawer, 100 passes and 100.01 is refused.
  const available = source?.balance ?? 0
  if (available < amount) {
    throw operationFailed(`Saldo insuficiente en caja. Disponible: ${plainMoney(available)}`)
  }
  if (!destination) throw operationFailed(MISSING_DESTINATION[target.destinationType])

  const description = descriptions?.log ?? `Traslado a ${destination.name}`
  await moveCash(
    tx,
    registerId,
    [{ movementType: "CASH_TRANSFER_OUT", direction: "OUT", amount, affectsBalance: true, description }],
    actor,
  )
  await creditDestination(tx, destination, amount, label, actor)
  // One ledger row names both ends, whereas the log written by `moveCash` belongs to the source
  // register alone.
  await writeFinancialMovement(
    tx,
    {
      amount,
      movementType: "TRANSFER",
      concept: "TRANSFER",
      description: descriptions?.financial ?? `Traslado de efectivo a ${destination.name}`,
      source: register,
      destination: destination.ledgerSide,
    },
    actor,
  )
}

/** Cash out of the acting user's own register. */
export async function transferCash(body: Record<string, unknown>): Promise<{ message: string }> {
  // Read before the transaction opens, so no lock is held while the amount is checked.
  const amount = parseAmount(body.amount)
  await inTransaction(async (tx) =>
    executeCashTransferOut(tx, await ownCashSource(tx), readTransferTarget(body), amount),
  )
  return { message: "Traslado completado exitosamente" }
}
