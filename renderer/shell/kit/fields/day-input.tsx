import { CalendarDays } from "lucide-react"
import { type ComponentProps, useLayoutEffect, useReducer, useRef } from "react"
import { joinClasses } from "../join-classes.ts"
import { useFieldControl } from "./field.tsx"

/** Whoever types 2025 passes through the years 2, 20 and 202. */
const isWholeDay = (text: string) => /^(19|[2-9]\d)\d\d-/.test(text)

/** Without a bound the field takes years of six digits. */
const LAST_DAY = "9999-12-31"

type DayInputProps = Omit<ComponentProps<"input">, "type" | "value" | "onChange"> & {
  /** "YYYY-MM-DD", or nothing. */
  value: string
  /** Gets whole days only, and an empty text once the field is emptied. */
  onDayChange: (day: string) => void
}

/**
 * A day to type or, with the mouse, to pick. While the keyboard is in it, the field keeps what is typed, whatever
 * becomes of `value`: to write there would break off a year half way. Left, it shows the day that counts.
 */
export function DayInput({ value, max = LAST_DAY, onDayChange, ...props }: DayInputProps) {
  const field = useRef<HTMLInputElement>(null)
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  useLayoutEffect(() => {
    if (document.activeElement !== field.current) field.current!.value = value
  })
  const take = () => {
    const { value: typed, validity } = field.current!
    // Half typed, it is empty too.
    if (typed !== value && (typed ? isWholeDay(typed) : !validity.badInput)) onDayChange(typed)
  }
  return (
    <input
      ref={field}
      data-empty={value === ""}
      // The field orders its parts when it is made, before it is in the page and has that language.
      lang="es-CO"
      {...props}
      type="date"
      max={max}
      onChange={take}
      onBlur={() => {
        take()
        redraw()
      }}
    />
  )
}

/** A `DayInput` with the frame of the other fields. */
export const DayField = ({ className, ...props }: DayInputProps) => (
  <div className={joinClasses("input", className)}>
    <CalendarDays aria-hidden />
    <DayInput {...useFieldControl(props)} />
  </div>
)
