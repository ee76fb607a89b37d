import type { DayText } from "../business-day.ts"
import { capitalize, formatDayText } from "./date-time.ts"

/** From one business day to another; an empty text leaves that end open. */
export interface DateRange {
  from: DayText
  to: DayText
}

export const DATE_PRESETS = [
  { value: "today", label: "Hoy" },
  { value: "yesterday", label: "Ayer" },
  { value: "last7", label: "7 días" },
  { value: "month", label: "Este mes" },
  { value: "prevMonth", label: "Mes pasado" },
] as const

export type DatePreset = (typeof DATE_PRESETS)[number]["value"]

export function resolvePreset(preset: DatePreset, today: DayText): DateRange {
  const day = Temporal.PlainDate.from(today)
  const firstOfMonth = day.with({ day: 1 })
  const range = (from: Temporal.PlainDate, to: Temporal.PlainDate): DateRange => ({
    from: from.toString(),
    to: to.toString(),
  })
  switch (preset) {
    case "today":
      return range(day, day)
    case "yesterday": {
      const yesterday = day.subtract({ days: 1 })
      return range(yesterday, yesterday)
    }
    case "last7":
      return range(day.subtract({ days: 6 }), day)
    case "month":
      return range(firstOfMonth, day)
    case "prevMonth":
      return range(firstOfMonth.subtract({ months: 1 }), firstOfMonth.subtract({ days: 1 }))
  }
}

/** The first preset that means exactly this range. */
export function detectPreset({ from, to }: DateRange, today: DayText): DatePreset | undefined {
  return DATE_PRESETS.find(({ value }) => {
    const preset = resolvePreset(value, today)
    return preset.from === from && preset.to === to
  })?.value
}

function dayOrNothing(text: DayText): Temporal.PlainDate | undefined {
  try {
    return Temporal.PlainDate.from(text)
  } catch {
    return undefined
  }
}

/** "1 – 15 de mayo de 2025"; the empty text when an end is open or is no date. */
export function formatRangeLabel({ from, to }: DateRange): string {
  const first = dayOrNothing(from)
  const last = dayOrNothing(to)
  if (!first || !last) return ""

  const IN_FULL = "D [de] MMMM [de] YYYY"
  if (from === to) return capitalize(formatDayText(from, `dddd, ${IN_FULL}`))
  const start = first.year !== last.year ? IN_FULL : first.month !== last.month ? "D [de] MMMM" : "D"
  return `${formatDayText(from, start)} – ${formatDayText(to, IN_FULL)}`
}

/** How wide a range is, and so how much of a date its rows must show. */
export type DateRangeType = "same-day" | "multi-day" | "multi-year"

export function dateRangeTypeOf({ from, to }: DateRange): DateRangeType {
  const first = dayOrNothing(from)
  const last = dayOrNothing(to)
  if (!first || !last || first.until(last).days <= 0) return "same-day"
  return first.until(last, { largestUnit: "years" }).years >= 1 ? "multi-year" : "multi-day"
}
