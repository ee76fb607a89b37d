import { CalendarDays } from "lucide-react"
import { useLayoutEffect, useRef } from "react"
import type { DayText } from "../../../../common/business-day.ts"
import { typedDay } from "../../../shell/kit/fields/typed-day.ts"

/** Today or any day before; emptied, it is today. */
export function DayField({
  day,
  today,
  onChange,
}: {
  day: DayText
  today: DayText
  onChange: (day: DayText) => void
}) {
  const field = useRef<HTMLInputElement>(null)
  const showDay = () => {
    field.current!.value = day
  }
  // Not controlled: to put the old day back would break off a year that is being typed.
  useLayoutEffect(showDay, [day])

  const take = () => {
    const { value, validity } = field.current!
    const next = value || today
    // Half typed, it is empty too.
    if (validity.badInput || !typedDay(next) || next > today) return
    if (next === day) showDay()
    else onChange(next)
  }
  return (
    <div className="input date-range">
      <CalendarDays aria-hidden />
      <input
        ref={field}
        lang="es-CO"
        type="date"
        aria-label="Filtrar comandas por día"
        max={today}
        onChange={take}
        onBlur={() => {
          take()
          showDay()
        }}
      />
    </div>
  )
}
