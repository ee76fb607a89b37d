import { percentOf, roundToDecimals } from "../../../common/amounts.ts"
import type { DayText } from "../../../common/business-day.ts"
import { formatDayText } from "../../../common/formats/date-time.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type {
  ComparativeReportData,
  ComparedMetrics,
  PeriodGrowth,
} from "../../../common/reports/comparisons.ts"
import { clampRatio } from "../../shell/kit/figures/progress-bar.tsx"
import { formatSignedCurrency, signOf } from "../signed-money.ts"

export type ComparablePeriod = Omit<ComparedMetrics, "cost"> & { label: string }

export const METRIC_LABELS = { sales: "Ventas", profit: "Ganancia", margin: "Margen" }
type MetricKey = keyof typeof METRIC_LABELS

/** The latest period is the strongest colour, and the first the quietest. */
export function periodColor(index: number, total: number) {
  if (index === total - 1) return "hsl(var(--primary))"
  return index === 0 ? "hsl(var(--muted-foreground) / 0.45)" : "hsl(var(--primary) / 0.45)"
}

export type Trend = "positive" | "negative" | "neutral"

export function toneOf(value: number | null | undefined): Trend {
  if (!value || !Number.isFinite(value)) return "neutral"
  return value > 0 ? "positive" : "negative"
}

/** Rounded before it gets its sign: a "−0" has none. */
const formatChange = (value: number) => {
  const shown = roundToDecimals(value, 1)
  return signOf(shown) + formatNumber(Math.abs(shown), 1)
}

/** "+12,5 %" */
export const formatPercent = (value: number | null | undefined) =>
  value == null || !Number.isFinite(value) ? "—" : `${formatChange(value)} %`

/** "+5,5 pts": the difference of two percentages. */
export const formatPoints = (value: number) => `${formatChange(value)} pts`

/** The record's own margin is rounded already. */
export const formatFigure = (key: MetricKey, period: Pick<ComparedMetrics, MetricKey>) =>
  key === "margin"
    ? `${formatNumber(percentOf(period.profit, period.sales), 1)} %`
    : formatCurrency(period[key])

interface Delta {
  primary: string
  secondary?: string
  tone: Trend
}

/**
 * How a figure changed. The money decides whether that is good. Over a loss the percentage has the wrong sign,
 * so then, as over nothing, the money stands alone.
 */
export function deltaOf(key: MetricKey, growth: PeriodGrowth): Delta {
  if (key === "margin") {
    const { marginDelta } = growth
    return { primary: formatPoints(marginDelta), tone: toneOf(roundToDecimals(marginDelta, 1)) }
  }
  const [percent, money] =
    key === "sales" ? [growth.salesPct, growth.salesDelta] : [growth.profitPct, growth.profitDelta]
  const tone = toneOf(money)
  return percent === null || toneOf(percent) !== tone
    ? { primary: formatSignedCurrency(money), tone }
    : { primary: formatPercent(percent), secondary: formatSignedCurrency(money), tone }
}

/** Each metric with a bar for every period; the longest bar is full. */
export const buildMetricComparisons = (periods: readonly ComparablePeriod[]) =>
  (Object.keys(METRIC_LABELS) as MetricKey[]).map((key) => {
    const max = Math.max(0, ...periods.map((period) => period[key]))
    const growth = periods.at(-1)?.growth
    return {
      key,
      label: METRIC_LABELS[key],
      bars: periods.map((period, index) => ({
        label: period.label,
        color: periodColor(index, periods.length),
        value: formatFigure(key, period),
        ratio: clampRatio(period[key] / max),
      })),
      delta: growth ? deltaOf(key, growth) : null,
    }
  })

export type MetricComparisonView = ReturnType<typeof buildMetricComparisons>[number]

export function headline(periods: readonly { label: string }[]) {
  const [latest, previous] = periods.toReversed()
  if (!latest) return "Compara el desempeño del negocio entre periodos"
  return previous ? `${latest.label} frente a ${previous.label}` : latest.label
}

/** The months of a quarter are others than those of the quarter beside it, so there they go by their place. */
export const stretchesOf = ({ granularity, breakdown }: ComparativeReportData) =>
  granularity === "quarterly" || granularity === "semiannual"
    ? breakdown.map((stretch, place) => ({ ...stretch, label: `Mes ${place + 1}` }))
    : breakdown

/** "1 feb – 10 mar 2025" */
export const formatCompactRange = (from: DayText, to: DayText) =>
  `${formatDayText(from, from.slice(0, 4) === to.slice(0, 4) ? "D MMM" : "D MMM YYYY")} – ${formatDayText(to, "D MMM YYYY")}`
