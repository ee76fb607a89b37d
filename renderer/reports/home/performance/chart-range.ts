/*
 * Names the periods the chart offers and turns each of them, except the custom one, into a first
 * and a last day.
 */
import { type DayText, daysBefore } from "../../../../common/business-day.ts"
import { type DateRange, resolvePreset } from "../../../../common/formats/date-ranges.ts"

export const PRESETS = [
  { value: "last7", label: "7 días" },
  { value: "last30", label: "30 días" },
  { value: "thisMonth", label: "Este mes" },
  { value: "lastMonth", label: "Mes anterior" },
  { value: "custom", label: "Personalizado" },
] as const

export type ChartPreset = (typeof PRESETS)[number]["value"]

export function rangeOf(preset: Exclude<ChartPreset, "custom">, today: DayText): DateRange {
  // Both ends count, so going back 29 days gives thirty: 1 to 30 June.
  if (preset === "last30") return { from: daysBefore(today, 29), to: today }
  return resolvePreset(
    ({ last7: "last7", thisMonth: "month", lastMonth: "prevMonth" } as const)[preset],
    today,
  )
}
