import { sql } from "kysely"
import { addMoney, Decimal, marginOf, roundToDecimals } from "../../../common/amounts.ts"
import type { DayText } from "../../../common/business-day.ts"
import { invalidInput } from "../../../common/business-error.ts"
import type { DateRange } from "../../../common/formats/date-ranges.ts"
import {
  type ComparativeReportData,
  type DayComparativeReportData,
  GRANULARITIES,
  type PeriodGrowth,
  type PeriodMetrics,
} from "../../../common/reports/comparisons.ts"
import { getDataSource } from "../../database/data-source.ts"
import { parseDateParameter, parseDateRange } from "../../service-access/rest/date-range.ts"
import {
  buildPeriodWindows,
  buildSubBuckets,
  type DaySpan,
  dayAndMonth,
  resolveSubRange,
} from "./comparison-periods.ts"
import { soldRows } from "./sold-rows.ts"

type Query = Record<string, unknown>

const ZERO_METRICS: PeriodMetrics = { sales: 0, cost: 0, profit: 0, margin: 0 }

/** Counting back from a reference of the first years can leave the calendar. */
const rangeOf = ({ start, end }: DaySpan): DateRange => ({
  from: parseDateParameter(start.toString()),
  to: end.toString(),
})

/** Reads the days of all these ranges at once, and gives the way to add up any stretch of them. */
async function fetchMetrics(ranges: DateRange[]): Promise<(range: DateRange) => PeriodMetrics> {
  const { rows } = await sql<{ date: DayText; sales: number; cost: number; profit: number }>`
    select date, sum(sales) as sales, sum(cost) as cost, sum(profit) as profit
    from ${soldRows(ranges.map(({ from, to }) => parseDateRange(from, to)))} sold
    group by date`.execute(getDataSource())
  return ({ from, to }) => {
    const days = rows.filter(({ date }) => date >= from && date <= to)
    const totalOf = (figure: "sales" | "cost" | "profit") => addMoney(...days.map((day) => day[figure]))
    const [sales, profit] = [totalOf("sales"), totalOf("profit")]
    return { sales, cost: totalOf("cost"), profit, margin: marginOf(profit, sales) }
  }
}

function computeGrowth(current: PeriodMetrics, previous: PeriodMetrics): PeriodGrowth {
  const delta = (figure: keyof PeriodMetrics) => addMoney(current[figure], -previous[figure])
  const percent = (figure: keyof PeriodMetrics) =>
    previous[figure] === 0
      ? null
      : roundToDecimals(new Decimal(delta(figure)).times(100).div(previous[figure]), 2)
  return {
    salesPct: percent("sales"),
    salesDelta: delta("sales"),
    profitPct: percent("profit"),
    profitDelta: delta("profit"),
    marginDelta: delta("margin"),
  }
}

const withGrowth = <Figures extends PeriodMetrics>(run: Figures[]) =>
  run.map((figures, place) => ({
    ...figures,
    growth: place === 0 ? null : computeGrowth(figures, run[place - 1]!),
  }))

/** The whole number with which a parameter begins, forced into its bounds. */
function clamp(value: unknown, least: number, most: number, fallback: number): number {
  const number = typeof value === "string" ? Number.parseInt(value, 10) : Number.NaN
  return Number.isNaN(number) ? fallback : Math.min(Math.max(number, least), most)
}

const clampCount = (value: unknown) => clamp(value, 1, 12, 2)

function parseGranularity(value: unknown) {
  const name = typeof value === "string" && value !== "" ? value.trim() : value || "monthly"
  const granularity = GRANULARITIES.find((known) => known === name)
  if (!granularity) throw invalidInput(`granularity inválida (${GRANULARITIES.join("|")})`)
  return granularity
}

/** Consecutive periods of one length, each against the one before: whole, and stretch by stretch. */
export async function getComparativeReport(query: Query): Promise<ComparativeReportData> {
  const granularity = parseGranularity(query.granularity)
  const reference = parseDateParameter(query.reference)
  const count = clampCount(query.count)
  const offset = clamp(query.offset, 0, 520, 0)
  const windows = buildPeriodWindows(reference, granularity, count, offset)
  const metricsOf = await fetchMetrics(windows.map(rangeOf))
  const measure = (span: DaySpan) => ({ ...rangeOf(span), ...metricsOf(rangeOf(span)) })
  return {
    granularity,
    reference,
    count,
    offset,
    toDate: offset === 0,
    canGoForward: offset > 0,
    periods: withGrowth(windows.map((window) => ({ label: window.label, ...measure(window) }))),
    breakdown: buildSubBuckets(windows, granularity).map((bucket) => ({
      label: bucket.label,
      periods: withGrowth(
        windows.map((window) => {
          const stretch = resolveSubRange(window, bucket)
          return stretch
            ? measure(stretch)
            : { ...rangeOf({ ...window, end: window.start }), ...ZERO_METRICS }
        }),
      ),
    })),
  }
}

/** One day of the month against the same day of the months before. */
export async function getDayComparativeReport(query: Query): Promise<DayComparativeReportData> {
  const reference = parseDateParameter(query.reference)
  const latest = Temporal.PlainDate.from(reference)
  const count = clampCount(query.count)
  const day = clamp(query.day, 1, 31, latest.day)
  const dates = Array.from({ length: count }, (_, place) =>
    latest.subtract({ months: count - 1 - place }).with({ day }, { overflow: "constrain" }),
  )
  const alone = (date: Temporal.PlainDate) => rangeOf({ start: date, end: date })
  const metricsOf = await fetchMetrics(dates.map(alone))
  const periods = dates.map((date) => ({
    label: `${dayAndMonth(date)} ${date.year}`,
    date: date.toString(),
    requestedDay: day,
    clamped: date.day !== day,
    ...metricsOf(alone(date)),
  }))
  return { reference, day, count, periods: withGrowth(periods) }
}
