import { useVirtualizer } from "@tanstack/react-virtual"
import {
  type ComponentProps,
  type Key,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useRef,
} from "react"
import { joinClasses } from "../join-classes.ts"

/** A scrolling list box that draws only the rows in view, and keeps the highlighted one among them. */
export function VirtualList({
  count,
  rowHeight,
  rowKey,
  overscan = 8,
  highlightedRow,
  subject,
  scrollRef,
  className,
  children,
  ...props
}: Omit<ComponentProps<"div">, "children"> & {
  count: number
  rowHeight(row: number): number
  /**
   * For rows that can have the keyboard: it goes with them when the list grows. They are drawn anew for each search,
   * which costs more than to fill those that are there.
   */
  rowKey?(row: number): Key
  overscan?: number
  /** Below 0, none. */
  highlightedRow: number
  /** What the list answers, such as a search text; another answer is read from its top. */
  subject: string
  scrollRef?: RefObject<HTMLDivElement | null>
  children(row: number): ReactNode
}) {
  const ownRef = useRef<HTMLDivElement>(null)
  const scroller = scrollRef ?? ownRef
  const rows = useVirtualizer({
    count,
    overscan,
    getScrollElement: () => scroller.current,
    estimateSize: rowHeight,
    useFlushSync: false,
  })

  useEffect(() => rows.measure(), [rows, rowHeight])
  useEffect(() => {
    scroller.current?.scrollTo({ top: 0 })
  }, [scroller, subject])
  const showHighlighted = useEffectEvent(() => {
    if (highlightedRow >= 0) rows.scrollToIndex(highlightedRow)
  })
  // Rows with a key may be read for hours, and their list doesn't scroll because others add to it.
  const highlightedKey = highlightedRow >= 0 && rowKey ? rowKey(highlightedRow) : highlightedRow
  useEffect(() => showHighlighted(), [highlightedKey])

  return (
    <div
      ref={scroller}
      role="listbox"
      tabIndex={-1}
      className={joinClasses("virtual-list", className)}
      {...props}
    >
      <div style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ index, start, size }) => (
          <div key={rowKey?.(index) ?? index} style={{ height: size, translate: `0 ${start}px` }}>
            {children(index)}
          </div>
        ))}
      </div>
    </div>
  )
}
