/*
 * Checks the quota view at its edges: just short of the quota, exactly on it, beyond it, and on a
 * day with a loss.
 */
import { expect, test } from "vitest"
import { buildDailyQuotaView } from "./daily-quota.ts"

test.each([
  [0.996, { tone: "warning", percentLabel: "99%", remainingPercentLabel: "1%", remaining: 4 }],
  [1, { tone: "success", percentLabel: "100%", remainingPercentLabel: "0%", surplus: 0, isReached: true }],
  [1.5, { percentLabel: "100%", fillPct: 100, surplus: 500, remaining: 0 }],
  [0.4, { tone: "warning", percentLabel: "40%" }],
  [0.3999, { tone: "danger", percentLabel: "40%" }],
  [0.285, { percentLabel: "29%" }],
  [
    -0.2,
    { tone: "danger", fillPct: 0, percentLabel: "-20%", remainingPercentLabel: "120%", remaining: 1200 },
  ],
])("a day at %d of its quota shows %j", (dayProgress, view) => {
  // Profit follows from progress, so -0.2 means -200 and leaves 1200 to earn.
  const day = { configured: true, dailyTarget: 1000, dayProgress, dayRealProfit: dayProgress * 1000 }
  expect(buildDailyQuotaView(day)).toMatchObject(view)
  // A target of 0 gives no view, whatever the progress.
  expect(buildDailyQuotaView({ ...day, dailyTarget: 0 })).toBeUndefined()
})
