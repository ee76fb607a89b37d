/** Where a held key writes what it stands for. */
const WRITES: Partial<Record<string, string>> = {
  Enter: "textarea",
  " ": "textarea, input:not([type=checkbox], [type=radio])",
}

/** A held Enter or space acts once: the dialog that it opens would take the key's repeats for the answer. */
export const actOnceWhenHeld = () =>
  window.addEventListener(
    "keydown",
    (event) => {
      const writes = WRITES[event.key]
      if (!event.repeat || !writes || (event.target as Element).matches(writes)) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    { capture: true },
  )
