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
 * How many periods are settled by what was owed until then. One that has begun counts once more than that share of it is
 * over: of another length most of it, so that two weeks that were paid leave nothing of a fortnight to owe.
 */
export function periodsCoveredBy(schedule: Schedule, moment: Date, share = 0.75): number {
  const ended = expectedCompletedPeriods(schedule, moment)
  const began = Math.max(+dueAtForPeriod(schedule, ended), +schedule.start_date)
  const ends = +dueAtForPeriod(schedule, ended + 1)
  return +moment - began > share * (ends - began) ? ended + 1 : ended
}

/** The periods that have been owed so far. */
export interface OwedPeriods {
  /** The highest number. */
  last: number
  firstDue: Date
  lastDue: Date
}

interface NumberedSchedule extends Schedule {
  /** By how many the periods' numbers are ahead of what the schedule counts; null while they were all as long. */
  numbers_ahead: number | null
}

/** Of a period as long as those before. Hours or a day that it shares with the last one must not hide a month's rent. */
const SHARE_TO_COVER = 0.1

/**
 * Periods that were all as long are counted from the start, also when it moves. But those from before a later one must not
 * hide the next, which goes on from the last that was owed.
 */
export const numbersAheadNow = (expense: NumberedSchedule, { last, lastDue }: OwedPeriods): number =>
  expense.numbers_ahead ?? Math.max(last - periodsCoveredBy(expense, lastDue, SHARE_TO_COVER), 0)

/**
 * With periods of another length the next one goes on from the last that was owed, too: a hundred days are three months, and
 * would hide the next ones for years; three months are a dozen weeks, which would be owed again. From then on it does so
 * whenever the start moves. What an earlier start adds is owed as well.
 */
export function numbersAheadAfter(
  former: NumberedSchedule,
  schedule: Schedule,
  { last, firstDue, lastDue }: OwedPeriods,
): number | null {
  const isAsLong =
    former.period_unit === schedule.period_unit && former.period_quantity === schedule.period_quantity
  const hasMoved = +former.start_date !== +schedule.start_date
  if (isAsLong && (former.numbers_ahead === null || !hasMoved)) return former.numbers_ahead
  const coveredBy = (moment: Date) =>
    periodsCoveredBy(schedule, moment, isAsLong ? SHARE_TO_COVER : undefined)
  const added = former.start_date < firstDue ? coveredBy(dueAtForPeriod(former, 0)) : 0
  return last + added - coveredBy(lastDue)
}
