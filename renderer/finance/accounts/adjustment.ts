import { roundMoney, sum } from "../../../common/amounts.ts"
import type { MoneySourceType } from "../../../common/enumerations.ts"
import { bridge } from "../../shell/bridge.ts"
import { adjustAccount, readAccount } from "../account-service.ts"
import { fetchBalance } from "../cash-register/cash-register-queries.ts"

export const DESCRIPTION_MAX = 280

/** The account to correct. The only register that can be corrected is the user's own, whatever the id. */
export interface AdjustmentTarget {
  kind: MoneySourceType
  id: number
  name: string
}

/** The movement that takes a balance to the wanted one. While nothing is typed there is none. */
export function computeAdjustment(currentBalance: number, targetBalance = currentBalance) {
  const diff = roundMoney(sum([targetBalance, -currentBalance]))
  const movementType = diff < 0 ? "EXPENSE" : "INCOME"
  return { movementType, amount: Math.abs(diff), hasChange: diff !== 0 } as const
}

/** What a form offers to begin with: its field takes no sign, and must not show a debt as money. */
export const proposedBalance = (current: number) => (current < 0 ? undefined : current)

export const readBalance = async ({ kind, id }: AdjustmentTarget) =>
  (await (kind === "cash_register" ? fetchBalance() : readAccount(kind, id))).balance

/** A bank or a wallet moves by the difference, so that what a till collects meanwhile stays on top of it. */
export async function runAdjustment(
  { kind, id }: AdjustmentTarget,
  { current, wanted, reason }: { current: number; wanted: number; reason: string },
) {
  if (kind === "cash_register") {
    const { success, message } = await bridge().cashRegister.adjust({ target_balance: wanted, reason })
    if (!success) throw new Error(message)
  } else {
    const { movementType, amount } = computeAdjustment(current, wanted)
    await adjustAccount(kind, id, { movement_type: movementType, amount, description: reason })
  }
}
