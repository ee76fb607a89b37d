import { useState } from "react"
import { businessToday } from "../../../common/business-day.ts"
import { dateRangeTypeOf } from "../../../common/formats/date-ranges.ts"
import type { NoteFilter, SalesReportParams, SalesReportRow } from "../../../common/reports/sales-report.ts"
import { typedDay } from "../../shell/kit/fields/typed-day.ts"
import { useDebouncedValue } from "../../shell/use-debounced-value.ts"
import { useSalesReportQuery } from "./sales-report-service.ts"

/** Empty lists filter nothing. */
export interface SalesReportFilterState {
  dateFrom: string
  dateTo: string
  search: string
  ticketTypes: ("SALE" | "ORDER")[]
  noteFilter: NoteFilter | "ALL"
  showDeleted: boolean
  categoryIds: number[]
}

/** Today's tickets, whatever day that is by now. */
const defaultFilters = (today = businessToday()): SalesReportFilterState => ({
  dateFrom: today,
  dateTo: today,
  search: "",
  ticketTypes: [],
  noteFilter: "ALL",
  showDeleted: false,
  categoryIds: [],
})

export const countActiveFilters = ({
  ticketTypes,
  noteFilter,
  showDeleted,
  categoryIds,
}: SalesReportFilterState) =>
  [ticketTypes.length > 0, noteFilter !== "ALL", showDeleted, categoryIds.length > 0].filter(Boolean).length

const paramsOf = (filters: SalesReportFilterState): SalesReportParams => ({
  dateFrom: filters.dateFrom,
  dateTo: filters.dateTo,
  search: filters.search || undefined,
  ticketTypes: filters.ticketTypes.length > 0 ? filters.ticketTypes : undefined,
  noteFilter: filters.noteFilter === "ALL" ? undefined : filters.noteFilter,
  showDeleted: filters.showDeleted,
  categoryIds: filters.categoryIds.length > 0 ? filters.categoryIds : undefined,
})

const NO_ROWS: SalesReportRow[] = []
const TYPING_REST_MS = 250

export function useSalesReport() {
  const [filters, setFilters] = useState(() => defaultFilters())
  const typed = useDebouncedValue(filters.search, TYPING_REST_MS)
  // An emptied search counts at once.
  const params = paramsOf({ ...filters, search: filters.search && typed })
  const { dateFrom, dateTo } = filters
  const report = useSalesReportQuery(params, Boolean(typedDay(dateFrom) && typedDay(dateTo)))

  return {
    filters,
    changeFilters: (changes: Partial<SalesReportFilterState>) =>
      setFilters((last) => ({ ...last, ...changes })),
    resetFilters: () => setFilters(defaultFilters()),
    activeFilterCount: countActiveFilters(filters),
    dateRangeType: dateRangeTypeOf({ from: dateFrom, to: dateTo }),
    /** A date has been emptied: there is nothing to ask for. */
    lacksDate: !dateFrom || !dateTo,
    tickets: report.data?.tickets ?? NO_ROWS,
    summary: report.data?.summary,
    loading: report.isLoading,
    isFetching: report.isFetching,
    /** What is shown belongs to other filters, or is being read again. */
    isOutdated: report.isPlaceholderData || (report.isFetching && !report.isLoading),
    error: report.error,
    fetchReport: () => void report.refetch(),
  }
}
