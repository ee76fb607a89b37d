import type { DayText } from "../../../common/business-day.ts"
import { capitalize, formatDayText } from "../../../common/formats/date-time.ts"
import type { Granularity } from "../../../common/reports/comparisons.ts"

type Day = Temporal.PlainDate

/** Both ends belong to it. */
export interface DaySpan {
  start: Day
  end: Day
}

/** A stretch of every period, in days from that period's start. */
interface SubBucket {
  label: string
  offsetStart: number
  offsetEnd: number
}

const nameOf = (day: Day, pattern: "MMMM" | "MMM" | "ddd") =>
  capitalize(formatDayText(day.toString(), pattern))
const lengthOf = ({ start, end }: DaySpan) => start.until(end).days
const earlier = (one: Day, other: Day) => (Temporal.PlainDate.compare(one, other) < 0 ? one : other)

/** "5 Mar" */
export const dayAndMonth = (day: Day) => `${day.day} ${nameOf(day, "MMM")}`

interface PeriodRule {
  periodOf: (day: Day) => DaySpan
  label: (start: Day) => string
  /** How the breakdown cuts it: how far each stretch goes, and what the one at that place is called. */
  step: Temporal.DurationLike
  stepLabel: (start: Day, place: number) => string
}

/** The year cut into runs of so many months. */
const monthsOf = (months: number) => (day: Day) => {
  const start = day.with({ month: day.month - ((day.month - 1) % months), day: 1 })
  return { start, end: start.add({ months }).subtract({ days: 1 }) }
}

const BY_MONTH = { step: { months: 1 }, stepLabel: (start: Day) => nameOf(start, "MMMM") }

const RULES: Record<Granularity, PeriodRule> = {
  weekly: {
    periodOf: (day) => ({
      start: day.subtract({ days: day.dayOfWeek - 1 }),
      end: day.add({ days: 7 - day.dayOfWeek }),
    }),
    label: (start) => `Sem. ${dayAndMonth(start)}`,
    step: { days: 1 },
    stepLabel: (start) => nameOf(start, "ddd"),
  },
  biweekly: {
    periodOf: (day) =>
      day.day <= 15
        ? { start: day.with({ day: 1 }), end: day.with({ day: 15 }) }
        : { start: day.with({ day: 16 }), end: day.with({ day: day.daysInMonth }) },
    label: (start) => `${start.day <= 15 ? "1ª" : "2ª"} quincena ${nameOf(start, "MMMM")} ${start.year}`,
    step: { days: 1 },
    stepLabel: (_, place) => `Día ${place}`,
  },
  monthly: {
    periodOf: monthsOf(1),
    label: (start) => `${nameOf(start, "MMMM")} ${start.year}`,
    step: { days: 7 },
    stepLabel: (_, place) => `Semana ${place}`,
  },
  quarterly: {
    periodOf: monthsOf(3),
    label: ({ month, year }) => `T${Math.ceil(month / 3)} ${year}`,
    ...BY_MONTH,
  },
  semiannual: {
    periodOf: monthsOf(6),
    label: ({ month, year }) => `S${Math.ceil(month / 6)} ${year}`,
    ...BY_MONTH,
  },
  annual: { periodOf: monthsOf(12), label: ({ year }) => `${year}`, ...BY_MONTH },
}

/**
 * `count` periods, oldest first, of which the last lies `offset` before that of the reference. Beside a period that
 * is still running, each is cut to as many days, and never reaches into the next.
 */
export function buildPeriodWindows(
  reference: DayText,
  granularity: Granularity,
  count: number,
  offset: number,
) {
  const { periodOf, label } = RULES[granularity]
  const today = Temporal.PlainDate.from(reference)
  const periods = [periodOf(today)]
  const elapsed = periods[0]!.start.until(today)
  while (periods.length < offset + count) periods.unshift(periodOf(periods[0]!.start.subtract({ days: 1 })))
  return periods.slice(0, count).map(({ start, end }) => ({
    label: label(start),
    start,
    end: offset === 0 ? earlier(start.add(elapsed), end) : end,
  }))
}

/** The days, weeks or months of the longest window; of equally long ones, the oldest. */
export function buildSubBuckets(windows: DaySpan[], granularity: Granularity): SubBucket[] {
  const { step, stepLabel } = RULES[granularity]
  const longest = windows.reduce((best, window) => (lengthOf(window) > lengthOf(best) ? window : best))
  const offsetOf = (day: Day) => longest.start.until(day).days
  const buckets: SubBucket[] = []
  for (let start = longest.start; offsetOf(start) <= lengthOf(longest); start = start.add(step)) {
    const label = stepLabel(start, buckets.length + 1)
    buckets.push({ label, offsetStart: offsetOf(start), offsetEnd: offsetOf(start.add(step)) - 1 })
  }
  return buckets
}

/** Null where the window ends before that stretch begins. */
export const resolveSubRange = (window: DaySpan, { offsetStart, offsetEnd }: SubBucket): DaySpan | null =>
  offsetStart > lengthOf(window)
    ? null
    : {
        start: window.start.add({ days: offsetStart }),
        end: earlier(window.start.add({ days: offsetEnd }), window.end),
      }
