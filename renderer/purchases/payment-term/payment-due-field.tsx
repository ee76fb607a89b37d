/*
 * Lets the user pick the day a purchase is to be paid by: no term, a preset number of days, or a
 * day from a calendar in a popover. The parent owns the value, and the segment shown as active is
 * worked out from it on each render, so the two can't drift apart. Presets and "Sin plazo" report
 * through the radio group, the calendar through its own callback. A line underneath spells out
 * what the current value means.
 */
import { CalendarClock, CalendarDays } from "lucide-react"
import { RadioGroup } from "radix-ui"
import { useId, useState } from "react"
import type { DayText } from "../../../common/business-day.ts"
import { formatDayText } from "../../../common/formats/date-time.ts"
import {
  DUE_PRESETS,
  describeDueDate,
  dueKeyInDays,
  matchDuePreset,
} from "../../../common/purchasing/payment-due.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Popover, PopoverContent, PopoverTrigger } from "../../shell/kit/layers/popover.tsx"
import { moveAtOnce } from "../../shell/kit/move-at-once.ts"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"
import { DueDateCalendar } from "./due-date-calendar.tsx"

/**
 * These two share the radio group's values with the preset keys, so no preset may use either as
 * its key.
 */
const NONE = "none"
const CUSTOM = "custom"

/**
 * Null stands for no term, both in what comes in and in what is reported.
 */
interface PaymentDueFieldProps {
  value: DayText | null
  onChange(day: DayText | null): void
  disabled?: boolean
  autoFocus?: boolean
}

/** The day by which a purchase is to be paid. Only the cloud service keeps one, so elsewhere there is no such field. */
export const PaymentDueField = (field: PaymentDueFieldProps) => useIsCloudMode() && <DueField {...field} />

function DueField({ value, onChange, disabled = false, autoFocus }: PaymentDueFieldProps) {
  const [isPicking, setPicking] = useState(false)
  const headingId = useId()
  // A day that matches a preset lights that preset's segment, even when it was picked in the
  // calendar. Any other day falls to CUSTOM, whose segment then shows the date itself.
  const active = value === null ? NONE : (matchDuePreset(value)?.key ?? CUSTOM)

  const choose = (key: string) => {
    // NONE is not among the presets, so it finds nothing here and reports null. CUSTOM finds
    // nothing either, and must be kept from reporting, or opening the calendar would clear the day
    // already set.
    const preset = DUE_PRESETS.find((each) => each.key === key)
    // The calendar answers for its segment.
    if (key !== CUSTOM) onChange(preset ? dueKeyInDays(preset.days) : null)
  }

  return (
    <div className="field">
      <span className="flex items-center justify-between">
        <span id={headingId} className="flex items-center gap-1.5 font-semibold text-sm">
          <CalendarClock aria-hidden className="size-4" />
          Plazo de pago
        </span>
        <small className="quiet text-xs">Opcional</small>
      </span>
      <RadioGroup.Root
        className="seg due-segments"
        aria-labelledby={headingId}
        orientation="horizontal"
        value={active}
        onValueChange={choose}
        disabled={disabled}
        onKeyDownCapture={moveAtOnce}
      >
        <RadioGroup.Item value={NONE} autoFocus={autoFocus && active === NONE}>
          Sin plazo
        </RadioGroup.Item>
        {DUE_PRESETS.map(({ key, label }) => (
          <RadioGroup.Item key={key} value={key} autoFocus={autoFocus && key === active}>
            {label}
          </RadioGroup.Item>
        ))}
        <Popover open={isPicking} onOpenChange={setPicking}>
          <PopoverTrigger asChild>
            <RadioGroup.Item
              value={CUSTOM}
              aria-label="Elegir fecha"
              // The trigger's, which a choice among others may not have.
              aria-expanded={undefined}
              autoFocus={autoFocus && active === CUSTOM}
            >
              <CalendarDays aria-hidden />
              {active === CUSTOM ? formatDayText(value, "D MMM") : "Fecha"}
            </RadioGroup.Item>
          </PopoverTrigger>
          <PopoverContent align="end" sideOffset={8}>
            <DueDateCalendar
              value={value}
              onSelect={(day) => {
                // The popover is controlled, so a choice has to close it by hand.
                onChange(day)
                setPicking(false)
              }}
            />
          </PopoverContent>
        </Popover>
      </RadioGroup.Root>
      <DueLine day={value} />
    </div>
  )
}

/**
 * Both forms are live regions, so a change of term is read out without moving the focus.
 */
function DueLine({ day }: { day: DayText | null }) {
  const due = day === null ? null : describeDueDate(day)
  if (!due) {
    return (
      <p aria-live="polite" className="quiet text-xs">
        Sin plazo: la deuda con el proveedor queda abierta sin fecha límite.
      </p>
    )
  }
  // A past day is red, today has the tone of a near term, and later days are neutral in urgency.
  // Today is recognised by its wording, so this text must stay equal to the one `describeDueDate`
  // gives.
  const tone = due.is_past ? "bad" : due.relative === "Vence hoy" ? "due" : "primary"
  return (
    <p aria-live="polite" className="flex items-center justify-between gap-3 text-xs">
      <span className={due.is_past ? "is-bad" : "is-info"}>
        {due.is_past ? "Venció" : "Vence"} el <b>{due.long}</b> · 11:59 p. m.
      </span>
      <Badge tone={tone}>{due.relative}</Badge>
    </p>
  )
}
