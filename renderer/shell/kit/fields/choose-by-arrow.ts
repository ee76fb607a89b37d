import type { KeyboardEvent } from "react"

const STEPS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 }

/**
 * For `onKeyDownCapture` of a radio group: an arrow chooses the neighbour at once. Radix moves the focus a moment
 * later and chooses only if the key is still down by then, so a quick press moved the mark and changed nothing.
 */
export function chooseByArrow(event: KeyboardEvent<HTMLElement>) {
  const step = STEPS[event.key]
  const options = [...event.currentTarget.querySelectorAll<HTMLElement>("[role=radio]:not(:disabled)")]
  const index = options.indexOf(event.target as HTMLElement)
  if (!step || index < 0) return
  event.preventDefault()
  event.stopPropagation()
  const neighbour = options[(index + step + options.length) % options.length]!
  neighbour.focus()
  neighbour.click()
}
