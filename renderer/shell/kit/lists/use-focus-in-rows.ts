import { type FocusEvent, useEffect, useRef } from "react"
import { placeOf } from "../keyboard/focus.ts"

/** For a `tbody`: when the row that has the keyboard goes, as after "Archivar", the one that moves up takes it. */
export function useFocusInRows(rows: readonly unknown[]) {
  const findFocused = useRef<ReturnType<typeof placeOf>>(null)
  // Not after every drawing: a row that is only scrolled away is not gone.
  useEffect(() => {
    if (document.activeElement === document.body) findFocused.current?.()?.focus()
  }, [rows])
  return {
    onFocus: ({ target }: FocusEvent) => {
      findFocused.current = placeOf(target)
    },
    onBlur: () => {
      findFocused.current = null
    },
  }
}
