import type { ReactNode } from "react"
import { LongList } from "../../shell/kit/lists/long-list.tsx"

const ROW_HEIGHT = 37

/** Products in a small box of their own. A second copy of an inventory leaves nearly all of it out. */
export const ShareList = <Row extends { id: number }>({
  rows,
  ariaLabel,
  children,
}: {
  rows: readonly Row[]
  ariaLabel: string
  children: (row: Row) => ReactNode
}) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
  <div className="share-list" tabIndex={0}>
    <LongList rows={rows} rowHeight={ROW_HEIGHT} ariaLabel={ariaLabel}>
      {children}
    </LongList>
  </div>
)
