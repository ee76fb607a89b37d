import { BUSINESS_TZ, type DayText } from "../business-day.ts"
import { DEFAULT_LOCALE } from "./numbers.ts"

type Moment = Date | string | number
type Clock = Temporal.ZonedDateTime | Temporal.PlainDateTime

const twoDigits = (value: number) => String(value).padStart(2, "0")

function namesOf(part: "month" | "weekday", dates: number[]) {
  const names = new Intl.DateTimeFormat(DEFAULT_LOCALE, { [part]: "long", timeZone: "UTC" })
  return dates.map((date) => names.format(date))
}
// 2024 began on a Monday. `Intl`'s own short forms will not do: it writes "5 de sept de 2025".
const MONTHS = namesOf(
  "month",
  Array.from({ length: 12 }, (_, month) => Date.UTC(2024, month)),
)
const WEEKDAYS = namesOf(
  "weekday",
  Array.from({ length: 7 }, (_, day) => Date.UTC(2024, 0, day + 1)),
)

/** The words of a pattern, longest first. */
const WORDS: Record<string, (clock: Clock) => string | number> = {
  YYYY: ({ year }) => year,
  MMMM: ({ month }) => MONTHS[month - 1]!,
  MMM: ({ month }) => MONTHS[month - 1]!.slice(0, 3),
  MM: ({ month }) => twoDigits(month),
  DD: ({ day }) => twoDigits(day),
  D: ({ day }) => day,
  dddd: ({ dayOfWeek }) => WEEKDAYS[dayOfWeek - 1]!,
  ddd: ({ dayOfWeek }) => WEEKDAYS[dayOfWeek - 1]!.slice(0, 3),
  HH: ({ hour }) => twoDigits(hour),
  hh: ({ hour }) => twoDigits(hour % 12 || 12),
  h: ({ hour }) => hour % 12 || 12,
  mm: ({ minute }) => twoDigits(minute),
  ss: ({ second }) => twoDigits(second),
  aa: ({ hour }) => (hour < 12 ? "a. m." : "p. m."),
  a: ({ hour }) => (hour < 12 ? "am" : "pm"),
  A: ({ hour }) => (hour < 12 ? "AM" : "PM"),
}
const WORD = new RegExp(`\\[(.*?)]|${Object.keys(WORDS).join("|")}`, "g")
const NO_DATE = "—"

const write = (clock: Clock, pattern: string) =>
  pattern.replace(WORD, (word, literal?: string) => literal ?? String(WORDS[word]!(clock)))

function writeInZone(moment: Moment | null | undefined, pattern: string, zone: string) {
  const time = new Date(moment ?? Number.NaN).getTime()
  if (Number.isNaN(time)) return NO_DATE
  return write(Temporal.Instant.fromEpochMilliseconds(time).toZonedDateTimeISO(zone), pattern)
}

/**
 * A moment on the shop's clock, for what happens in the business: "ddd D MMM YYYY · h:mm a" gives
 * "vie 5 sep 2025 · 6:12 pm". Text in brackets stands as it is ("D [de] MMMM"); what is no moment is written as a dash.
 */
export const formatInBogota = (moment: Moment | null | undefined, pattern: string) =>
  writeInZone(moment, pattern, BUSINESS_TZ)

/**
 * The same on this machine's clock, for what happens on the machine, such as files and chat, and for purchases, whose
 * days are chosen on it.
 */
export const formatInMachineZone = (moment: Moment | null | undefined, pattern: string) =>
  writeInZone(moment, pattern, Temporal.Now.timeZoneId())

/** The same for a day, which is in no zone. */
export function formatDayText(day: DayText | null | undefined, pattern: string) {
  try {
    return write(Temporal.PlainDateTime.from(day?.slice(0, 10) ?? ""), pattern)
  } catch {
    return NO_DATE
  }
}

export const capitalize = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

/** "05-03-2025 14:30 PM": day and hour of this machine, for lists and documents. */
export const format = (date: Moment) => formatInMachineZone(date, "DD-MM-YYYY HH:mm A")
