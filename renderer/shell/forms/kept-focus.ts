import { useEffect, useRef } from "react"

/**
 * A control that is disabled while its value is saved loses the focus. Call what this gives before the work
 * begins, and the control has the focus again once it can take it, unless the person has gone elsewhere.
 */
export function useKeptFocus() {
  const left = useRef<{ control: HTMLElement; focusVisible: boolean }>(null)
  useEffect(() => {
    if (!left.current || left.current.control.matches(":disabled")) return
    const { control, focusVisible } = left.current
    left.current = null
    if (document.activeElement === document.body) control.focus({ focusVisible })
  })
  return () => {
    const control = document.activeElement as HTMLElement
    left.current = { control, focusVisible: control.matches(":focus-visible") }
  }
}
