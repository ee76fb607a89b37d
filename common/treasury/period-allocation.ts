import { centsOf } from "../amounts.ts"

/** How a payment falls on the periods that are owed: each in turn takes its balance, while the amount lasts. */
export function allocate<Period extends { balance: number }>(
  amount: number,
  periods: readonly Period[],
): { period: Period; share: number }[] {
  const shares = []
  let left = centsOf(amount)
  for (const period of periods) {
    if (left <= 0) break
    const share = Math.min(left, centsOf(period.balance))
    shares.push({ period, share: share / 100 })
    left -= share
  }
  return shares
}
