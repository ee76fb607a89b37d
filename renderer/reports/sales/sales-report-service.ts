/*
 * Asks the server for the sales report and for the months that have sales, as plain calls and, for
 * the report, as a hook.
 */
import {
  buildSalesReportQuery,
  type SalesMonths,
  type SalesReport,
  type SalesReportParams,
} from "../../../common/reports/sales-report.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { useReportReading } from "../report-reading.tsx"

export const SALES_REPORT_QUERY_KEYS = {
  // The parameters are part of the key, so other days or filters make another reading.
  report: (params: SalesReportParams) => ["sales-report", "report", params] as const,
  months: ["sales-report", "months"] as const,
}

/**
 * The hook passes a signal so that a reading can be cancelled; other callers may leave it out.
 */
export const getSalesReport = (params: SalesReportParams, signal?: AbortSignal) =>
  payloadOf(api.get<SalesReport>("/pos-reports/sales", { params: buildSalesReportQuery(params), signal }))

/**
 * Unwraps the list, so callers do not see the reply around it.
 */
export const getSalesMonths = async () =>
  (await payloadOf(api.get<SalesMonths>("/pos-reports/sales/months"))).months

export const useSalesReportQuery = (params: SalesReportParams, enabled: boolean) =>
  useReportReading(
    SALES_REPORT_QUERY_KEYS.report(params),
    (signal) => getSalesReport(params, signal),
    enabled,
  )
