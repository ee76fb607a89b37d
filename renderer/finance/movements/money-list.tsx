import type { UseQueryResult } from "@tanstack/react-query"
import type { ReactNode } from "react"
import { capitalize } from "../../../common/formats/date-time.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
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
  rows: readonly Row[]
  empty: ReactNode
  children: (row: Row) => ReactNode
}) {
  if (query.error) {
    return (
      <div className="p-4">
        <LoadFailure what={`la lista de ${of}`} error={query.error} onRetry={query.refetch} />
      </div>
    )
  }
  if (query.isPending) {
    return (
      <div role="status" aria-label={`Cargando ${of}`} className="grid gap-4 p-4">
        {[1, 2, 3].map((row) => (
          <Skeleton key={row} className="h-10" />
        ))}
      </div>
    )
  }
  if (rows.length === 0) return empty
  return (
    <LongList rows={rows} rowHeight={ROW_HEIGHT} ariaLabel={capitalize(of)} className="money-rows">
      {children}
    </LongList>
  )
}
