import { useState } from "react"
import { NumericInput, type NumericInputProps } from "./numeric-field.tsx"

export type TypedNumberProps = Omit<NumericInputProps, "value" | "onChange" | "onValueChange"> & {
  value: number | null
  /** Null for an emptied field. */
  onType: (value: number | null) => void
}

/**
 * A number written as the tables write it, "21.500,5". It reports what a person types and never its own
 * rounding of what it was given, and it leaves a half-typed number such as "0," alone.
 */
export function TypedNumber({ value, onType, onBlur, ...props }: TypedNumberProps) {
  const [typed, setTyped] = useState<string>()
  const isTyping = typed !== undefined && (Number(typed) || 0) === (value ?? 0)
  return (
    <NumericInput
      thousandSeparator="."
      decimalSeparator=","
      // In an amount a typed point groups thousands; in a quantity it is the keypad's decimal key.
      allowedDecimalSeparators={props.prefix ? [","] : [",", "."]}
      // What is stored below zero shows its minus, even where none may be typed.
      allowNegative={(value ?? 0) < 0}
      valueIsNumericString
      value={isTyping ? typed : value}
      onValueChange={(change, { source }) => {
        if (source !== "event") return
        setTyped(change.value)
        onType(change.floatValue ?? null)
      }}
      onBlur={(event) => {
        setTyped(undefined)
        onBlur?.(event)
      }}
      {...props}
    />
  )
}
