import { BUSINESS_TZ, businessToday, type DayText, readDay } from "../../../common/business-day.ts"
import { invalidInput } from "../../../common/business-error.ts"
import type { DateRange } from "../../../common/formats/date-ranges.ts"

/** Both ends belong to it. Texts, because the database counts microseconds, which a Date cannot hold. */
export interface Bounds {
  dateStart: string
  dateEnd: string
}

/** From the first moment of one business day to the last of another. */
export function parseDateRange(from: DayText, to: DayText): Bounds {
  const start = (day: Temporal.PlainDate) => day.toZonedDateTime(BUSINESS_TZ).toInstant()
  return {
    dateStart: start(Temporal.PlainDate.from(from)).toString(),
    dateEnd: start(Temporal.PlainDate.from(to).add({ days: 1 }))
      .subtract({ microseconds: 1 })
      // In UTC "9999-12-31" would end in a year of five digits, which the database does not read.
      .toString({ timeZone: BUSINESS_TZ }),
  }
}

/** A day that may be left out; what is there must be a day of the calendar. */
export function parseOptionalDay(value: unknown): DayText | undefined {
  const text = typeof value === "string" ? value.trim() : value
  if (!text) return undefined
  const day = readDay(text)
  if (!day) throw invalidInput("Formato de fecha inválido (YYYY-MM-DD)")
  return day.toString()
}

/** The day that a report is asked for; today where none is named. */
export const parseDateParameter = (value: unknown): DayText => parseOptionalDay(value) ?? businessToday()

/** The days that a report is asked for; it ends today where no end is named. */
export function parseRangeParameters(
  query: { from?: unknown; to?: unknown },
  defaultFrom: DayText,
  { maxDays = Number.POSITIVE_INFINITY, unit = "días" } = {},
): DateRange {
  const from = parseOptionalDay(query.from) ?? defaultFrom
  const to = parseDateParameter(query.to)
  if (to < from) throw invalidInput('"to" no puede ser anterior a "from"')
  if (Temporal.PlainDate.from(from).until(to).days >= maxDays) {
    throw invalidInput(`Rango máximo permitido: ${maxDays} ${unit}`)
  }
  return { from, to }
}
