import { type RefObject, useEffect, useEffectEvent } from "react"
import { isDialogOpen } from "../kit/layers/till-dialog.tsx"
import { askToFinish } from "../kit/layers/when-free.ts"

/** Counts keys that no field took: somebody types the next sale, and hasn't seen the dialog that lies over the till. */
export interface Strays {
  count: number
  lastAt: number
}

export const NO_STRAYS: Strays = { count: 0, lastAt: 0 }

/** By then the person has seen where the keys went. */
const FORGOTTEN_AFTER_MS = 2000

const NUMBERS_ONLY = 'input[inputmode="decimal"], input[type="date"]'
const TAKES_LETTERS =
  "input:not([type=radio], [type=checkbox]), textarea, select, [role=combobox], [role=listbox], [role=menu]"

const isTaken = (field: Element, char: string) =>
  char === " " ||
  (field.matches(NUMBERS_ONLY) ? /[\d.,/-]/.test(char) : field.closest(TAKES_LETTERS) !== null)

/** Swallows the Enter after such keys. It was meant for the next sale, and would press a button of the dialog. */
export function useStrayTyping(strays: RefObject<Strays>) {
  const watch = useEffectEvent((event: KeyboardEvent) => {
    const { key = "", target, timeStamp: at } = event
    // Escape shows that the person has seen the dialog.
    if (key === "Escape") strays.current = NO_STRAYS
    if (!isDialogOpen() || event.ctrlKey || event.metaKey || event.altKey) return
    const { count } = at - strays.current.lastAt < FORGOTTEN_AFTER_MS ? strays.current : NO_STRAYS
    if (key.length === 1 && !isTaken(target as Element, key))
      strays.current = { count: count + 1, lastAt: at }
    // A single key is a slip.
    if (key !== "Enter" || count < 2) return
    event.preventDefault()
    event.stopImmediatePropagation()
    askToFinish()
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => watch(event)
    window.addEventListener("keydown", listener, true)
    return () => window.removeEventListener("keydown", listener, true)
  }, [])
}
