import { Minus, Plus } from "lucide-react"
import { type KeyboardEventHandler, type Ref, useState } from "react"
import { sum } from "../../../common/amounts.ts"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { NumericField } from "../../shell/kit/numeric-field.tsx"

/** A bar code that strays into the field stops here. */
const MAX_QUANTITY = 9_999_999

/** A quantity between its two buttons. It shows three decimals, and leaves a fourth alone until the cashier types. */
export function QuantityStepper({
  value,
  onChange,
  large = false,
  ref,
  onKeyDown,
}: {
  /** None counts as 1. */
  value: number | undefined
  onChange(quantity: number | undefined): void
  large?: boolean
  ref?: Ref<HTMLInputElement>
  onKeyDown?: KeyboardEventHandler
}) {
  // What is being typed stays on show, also while it is no quantity yet: an emptied field must not turn "5" into 15.
  const [typed, setTyped] = useState<{ quantity: number | undefined }>()
  const isTyping = typed && (typed.quantity ?? 0) < 1 && value === 1

  const step = (by: number, label: string, Icon: typeof Plus) => (
    <button
      type="button"
      tabIndex={-1}
      aria-label={label}
      onClick={() => {
        setTyped(undefined)
        onChange(Math.max(1, sum([value ?? 1, by]).toNumber()))
      }}
    >
      <Icon aria-hidden />
    </button>
  )

  return (
    <span className={joinClasses("stepper", large && "lg")}>
      {step(-1, "Menos", Minus)}
      <NumericField
        ref={ref}
        aria-label="Cantidad"
        placeholder="1"
        prefix=""
        thousandSeparator="."
        decimalScale={3}
        allowNegative={false}
        isAllowed={({ floatValue = 0 }) => floatValue <= MAX_QUANTITY}
        value={isTyping ? typed.quantity : value}
        onValueChange={({ floatValue }, { source }) => {
          if (source !== "event") return
          setTyped({ quantity: floatValue })
          onChange(floatValue)
        }}
        // The field calls `onFocus` from a timer, which a fast key overtakes.
        onFocusCapture={(event) => event.target.select()}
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
