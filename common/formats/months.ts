/*
 * Moves between a business day, its month as text and the range of days in that month.
 */
import type { DayText } from "../business-day.ts"
import type { DateRange } from "./date-ranges.ts"
import { formatDayText } from "./date-time.ts"

/** "2025-03" */
export type MonthText = string

export const monthOf = (day: DayText): MonthText => day.slice(0, 7)

/**
 * Carries over the year, and a negative count goes back: "2025-12" and 1 give "2026-01".
 */
export const shiftMonth = (month: MonthText, months: number): MonthText =>
  Temporal.PlainYearMonth.from(month).add({ months }).toString()

/** "marzo 2025" */
export const formatMonthLabel = (month: MonthText): string => formatDayText(`${month}-01`, "MMMM YYYY")

/**
 * The last day needs no padding, as a month has at least 28 days.
 */
export const daysOfMonth = (month: MonthText): DateRange => ({
  from: `${month}-01`,
  to: `${month}-${Temporal.PlainYearMonth.from(month).daysInMonth}`,
})
