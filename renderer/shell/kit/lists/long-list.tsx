/*
 * Draws only the rows near the viewport, as ordinary list items inside a `ul` as tall as the whole
 * list. The virtualizer says which indexes to draw, top padding stands in for the rows above them,
 * and the aria attributes give each row its place in the full list.
 */
import { useVirtualizer } from "@tanstack/react-virtual"
import { type ReactNode, useRef } from "react"
import { useFocusInRows } from "./use-focus-in-rows.ts"
import { useScrollParent } from "./use-scroll-parent.ts"

/** A list of any length that scrolls with its page, and draws only the rows in view. They are all of one height. */
export function LongList<Row extends { id: number }>({
  rows,
  rowHeight,
  ariaLabel,
  className,
  children,
}: {
  rows: readonly Row[]
  rowHeight: number
  ariaLabel: string
  className?: string
  children: (row: Row) => ReactNode
}) {
  const list = useRef<HTMLUListElement>(null)
  const { scrollElement, offset } = useScrollParent(list)
  // Only the indexes are used from here: with a `rowHeight` of 40 and a first drawn index of 12,
  // the padding is 480 pixels and the rows follow in normal flow.
  const inView = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scrollElement,
    estimateSize: () => rowHeight,
    scrollMargin: offset,
    overscan: 8,
    useFlushSync: false,
  }).getVirtualItems()
  return (
    <ul
      ref={list}
      {...useFocusInRows(rows)}
      aria-label={ariaLabel}
      className={className}
      style={{
        height: rows.length * rowHeight,
        paddingTop: (inView[0]?.index ?? 0) * rowHeight,
        overflowAnchor: "none",
      }}
    >
      {inView.map(({ index }) => (
        <li
          key={rows[index]!.id}
          aria-posinset={index + 1}
          aria-setsize={rows.length}
          style={{ height: rowHeight }}
        >
          {children(rows[index]!)}
        </li>
      ))}
    </ul>
  )
}
