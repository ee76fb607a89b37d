import { useLayoutEffect, useState } from "react"
import { notePlace } from "../keyboard/focus.ts"

/**
 * Stands inside every dialog, list and menu, and goes with it. The keyboard is back where it was before the next key
 * comes: Radix gives it back a moment later, when a quick typist is a field further on.
 */
export function CleanExit() {
  const [giveBack] = useState(() => notePlace())
  useLayoutEffect(
    () => () => {
      queueMicrotask(giveBack)
      dropSecondClick()
    },
    [giveBack],
  )
  return null
}

/** For Radix's `onCloseAutoFocus`. */
export const leaveFocus = (event: Event) => event.preventDefault()

/** Whoever closes a layer with a double click would press with the second what has lain under it. */
function dropSecondClick() {
  const watch = new AbortController()
  const drop = (event: Event) => {
    if ((event as UIEvent).detail < 2) return watch.abort()
    event.preventDefault()
    event.stopPropagation()
  }
  for (const type of ["mousedown", "click"]) {
    window.addEventListener(type, drop, { capture: true, signal: watch.signal })
  }
}
