import { ArrowRight, CalendarDays, X } from "lucide-react"
import { flushSync } from "react-dom"
import { joinClasses } from "../join-classes.ts"
import { DayInput } from "./day-input.tsx"

/** Two days that bound each other, as "YYYY-MM-DD"; an empty text leaves that end open. It hands on whole days only. */
export function DateRangeField({
  from,
  to,
  latest,
  onChange,
  highlighted = false,
  onClear,
  className,
}: {
  from: string
  to: string
  /** The last day on offer. */
  latest?: string
  onChange: (from: string, to: string) => void
  /** Marks the field as the active choice beside its presets. */
  highlighted?: boolean
  onClear?: () => void
  className?: string
}) {
  return (
    <div className={joinClasses("input date-range", highlighted && "on", className)}>
      <CalendarDays aria-hidden />
      <DayInput aria-label="Desde" value={from} max={to || latest} onDayChange={(day) => onChange(day, to)} />
      <ArrowRight aria-hidden />
      <DayInput
        aria-label="Hasta"
        value={to}
        min={from || undefined}
        max={latest}
        onDayChange={(day) => onChange(from, day)}
      />
      {onClear && (from || to) && (
        <button
          type="button"
          className="btn ghost icon sm"
          aria-label="Quitar rango de fechas"
          title="Quitar rango de fechas"
          onClick={({ currentTarget }) => {
            const firstDay = currentTarget.parentElement!.querySelector("input")
            // The pressed button goes. A day that has the keyboard already would keep its text.
            flushSync(onClear)
            firstDay!.focus()
          }}
        >
          <X aria-hidden />
        </button>
      )}
    </div>
  )
}
