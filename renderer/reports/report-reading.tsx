import { keepPreviousData, type QueryKey, useQuery } from "@tanstack/react-query"
import type { ReactNode } from "react"
import { LoadFailure, type Unread } from "../shell/forms/load-failure.tsx"
import { dimmedWhile } from "../shell/forms/loaded.tsx"
import { UNPAGED } from "../shell/http/query-client.ts"
import { joinClasses } from "../shell/kit/join-classes.ts"
import { useDebouncedValue } from "../shell/use-debounced-value.ts"

const TYPING_REST_MS = 250

/** What a report's search asks for: the text once the typing rests. An emptied search counts at once. */
export function useRestedSearch(text: string) {
  const rested = useDebouncedValue(text, TYPING_REST_MS)
  return text && rested
}

/** Reads a report for the filters of its page. While other filters are being asked for, the last one stays. */
export function useReportReading<Report>(
  queryKey: QueryKey,
  read: (signal: AbortSignal) => Promise<Report>,
  enabled = true,
) {
  const { data, error, isLoading, isFetching, isPlaceholderData, refetch } = useQuery({
    ...UNPAGED,
    queryKey,
    queryFn: ({ signal }) => read(signal),
    placeholderData: keepPreviousData,
    enabled,
  })
  return {
    data,
    error,
    loading: isLoading,
    isFetching,
    /** What is shown was read for other filters. */
    isOfOtherFilters: isPlaceholderData,
    fetchReport: () => void refetch(),
  }
}

/**
 * The figures and rows of a report, which draw their own waiting: dimmed while newer ones are read, and never in
 * place of a failure.
 */
export function ReportContent({
  reading: { data, error, loading, isFetching, isOfOtherFilters, fetchReport },
  children,
  ...unread
}: Unread & {
  reading: ReturnType<typeof useReportReading<unknown>>
  children: ReactNode
}) {
  const isOutdated = !loading && (isOfOtherFilters || isFetching)
  return (
    <>
      {error && <LoadFailure {...unread} error={error} onRetry={fetchReport} />}
      {(data !== undefined || loading) && (
        <div
          aria-busy={isFetching}
          className={joinClasses("grid grid-cols-1 gap-[inherit]", dimmedWhile(isOutdated))}
        >
          {children}
        </div>
      )}
    </>
  )
}
