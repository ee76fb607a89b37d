import { useState } from "react"
import { businessToday } from "../../../common/business-day.ts"
import type { NoteFilter, SalesReportParams, SalesReportRow } from "../../../common/reports/sales-report.ts"
import { useRestedSearch } from "../report-reading.tsx"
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
function defaultFilters(): SalesReportFilterState {
  const today = businessToday()
  return {
    dateFrom: today,
    dateTo: today,
    search: "",
    ticketTypes: [],
    noteFilter: "ALL",
    showDeleted: false,
    categoryIds: [],
  }
}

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

export function useSalesReport() {
  const [filters, setFilters] = useState(defaultFilters)
  const params = paramsOf({ ...filters, search: useRestedSearch(filters.search) })
  /** A date has been emptied: there is nothing to ask for. */
  const lacksDate = !filters.dateFrom || !filters.dateTo
  const reading = useSalesReportQuery(params, !lacksDate)

  return {
    filters,
    changeFilters: (changes: Partial<SalesReportFilterState>) =>
      setFilters((last) => ({ ...last, ...changes })),
    resetFilters: () => setFilters(defaultFilters()),
    activeFilterCount: countActiveFilters(filters),
    lacksDate,
    reading,
    tickets: reading.data?.tickets ?? NO_ROWS,
    summary: reading.data?.summary,
  }
}
