/*
 * Measures how far the real profit of a month and of its latest day has come towards the shop's
 * break-even goal. The goal and its period come from the company's row; the profits are read only
 * when that goal is above zero, and both are then set against it as shares.
 */
import { Decimal, roundMoney, roundToDecimals } from "../../common/amounts.ts"
import { type DayText, firstOfMonth } from "../../common/business-day.ts"
import { type BreakEvenProgress, dailyTargetOf } from "../../common/reports/break-even-progress.ts"
import { getDataSource } from "../database/data-source.ts"
import { isIncludeOrdersInReportsEnabled } from "../database/shop/business-settings.ts"
import { inSnapshot } from "../database/transaction.ts"
import { parseDateRange } from "../service-access/rest/date-range.ts"
import { fetchRealProfit } from "./real-profit.ts"

/**
 * A fraction, not a percentage: 250 of 1.000 gives 0,25. A loss gives a negative share and a
 * passed goal more than 1; without a goal the answer is 0 instead of a division by zero.
 */
const shareOf = (profit: number, goal: number) =>
  goal > 0 ? roundToDecimals(new Decimal(profit).div(goal), 4) : 0

/**
 * Month and day are read in one snapshot and under one setting for orders, so a sale made
 * meanwhile can't count in the day and be absent from the month.
 */
const fetchRealProfits = (from: DayText, day: DayText): Promise<number[]> =>
  inSnapshot(async (tx) => {
    const includeOrders = await isIncludeOrdersInReportsEnabled(tx)
    const spans = [parseDateRange(from, day), parseDateRange(day, day)]
    return (await Promise.all(spans.map((span) => fetchRealProfit(tx, span, includeOrders)))).map(roundMoney)
  })

export async function getBreakEvenProgress(day: DayText): Promise<BreakEvenProgress> {
  // The company with the lowest id decides. Without a row the amount of 0 leaves the goal
  // unconfigured, and the rest of the figures fall to 0.
  const { amount, days } = (await getDataSource()
    .selectFrom("companies")
    .select(["break_even_amount as amount", "break_even_period_days as days"])
    .orderBy("id")
    .executeTakeFirst()) ?? { amount: 0, days: 30 }
  const configured = amount > 0
  const monthFrom = firstOfMonth(day)
  // Every window asks each minute: without a goal no sale is read.
  const [monthRealProfit = 0, dayRealProfit = 0] = configured ? await fetchRealProfits(monthFrom, day) : []
  const dailyTarget = configured ? dailyTargetOf(amount, days) : 0
  return {
    configured,
    breakEvenAmount: amount,
    breakEvenPeriodDays: days,
    dailyTarget,
    monthFrom,
    monthTo: day,
    monthRealProfit,
    monthProgress: shareOf(monthRealProfit, amount),
    dayRealProfit,
    dayProgress: shareOf(dayRealProfit, dailyTarget),
  }
}
