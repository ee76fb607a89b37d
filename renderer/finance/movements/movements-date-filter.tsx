/*
 * Draws the period picker of a movements screen: a button for each preset and a popover for two
 * chosen days. The period lives in the `MovementsRangeState` passed in. A preset click writes to
 * it at once, while the popover's form keeps a draft of both days until it is submitted, then
 * passes them to `setCustom` and closes the popover. Only the popover's open state and that draft
 * are held here.
 */
import { CalendarDays, Check } from "lucide-react"
import { type FormEvent, useState } from "react"
import { Button } from "../../shell/kit/button.tsx"
import { DayField } from "../../shell/kit/fields/day-input.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Popover, PopoverContent, PopoverTrigger } from "../../shell/kit/layers/popover.tsx"
import { SteadyWords } from "../../shell/kit/steady-words.tsx"
import { type MovementsRangeState, PRESET_LABELS, type Preset } from "./movements-range.ts"

/**
 * The key order of `PRESET_LABELS` is the button order. "custom" is not among the keys, so it gets
 * no button here and shows through the popover's trigger.
 */
const PRESETS = Object.keys(PRESET_LABELS) as Preset[]

/** The presets of a period, and any two days. */
export function MovementsDateFilter({ state }: { state: MovementsRangeState }) {
  const [isOpen, setOpen] = useState(false)
  // Also true of a preset that the clock has overtaken: "today" chosen on 3 March reads as
  // "custom" on 4 March, so the trigger looks pressed and shows the date.
  const isCustom = state.mode === "custom"
  return (
    <fieldset className="seg sm" aria-label="Periodo">
      {PRESETS.map((preset) => (
        <button
          key={preset}
          type="button"
          aria-pressed={state.mode === preset}
          onClick={() => state.setPreset(preset)}
        >
          <SteadyWords>{PRESET_LABELS[preset]}</SteadyWords>
        </button>
      ))}
      <Popover open={isOpen} onOpenChange={setOpen}>
        <PopoverTrigger aria-pressed={isCustom}>
          <CalendarDays aria-hidden />
          {isCustom ? state.label : "Personalizado"}
        </PopoverTrigger>
        <PopoverContent align="end" sideOffset={8} aria-label="Rango personalizado">
          <CustomDays state={state} onApplied={() => setOpen(false)} />
        </PopoverContent>
      </Popover>
    </fieldset>
  )
}

function CustomDays({ state, onApplied }: { state: MovementsRangeState; onApplied: () => void }) {
  // Read once, at mount: a later change of `customFrom` or `customTo` does not reach a form
  // already on screen.
  const [from, setFrom] = useState(state.customFrom)
  const [to, setTo] = useState(state.customTo)
  const apply = (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault()
    state.setCustom(from, to)
    onApplied()
  }
  return (
    // Days typed in the wrong order are swapped, not refused.
    <form noValidate className="grid grid-cols-2 gap-3 p-2" onSubmit={apply}>
      <h3 className="col-span-2 font-semibold">Rango personalizado</h3>
      <Field label="Desde">
        <DayField value={from} max={to || undefined} onDayChange={setFrom} />
      </Field>
      <Field label="Hasta">
        <DayField value={to} min={from} onDayChange={setTo} />
      </Field>
      <Button type="submit" className="col-span-2" disabled={!from || !to}>
        <Check aria-hidden />
        Aplicar rango
      </Button>
    </form>
  )
}
