import { Minus, Plus } from "lucide-react"
import { type KeyboardEventHandler, type Ref, useState } from "react"
import { sum } from "../../../../common/amounts.ts"
import { joinClasses } from "../join-classes.ts"
import { NumericInput } from "./numeric-field.tsx"

/** A bar code that strays into the field stops here. */
const MAX_QUANTITY = 9_999_999

/** A quantity between its two buttons. It shows three decimals, and leaves a fourth alone until the cashier types. */
export function QuantityStepper({
  value,
  onChange,
  zeroCountsAsOne = false,
  large = false,
  ref,
  onKeyDown,
}: {
  /** None counts as 1. */
  value: number | undefined
  onChange(quantity: number | undefined): void
  /** Where there is always a quantity: for an emptied field too. */
  zeroCountsAsOne?: boolean
  large?: boolean
  ref?: Ref<HTMLInputElement>
  onKeyDown?: KeyboardEventHandler
}) {
  // What is being typed stays on show, also while it is no quantity yet: or "5" would become 15, and ",5" would be 5.
  const [typed, setTyped] = useState<{ text: string; quantity: number | undefined }>()

  const step = (by: number, label: string, Icon: typeof Plus) => (
    <button
      type="button"
      tabIndex={-1}
      aria-label={label}
      onClick={() => {
        setTyped(undefined)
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
      <NumericInput
        ref={ref}
        aria-label="Cantidad"
        placeholder="1"
        thousandSeparator="."
        decimalSeparator=","
        decimalScale={3}
        allowNegative={false}
        isAllowed={({ floatValue = 0 }) => floatValue <= MAX_QUANTITY}
        valueIsNumericString
        value={typed && typed.quantity === value ? typed.text : value}
        onValueChange={({ value: text, floatValue }, { source }) => {
          if (source !== "event") return
          const quantity = zeroCountsAsOne ? floatValue || 1 : floatValue
          setTyped({ text, quantity })
          onChange(quantity)
        }}
        onFocus={(event) => event.target.select()}
        onMouseDown={(event) => {
          // The first click selects the whole quantity too, or a typed 12 would join the 2 that is there.
          if (event.currentTarget === document.activeElement) return
          event.preventDefault()
          event.currentTarget.focus()
        }}
        onBlur={() => setTyped(undefined)}
        onKeyDown={onKeyDown}
      />
      {step(1, "Más", Plus)}
    </span>
  )
}
