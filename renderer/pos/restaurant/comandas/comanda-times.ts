/*
 * Turns an order's creation time into the texts and the urgency that the board shows. Age and
 * urgency both count whole minutes through minutesSince, so they change at the same moment. The
 * caller passes in the current moment or day.
 */
import { type DayText, daysBefore } from "../../../../common/business-day.ts"
import { capitalize, formatDayText, formatInBogota } from "../../../../common/formats/date-time.ts"
import { formatCount } from "../../../../common/formats/numbers.ts"

const MINUTE_MS = 60_000
const WARNING_FROM = 10
const URGENT_FROM = 20

export type ComandaUrgency = "fresh" | "warning" | "urgent"

/** Since the last tick of the board's clock an order may have come that is newer than it. */
const minutesSince = (createdAt: string, nowMs: number) =>
  Math.max(0, Math.floor((nowMs - Date.parse(createdAt)) / MINUTE_MS))

export function getComandaUrgency(createdAt: string, nowMs: number): ComandaUrgency {
  const minutes = minutesSince(createdAt, nowMs)
  // The higher limit goes first, because 20 minutes also pass the lower one.
  if (minutes >= URGENT_FROM) return "urgent"
  return minutes >= WARNING_FROM ? "warning" : "fresh"
}

/** "hace 12 min", "hace 1 h 5 min", "hace 3 días" */
export function formatComandaElapsed(createdAt: string, nowMs: number): string {
  const minutes = minutesSince(createdAt, nowMs)
  if (minutes < 1) return "ahora"
  if (minutes < 60) return `hace ${minutes} min`
  const hours = Math.floor(minutes / 60)
  // Leftover hours are dropped: 1,500 minutes are 25 hours and read "hace 1 día".
  if (hours >= 24) return `hace ${formatCount(Math.floor(hours / 24), "día", "días")}`
  // 125 minutes leave 5, for "hace 2 h 5 min"; a rest of 0 is left out.
  const rest = minutes % 60
  return `hace ${hours} h${rest ? ` ${rest} min` : ""}`
}

export const formatComandaClock = (createdAt: string) => formatInBogota(createdAt, "h:mm aa")

export const formatComandaDateTime = (createdAt: string) =>
  capitalize(formatInBogota(createdAt, "dddd D [de] MMMM, h:mm aa"))

export function formatComandaDateLabel(day: DayText, today: DayText): string {
  if (day === today) return "Hoy"
  // A day after today is written out too.
  return day === daysBefore(today, 1) ? "Ayer" : capitalize(formatDayText(day, "ddd D MMM YYYY"))
}
