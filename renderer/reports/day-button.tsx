import { CalendarDays, ChevronDown } from "lucide-react"
import { useRef } from "react"
import type { DayText } from "../../common/business-day.ts"
import { formatDayText } from "../../common/formats/date-time.ts"
import { Badge } from "../shell/kit/badge.tsx"
import { Button } from "../shell/kit/button.tsx"
import { typedDay } from "../shell/kit/fields/typed-day.ts"
import { useBusinessToday } from "./use-business-today.ts"

/** The day of a report: today or any before. It opens the system's own calendar. */
export function DayButton({
  day,
  onChange,
  otherDayMark,
}: {
  day: DayText
  onChange: (day: DayText) => void
  /** Stands where "Hoy" would, on any other day. */
  otherDayMark?: string
}) {
  const today = useBusinessToday()
  const field = useRef<HTMLInputElement>(null)
  const mark = day === today ? "Hoy" : otherDayMark

  const openCalendar = () => {
    const { current: input } = field
    if (!input) return
    // What was typed there and not taken.
    input.value = day
    try {
      input.showPicker()
    } catch {
      input.focus()
    }
  }

  return (
    <span className="relative inline-flex">
      <input
        ref={field}
        // Not controlled: to put the old day back would break off a year that is being typed.
        defaultValue={day}
        type="date"
        lang="es-CO"
        tabIndex={-1}
        aria-label="Seleccionar fecha"
        max={today}
        className="pointer-events-none absolute inset-0 opacity-0"
        onChange={({ target: { value } }) => {
          if (typedDay(value) && value <= today) onChange(value)
        }}
      />
      <Button variant="outline" onClick={openCalendar}>
        <CalendarDays aria-hidden />
        <span className="sr">Seleccionar fecha</span>
        {formatDayText(day, "DD [de] MMMM, YYYY")}
        {mark && <Badge tone={day === today ? "primary" : "neutral"}>{mark}</Badge>}
        <ChevronDown aria-hidden />
      </Button>
    </span>
  )
}
