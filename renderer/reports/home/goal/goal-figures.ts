/*
 * Turns the reported progress of a goal into what the card shows: labels, tones, surpluses,
 * shortfalls and the pace expected by today. Everything here is a pure calculation. The dates give
 * the pace, the pace and the daily target give the expected amount, and that amount over the goal
 * gives the marker's place on the bar.
 */
import { Decimal, roundMoney, roundToDecimals } from "../../../../common/amounts.ts"
import { type DayText, readDay } from "../../../../common/business-day.ts"
import { formatDayText } from "../../../../common/formats/date-time.ts"
import type { BreakEvenProgress } from "../../../../common/reports/break-even-progress.ts"
import { resolveGoalTone } from "../../../shell/status/goal-tone.ts"

interface MonthPace {
  /** Up to and including today. */
  elapsed_days: number
  /**
   * The length of the calendar month in which the range begins, not of the range.
   */
  days_in_month: number
}

/**
 * Undefined when a day can't be read or the range runs backwards; callers must then do without a
 * pace.
 */
export function computeMonthPace(monthFrom: DayText, monthTo: DayText): MonthPace | undefined {
  const first = readDay(monthFrom)
  const last = readDay(monthTo)
  if (!first || !last || last.since(first).days < 0) return undefined
  const { daysInMonth } = first
  // Both ends count: from 1 to 15 May lie 14 days, plus one makes 15. A range that runs past the
  // month stops at its length.
  return { days_in_month: daysInMonth, elapsed_days: Math.min(last.since(first).days + 1, daysInMonth) }
}

/** What the month should have earned by today, at one daily target a day. */
export const expectedToDate = (dailyTarget: number, goal: number, { elapsed_days }: MonthPace): number =>
  dailyTarget > 0 && goal > 0
    ? roundMoney(Decimal.min(new Decimal(dailyTarget).times(elapsed_days), goal))
    : 0

/**
 * A fraction from 0 to 1 for expected amounts that aren't negative: 3,450,000 of 6,900,000 is 0.5.
 * A goal of 0 gives 0 instead of a division by zero.
 */
export const paceShareOf = (expected: number, goal: number): number =>
  goal > 0 ? Math.min(roundToDecimals(new Decimal(expected).div(goal), 6), 1) : 0

/** "1 may – 15 may 2026" */
const formatMonthRange = (from: DayText, to: DayText) =>
  `${formatDayText(from, "D MMM")} – ${formatDayText(to, "D MMM YYYY")}`

/** In per cent, rounded down: what is not reached yet never reads as reached. */
const percentOf = (ratio: number, decimals: number) =>
  new Decimal(ratio).times(100).toDecimalPlaces(decimals, Decimal.ROUND_FLOOR)

/** How much is left of the first amount when the second is taken off it; 0 when there is nothing. */
const excess = (amount: number, taken: number) => Math.max(0, roundMoney(new Decimal(amount).minus(taken)))

/**
 * The reported ratios decide labels, tones and whether a goal is reached; the amounts decide
 * surplus and shortfall. Neither is derived from the other, so both must come from the same
 * report.
 */
export function buildGoalView(progress: BreakEvenProgress) {
  const { breakEvenAmount: goal, monthRealProfit, monthProgress, monthFrom, monthTo } = progress
  const { dailyTarget, dayRealProfit, dayProgress } = progress
  const isReached = monthProgress >= 1
  const pace = computeMonthPace(monthFrom, monthTo)
  const expected = pace ? expectedToDate(dailyTarget, goal, pace) : 0
  // A month in loss keeps its sign, -0.125 reading -12.5%, while a day in loss stops at 0%.
  return {
    monthRange: formatMonthRange(monthFrom, monthTo),
    progressLabel: isReached ? "100.0%" : `${percentOf(monthProgress, 1).toFixed(1)}%`,
    tone: resolveGoalTone(monthProgress),
    isReached,
    surplus: excess(monthRealProfit, goal),
    deficit: excess(goal, monthRealProfit),
    pace,
    expectedToDate: expected,
    paceShare: paceShareOf(expected, goal),
    dayLabel: `${Math.max(0, percentOf(dayProgress, 0).toNumber())}%`,
    dayTone: resolveGoalTone(dayProgress),
    isDayReached: dayProgress >= 1,
    daySurplus: excess(dayRealProfit, dailyTarget),
    dayDeficit: excess(dailyTarget, dayRealProfit),
  }
}

/**
 * Taken from the function's result, so a field added there reaches the components without a second
 * declaration.
 */
export type BreakEvenGoalView = ReturnType<typeof buildGoalView>
