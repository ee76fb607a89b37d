import { roundMoney, sum } from "../../../common/amounts.ts"
import type { MoneySourceType } from "../../../common/enumerations.ts"
import { bridge } from "../../shell/bridge.ts"
import { api } from "../../shell/http/api.ts"
import { ApiError } from "../../shell/http/api-error.ts"
import { isCloudService } from "../../shell/http/base-url.ts"
import { adjustAccount, readAccount } from "../account-service.ts"
import { fetchBalance, fetchEmployeeBalance } from "../cash-register/cash-register-queries.ts"

export const DESCRIPTION_MAX = 280

/** What to correct: an account, the user's own register ("cash_register", whatever the id) or an employee's. */
export interface AdjustmentTarget {
  kind: MoneySourceType | "employee"
  id: number
  name: string
}

/** The movement that takes a balance to the wanted one. While nothing is typed there is none. */
export function computeAdjustment(currentBalance: number, targetBalance = currentBalance) {
  const diff = roundMoney(sum([targetBalance, -currentBalance]))
  const movementType = diff < 0 ? "EXPENSE" : "INCOME"
  return { movementType, amount: Math.abs(diff), hasChange: diff !== 0 } as const
}

export async function readBalance({ kind, id }: AdjustmentTarget) {
  if (kind === "cash_register") return (await fetchBalance()).balance
  return (await (kind === "employee" ? fetchEmployeeBalance(id) : readAccount(kind, id))).balance
}

/** A bank or a wallet moves by the difference, so that what a till collects meanwhile stays on top of it. */
export async function runAdjustment(
  { kind, id }: AdjustmentTarget,
  { current, wanted, reason }: { current: number; wanted: number; reason: string },
) {
  // The cloud service compares nothing, and may not know the field.
  const seen = isCloudService() ? {} : { seen_balance: current }
  if (kind === "cash_register") {
    const count = { target_balance: wanted, reason, ...seen }
    const { success, ...refusal } = await bridge().cashRegister.adjust(count)
    if (!success) throw new ApiError(400, refusal)
  } else if (kind === "employee") {
    const body = { target_balance: wanted, reason: reason || undefined, ...seen }
    await api.post(`/employees/${id}/cash-register/adjust`, body)
  } else {
    const { movementType, amount } = computeAdjustment(current, wanted)
    await adjustAccount(kind, id, { movement_type: movementType, amount, description: reason })
  }
}
