import { useLayoutEffect, useState } from "react"
import { notePlace } from "../keyboard/focus.ts"

/**
 * Stands inside every dialog, list and menu, and goes with it. The keyboard is back where it was before the next key
 * comes: Radix gives it back a moment later, when a quick typist is a field further on.
 */
export function CleanExit() {
  const [giveBack] = useState(() => notePlace())
  useLayoutEffect(() => {
    let last: PointerEvent | undefined
    const watch = new AbortController()
    const note = (press: PointerEvent) => {
      last = press
    }
    window.addEventListener("pointerdown", note, { capture: true, signal: watch.signal })
    return () => {
      watch.abort()
      queueMicrotask(giveBack)
      dropSecondClick(last)
    }
  }, [giveBack])
  return null
}

/** For Radix's `onCloseAutoFocus`. */
export const leaveFocus = (event: Event) => event.preventDefault()

/** A finger's second tap may come later than that of a mouse, and beside the first: the browser counts it as another. */
const SECOND_TAP_MS = 700
const SECOND_TAP_PX = 40

/**
 * Whoever closes a layer with a double click would press with the second what has lain under it. `first` is the last
 * press that the layer saw. In the dialog that comes next, a finger may mean the button at the same place.
 */
function dropSecondClick(first: PointerEvent | undefined) {
  const goneAt = performance.now()
  const isSecondTap = ({ timeStamp, clientX, clientY, target }: MouseEvent) =>
    first?.pointerType === "touch" &&
    !(target as Element).closest('.scrim[data-state="open"]') &&
    timeStamp - goneAt < SECOND_TAP_MS &&
    Math.hypot(clientX - first.clientX, clientY - first.clientY) < SECOND_TAP_PX
  const watch = new AbortController()
  const drop = (event: MouseEvent) => {
    if (event.detail < 2 && !isSecondTap(event)) return watch.abort()
    event.preventDefault()
    event.stopPropagation()
  }
  for (const type of ["mousedown", "click"] as const) {
    window.addEventListener(type, drop, { capture: true, signal: watch.signal })
  }
}
