/*
 * Holds the filters of the inventory loans report and reads the report for them. The search text
 * rests before it joins the params, and those params serve both as query key and as request, so a
 * different combination is a different reading. The page gets the filters as typed, not as rested,
 * so its input never lags behind the keyboard.
 */
import { useState } from "react"
import { businessToday } from "../../../common/business-day.ts"
import type {
  InventoryLoanRow,
  InventoryLoansParams,
  InventoryLoansReportData,
} from "../../../common/reports/inventory-loans.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { useReportReading, useRestedSearch } from "../report-reading.tsx"

export type InventoryLoansFilters = Required<InventoryLoansParams>

const getInventoryLoansReport = (params: InventoryLoansParams, signal: AbortSignal) =>
  payloadOf(
    api.get<Partial<InventoryLoansReportData>>("/pos-reports/inventory-loans", {
      params: { ...params },
      signal,
    }),
  )

/**
 * One shared array, so that `loans` keeps its identity between renders while there is no data.
 */
const NO_LOANS: InventoryLoanRow[] = []

/** Opens on today's loans, whatever day that is by now. */
export function useInventoryLoansReport() {
  const [filters, setFilters] = useState<InventoryLoansFilters>(() => {
    const today = businessToday()
    return { dateFrom: today, dateTo: today, search: "", showDeleted: false }
  })
  const params = { ...filters, search: useRestedSearch(filters.search) || undefined }
  const reading = useReportReading(["inventory-loans", params], (signal) =>
    getInventoryLoansReport(params, signal),
  )
  return {
    filters,
    // Merges into the latest state, so two changes made in the same tick both survive.
    changeFilters: (changes: Partial<InventoryLoansFilters>) =>
      setFilters((last) => ({ ...last, ...changes })),
    reading,
    loans: reading.data?.loans ?? NO_LOANS,
    summary: reading.data?.summary,
  }
}
