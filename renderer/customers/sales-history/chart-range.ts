import type { CustomerChartRange } from "../../../common/access/customers.ts"

const SPANS = {
  "7d": { days: 7 },
  "30d": { days: 30 },
  "90d": { days: 90 },
  "6m": { months: 6 },
  "1y": { months: 12 },
}

export const RANGE_PRESETS = [
  { value: "7d", label: "7 días" },
  { value: "30d", label: "30 días" },
  { value: "90d", label: "90 días" },
  { value: "6m", label: "6 meses" },
  { value: "1y", label: "1 año" },
  { value: "custom", label: "Personalizado" },
] as const
export type RangePreset = (typeof RANGE_PRESETS)[number]["value"]

/** Ends today, on this machine's calendar, and holds exactly the preset's span. */
export const resolvePresetRange = (
  preset: keyof typeof SPANS,
  today = Temporal.Now.plainDateISO(),
): CustomerChartRange => ({
  startDate: today.subtract(SPANS[preset]).add({ days: 1 }).toString(),
  endDate: today.toString(),
})

/** An empty end is left to the server. */
export const isAskable = ({ startDate, endDate }: CustomerChartRange) =>
  endDate === "" || startDate <= endDate
