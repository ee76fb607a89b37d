import type { UseQueryResult } from "@tanstack/react-query"
import type { ReactNode } from "react"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { RefreshButton } from "../refresh-button.tsx"
import { MetricComparisonSkeleton } from "./metric-comparison.tsx"

/** What both comparisons share: head, controls, and what stands there without figures. */
export function ComparisonPage<Report>({
  subtitle,
  controls,
  query: { data, error, isPending, isFetching, refetch },
  emptyHint,
  children,
}: {
  subtitle: string
  controls: ReactNode
  query: UseQueryResult<Report>
  /** Why there is nothing to compare; none where there is. */
  emptyHint: string | false
  children: (report: Report) => ReactNode
}) {
  return (
    <div className="grid grid-cols-1 gap-4">
      <ReportHeader
        title="Comparativa"
        subtitle={subtitle}
        actions={<RefreshButton isFetching={isFetching} onClick={() => refetch()} />}
      />
      <div className="toolbar flex-wrap">{controls}</div>
      {error && <LoadFailure what="la comparación" error={error} onRetry={refetch} />}
      {isPending && <MetricComparisonSkeleton />}
      {data &&
        (emptyHint ? (
          <ReportEmptyState title="Sin ventas para comparar" hint={emptyHint} />
        ) : (
          <div className="rereading grid grid-cols-1 gap-4" aria-busy={isFetching}>
            {children(data)}
          </div>
        ))}
    </div>
  )
}
