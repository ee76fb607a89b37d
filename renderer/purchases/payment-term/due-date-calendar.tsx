/*
 * Draws one month of days as buttons and hands the chosen day to the parent, which owns the value.
 * The month in view is state of the calendar itself, moved only by the two arrows in its head; the
 * one going back stops at the month of today. The arrow keys move the focus among the buttons
 * drawn and never turn the month.
 */
import { ChevronLeft, ChevronRight } from "lucide-react"
import { type KeyboardEvent, useState } from "react"
import { businessToday, type DayText } from "../../../common/business-day.ts"
import { capitalize } from "../../../common/formats/date-time.ts"
import { formatMonthLabel, monthOf, shiftMonth } from "../../../common/formats/months.ts"
import { buildMonthGrid, isSelectableDueDate } from "../../../common/purchasing/payment-due.ts"
import { IconButton } from "../../shell/kit/icon-button.tsx"

const WEEKDAYS = ["L", "M", "X", "J", "V", "S", "D"]

/** A month of days from today on. */
export function DueDateCalendar({
  value,
  onSelect,
}: {
  value: DayText | null
  onSelect(day: DayText): void
}) {
  const today = businessToday()
  // Read on mounting only: a value that changes later does not bring its month into view.
  const [month, setMonth] = useState(monthOf(value ?? today))
  return (
    <div className="due-calendar">
      <header>
        <IconButton
          icon={ChevronLeft}
          label="Mes anterior"
          disabled={month <= monthOf(today)}
          onClick={() => setMonth(shiftMonth(month, -1))}
        />
        <strong>{capitalize(formatMonthLabel(month))}</strong>
        <IconButton
          icon={ChevronRight}
          label="Mes siguiente"
          onClick={() => setMonth(shiftMonth(month, 1))}
        />
      </header>
      <div aria-hidden className="week">
        {WEEKDAYS.map((name) => (
          <span key={name}>{name}</span>
        ))}
      </div>
      <fieldset aria-label={formatMonthLabel(month)} className="week" onKeyDown={moveAmongDays}>
        {buildMonthGrid(month).map(({ key, day, in_month }) => (
          <button
            key={key}
            type="button"
            aria-label={key}
            aria-pressed={key === value}
            aria-current={key === today ? "date" : undefined}
            data-outside={in_month ? undefined : ""}
            disabled={!isSelectableDueDate(key)}
            // biome-ignore lint/a11y/noAutofocus: the keyboard starts from the day in force
            autoFocus={key === (value ?? today)}
            onClick={() => onSelect(key)}
          >
            {day}
          </button>
        ))}
      </fieldset>
      <p>
        El plazo vence a las <b>11:59 p. m.</b> del día elegido.
      </p>
    </div>
  )
}

function moveAmongDays(event: KeyboardEvent<HTMLElement>) {
  // A row holds seven days, so up and down move by a week.
  const step = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 }[event.key]
  // Tab, Enter and the rest keep what the browser does with them.
  if (!step) return
  const days = [...event.currentTarget.querySelectorAll("button")]
  event.preventDefault()
  // From index 10, the down arrow focuses 17. A step outside the grid finds no button, and a
  // disabled day takes no focus, so in both cases the focus stays.
  days[days.indexOf(document.activeElement as HTMLButtonElement) + step]?.focus()
}
