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
    !target.matches('input[type="text"], input:not([type]), .cart-lines')
  )
    event.preventDefault()
}
