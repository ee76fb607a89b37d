import { type ComponentProps, type Ref, useEffect, useRef } from "react"
import { NumericFormat, type NumericFormatProps, type OnValueChange } from "react-number-format"
import { Input } from "./input.tsx"

const InputAdapter = (props: ComponentProps<"input">) => <Input inputMode="decimal" {...props} />

export type NumericInputProps = Omit<NumericFormatProps<ComponentProps<"input">>, "customInput"> & {
  ref?: Ref<HTMLInputElement>
}

/**
 * A number as people type it. The caller gives separators, decimals, prefix or suffix and bounds;
 * `onValueChange` reports `floatValue`, which is absent while the field is empty.
 */
export function NumericInput({ ref, value, onFocus, ...props }: NumericInputProps) {
  return (
    <NumericFormat
      getInputRef={ref}
      // Nothing given is an empty field, not a field that keeps what it showed before.
      value={value ?? ""}
      customInput={InputAdapter}
      // Its own `onFocus` waits for a timer, which keys overtake: a late selection would swallow the first digits.
      onFocusCapture={onFocus}
      {...props}
    />
  )
}

/** The field for money and quantities: "$ 1 234 567,5". Quantities pass an empty `prefix`. */
export function NumericField({
  onValueChange,
  enableOverwriteAfterDelay = false,
  replaceTimer = 2000,
  prefix = "$ ",
  ...props
}: Omit<NumericInputProps, "onValueChange"> & {
  onValueChange?: (record: { floatValue?: number }, source: Parameters<OnValueChange>[1]) => void
  /** The first key after a pause of `replaceTimer` ms starts a new number. */
  enableOverwriteAfterDelay?: boolean
  replaceTimer?: number
}) {
  const takesOverwrite = useOverwriteAfter(enableOverwriteAfterDelay ? replaceTimer : undefined)
  return (
    <NumericInput
      prefix={prefix}
      thousandSeparator=" "
      decimalSeparator=","
      // Whoever types "5.000" pesos means five thousand; in a quantity the point is the keypad's decimal key.
      allowedDecimalSeparators={prefix ? [","] : [",", "."]}
      decimalScale={4}
      allowLeadingZeros={false}
      onValueChange={(record, source) => {
        const change = source.event?.nativeEvent
        const overwrites = source.source === "event" && takesOverwrite()
        if (overwrites && change instanceof InputEvent && change.inputType !== "deleteContentBackward") {
          onValueChange?.({ floatValue: Number(change.data ?? 0) || 0 }, source)
        } else {
          onValueChange?.(record, source)
        }
      }}
      {...props}
    />
  )
}

/** Armed at first and again after each pause; a change disarms it. */
function useOverwriteAfter(pause: number | undefined): () => boolean {
  const armed = useRef(true)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])
  return () => {
    if (pause === undefined) return false
    const overwrites = armed.current
    armed.current = false
    clearTimeout(timer.current)
    timer.current = setTimeout(() => {
      armed.current = true
    }, pause)
    return overwrites
  }
}
