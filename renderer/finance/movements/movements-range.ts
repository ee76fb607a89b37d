import { useMemo, useState } from "react"
import { type DayText, startOfDay } from "../../../common/business-day.ts"
import { type DateRange, resolvePreset } from "../../../common/formats/date-ranges.ts"
import { formatDayText } from "../../../common/formats/date-time.ts"
import { useBusinessToday } from "../../shell/business-clock.ts"

export const PRESET_LABELS = { today: "Hoy", yesterday: "Ayer", last7: "7 días", thisMonth: "Este mes" }
export type Preset = keyof typeof PRESET_LABELS

/** The first and the last millisecond of a period, as ISO text. */
export interface MomentRange {
  from: string
  to: string
}

interface Period {
  mode: Preset | "custom"
  /** Fixed when they are chosen: a page left open does not change its period at midnight. */
  days: DateRange
}

const presetPeriod = (mode: Preset, today: DayText): Period => ({
  mode,
  days: resolvePreset(mode === "thisMonth" ? "month" : mode, today),
})

/** What was "Hoy" yesterday goes by its date. */
const namedOn = (today: DayText, { mode, days }: Period): Period => {
  const isTrue = mode === "custom" || presetPeriod(mode, today).days.to === days.to
  return { mode: isTrue ? mode : "custom", days }
}

export function momentsOf({ from, to }: DateRange): MomentRange {
  const dayAfter = Temporal.PlainDate.from(to).add({ days: 1 }).toString()
  return { from: startOfDay(from).toISOString(), to: new Date(+startOfDay(dayAfter) - 1).toISOString() }
}

/** "28 feb – 3 mar 2025" */
export function customRangeLabel({ from, to }: DateRange): string {
  const last = formatDayText(to, "D MMM YYYY")
  if (from === to) return last
  return `${formatDayText(from, from.slice(0, 4) === to.slice(0, 4) ? "D MMM" : "D MMM YYYY")} – ${last}`
}

/** The period of one page, as business days (`days`) and as their moments (`range`). It starts at today. */
export function useMovementsRange() {
  const today = useBusinessToday()
  const [chosen, setPeriod] = useState(() => presetPeriod("today", today))
  const [custom, setCustomDays] = useState(chosen.days)
  return useMemo(() => {
    const period = namedOn(today, chosen)
    return {
      ...period,
      range: momentsOf(period.days),
      label: period.mode === "custom" ? customRangeLabel(period.days) : PRESET_LABELS[period.mode],
      customFrom: custom.from,
      customTo: custom.to,
      setPreset: (preset: Preset) => setPeriod(presetPeriod(preset, today)),
      setCustom(one: DayText, other: DayText) {
        const days = one <= other ? { from: one, to: other } : { from: other, to: one }
        setCustomDays(days)
        setPeriod({ mode: "custom", days })
      },
    }
  }, [chosen, custom, today])
}

export type MovementsRangeState = ReturnType<typeof useMovementsRange>
