import { type FocusEvent, type KeyboardEvent, useRef } from "react"
import { focusField } from "../keyboard/focus.ts"

type ListButton = HTMLButtonElement

const FIELD = ":is(input, textarea, [role=combobox]):enabled"

/**
 * Does what the form's button says; while that waits for something else, the next field has its turn. A button never
 * has: one Enter more would press "Cancelar".
 */
function goOn(form: HTMLFormElement, from: ListButton) {
  const controls = [...form.elements] as ListButton[]
  const send = controls.find(({ type }) => type === "submit")
  // What can't be undone takes an Enter of its own.
  if (send?.matches(".destructive:enabled")) return send.focus()
  if (send?.matches(":enabled")) return send.click()
  const next = controls
    .slice(controls.indexOf(from) + 1)
    .find((control) => control.tabIndex >= 0 && control.matches(FIELD))
  focusField(next)
}

/**
 * For the button of a list. Enter opens the list, but not again for whoever has just left it with something chosen:
 * they mean what Enter means in the form's other fields.
 */
export function useEnterAfterChoice() {
  const wasOpen = useRef(false)
  return {
    onBlur: ({ currentTarget }: FocusEvent<ListButton>) => {
      wasOpen.current = currentTarget.ariaExpanded === "true"
    },
    // The key that closed the list without a choice comes up in the button.
    onKeyUp: ({ key }: KeyboardEvent) => {
      if (key === "Escape") wasOpen.current = false
    },
    onKeyDown: (event: KeyboardEvent<ListButton>) => {
      const { form, dataset } = event.currentTarget
      if (event.key !== "Enter" || !wasOpen.current || !form || dataset.placeholder !== undefined) return
      event.preventDefault()
      goOn(form, event.currentTarget)
    },
  }
}
