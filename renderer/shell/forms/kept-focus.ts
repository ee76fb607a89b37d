import { useEffect, useRef } from "react"

/**
 * A control that is disabled while its value is saved loses the focus. Call the returned function before the save: the
 * control gets the focus back when it is enabled again, unless the person has moved to another one.
 */
export function useKeptFocus() {
  const left = useRef<{ control: HTMLElement; focusVisible: boolean }>(null)
  useEffect(() => {
    if (!left.current || left.current.control.matches(":disabled")) return
    const { control, focusVisible } = left.current
    left.current = null
    // A dialog takes the focus that one of its fields has lost.
    if (document.activeElement?.contains(control)) control.focus({ focusVisible })
  })
  return () => {
    const control = document.activeElement as HTMLElement
    left.current = { control, focusVisible: control.matches(":focus-visible") }
  }
}
