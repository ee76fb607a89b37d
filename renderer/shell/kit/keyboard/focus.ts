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

const CONTROLS = "a[href], button, input, select, textarea"

/**
 * The place of a control in its list. What this gives finds the control again, or once its row is gone, the same
 * control of the row that has moved up there.
 */
export function placeOf(control: Element | null) {
  const row = control?.closest("tr")
  const rows = row?.parentElement
  const index = row ? [...rows!.children].indexOf(row) : -1
  const part = row ? [...row.querySelectorAll(CONTROLS)].indexOf(control!) : -1
  return () => {
    if (control?.isConnected) return control as HTMLElement
    const next = rows?.children[Math.min(index, rows.children.length - 1)]
    return (next?.querySelectorAll(CONTROLS)[part] ?? next) as HTMLElement | undefined
  }
}
