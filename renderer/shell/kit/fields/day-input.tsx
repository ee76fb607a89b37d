import { CalendarDays } from "lucide-react"
import {
  type ComponentProps,
  useImperativeHandle,
  useLayoutEffect,
  useReducer,
  useRef,
  useState,
} from "react"
import { joinClasses } from "../join-classes.ts"
import { toast } from "../layers/alerts.tsx"
import { useFieldControl } from "./field.tsx"

/** Whoever types 2025 passes through the years 2, 20 and 202. */
const isWholeDay = (text: string) => /^(19|[2-9]\d)\d\d-/.test(text)

/** Without a bound the field takes years of six digits. */
const LAST_DAY = "9999-12-31"

type DayInputProps = Omit<ComponentProps<"input">, "type" | "value" | "defaultValue" | "onChange"> & {
  /** "YYYY-MM-DD", or nothing. */
  value: string
  /** Gets whole days only, and an empty text once the field is emptied. */
  onDayChange: (day: string) => void
}

/**
 * A day to type or, with the mouse, to pick. While the keyboard is in it, the field keeps what is typed, whatever
 * becomes of `value`: to write there would break off a year half way. Left, it shows the day that counts.
 */
export function DayInput({
  ref,
  value,
  max = LAST_DAY,
  onDayChange,
  onBlur,
  onKeyDown,
  ...props
}: DayInputProps) {
  const field = useRef<HTMLInputElement>(null)
  useImperativeHandle(ref, () => field.current!, [])
  const [firstValue] = useState(value)
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  useLayoutEffect(() => {
    if (document.activeElement !== field.current) field.current!.value = value
  })
  /** Whether the field holds a day, or nothing at all. */
  const take = () => {
    const { value: typed, validity } = field.current!
    // Half typed, it is empty too.
    const isWhole = typed ? isWholeDay(typed) : !validity.badInput
    if (isWhole && typed !== value) onDayChange(typed)
    return isWhole
  }
  /** The same once the person is done: 25 is the year 2025, and what is no day gives way to the one that counts. */
  const finish = () => {
    const input = field.current!
    // Written to, a field forgets that it holds half a date.
    if (/^00\d\d-/.test(input.value)) input.value = `20${input.value.slice(2)}`
    if (!take()) input.value = value
  }
  return (
    <input
      ref={field}
      data-empty={value === ""}
      // The field orders its parts when it is made, before it is in the page and has that language.
      lang="es-CO"
      {...props}
      type="date"
      defaultValue={firstValue}
      max={max}
      onChange={take}
      onBlur={(event) => {
        finish()
        redraw()
        onBlur?.(event)
      }}
      onKeyDown={(event) => {
        if (event.key !== "Enter" || take()) return onKeyDown?.(event)
        // Nothing is sent before its day can be read.
        event.preventDefault()
        event.stopPropagation()
        finish()
      }}
    />
  )
}

/** For a click, which may be too long ago to do it: the day can be typed all the same. */
export function openCalendar(field: HTMLInputElement | null) {
  try {
    field?.showPicker()
  } catch {
    field?.focus()
  }
}

/** For a field without a place for errors, once it is left: a future day gives way to the one that counts. */
export function tellIfFuture(typed: string, today: string) {
  if (typed > today) toast.fire({ icon: "warning", title: "La fecha no puede ser futura." })
}

/** A `DayInput` with the frame of the other fields. */
export function DayField({ className, ...props }: DayInputProps) {
  const control = useFieldControl(props)
  return (
    <div className={joinClasses("input", className)} aria-invalid={control["aria-invalid"]}>
      <CalendarDays aria-hidden />
      <DayInput {...control} />
    </div>
  )
}
