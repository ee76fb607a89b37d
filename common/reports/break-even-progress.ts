import { Decimal, roundMoney } from "../amounts.ts"

/** What the business must earn on each day to reach the goal of the month. */
export const dailyTargetOf = (amount: number, days: number): number =>
  roundMoney(new Decimal(amount).div(days))

/** How far the real profit has come towards the business's goal, this month and today. Profits and targets in pesos. */
export interface BreakEvenProgress {
  /** False for a business without a goal; everything else is 0 then. */
  configured: boolean
  breakEvenAmount: number
  breakEvenPeriodDays: number
  dailyTarget: number
  monthFrom: string
  monthTo: string
  monthRealProfit: number
  /** Shares of the goal with 4 decimals: 1 is reached. */
  monthProgress: number
  dayRealProfit: number
  dayProgress: number
}
