/*
 * Gives lists of money rows their shared frame: a skeleton while loading, a notice on failure, the
 * caller's `empty` node for no rows, and otherwise a long list. The query and the rows come in
 * separately: the query decides which state shows, and the rows are what is drawn.
 */
import type { UseQueryResult } from "@tanstack/react-query"
import type { ReactNode } from "react"
import { capitalize } from "../../../common/formats/date-time.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { LongList } from "../../shell/kit/lists/long-list.tsx"
import { Skeleton } from "../../shell/kit/skeleton.tsx"

const ROW_HEIGHT = 56

/** The body of a panel that lists what a period holds: the rows, or why there are none. */
export function MoneyList<Row extends { id: number }>({
  of,
  query,
  rows,
  empty,
  children,
}: {
  /** "movimientos" */
  of: string
  query: UseQueryResult
  /**
   * May be a filtered or reshaped form of the query's data, which is itself not read here. An
   * empty array shows `empty` even if the query returned something.
   */
  rows: readonly Row[]
  empty: ReactNode
  children: (row: Row) => ReactNode
}) {
  return (
    <Loaded
      query={query}
      what={`la lista de ${of}`}
      tellsStale
      failed={(notice) => <div className="p-4">{notice}</div>}
      waiting={
        <div role="status" aria-label={`Cargando ${of}`} className="grid gap-4 p-4">
          {[1, 2, 3].map((row) => (
            <Skeleton key={row} className="h-10" />
          ))}
        </div>
      }
    >
      {() =>
        rows.length === 0 ? (
          empty
        ) : (
          <LongList rows={rows} rowHeight={ROW_HEIGHT} ariaLabel={capitalize(of)} className="money-rows">
            {children}
          </LongList>
        )
      }
    </Loaded>
  )
}
