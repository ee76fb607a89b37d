/*
 * Places alerts in time: under a day heading, as a short label, and in or out of the history.
 * Headings and labels count business days through daysSince, whereas the history limit counts
 * elapsed milliseconds.
 */
import { BUSINESS_TZ, dayOf } from "../../../common/business-day.ts"
import { DEFAULT_LOCALE } from "../../../common/formats/numbers.ts"
import type { AppAlert } from "./alert-presentation.ts"
import { daysSince, recentLabel } from "./recent-time.ts"

export const READ_RETENTION_DAYS = 7
const DAY_MS = 24 * 60 * 60_000

/**
 * Must stay in ascending order, because groupByDay takes the first entry that fits. The Infinity
 * at the end catches unreadable dates, for which daysSince gives Infinity.
 */
const DAY_GROUPS = [
  { label: "Hoy", upTo: 0 },
  { label: "Ayer", upTo: 1 },
  { label: "Esta semana", upTo: 6 },
  { label: "Anteriores", upTo: Infinity },
]

export function groupByDay(alerts: AppAlert[], now = new Date()) {
  // The map is keyed by the DAY_GROUPS objects themselves, so the lookups below work by identity.
  // Alerts keep their incoming order within a group.
  const groups = Map.groupBy(alerts, (alert) => {
    const days = daysSince(new Date(alert.triggered_at), now)
    return DAY_GROUPS.find(({ upTo }) => days <= upTo)
  })
  // Walking DAY_GROUPS again fixes the order of the headings and leaves out empty ones.
  return DAY_GROUPS.filter((group) => groups.has(group)).map((group) => ({
    label: group.label,
    alerts: groups.get(group)!,
  }))
}

/** "hace 5 min", "ayer", "3 mar": the further back, the coarser. */
export function compactTime(iso: string, now = new Date()): string {
  const moment = new Date(iso)
  if (Number.isNaN(moment.getTime())) return ""
  // Comes before the day count, so at 00:10 an alert from 23:50 reads "hace 20 min" and not
  // "ayer".
  const recent = recentLabel(moment, now)
  if (recent) return recent

  const write = (options: Intl.DateTimeFormatOptions) =>
    moment.toLocaleString(DEFAULT_LOCALE, { timeZone: BUSINESS_TZ, ...options })
  const days = daysSince(moment, now)
  if (days === 0) return write({ hour: "numeric", minute: "2-digit", hour12: true })
  if (days === 1) return "ayer"
  // Stops at six days back: at seven the weekday would have the same name as today's.
  if (days < 7) return write({ weekday: "long" })
  const day = `${write({ day: "numeric" })} ${write({ month: "short" }).replace(".", "")}`
  const year = write({ year: "numeric" })
  // The year is left out when it is the current business year: seen in March 2026, "6 mar" but "31
  // dic 2025".
  return dayOf(now).startsWith(year) ? day : `${day} ${year}`
}

/** What is unread stays; what was read goes some days after it happened. */
export const isInHistory = (alert: AppAlert, now = new Date()): boolean =>
  !alert.is_read || now.getTime() - new Date(alert.triggered_at).getTime() <= READ_RETENTION_DAYS * DAY_MS
