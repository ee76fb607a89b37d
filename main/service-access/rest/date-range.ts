import { BUSINESS_TZ, businessToday, type DayText } from "../../../common/business-day.ts"
import { invalidInput } from "../../../common/business-error.ts"
import { readDay } from "./request-values.ts"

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
      .toString(),
  }
}

/** The day that a report is asked for; today where none is named. */
export function parseDateParameter(value: unknown): DayText {
  const text = typeof value === "string" ? value.trim() : value
  if (!text) return businessToday()
  const day = readDay(text)
  if (!day) throw invalidInput("Formato de fecha inválido (YYYY-MM-DD)")
  return day.toString()
}
