import { BUSINESS_TZ } from "../business-day.ts"
import type { FixedExpensePeriodUnit } from "../enumerations.ts"

interface Schedule {
  period_unit: FixedExpensePeriodUnit
  period_quantity: number
  start_date: Date
}

/** A "month" is thirty days, whatever the calendar says. */
const HOURS = { hour: 1, day: 24, week: 168, month: 720 }

/** The days of each month at whose last millisecond a period ends; 31 stands for the month's last. */
const ANCHOR_DAYS = { semimonthly: [15, 31], end_of_month: [31] }

type CalendarUnit = keyof typeof ANCHOR_DAYS

export const isCalendarUnit = (unit: FixedExpensePeriodUnit): unit is CalendarUnit => unit in ANCHOR_DAYS

// Anchors are numbered through from the year 0, so that any one is found without walking the months before it.
function anchorAt(unit: CalendarUnit, index: number): Date {
  const days = ANCHOR_DAYS[unit]
  const months = Math.floor(index / days.length)
  const day = Temporal.PlainDate.from(
    { year: Math.floor(months / 12), month: (months % 12) + 1, day: days[index % days.length]! },
    { overflow: "constrain" },
  )
  return new Date(day.add({ days: 1 }).toZonedDateTime(BUSINESS_TZ).epochMilliseconds - 1)
}

/** The number of the first anchor later than the moment. */
function nextAnchor(unit: CalendarUnit, moment: Date): number {
  const { year, month } = moment.toTemporalInstant().toZonedDateTimeISO(BUSINESS_TZ)
  let index = (year * 12 + month - 1) * ANCHOR_DAYS[unit].length
  while (anchorAt(unit, index) <= moment) index++
  return index
}

const millisecondsOf = (unit: keyof typeof HOURS, quantity: number) => quantity * HOURS[unit] * 3_600_000

/** A period counts from the very moment at which it ends. */
export function expectedCompletedPeriods(
  { period_unit: unit, period_quantity, start_date: start }: Schedule,
  now: Date,
): number {
  if (now <= start) return 0
  return isCalendarUnit(unit)
    ? nextAnchor(unit, now) - nextAnchor(unit, start)
    : Math.floor((now.getTime() - start.getTime()) / millisecondsOf(unit, period_quantity))
}

/** When the period of that number ends; the first has number 1. */
export const dueAtForPeriod = (
  { period_unit: unit, period_quantity, start_date: start }: Schedule,
  number: number,
): Date =>
  isCalendarUnit(unit)
    ? anchorAt(unit, nextAnchor(unit, start) + number - 1)
    : new Date(start.getTime() + number * millisecondsOf(unit, period_quantity))

/**
 * How many periods are settled by what was paid until then in periods of another length. One that is all but over counts:
 * two weeks that were paid leave nothing of a fortnight to owe.
 */
export function periodsCoveredBy(schedule: Schedule, moment: Date): number {
  const ended = expectedCompletedPeriods(schedule, moment)
  const began = Math.max(+dueAtForPeriod(schedule, ended), +schedule.start_date)
  const ends = +dueAtForPeriod(schedule, ended + 1)
  return +moment - began > 3 * (ends - +moment) ? ended + 1 : ended
}
