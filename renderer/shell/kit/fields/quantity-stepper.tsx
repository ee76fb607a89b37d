import { Minus, Plus } from "lucide-react"
import type { KeyboardEventHandler, Ref } from "react"
import { sum } from "../../../../common/amounts.ts"
import { joinClasses } from "../join-classes.ts"
import { TypedNumber } from "./typed-number.tsx"

/** A bar code that strays into the field stops here. */
const MAX_QUANTITY = 9_999_999

/** A quantity between its two buttons. It shows three decimals, and leaves a fourth alone until the cashier types. */
export function QuantityStepper({
  value,
  onChange,
  zeroCountsAsOne = false,
  isWeighed = false,
  large = false,
  ref,
  onKeyDown,
}: {
  /** None counts as 1. */
  value: number | undefined
  onChange(quantity: number | undefined): void
  /** Where there is always a quantity: for an emptied field too. */
  zeroCountsAsOne?: boolean
  /** Where scales are read, a typed point is always the decimal mark. */
  isWeighed?: boolean
  large?: boolean
  ref?: Ref<HTMLInputElement>
  onKeyDown?: KeyboardEventHandler
}) {
  const step = (by: number, label: string, Icon: typeof Plus) => (
    <button
      type="button"
      tabIndex={-1}
      aria-label={label}
      onClick={() => {
        const now = value ?? 1
        // "−" stops at 1, and leaves half a kilo alone.
        onChange(Math.max(Math.min(1, now), sum([now, by]).toNumber()))
      }}
    >
      <Icon aria-hidden />
    </button>
  )

  return (
    <span className={joinClasses("stepper", large && "lg")}>
      {step(-1, "Menos", Minus)}
      <TypedNumber
        ref={ref}
        aria-label="Cantidad"
        placeholder="1"
        pointIsDecimal={isWeighed}
        decimalScale={3}
        countsAs={(typed) => typed || Number(zeroCountsAsOne)}
        isAllowed={({ floatValue = 0 }) => floatValue <= MAX_QUANTITY}
        value={value}
        onType={(typed) => onChange(zeroCountsAsOne ? typed || 1 : (typed ?? undefined))}
        onKeyDown={onKeyDown}
      />
      {step(1, "Más", Plus)}
    </span>
  )
}
