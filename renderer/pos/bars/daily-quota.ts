import { Decimal, roundMoney } from "../../../common/amounts.ts"
import type { BreakEvenProgress } from "../../../common/reports/break-even-progress.ts"
import { resolveGoalTone } from "../../shell/status/goal-tone.ts"

type DayProgress = Pick<BreakEvenProgress, "configured" | "dailyTarget" | "dayProgress" | "dayRealProfit">

/** Today against its quota. The label says 100% only once the quota is met, however near it is. */
export function buildDailyQuotaView(progress: DayProgress | undefined) {
  if (!progress?.configured || progress.dailyTarget <= 0) return undefined
  const { dailyTarget: target, dayProgress, dayRealProfit: achieved } = progress
  const isReached = dayProgress >= 1
  // Decimal keeps 0.285 at exactly 28.5, which rounds to 29; plain floating point falls just below
  // and would give 28.
  const rawPercent = new Decimal(dayProgress).times(100).toNumber()
  // 0.996 would round to 100, so it is held at 99 until the quota is reached.
  const percent = isReached ? 100 : Math.min(Math.round(rawPercent), 99)
  // Positive while money is missing, negative beyond the quota: 1000 − 1500 gives −500, so
  // remaining is 0 and surplus 500.
  const gap = roundMoney(new Decimal(target).minus(achieved))
  return {
    tone: resolveGoalTone(dayProgress),
    fillPct: Math.min(Math.max(rawPercent, 0), 100),
    percentLabel: `${percent}%`,
    remainingPercentLabel: `${100 - percent}%`,
    achieved,
    remaining: Math.max(gap, 0),
    surplus: Math.max(-gap, 0),
    target,
    isReached,
  }
}
