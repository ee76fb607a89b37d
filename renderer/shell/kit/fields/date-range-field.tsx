import { ArrowRight, CalendarDays, X } from "lucide-react"
import { joinClasses } from "../join-classes.ts"

/** Two days that bound each other, as "YYYY-MM-DD"; an empty text leaves that end open. */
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
      <input
        lang="es-CO"
        type="date"
        aria-label="Desde"
        value={from}
        max={to || latest}
        onChange={(event) => onChange(event.target.value, to)}
      />
      <ArrowRight aria-hidden />
      <input
        lang="es-CO"
        type="date"
        aria-label="Hasta"
        value={to}
        min={from || undefined}
        max={latest}
        onChange={(event) => onChange(from, event.target.value)}
      />
      {onClear && (from || to) && (
        <button
          type="button"
          className="btn ghost icon sm"
          aria-label="Quitar rango de fechas"
          title="Quitar rango de fechas"
          onClick={onClear}
        >
          <X aria-hidden />
        </button>
      )}
    </div>
  )
}
