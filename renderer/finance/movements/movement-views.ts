import { addMoney, addStoredMoney } from "../../../common/amounts.ts"
import type { MovementConcept, MovementType } from "../../../common/enumerations.ts"
import type { FinancialMovementRecord, TreasuryMovement } from "../../../common/treasury/bank-accounts.ts"
import type { AccountKind } from "../account-service.ts"

type Movement = FinancialMovementRecord
export type Direction = "in" | "out" | "transfer"

const CONCEPT_LABELS: Record<MovementConcept, string> = {
  INITIAL_BALANCE: "Saldo inicial",
  SALE_PAYMENT: "Cobro de venta",
  CASH_REGISTER_CLOSE: "Cierre de caja",
  TRANSFER: "Traslado",
  PURCHASE_PAYMENT: "Pago de compra",
  EXPENSE_PAYMENT: "Pago de gasto",
  TAX_PAYMENT: "Pago de impuestos",
  PAYROLL: "Nómina",
  REFUND: "Reembolso",
  PAYMENT_REVERSAL: "Reversión de pago",
  ADJUSTMENT: "Ajuste",
  CARRIER_PAYMENT: "Pago a transportista",
  CUSTOMER_ADVANCE: "Anticipo de cliente",
  OTHER: "Otro",
}

/** The cloud service may know concepts that this version does not. */
export const conceptLabel = (concept: MovementConcept) => CONCEPT_LABELS[concept] ?? concept

/** A "TRANSFER" reaches a bank or a wallet only as cash sent from a register. */
const POSITIVE_TYPES: readonly MovementType[] = ["INCOME", "TRANSFER"]

/** As one bank or wallet sees it. */
export const accountDirection = ({ movement_type }: Movement): Direction =>
  POSITIVE_TYPES.includes(movement_type) ? "in" : "out"

/** As the whole business sees it. */
export const treasuryDirection = ({ movement_type }: Movement): Direction =>
  movement_type === "INCOME" ? "in" : movement_type === "EXPENSE" ? "out" : "transfer"

/** What came in and what went out; a transfer is neither. */
export function totalsOf(movements: readonly Movement[], directionOf: (movement: Movement) => Direction) {
  const total = (direction: Direction) =>
    addStoredMoney(
      movements.filter((movement) => directionOf(movement) === direction).map(({ amount }) => amount),
    )
  return { income: total("in"), expense: total("out") }
}

/** For each of the concepts that has movements in one account: how many, and what they add to its balance. */
export const conceptTotals = (movements: readonly Movement[], concepts: readonly MovementConcept[]) =>
  concepts.flatMap((concept) => {
    const own = movements.filter((movement) => movement.concept === concept)
    const { income, expense } = totalsOf(own, accountDirection)
    return own.length ? [{ concept, count: own.length, total: addMoney(income, -expense) }] : []
  })

// A transfer between accounts is stored as an expense and an income, and both rows name both sides.

const isTransferHalf = ({ concept, movement_type }: Movement) =>
  concept === "TRANSFER" && movement_type !== "TRANSFER"

/** Of each transfer, only the half that is this account's. */
export const ownMovements = (movements: readonly Movement[], kind: AccountKind, id: number) =>
  movements.filter((movement) => {
    if (!isTransferHalf(movement)) return true
    const side = movement.movement_type === "EXPENSE" ? "source" : "destination"
    return movement[`${side}_type`] === kind && movement[`${side}_id`] === id
  })

const routeOf = (half: Movement) =>
  `${half.amount} ${half.source_type}:${half.source_id} ${half.destination_type}:${half.destination_id}`

/** Each transfer as one row. A half that stands alone has crossed to another business, and stays what it is. */
export function joinTransfers(movements: readonly TreasuryMovement[]): TreasuryMovement[] {
  const halves = Object.groupBy(movements.filter(isTransferHalf), (half) => half.movement_type)
  const arrivals = Map.groupBy(halves.INCOME ?? [], routeOf)
  const paired = new Set<Movement>()
  for (const departure of halves.EXPENSE?.toReversed() ?? []) {
    const arrival = arrivals.get(routeOf(departure))?.pop()
    if (arrival) paired.add(departure).add(arrival)
  }
  return movements
    .filter((movement) => movement.movement_type !== "INCOME" || !paired.has(movement))
    .map((movement) => (paired.has(movement) ? { ...movement, movement_type: "TRANSFER" } : movement))
}
