/*
 * Renders a labelled pair of number inputs for the lower and upper end of a range. It holds no
 * state of its own: both inputs show the value handed in, and typing calls onChange with a copy in
 * which just the typed end is replaced.
 */
import { TypedNumber } from "../../shell/kit/fields/typed-number.tsx"
import { isRangeActive, type NumericRange } from "./inventory-filters.ts"

/**
 * The `end` strings serve as React keys and as property names of the range, so they must match the
 * fields of NumericRange.
 */
const ENDS = [
  { end: "min", caption: "Desde", placeholder: "Sin mínimo" },
  { end: "max", caption: "Hasta", placeholder: "Sin máximo" },
] as const

export function RangeField({
  label,
  value,
  onChange,
  allowNegative = false,
  decimalScale = 2,
  ...affixes
}: {
  label: string
  value: NumericRange
  onChange: (range: NumericRange) => void
  prefix?: string
  suffix?: string
  allowNegative?: boolean
  decimalScale?: number
}) {
  return (
    <div className="range-field">
      <span>
        {label}
        {isRangeActive(value) && <i className="set-mark" aria-hidden />}
      </span>
      {ENDS.map(({ end, caption, placeholder }) => (
        <div key={end}>
          <small aria-hidden>{caption}</small>
          <TypedNumber
            aria-label={`${label} ${caption.toLowerCase()}`}
            placeholder={placeholder}
            allowNegative={allowNegative}
            decimalScale={decimalScale}
            value={value[end]}
            onType={(number) => onChange({ ...value, [end]: number })}
            {...affixes}
          />
        </div>
      ))}
    </div>
  )
}
