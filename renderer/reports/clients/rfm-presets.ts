/*
 * Turns a preset into a range of days ending today, and a range back into its preset, with no
 * preset stored.
 */
import { type DayText, daysBefore } from "../../../common/business-day.ts"
import type { DateRange } from "../../../common/formats/date-ranges.ts"

const DAYS = { "30d": 30, "90d": 90, "180d": 180, "365d": 365 }

type RfmPreset = keyof typeof DAYS

export const RFM_PRESETS = [
  { value: "30d", label: "30 días" },
  { value: "90d", label: "90 días" },
  { value: "180d", label: "180 días" },
  { value: "365d", label: "1 año" },
  { value: "custom", label: "Personalizado" },
] as const satisfies { value: RfmPreset | "custom"; label: string }[]

/** The last days up to today, which counts among them. */
export const resolveRfmPreset = (preset: RfmPreset, today: DayText): DateRange => ({
  from: daysBefore(today, DAYS[preset] - 1),
  to: today,
})

/**
 * A range that ends on another day matches no preset, so what was "30d" yesterday is undefined
 * today. "custom" has no number of days and is never returned.
 */
export const detectRfmPreset = ({ from, to }: DateRange, today: DayText) =>
  (Object.keys(DAYS) as RfmPreset[]).find(
    (preset) => to === today && from === resolveRfmPreset(preset, today).from,
  )
