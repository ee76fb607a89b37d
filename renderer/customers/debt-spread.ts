import { addMoney } from "../../common/amounts.ts"

/** What each debt gets of a payment; the first ones are paid off first. */
export function spreadOver<Credit extends { creditBalance: number }>(
  credits: readonly Credit[],
  amount: number,
): { credit: Credit; part: number }[] {
  let left = amount
  return credits.flatMap((credit) => {
    const part = Math.min(credit.creditBalance, left)
    left = addMoney(left, -part)
    return part > 0 ? [{ credit, part }] : []
  })
}
