/*
 * Lays out the frame of a comparison: a header with refresh, a toolbar of controls, and a body
 * that depends on the query. Loaded hands the report to the inner function, which shows the empty
 * state when there is a hint and otherwise calls children. The controls stand outside Loaded, so
 * they don't depend on its state.
 */
import type { UseQueryResult } from "@tanstack/react-query"
import type { ReactNode } from "react"
import { dimmedWhile, Loaded } from "../../shell/forms/loaded.tsx"
import { RefreshButton } from "../../shell/forms/refresh-button.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { MetricComparisonSkeleton } from "./metric-comparison.tsx"

/** What both comparisons share: head, controls, and what stands there without figures. */
export function ComparisonPage<Report>({
  subtitle,
  controls,
  query,
  emptyHint,
  children,
}: {
  subtitle: string
  controls: ReactNode
  query: UseQueryResult<Report>
  /** Why there is nothing to compare; none where there is. */
  emptyHint: string | false
  /**
   * Called when emptyHint is falsy. Both tabs also produce a hint while they have no data, so the
   * hint must be read inside Loaded, not around it.
   */
  children: (report: Report) => ReactNode
}) {
  // Also true during a background refetch, when the figures on show are dimmed and marked busy.
  const { isFetching } = query
  return (
    <div className="grid grid-cols-1 gap-4">
      <ReportHeader
        title="Comparativa"
        subtitle={subtitle}
        actions={<RefreshButton reads={["comparative-report"]} />}
      />
      <div className="toolbar flex-wrap">{controls}</div>
      <Loaded query={query} what="la comparación" tellsStale waiting={<MetricComparisonSkeleton />}>
        {(report) =>
          emptyHint ? (
            <ReportEmptyState title="Sin ventas para comparar" hint={emptyHint} />
          ) : (
            <div
              className={joinClasses("grid grid-cols-1 gap-4", dimmedWhile(isFetching))}
              aria-busy={isFetching}
            >
              {children(report)}
            </div>
          )
        }
      </Loaded>
    </div>
  )
}
