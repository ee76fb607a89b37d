import { type FormEvent, type MouseEvent, useCallback, useLayoutEffect, useRef } from "react"

/** What a person writes. A search is none, and what is marked as stored has been used. */
const isWriting = (field: HTMLInputElement) =>
  field.value !== "" &&
  field.matches('textarea, input:not([role="combobox"], [type="checkbox"], [type="radio"])') &&
  !field.closest(".search, [data-stored]")

/**
 * The clicks that are not meant for a dialog. Whoever opens it with a double click would close it with the second, or
 * press what has come under it; and whoever misses it by a finger's breadth would throw away what was written there.
 */
export function useStrayClicks() {
  /** Whether the clicks that are being counted began in this dialog or on its scrim. */
  const beganHere = useRef(false)
  const written = useRef(new Set<HTMLInputElement>())
  /** Their forms: a field may stand on a tab that is not shown now. */
  const forms = useRef(new Set<HTMLFormElement>())
  const forget = useCallback(() => {
    beganHere.current = false
    written.current.clear()
    forms.current.clear()
  }, [])
  const holdsWriting = () =>
    [...written.current].some((field) => field.isConnected && isWriting(field)) ||
    [...forms.current].some((form) => form.isConnected && form.matches("[data-unsaved]"))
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
    onInputCapture: ({ target }: FormEvent) => {
      const field = target as HTMLInputElement
      written.current.add(field)
      if (field.form) forms.current.add(field.form)
    },
    onPointerDownOutside: (event: Event) => {
      // A toast lies over the scrim, but whoever clicks it away is not leaving the dialog.
      const isOnToast = (event.target as Element).closest(".toaster")
      if (!beganHere.current || isOnToast || holdsWriting()) event.preventDefault()
    },
  }
}

/** So long a hand is on its way: what it presses is what it saw when it set out. */
const REACTION_MS = 500

/** So soon after something has opened nobody has seen it: Enter was pressed twice. */
export const DOUBLE_PRESS_MS = 300

/** A window that goes away by itself gives no sign before: a slow finger still comes for its button. */
const LATE_TAP_MS = 1500

/** The slowest finger, which hits just where a button was. */
const LATEST_TAP_MS = 5000

/**
 * For what goes away by itself: a finger that was on its way to it takes nothing that lay behind. A press elsewhere, or
 * on what has opened since, is meant.
 */
export function dropLateTaps(gone: Element, onDropped?: () => void) {
  const place = gone.getBoundingClientRect()
  const buttons = [...gone.querySelectorAll("button")].map((button) => button.getBoundingClientRect())
  const goneAt = performance.now()
  const watch = new AbortController()
  const drop = (event: globalThis.MouseEvent) => {
    if (event.detail === 0) return
    const { clientX: x, clientY: y, target } = event
    const isOn = ({ left, right, top, bottom }: DOMRect) => x >= left && x <= right && y >= top && y <= bottom
    const late = event.timeStamp - goneAt
    const isStray = late < LATE_TAP_MS ? isOn(place) : late < LATEST_TAP_MS && buttons.some(isOn)
    if (!isStray || (target as Element).closest('.scrim[data-state="open"]')) return watch.abort()
    event.preventDefault()
    event.stopPropagation()
    onDropped?.()
    // By then whoever taps again has seen what is there.
    if (late >= LATE_TAP_MS) watch.abort()
  }
  window.addEventListener("click", drop, { capture: true, signal: watch.signal })
}

/**
 * What has just appeared or moved under a finger takes no press: it was meant for what stood there before. `seen` is
 * what the person must have seen. Keys are aimed at no place.
 */
export function useSeenFirst(seen: unknown) {
  const changedAt = useRef(0)
  useLayoutEffect(() => {
    changedAt.current = performance.now()
  }, [seen])
  return {
    onClickCapture: (event: MouseEvent) => {
      if (event.detail === 0 || event.timeStamp - changedAt.current >= REACTION_MS) return
      event.preventDefault()
      event.stopPropagation()
    },
  }
}
