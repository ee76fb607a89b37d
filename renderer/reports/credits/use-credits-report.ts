/*
 * Keeps the filters of the credit report and reads the credits that match them. The filters start
 * with what is owed and with the search found in the address, and any change merges into them and
 * alters the query.
 */
import { useState } from "react"
import { useSearchParams } from "react-router"
import type { CreditsReportRow } from "../../../common/reports/credits-report.ts"
import { useRestedSearch } from "../report-reading.tsx"
import { useCreditsReportQuery } from "./credits-report-service.ts"

export const CREDIT_STATUS_FILTERS = [
  { value: "OWED", label: "Pendientes" },
  { value: "OVERDUE", label: "Vencidas" },
  { value: "PAID", label: "Pagados" },
  { value: "ALL", label: "Todos" },
] as const

/** Both dates are of the sale; one alone filters nothing. */
export interface CreditsReportFilterState {
  dateFrom: string
  dateTo: string
  search: string
  status: (typeof CREDIT_STATUS_FILTERS)[number]["value"]
}

const DEFAULT_FILTERS: CreditsReportFilterState = { dateFrom: "", dateTo: "", search: "", status: "OWED" }
/**
 * One shared empty list, so that hooks depending on the credits do not see a new array on each
 * render without data.
 */
const NO_CREDITS: CreditsReportRow[] = []

export function useCreditsReport() {
  // The list of customers leads here with one of them.
  const [address] = useSearchParams()
  // The address is taken into account on the first render only; later typing does not write back
  // to it.
  const [filters, setFilters] = useState({ ...DEFAULT_FILTERS, search: address.get("search") ?? "" })
  const { dateFrom, dateTo, status } = filters
  // Empty fields and "ALL" become undefined, which stands for no filter. The search goes through a
  // rest first, while the field itself shows each keystroke at once.
  const reading = useCreditsReportQuery({
    dateFrom: dateFrom || undefined,
    dateTo: dateTo || undefined,
    search: useRestedSearch(filters.search) || undefined,
    status: status === "ALL" ? undefined : status,
  })
  return {
    filters,
    changeFilters: (changes: Partial<CreditsReportFilterState>) =>
      setFilters((last) => ({ ...last, ...changes })),
    reading,
    credits: reading.data?.credits ?? NO_CREDITS,
    summary: reading.data?.summary,
  }
}
