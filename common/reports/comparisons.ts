import type { DayText } from "../business-day.ts"
import type { DateRange } from "../formats/date-ranges.ts"

export const GRANULARITIES = ["weekly", "biweekly", "monthly", "quarterly", "semiannual", "annual"] as const
export type Granularity = (typeof GRANULARITIES)[number]

/** Everybody's sales net of their notes, those on credit too; never orders. */
export interface PeriodMetrics {
  sales: number
  cost: number
  profit: number
  margin: number
}

/** A percentage is null over a base of 0, and is divided by a negative base with its sign. */
export interface PeriodGrowth {
  salesPct: number | null
  salesDelta: number
  profitPct: number | null
  profitDelta: number
  /** In percentage points. */
  marginDelta: number
}

export interface ComparedMetrics extends PeriodMetrics {
  /** Over the one before; the first has none. */
  growth: PeriodGrowth | null
}

export interface ComparativeReportData {
  granularity: Granularity
  reference: DayText
  count: number
  /** How many periods the run lies in the past. */
  offset: number
  /** Every period is cut to the days that the current one has run. */
  toDate: boolean
  canGoForward: boolean
  /** Oldest first. */
  periods: ({ label: string } & DateRange & ComparedMetrics)[]
  /** The same stretch of every period, in the order of `periods`, named after that of the longest. */
  breakdown: { label: string; periods: (DateRange & ComparedMetrics)[] }[]
}

interface DayComparativePeriod extends ComparedMetrics {
  label: string
  date: DayText
  requestedDay: number
  /** The month is too short, and its last day stands in. */
  clamped: boolean
}

export interface DayComparativeReportData {
  reference: DayText
  day: number
  count: number
  /** Oldest first; the last is of the reference's month. */
  periods: DayComparativePeriod[]
}
