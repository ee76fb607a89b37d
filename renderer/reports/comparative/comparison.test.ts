/*
 * Pins how changes, bars, names and ranges of the comparison read on screen. A table of cases
 * drives deltaOf, and the other tests take the remaining helpers one rule at a time. Expected
 * texts use a decimal comma and a true minus sign.
 */
import { expect, test } from "vitest"
import type { ComparativeReportData, PeriodGrowth } from "../../../common/reports/comparisons.ts"
import {
  buildMetricComparisons,
  deltaOf,
  formatCompactRange,
  formatPercent,
  headline,
  stretchesOf,
} from "./comparison.ts"

const growth = (changes: Partial<PeriodGrowth>): PeriodGrowth => ({
  salesPct: 10,
  salesDelta: 1000,
  profitPct: 10,
  profitDelta: 1000,
  marginDelta: 0,
  ...changes,
})
/**
 * Turns no-break spaces into plain ones, so the expected strings can be typed normally.
 */
const withSpaces = (text: string) => text.replaceAll("\u00a0", " ")

// Where percentage and money disagree in sign, the money stands alone: -400 with +40.000 shows
// just the amount, and so does a null percentage. A margin change of -0.04 rounds to 0 before sign
// and tone are chosen, hence "0 pts" and neutral.
test.each([
  ["sales", { salesPct: 12.55, salesDelta: 5000 }, "+12,6 %", "+$ 5.000", "positive"],
  ["sales", { salesPct: null, salesDelta: 5000 }, "+$ 5.000", undefined, "positive"],
  ["sales", { salesPct: 0, salesDelta: 0 }, "0 %", "$ 0", "neutral"],
  ["profit", { profitPct: -20, profitDelta: -2000 }, "−20 %", "−$ 2.000", "negative"],
  // From a loss of 10.000 to a profit of 30.000, and from that loss to one of 15.000.
  ["profit", { profitPct: -400, profitDelta: 40_000 }, "+$ 40.000", undefined, "positive"],
  ["profit", { profitPct: 50, profitDelta: -5000 }, "−$ 5.000", undefined, "negative"],
  ["margin", { marginDelta: 5.5 }, "+5,5 pts", undefined, "positive"],
  ["margin", { marginDelta: -0.04 }, "0 pts", undefined, "neutral"],
] as const)("the change of %s by %o reads %s", (key, changes, primary, secondary, tone) => {
  const delta = deltaOf(key, growth(changes))
  expect({ ...delta, primary: withSpaces(delta.primary) }).toMatchObject({ primary, tone })
  expect(delta.secondary && withSpaces(delta.secondary)).toBe(secondary)
})

test("the largest value fills its bar, and a loss has none", () => {
  const period = { label: "Mayo", sales: 200, profit: -50, margin: -25, growth: null }
  const [sales, profit] = buildMetricComparisons([period, { ...period, sales: 50, profit: 40 }])
  expect(sales!.bars.map(({ ratio }) => ratio)).toEqual([1, 0.25])
  // The highest profit is 40, so -50 / 40 gives -1.25, which is limited to 0.
  expect(profit!.bars.map(({ ratio }) => ratio)).toEqual([0, 1])
  // Without sales the maximum is 0, and 0 / 0 is NaN; the bar must still get 0.
  expect(buildMetricComparisons([{ ...period, sales: 0 }])[0]!.bars[0]!.ratio).toBe(0)
})

// 18.000 of 102.000 is 17,647 %, which reads 17,6. Rounding the stored 17,65 once more would give
// 17,7.
test("a margin is rounded once, as in the report of sales", () => {
  const may = { label: "Mayo", sales: 102_000, profit: 18_000, margin: 17.65, growth: null }
  expect(buildMetricComparisons([may])[2]!.bars[0]!.value).toBe("17,6 %")
})

test("July's sales never stand under the name of January", () => {
  const breakdown = ["Enero", "Febrero"].map((label) => ({ label, periods: [] }))
  // The cast allows a report with just the two fields that stretchesOf reads.
  const namesIn = (granularity: string) =>
    stretchesOf({ granularity, breakdown } as unknown as ComparativeReportData).map(({ label }) => label)
  expect(namesIn("quarterly")).toEqual(["Mes 1", "Mes 2"])
  expect(namesIn("semiannual")).toEqual(["Mes 1", "Mes 2"])
  expect(namesIn("annual")).toEqual(["Enero", "Febrero"])
})

test("headlines and ranges", () => {
  expect(headline([{ label: "Abril" }, { label: "Mayo" }])).toBe("Mayo frente a Abril")
  expect(headline([])).toBe("Compara el desempeño del negocio entre periodos")
  expect(formatCompactRange("2025-09-01", "2025-10-10")).toBe("1 sep – 10 oct 2025")
  expect(formatCompactRange("2024-12-01", "2025-01-10")).toBe("1 dic 2024 – 10 ene 2025")
  expect([null, Number.NaN].map(formatPercent)).toEqual(["—", "—"])
})
