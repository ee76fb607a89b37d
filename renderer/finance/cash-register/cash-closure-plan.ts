import { addMoney, Decimal, roundMoney } from "../../../common/amounts.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"

export interface RegisterFigures {
  balance: number
  baseAmount: number
}

export interface ClosureAmounts {
  /** Count the drawer and leave it at its base, instead of only moving an amount. */
  reconcile: boolean
  /** Absent until somebody has counted. */
  countedAmount: number | undefined
  /** What was counted apart and stays, in a drawer without a base. */
  keptAmount?: number | undefined
  amountToTransfer: number
}

const minus = (amount: number, less: number) => roundMoney(new Decimal(amount).minus(less))

/** What it holds besides its change: less than nothing where that isn't all there. */
export const takingsOf = ({ balance, baseAmount }: RegisterFigures) => minus(balance, baseAmount)

export const availableToMove = (register: RegisterFigures) => Math.max(takingsOf(register), 0)

/** No shop opens with less change than this, and hardly ever is a drawer wrong by so much. */
const LEAST_CHANGE = 10_000

/**
 * A drawer without a base knows nothing of its change. Who counts it too would have that much too much; who leaves it out
 * would lack it, if it is part of the balance. Where there is a base, it is to be counted too, and about that much is
 * missing if it wasn't.
 */
const mayBeChange = (difference: number, baseAmount: number) =>
  Math.abs(difference) >= LEAST_CHANGE &&
  (baseAmount === 0 || Math.abs(difference + baseAmount) < LEAST_CHANGE)

/** What a closure will do, worked out before anything is sent. */
export function planClosure(
  register: RegisterFigures,
  { reconcile, countedAmount: counted, keptAmount = 0, amountToTransfer }: ClosureAmounts,
) {
  const { balance } = register
  const baseAmount = register.baseAmount || keptAmount
  const isUncounted = reconcile && counted === undefined
  // Until then nothing is missing.
  const countedAmount = counted === undefined ? balance : addMoney(counted, keptAmount)
  const difference = reconcile ? minus(countedAmount, balance) : 0
  const effectiveMove = reconcile ? Math.max(minus(countedAmount, baseAmount), 0) : amountToTransfer
  const countedBelowBase = reconcile && !isUncounted && countedAmount < baseAmount
  const exceedsBalance = !reconcile && amountToTransfer > 0 && amountToTransfer > balance
  const nothingToDo = difference === 0 && effectiveMove === 0
  return {
    reconcile,
    hasBase: register.baseAmount > 0,
    difference,
    effectiveMove,
    /** The part of the move that the system knew of; the rest is overage. */
    principal: Math.min(effectiveMove, reconcile ? availableToMove({ balance, baseAmount }) : Infinity),
    finalBalance: reconcile ? baseAmount : minus(balance, amountToTransfer),
    isUncounted,
    mayBeChange:
      countedAmount > 0 &&
      mayBeChange(difference, register.baseAmount) &&
      // Who has said what stays knows that the rest is missing.
      (keptAmount === 0 || difference > 0),
    countedBelowBase,
    exceedsBalance,
    nothingToDo,
    canConfirm: !(isUncounted || nothingToDo || countedBelowBase || exceedsBalance),
  }
}

export type ClosurePlan = ReturnType<typeof planClosure>

export interface PreviewLine {
  kind: "move" | "overage" | "shortage" | "final"
  label: string
  amount: number
}

export function buildLines(plan: ClosurePlan, destinationName = "destino"): PreviewLine[] {
  const movements: PreviewLine[] = [
    { kind: "move", label: `Mover a ${destinationName}`, amount: plan.principal },
    {
      kind: "overage",
      label: `Sobrante adicional a ${destinationName}`,
      amount: minus(plan.effectiveMove, plan.principal),
    },
    { kind: "shortage", label: "Faltante que se descuenta de la caja", amount: -plan.difference },
  ]
  const label = plan.reconcile && plan.hasBase ? "Caja queda en fondo fijo" : "Saldo final en caja"
  return [
    ...movements.filter(({ amount }) => amount > 0),
    { kind: "final", label, amount: plan.finalBalance },
  ]
}

export function buildConfirmMessage(plan: ClosurePlan, destinationName: string): string {
  const { reconcile, hasBase, difference, effectiveMove, finalBalance } = plan
  const moved = formatCurrency(effectiveMove)
  if (!reconcile) return `Vas a transferir ${moved} a ${destinationName}. ¿Continuar?`
  const concept = difference > 0 ? "sobrante" : "faltante"
  // It holds whether or not the books know of that change; who counted it with the rest reads that it isn't so.
  if (!hasBase) {
    const stays =
      finalBalance > 0
        ? ` y a dejar ${formatCurrency(finalBalance)} en la caja`
        : ", sin contar el sencillo que dejas en la caja"
    const found =
      difference === 0 ? "" : ` Se registra un ${concept} de ${formatCurrency(Math.abs(difference))}.`
    return `Vas a entregar ${moved} a ${destinationName}${stays}.${found} ¿Continuar?`
  }
  const parts = [
    effectiveMove > 0 && `mover ${moved} a ${destinationName}`,
    difference !== 0 && `conciliar ${concept} de ${formatCurrency(Math.abs(difference))}`,
    `la caja quedará en ${formatCurrency(finalBalance)} (fondo fijo)`,
  ]
  return `Vas a registrar el cierre con conciliación: ${parts.filter(Boolean).join("; ")}. ¿Continuar?`
}
