import { type ChangeEvent, useEffect, useRef } from "react"
import { TypedNumber, type TypedNumberProps } from "./typed-number.tsx"

/** The field for money and quantities with blanks between the thousands: "$ 1 234 567,5". Quantities pass an empty `prefix`. */
export function NumericField({
  onValueChange,
  enableOverwriteAfterDelay = false,
  replaceTimer = 2000,
  ...props
}: Omit<TypedNumberProps, "onType"> & {
  /** `floatValue` is absent for an emptied field. */
  onValueChange?: (record: { floatValue?: number }, source: ChangeEvent<HTMLInputElement>) => void
  /** The first key after a pause of `replaceTimer` ms starts a new number. */
  enableOverwriteAfterDelay?: boolean
  replaceTimer?: number
}) {
  const takesOverwrite = useOverwriteAfter(enableOverwriteAfterDelay ? replaceTimer : undefined)
  return (
    <TypedNumber
      prefix="$ "
      separator=" "
      decimalScale={4}
      onType={(number, source) => {
        const { data, inputType } = source.nativeEvent as Partial<InputEvent>
        const overwrites = takesOverwrite() && inputType !== "deleteContentBackward"
        onValueChange?.({ floatValue: overwrites ? Number(data ?? 0) || 0 : (number ?? undefined) }, source)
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
