import type { KeyboardEvent } from "react"
import { normalizeName } from "../../../common/catalogue/names.ts"

/**
 * For `onKeyDownCapture` of Radix's radio groups, tab lists, menus and selects: an arrow moves at once, and so does
 * typing the name of an entry. Radix moves a moment later, and on a busy machine the next key comes first: "down,
 * Enter" took the entry above, "caja r, Enter" the role Cajero, and a quick arrow chose nothing.
 */
export function moveAtOnce(event: KeyboardEvent<HTMLElement>) {
  const { currentTarget: group, key, ctrlKey, altKey, metaKey, shiftKey } = event
  if (key.length === 1 && !ctrlKey && !altKey && !metaKey) return goToTyped(event)
  const isRow = group.getAttribute("aria-orientation") === "horizontal"
  const step = { [isRow ? "ArrowLeft" : "ArrowUp"]: -1, [isRow ? "ArrowRight" : "ArrowDown"]: 1 }[key]
  const from = event.target as HTMLElement
  const role = from.getAttribute("role")
  if (!step || !role || ctrlKey || altKey || metaKey || shiftKey) return
  const entries = [...group.querySelectorAll<HTMLElement>(`[role=${role}]:not([data-disabled])`)]
  const index = entries.indexOf(from)
  if (index < 0) return

  event.preventDefault()
  event.stopPropagation()
  const isRound = role === "radio" || role === "tab"
  const next = entries[isRound ? (index + step + entries.length) % entries.length : index + step]
  next?.focus()
  if (role === "radio") next?.click()
}

/** The name that is being typed, and the list that it is typed into. */
let typed: { list?: Element; text: string; at: number } = { text: "", at: 0 }
const PAUSE_MS = 1000

function goToTyped(event: KeyboardEvent<HTMLElement>) {
  const { currentTarget: list, key, timeStamp } = event
  const isGoingOn = typed.list === list && timeStamp - typed.at < PAUSE_MS
  const entries = [...list.querySelectorAll<HTMLElement>("[role=option], [role^=menuitem]")]
  // A space alone chooses.
  if (entries.length === 0 || (key === " " && !isGoingOn)) return

  event.preventDefault()
  event.stopPropagation()
  typed = { list, text: (isGoingOn ? typed.text : "") + key, at: timeStamp }
  // One letter again and again goes through all that begin with it.
  const name = normalizeName(typed.text)
  const [letter = ""] = name
  const text = name === letter.repeat(name.length) ? letter : name
  const focused = entries.indexOf(document.activeElement as HTMLElement)
  const start = text === letter ? focused + 1 : Math.max(focused, 0)
  const isMeant = (entry: HTMLElement) =>
    !("disabled" in entry.dataset) && normalizeName(entry.textContent).startsWith(text)
  const next = [...entries.slice(start), ...entries.slice(0, start)].find(isMeant)
  next?.focus()
}
