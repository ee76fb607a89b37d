import { type FocusEvent, useEffect, useRef } from "react"
import { notePlace } from "../keyboard/focus.ts"

/** For a `tbody` or `ul`: when the row that has the keyboard goes, as after "Archivar", the one that moves up takes it. */
export function useFocusInRows(rows: readonly unknown[] | undefined) {
  const giveBack = useRef<() => void>(null)
  // Not after every drawing: a row that is only scrolled away is not gone.
  useEffect(() => giveBack.current?.(), [rows])
  return {
    onFocus: ({ target }: FocusEvent) => {
      giveBack.current = notePlace(target)
    },
    onBlur: () => {
      giveBack.current = null
    },
  }
}
