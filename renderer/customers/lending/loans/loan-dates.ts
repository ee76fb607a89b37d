import { type DayText, readDay } from "../../../../common/business-day.ts"
import { formatDayText } from "../../../../common/formats/date-time.ts"
import type { RatePeriod } from "../../../../common/lending/loan-plans.ts"

const PERIOD_LENGTHS = { monthly: { months: 1 }, biweekly: { days: 15 }, weekly: { days: 7 } }

/** A date field reports a year that is typed as "26" as 0026. */
export const isRealDate = (text: string) => (readDay(text)?.year ?? 0) >= 1000

/** A month after 31 January is the last day of February. Null while the start is no date. */
export const firstDueDate = (start: DayText, period: RatePeriod): DayText | null =>
  isRealDate(start) ? Temporal.PlainDate.from(start).add(PERIOD_LENGTHS[period]).toString() : null

export const formatLongDate = (day: DayText | null) => formatDayText(day, "D [de] MMMM [de] YYYY")
