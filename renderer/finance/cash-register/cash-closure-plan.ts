import { Decimal, roundMoney } from "../../../common/amounts.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { TransferDestination } from "../../../common/treasury/cash-close.ts"

export interface RegisterFigures {
  balance: number
  baseAmount: number
}

export interface ClosureAmounts {
  /** Count the drawer and leave it at its base, instead of only moving an amount. */
  reconcile: boolean
  countedAmount: number
  amountToTransfer: number
}

const minus = (amount: number, less: number) => roundMoney(new Decimal(amount).minus(less))

export const availableToMove = ({ balance, baseAmount }: RegisterFigures) =>
  Math.max(minus(balance, baseAmount), 0)

/** What a closure will do, worked out before anything is sent. */
export function planClosure(
  register: RegisterFigures,
  { reconcile, countedAmount, amountToTransfer }: ClosureAmounts,
) {
  const { balance, baseAmount } = register
  const difference = reconcile ? minus(countedAmount, balance) : 0
  const effectiveMove = reconcile ? Math.max(minus(countedAmount, baseAmount), 0) : amountToTransfer
  const countedBelowBase = reconcile && countedAmount < baseAmount
  const exceedsBalance = !reconcile && amountToTransfer > 0 && amountToTransfer > balance
  const nothingToDo = difference === 0 && effectiveMove === 0
  return {
    reconcile,
    difference,
    effectiveMove,
    /** The part of the move that the system knew of; the rest is overage. */
    principal: Math.min(effectiveMove, reconcile ? availableToMove(register) : Infinity),
    finalBalance: reconcile ? baseAmount : minus(balance, amountToTransfer),
    countedBelowBase,
    exceedsBalance,
    nothingToDo,
    canConfirm: !(nothingToDo || countedBelowBase || exceedsBalance),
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
    { kind: "shortage", label: "Faltante registrado como pérdida", amount: -plan.difference },
  ]
  const label = plan.reconcile ? "Caja queda en fondo fijo" : "Saldo final en caja"
  return [
    ...movements.filter(({ amount }) => amount > 0),
    { kind: "final", label, amount: plan.finalBalance },
  ]
}

export function buildConfirmMessage(
  plan: ClosurePlan,
  { type, name }: Pick<TransferDestination, "type" | "name">,
): string {
  const { reconcile, difference, effectiveMove, finalBalance } = plan
  const moved = formatCurrency(effectiveMove)
  // Nobody asks the colleague in whose drawer the books put it. It may also be one's own.
  const handover =
    type === "user" && effectiveMove > 0 ? `El efectivo pasa a la caja de ${name} y queda a su cargo. ` : ""
  if (!reconcile) return `Vas a transferir ${moved} a ${name}. ${handover}¿Continuar?`
  const concept = difference > 0 ? "sobrante" : "faltante"
  const parts = [
    "Vas a registrar el cierre con conciliación:",
    effectiveMove > 0 && `mover ${moved} a ${name}`,
    difference !== 0 && `conciliar ${concept} de ${formatCurrency(Math.abs(difference))}`,
    `la caja quedará en ${formatCurrency(finalBalance)} (fondo fijo)`,
  ]
  return `${parts.filter(Boolean).join("; ")}. ${handover}¿Continuar?`
}
