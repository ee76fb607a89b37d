import type { ChangeEvent } from "react"
import { TypedNumber, type TypedNumberProps } from "./typed-number.tsx"

/** The field for money and quantities with blanks between the thousands: "$ 1 234 567,5". Quantities pass an empty `prefix`. */
export const NumericField = ({
  onValueChange,
  ...props
}: Omit<TypedNumberProps, "onType"> & {
  /** `floatValue` is absent for an emptied field. */
  onValueChange?: (record: { floatValue?: number }, source: ChangeEvent<HTMLInputElement>) => void
}) => (
  <TypedNumber
    prefix="$ "
    separator=" "
    decimalScale={4}
    onType={(number, source) => onValueChange?.({ floatValue: number ?? undefined }, source)}
    {...props}
  />
)
