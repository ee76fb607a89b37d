import { BUSINESS_TZ, type DayText, startOfDay } from "../../common/business-day.ts"
import { twoDigits } from "../../common/formats/date-time.ts"
import { DEFAULT_LOCALE } from "../../common/formats/numbers.ts"

// A ticket tells the shop's time, as its printed receipt does, wherever the machine stands.

const NAMES = new Intl.DateTimeFormat(DEFAULT_LOCALE, {
  timeZone: BUSINESS_TZ,
  weekday: "short",
  month: "short",
})

function partsOf(moment: string | Date) {
  const date = new Date(moment)
  const { year, month, day, hour, minute } = date.toTemporalInstant().toZonedDateTimeISO(BUSINESS_TZ)
  const names = NAMES.formatToParts(date)
  const name = (type: string) => names.find((part) => part.type === type)!.value.slice(0, 3)
  return {
    weekday: name("weekday"),
    date: `${day} ${name("month")} ${year}`,
    digits: `${twoDigits(day)}/${twoDigits(month)}/${year}`,
    time: `${hour % 12 || 12}:${twoDigits(minute)}`,
    half: hour < 12 ? "a" : "p",
  }
}

/** "14 may 2026" */
export const formatDate = (moment: string | Date) => partsOf(moment).date

export const formatDay = (day: DayText) => formatDate(startOfDay(day.slice(0, 10)))

/** "14/05/2026 6:12 p. m." */
export function formatDateTime(moment: string) {
  const { digits, time, half } = partsOf(moment)
  return `${digits} ${time} ${half}. m.`
}

/** "Jue 14 May 2026 · 6:12 Pm" */
export function formatHeaderMoment(moment: string) {
  const { weekday, date, time, half } = partsOf(moment)
  return `${weekday} ${date} · ${time} ${half}m`.replace(/(?<=^| )\p{L}/gu, (letter) => letter.toUpperCase())
}
