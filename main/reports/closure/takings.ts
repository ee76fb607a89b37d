/*
 * Splits money rows by side and adds them up, so that a report can chain a filter and a total, and
 * ranks the transfers by bank.
 */
import { addMoney } from "../../../common/amounts.ts"
import type { BankAmount } from "../../../common/reports/daily-closure.ts"

/** A sum of money rows. */
export interface Taking {
  side: string
  /**
   * May be null except on TRANSFER rows, which perBank groups by this name.
   */
  bank: string | null
  amount: number
}

export const amountOf = (takings: Taking[]): number => addMoney(...takings.map(({ amount }) => amount))

export const inCash = <Row extends Taking>(takings: Row[]) => takings.filter(({ side }) => side === "CASH")
export const byTransfer = <Row extends Taking>(takings: Row[]) =>
  takings.filter(({ side }) => side === "TRANSFER")

/** The largest first. */
export const perBank = (takings: Taking[]): BankAmount[] =>
  [...Map.groupBy(byTransfer(takings), ({ bank }) => bank!)]
    .map(([bankName, ofBank]) => ({ bankName, amount: amountOf(ofBank) }))
    .sort((a, b) => b.amount - a.amount || a.bankName.localeCompare(b.bankName))
