/*
 * Pins down the rounding, limits and tones of the goal view at their edges: just below and exactly
 * at the goal, losses, and months of different lengths.
 */
import { expect, test } from "vitest"
import { buildGoalView } from "./goal-figures.ts"

/**
 * Thirty daily targets of 230,000 make up this goal, so ratios and amounts can be checked against
 * each other.
 */
const GOAL = 6_900_000
const TARGET = 230_000

/** How the server reports a profit of so much of the month's goal and of the day's quota. */
const viewOf = (month: number, day = 0, { monthFrom = "2026-05-01", monthTo = "2026-05-15" } = {}) =>
  buildGoalView({
    ...{ configured: true, breakEvenAmount: GOAL, breakEvenPeriodDays: 30, dailyTarget: TARGET },
    ...{ monthFrom, monthTo, monthProgress: month, dayProgress: day },
    ...{ monthRealProfit: GOAL * month, dayRealProfit: TARGET * day },
  })

// At 0.9999 the label must stay at 99.9% although only 690 is missing. The tone changes between
// 0.3999 and 0.4.
test.each([
  [0.58, "58.0%", "warning", GOAL * 0.42, 0],
  [0.9999, "99.9%", "warning", 690, 0],
  [1, "100.0%", "success", 0, 0],
  [1.8, "100.0%", "success", 0, GOAL * 0.8],
  [0.4, "40.0%", "warning", GOAL * 0.6, 0],
  [0.3999, "39.9%", "danger", 4_140_690, 0],
  [-0.125, "-12.5%", "danger", GOAL * 1.125, 0],
])("a month at %s of its goal reads %s", (progress, progressLabel, tone, deficit, surplus) => {
  expect(viewOf(progress)).toMatchObject({ progressLabel, tone, deficit, surplus, isReached: progress >= 1 })
})

// A loss reads 0%, yet its shortfall exceeds the quota: 230,000 plus 69,000 is 299,000. Unlike the
// month's label, the day's may pass 100%.
test.each([
  [0.58, "58%", 96_600, 0],
  [0.999, "99%", 230, 0],
  [-0.3, "0%", 299_000, 0],
  [1.5, "150%", 0, 115_000],
])("a day at %s of its quota reads %s", (progress, dayLabel, dayDeficit, daySurplus) => {
  expect(viewOf(0, progress)).toMatchObject({ dayLabel, dayDeficit, daySurplus })
})

// Thirty-one targets would be 7,130,000, so the goal caps them; 28 give 6,440,000, short of it.
// Reversed or empty dates yield no pace.
test.each([
  ["2026-05-01", "2026-05-15", { elapsed_days: 15, days_in_month: 31 }, 3_450_000, 0.5],
  ["2026-05-01", "2026-05-31", { elapsed_days: 31, days_in_month: 31 }, GOAL, 1],
  ["2026-02-01", "2026-02-28", { elapsed_days: 28, days_in_month: 28 }, 6_440_000, 0.933333],
  ["2026-05-15", "2026-05-01", undefined, 0, 0],
  ["", "2026-05-01", undefined, 0, 0],
])("from %s to %s the pace is %o", (monthFrom, monthTo, pace, expectedToDate, paceShare) => {
  expect(viewOf(0.5, 0, { monthFrom, monthTo })).toMatchObject({ pace, expectedToDate, paceShare })
})
