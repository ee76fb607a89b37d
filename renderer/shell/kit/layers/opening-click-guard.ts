import { type MouseEvent, useCallback, useRef } from "react"

/** Whoever opens a dialog with a double click would close it with the second, or press what has come under it. */
export function useOpeningClickGuard() {
  /** Whether the clicks that are being counted began in this dialog or on its scrim. */
  const beganHere = useRef(false)
  const forget = useCallback(() => {
    beganHere.current = false
  }, [])
  const dropStray = (event: MouseEvent) => {
    if (event.detail === 1) beganHere.current = true
    if (event.detail < 2 || beganHere.current) return
    event.preventDefault()
    event.stopPropagation()
  }
  return {
    ref: forget,
    onMouseDownCapture: dropStray,
    onClickCapture: dropStray,
    onPointerDownOutside: (event: Event) => {
      // A toast lies over the scrim, but whoever clicks it away is not leaving the dialog.
      if (!beganHere.current || (event.target as Element).closest(".toaster")) event.preventDefault()
    },
  }
}
