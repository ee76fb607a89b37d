import { Decimal } from "../amounts.ts"

/** How a payment falls on the periods that are owed: each in turn takes its balance, while the amount lasts. */
export function allocate<Period extends { balance: number }>(
  amount: number,
  periods: readonly Period[],
): { period: Period; share: number }[] {
  const shares = []
  let left = new Decimal(amount)
  for (const period of periods) {
    if (left.lte(0)) break
    const share = Decimal.min(left, period.balance)
    shares.push({ period, share: share.toNumber() })
    left = left.minus(share)
  }
  return shares
}
