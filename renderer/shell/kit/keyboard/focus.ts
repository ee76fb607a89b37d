import type { MouseEvent } from "react"

/** Focuses a control; the next key replaces what a text field holds. */
export function focusField(field: HTMLElement | null | undefined) {
  field?.focus()
  if (field instanceof HTMLInputElement) field.select()
}

/** For `onMouseDown`: a click that needs no keyboard leaves the focus where the scanner types. */
export function keepFocus(event: MouseEvent) {
  const target = event.target as Element
  // A dialog's events also pass through whatever drew it.
  if (
    event.currentTarget.contains(target) &&
    !target.matches('input:not([type="checkbox"], [type="radio"]), .cart-lines')
  )
    event.preventDefault()
}

const CONTROLS = "a[href], button, input, select, textarea, tr[tabindex]"

/**
 * Notes who has the keyboard. What this gives hands it back where nobody has it by then: to the same control, or once
 * that is gone, to the one that has moved up to its place in the table or list.
 */
export function notePlace(control = document.activeElement) {
  const list = control?.closest("tbody, ul")
  const controls = () => [...(list?.querySelectorAll<HTMLElement>(CONTROLS) ?? [])]
  const place = controls().indexOf(control as HTMLElement)
  return () => {
    if (document.activeElement !== document.body) return
    const left = controls()
    const next = control?.isConnected ? (control as HTMLElement) : left[Math.min(place, left.length - 1)]
    next?.focus({ preventScroll: true })
  }
}
