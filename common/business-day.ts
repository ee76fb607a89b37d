/** The shop's calendar: a business day is a day in Bogota, wherever the machine stands. */
export const BUSINESS_TZ = "America/Bogota"

/** "2025-03-10": a day that never passes through a moment, so no time zone can move it. */
export type DayText = string

/** The day of a "YYYY-MM-DD" text; undefined for anything else, and for a day that no calendar has. */
export function readDay(text: unknown): Temporal.PlainDate | undefined {
  if (typeof text !== "string" || !/^(?!0000)\d{4}-\d\d-\d\d$/.test(text)) return undefined
  try {
    return Temporal.PlainDate.from(text)
  } catch {
    return undefined
  }
}

export const dayOf = (moment: Date): DayText =>
  Temporal.Instant.fromEpochMilliseconds(moment.getTime())
    .toZonedDateTimeISO(BUSINESS_TZ)
    .toPlainDate()
    .toString()

/** Today's business day. */
export const businessToday = (now = new Date()): DayText => dayOf(now)

/** The first moment of a business day. */
export const startOfDay = (day: DayText): Date =>
  new Date(Temporal.PlainDate.from(day).toZonedDateTime(BUSINESS_TZ).epochMilliseconds)

export const firstOfMonth = (day: DayText): DayText => `${day.slice(0, 8)}01`

export const daysBefore = (day: DayText, days: number): DayText =>
  Temporal.PlainDate.from(day).subtract({ days }).toString()
