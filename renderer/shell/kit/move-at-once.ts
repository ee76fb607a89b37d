import type { KeyboardEvent } from "react"

/**
 * For `onKeyDownCapture` of Radix's radio groups, tab lists, menus and selects: an arrow moves at once. Radix moves a
 * moment later, and on a busy machine the next key comes first: "down, Enter" took the entry above, and a quick arrow
 * chose nothing.
 */
export function moveAtOnce(event: KeyboardEvent<HTMLElement>) {
  const { currentTarget: group, key, ctrlKey, altKey, metaKey, shiftKey } = event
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
