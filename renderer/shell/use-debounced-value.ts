import { useEffect, useState } from "react"

/** The value once it has rested for `ms`, and a way to have it now. */
export function useSettledValue<Value>(value: Value, ms: number) {
  const [settled, setSettled] = useState(value)
  useEffect(() => {
    const settling = setTimeout(() => setSettled(value), ms)
    return () => clearTimeout(settling)
  }, [value, ms])
  return [settled, () => setSettled(value)] as const
}

/** The value once it has rested for `ms`. */
export const useDebouncedValue = <Value>(value: Value, ms = 300) => useSettledValue(value, ms)[0]
