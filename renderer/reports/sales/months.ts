/*
 * Turns a month's text into its Spanish label and its range of days, both built on the text of its
 * first day.
 */
import type { DayText } from "../../../common/business-day.ts"
import type { DateRange } from "../../../common/formats/date-ranges.ts"
import { capitalize, formatDayText } from "../../../common/formats/date-time.ts"

/** "2025-03" */
export type MonthText = string

/** "Marzo 2025" */
export const monthLabel = (month: MonthText) => capitalize(formatDayText(firstDayOf(month), "MMMM YYYY"))

const firstDayOf = (month: MonthText): DayText => `${month}-01`

export function daysOfMonth(month: MonthText): DateRange {
  // The length is 28 to 31, so it needs no leading zero: "2024-02" ends on "2024-02-29", "2025-02"
  // on "2025-02-28".
  const { daysInMonth } = Temporal.PlainYearMonth.from(month)
  return { from: firstDayOf(month), to: `${month}-${daysInMonth}` }
}
