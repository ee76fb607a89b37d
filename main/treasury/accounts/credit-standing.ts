import { Decimal, roundMoney } from "../../../common/amounts.ts"
import type { CreditStatus } from "../../../common/enumerations.ts"

export const isSettled = ({ status, balance }: { status: CreditStatus; balance: number }): boolean =>
  status === "PAID" || balance <= 0

/**
 * How a credit stands when so much was paid of its total. What was paid beyond the total no longer counts as paid, and
 * a rest of no more than `forgiven` is not collected.
 */
export function standingOf(total: number, paid: Decimal.Value, forgiven = 0) {
  const paid_amount = Math.min(total, roundMoney(paid))
  const rest = roundMoney(new Decimal(total).minus(paid_amount))
  const balance = rest > forgiven ? rest : 0
  const status: CreditStatus = balance === 0 ? "PAID" : paid_amount > 0 ? "PARTIAL" : "PENDING"
  return { paid_amount, balance, status }
}
