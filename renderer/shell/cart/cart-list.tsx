import { type FocusEvent, type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from "react"
import { useAnnouncement } from "../kit/announcer.tsx"
import { focusField } from "../kit/keyboard/focus.ts"
import { useWindowKeys } from "../kit/keyboard/use-window-keys.ts"
import { whenFree } from "../kit/layers/when-free.ts"

/** The lines of a cart, worked with the arrow keys once F8 has put the focus here. */
export function CartList<Line extends { id: string; name: string }>({
  lines,
  newest,
  entry = newest,
  onEdit,
  onRemove,
  onLeave,
  children,
}: {
  /** As they are shown. */
  lines: readonly Line[]
  /** Where an added line appears: it is the one to check. */
  newest: "first" | "last"
  /** The line on which F8 begins: the newest one unless given. */
  entry?: "first" | "last"
  onEdit(line: Line): void
  onRemove(line: Line): void
  /** Takes the keyboard back. */
  onLeave(): void
  /** A `<li>` with the line's id as its key. */
  children(line: Line, isFocused: boolean): ReactNode
}) {
  const list = useRef<HTMLUListElement>(null)
  // By id, so that the same line stays focused when others are added above it.
  const [focusedId, setFocusedId] = useState<string>()
  const focused = lines.findIndex(({ id }) => id === focusedId)
  useAnnouncement(lines[focused]?.name ?? "")

  const seen = useRef(lines.length)
  useEffect(() => {
    const element = list.current
    if (element && lines.length > seen.current) {
      element.scrollTo({ top: newest === "first" ? 0 : element.scrollHeight, behavior: "smooth" })
    }
    seen.current = lines.length
  }, [lines.length, newest])

  useWindowKeys({
    F8: () =>
      whenFree(() => {
        list.current?.focus()
        setFocusedId(lines.at(entry === "first" ? 0 : -1)?.id)
      }),
  })

  /** Marks the line that has the focus. */
  const handleFocus = ({ target }: FocusEvent) => {
    const row = [...list.current!.children].findIndex((row) => row.contains(target))
    if (row >= 0) setFocusedId(lines[row]?.id)
  }

  const handleBlur = ({ relatedTarget }: FocusEvent) => {
    if (relatedTarget && !list.current!.contains(relatedTarget)) setFocusedId(undefined)
  }

  const handleKeyDown = (event: KeyboardEvent) => {
    // The fields and buttons of a line have keys of their own.
    if (event.target !== event.currentTarget) return
    const line = lines[focused]
    const { key } = event
    if (key === "ArrowDown") setFocusedId((lines[focused + 1] ?? line)?.id)
    else if (key === "ArrowUp") setFocusedId(lines[Math.max(focused - 1, 0)]?.id)
    else if (key === "Enter" && line) onEdit(line)
    else if (key === "Tab" && line && !event.shiftKey) {
      const row = list.current!.children[focused]!
      focusField(row.querySelector<HTMLElement>(":is(input, button):not([tabindex='-1'])"))
    } else if (key === "Escape") {
      setFocusedId(undefined)
      onLeave()
    } else if ((key === "Delete" || key === "Backspace") && line) {
      // Held down, the key would empty the cart.
      if (event.repeat) return event.preventDefault()
      onRemove(line)
      setFocusedId((lines[focused + 1] ?? lines[focused - 1])?.id)
      if (lines.length === 1) onLeave()
    } else return
    event.preventDefault()
  }

  return (
    <ul
      ref={list}
      className="cart-lines"
      aria-label="Carrito"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the list is worked with the arrow keys
      tabIndex={0}
      onFocus={handleFocus}
      onBlur={handleBlur}
      onKeyDown={handleKeyDown}
    >
      {lines.map((line) => children(line, line.id === focusedId))}
    </ul>
  )
}
