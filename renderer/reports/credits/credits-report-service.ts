/*
 * Reads the credits report for a set of filters through the shared report hook.
 */
import type { CreditsReportData, CreditsReportFilters } from "../../../common/reports/credits-report.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { useReportReading } from "../report-reading.tsx"

const CREDITS_REPORT_QUERY_KEYS = {
  // With the filters in the key, a changed filter counts as another report.
  report: (filters: CreditsReportFilters) => ["credits-report", filters] as const,
}

/**
 * The signal lets a request that is no longer wanted be aborted.
 */
const getCreditsReport = (filters: CreditsReportFilters, signal: AbortSignal) =>
  payloadOf(api.get<CreditsReportData>("/reports/credits", { params: { ...filters }, signal }))

export const useCreditsReportQuery = (filters: CreditsReportFilters) =>
  useReportReading(CREDITS_REPORT_QUERY_KEYS.report(filters), (signal) => getCreditsReport(filters, signal))
