import { Decimal, plainMoney, roundMoney } from "../../../common/amounts.ts"
import { invalidInput } from "../../../common/business-error.ts"
import {
  BASE_CHANGED,
  type CashSummary,
  type CloseCashResult,
  type TransferTarget,
} from "../../../common/treasury/cash-close.ts"
import type { Tx } from "../../database/data-source.ts"
import { lockRow } from "../../database/row-locks.ts"
import { inTransaction } from "../../database/transaction.ts"
import { amountField, parseBody } from "../../service-access/rest/request-values.ts"
import { assertStillSeen, bookDifference, getCashRegisterBalance, seenBalanceField } from "./cash-register.ts"
import { type CashSource, executeCashTransferOut, ownCashSource } from "./cash-transfer.ts"
import { lockTransferEnds, readTransferTarget } from "./transfer-target.ts"

interface CashClose {
  reconcile: boolean
  /** What was counted when reconciling, else what is to be moved. */
  amount: number
  target: TransferTarget
  seenBalance: number | null | undefined
  seenBase: number | null | undefined
}

type Outcome = Pick<CloseCashResult, "moved_amount" | "difference">

const minus = (a: number, b: number) => roundMoney(new Decimal(a).minus(b))
const nothingToRecord = () => invalidInput("Nada que registrar")

export function validateCloseCashBody(body: Record<string, unknown>): CashClose {
  const reconcile = Boolean(body.reconcile)
  const field = reconcile ? "counted_amount" : "amount_to_transfer"
  const amount = parseBody(amountField(`${field} inválido`, { zeroAllowed: true }), body[field])
  if (!body.destinationType || typeof body.destinationId !== "number") {
    if (reconcile) throw invalidInput("Destino requerido para conciliar caja")
    if (amount > 0) throw invalidInput("Destino requerido para transferir")
  }
  const seenBalance = parseBody(seenBalanceField, body.seen_balance)
  const seenBase = parseBody(seenBalanceField, body.seen_base)
  return { reconcile, amount, target: readTransferTarget(body), seenBalance, seenBase }
}

/** A close opens and shuts nothing: it is a few movements, after which the register is used as before. */
export async function runCashClose(tx: Tx, source: CashSource, close: CashClose): Promise<CloseCashResult> {
  await lockTransferEnds(tx, { type: "cash_register", id: source.registerId }, close.target)
  const readRegister = async () => (await lockRow(tx, "cash_register", source.registerId))!
  const { balance, base_amount } = await readRegister()
  // What was sold since does no harm where nobody counts; what somebody else took out does.
  if (close.reconcile || balance < (close.seenBalance ?? 0)) assertStillSeen(close.seenBalance, balance)
  if (close.reconcile) assertStillSeen(close.seenBase, base_amount, BASE_CHANGED)
  const outcome = close.reconcile
    ? await closeCashReconcileMode(tx, source, close, balance, base_amount)
    : await closeCashSimpleMode(tx, source, close, balance)
  return {
    message: "Cierre de caja completado exitosamente",
    ...outcome,
    new_balance: (await readRegister()).balance,
  }
}

/** Nobody counts, and the base may leave with the rest. */
async function closeCashSimpleMode(
  tx: Tx,
  source: CashSource,
  { amount, target }: CashClose,
  system: number,
): Promise<Outcome> {
  if (amount === 0) throw nothingToRecord()
  if (amount > system) throw invalidInput("No se puede transferir más del saldo disponible en la caja")
  await executeCashTransferOut(tx, source, target, amount)
  return { moved_amount: amount, difference: 0 }
}

/** The register takes the counted amount as true, and all that lies above its base leaves. */
async function closeCashReconcileMode(
  tx: Tx,
  source: CashSource,
  { amount: counted, target }: CashClose,
  system: number,
  base: number,
): Promise<Outcome> {
  if (counted < base) throw invalidInput("El efectivo contado no alcanza para cubrir el fondo fijo")
  const difference = minus(counted, system)
  const outflow = minus(counted, base)
  if (difference === 0 && outflow === 0) throw nothingToRecord()

  if (difference !== 0) {
    const finding = difference > 0 ? "Sobrante" : "Faltante"
    // First, as the lists cut a long text off.
    const counter = source.countedBy ? `Contó ${source.countedBy}. ` : ""
    await bookDifference(tx, source.registerId, difference, source.actor, {
      movementType: difference > 0 ? "CASH_OVERAGE" : "CASH_SHORTAGE",
      description: `${counter}${finding} detectado en cierre de caja: $${plainMoney(Math.abs(difference))}.`,
      financialDescription: `${counter}Ajuste por ${finding.toLowerCase()} en ${source.label}.`,
    })
  }
  // An overage travels apart from the takings, and first fills a base that had run short.
  const principal = Math.min(outflow, Math.max(minus(system, base), 0))
  const overage = minus(outflow, principal)
  if (principal > 0) await executeCashTransferOut(tx, source, target, principal)
  if (overage > 0) {
    await executeCashTransferOut(tx, source, target, overage, {
      log: "Traslado por sobrante a destino",
      financial: "Ajuste por sobrante trasladado al destino",
    })
  }
  return { moved_amount: outflow, difference }
}

export function closeOwnCash(body: Record<string, unknown>): Promise<CloseCashResult> {
  const close = validateCloseCashBody(body)
  return inTransaction(async (tx) => runCashClose(tx, await ownCashSource(tx), close))
}

export async function getCashSummary(): Promise<CashSummary> {
  const { balance, baseAmount } = await getCashRegisterBalance()
  return { balance, base_amount: baseAmount, available_to_move: Math.max(minus(balance, baseAmount), 0) }
}
