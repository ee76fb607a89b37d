import { CalendarDays, ChevronDown } from "lucide-react"
import { type MouseEvent, useRef } from "react"
import type { DayText } from "../../common/business-day.ts"
import { formatDayText } from "../../common/formats/date-time.ts"
import { useBusinessToday } from "../shell/business-clock.ts"
import { Badge } from "../shell/kit/badge.tsx"
import { Button } from "../shell/kit/button.tsx"
import { DayInput, openCalendar, tellIfFuture } from "../shell/kit/fields/day-input.tsx"

/** The day of a report: today or any before. A click opens the system's own calendar, a key the field to type it. */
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
  const button = useRef<HTMLButtonElement>(null)
  const field = useRef<HTMLInputElement>(null)
  const mark = day === today ? "Hoy" : otherDayMark

  const editDay = ({ detail }: MouseEvent) =>
    detail > 0 ? openCalendar(field.current) : field.current?.focus()

  return (
    <span className="relative inline-flex">
      <Button ref={button} variant="outline" onClick={editDay}>
        <CalendarDays aria-hidden />
        <span className="sr">Seleccionar fecha</span>
        {formatDayText(day, "DD [de] MMMM, YYYY")}
        {mark && <Badge tone={day === today ? "primary" : "neutral"}>{mark}</Badge>}
        <ChevronDown aria-hidden />
      </Button>
      <DayInput
        ref={field}
        value={day}
        max={today}
        tabIndex={-1}
        aria-label="Seleccionar fecha"
        className="input pointer-events-none absolute inset-0 opacity-0 focus:opacity-100"
        onDayChange={(typed) => typed && typed <= today && onChange(typed)}
        onBlur={({ target }) => tellIfFuture(target.value, today)}
        onKeyDown={(event) => {
          if (event.key !== "Enter" && event.key !== "Escape") return
          // The button would take the same Enter for a click.
          event.preventDefault()
          button.current?.focus()
        }}
      />
    </span>
  )
}
