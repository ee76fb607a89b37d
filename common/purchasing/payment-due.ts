import { businessToday, type DayText, dayOf, readDay } from "../business-day.ts"
import { formatDayText } from "../formats/date-time.ts"
import type { MonthText } from "../formats/months.ts"

// The day by which a purchase is to be paid: a business day, over at 11:59 p. m.

export type PaymentDueTone = "none" | "paid" | "overdue" | "today" | "soon" | "ok"

export interface PaymentDueStatus {
  tone: PaymentDueTone
  label: string
  due_key: DayText | null
  /** From today to the due day, below 0 when that is past. */
  days: number | null
}

const DUE_SOON_DAYS = 3

export const DUE_PRESETS = [
  { key: "today", label: "Hoy", days: 0 },
  { key: "d8", label: "8 días", days: 8 },
  { key: "d15", label: "15 días", days: 15 },
  { key: "d30", label: "30 días", days: 30 },
] as const

const daysAfter = (day: DayText, days: number): DayText =>
  Temporal.PlainDate.from(day).add({ days }).toString()

export const dueKeyInDays = (days: number, now?: Date): DayText => daysAfter(businessToday(now), days)

export const isSelectableDueDate = (day: DayText, now?: Date): boolean =>
  readDay(day) !== undefined && day >= businessToday(now)

/** 1 is tomorrow, -1 yesterday; NaN for what is no day. */
export const daysUntilDue = (day: DayText, now?: Date): number =>
  readDay(day)?.since(businessToday(now)).days ?? Number.NaN

/** A term that was chosen as "8 días" yesterday is 7 days away today, and no preset any more. */
export const matchDuePreset = (day: DayText | null, now?: Date) =>
  DUE_PRESETS.find(({ days }) => day === dueKeyInDays(days, now)) ?? null

function relativeLabel(days: number): string {
  if (days === 0) return "Vence hoy"
  if (days === 1) return "Vence mañana"
  if (days === -1) return "Venció ayer"
  return days > 0 ? `Vence en ${days} días` : `Venció hace ${-days} días`
}

/** "viernes, 5 de septiembre de 2025" */
export const formatDueLong = (day: DayText): string => formatDayText(day, "dddd, D [de] MMMM [de] YYYY")

/** "5 sep 2025" */
export const formatDueShort = (day: DayText): string => formatDayText(day, "D MMM YYYY")

/** Null for what is no day. */
export function describeDueDate(day: DayText, now?: Date) {
  const days = daysUntilDue(day, now)
  if (Number.isNaN(days)) return null
  return { relative: relativeLabel(days), long: formatDueLong(day), is_past: days < 0 }
}

/** The due day of a stored term. */
export function dueKeyFromInstant(moment: string | null | undefined): DayText | null {
  const due = new Date(moment ?? Number.NaN)
  return Number.isNaN(due.getTime()) ? null : dayOf(due)
}

/** From the very minute at which the term ended, while something is owed. */
export const isOverdue = (payment_due_at: string | null | undefined, balance: number, now: Date): boolean =>
  balance > 0 && now.getTime() > Date.parse(payment_due_at ?? "")

export function getPaymentDueStatus(
  payment_due_at: string | null | undefined,
  balance: number,
  now = new Date(),
): PaymentDueStatus {
  const due_key = dueKeyFromInstant(payment_due_at)
  if (!payment_due_at || !due_key) return { tone: "none", label: "Sin plazo", due_key: null, days: null }
  const days = daysUntilDue(due_key, now)
  const is = (tone: PaymentDueTone, label: string): PaymentDueStatus => ({ tone, label, due_key, days })

  if (balance <= 0) return is("paid", "Pagada")
  if (isOverdue(payment_due_at, balance, now)) {
    return is("overdue", days < -1 ? `Vencida hace ${-days} días` : "Vencida ayer")
  }
  if (days === 0) return is("today", "Vence hoy")
  return is(days <= DUE_SOON_DAYS ? "soon" : "ok", days === 1 ? "Vence mañana" : `En ${days} días`)
}

/** Six weeks from the Monday on or before the first of the month. */
export function buildMonthGrid(month: MonthText) {
  const first = Temporal.PlainDate.from(`${month}-01`)
  const start = first.subtract({ days: first.dayOfWeek - 1 })
  return Array.from({ length: 42 }, (_, days) => {
    const date = start.add({ days })
    return { key: date.toString(), day: date.day, in_month: date.month === first.month }
  })
}
