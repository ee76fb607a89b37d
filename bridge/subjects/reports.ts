/*
 * Describes the requests that read, print and export reports. Reading a report yields data,
 * printing yields a `PrintResult` and a download yields an `ExportResult`, so the three outcomes
 * are handled differently. `print:ready` is a message, sent without awaiting an answer.
 */
import type { PrintResult } from "../../common/printing/printers.ts"
import type { CashierDaySummary } from "../../common/reports/cashier-summary.ts"
import type { CreditsReportData, CreditsReportFilters } from "../../common/reports/credits-report.ts"
import type { DailyClosureReport } from "../../common/reports/daily-closure.ts"
import type { DashboardSnapshot } from "../../common/reports/dashboard-snapshot.ts"
import type {
  BriefSalesRow,
  BriefSalesSummary,
  SalesReport,
  SalesReportParams,
} from "../../common/reports/sales-report.ts"
import type { TopProductRow } from "../../common/reports/top-products.ts"
import { type ActionReply, message, request, takes } from "../lines.ts"

/**
 * Data exists only on success, so `success` has to be tested before `data` is read.
 */
export type ReportReply<Data> = { success: true; data: Data } | { success: false; message: string }

/**
 * A cancelled export has `success: false` but no message, so test `canceled` before showing an
 * error. The undefined fields let either property be read once `success` is known to be false.
 */
export type ExportResult =
  | { success: true; filePath: string }
  | { success: false; canceled: true; message?: undefined }
  | { success: false; canceled?: undefined; message: string }

/**
 * `printExtendedSummary()` is packed as `[{ from: undefined, to: undefined }]`, so through this
 * method the range object is present even when both ends are open.
 */
export const reportsMethods = {
  reports: {
    printDailyClosure: request("offline:print-daily-closure", takes<(date?: string) => PrintResult>),
    downloadDailyClosure: request("offline:download-daily-closure", takes<(date?: string) => ExportResult>),
    getDaySummaryByCashier: request(
      "offline:get-day-summary-by-cashier",
      takes<(date?: string) => ReportReply<CashierDaySummary>>,
    ),
    printDaySummaryByCashier: request(
      "offline:print-day-summary-by-cashier",
      takes<(date?: string) => PrintResult>,
    ),
    printExtendedSummary: request(
      "offline:print-extended-summary",
      takes<(range?: { from?: string; to?: string }) => PrintResult>,
      (from?: string, to?: string) => [{ from, to }],
    ),
  },

  print: {
    ready: message("print:ready", takes<() => void>),
  },
}

/**
 * `reports:sales` puts its flag beside the rows, and the type requires `tickets` and `summary` on
 * failure too; the summary may then be null.
 */
export const reportsRawChannels = [
  request(
    "reports:sales",
    takes<
      (
        filters: SalesReportParams,
      ) => ActionReply & { tickets: BriefSalesRow[]; summary: BriefSalesSummary | null }
    >,
  ),
  request("offline:get-sales-report", takes<(filters: SalesReportParams) => SalesReport>),
  request("offline:get-dashboard", takes<() => DashboardSnapshot>),
  request("offline:get-top-products", takes<(limit?: number) => ReportReply<TopProductRow[]>>),
  request("offline:get-daily-closure", takes<(date?: string) => ReportReply<DailyClosureReport>>),
  request(
    "offline:get-credits-report",
    takes<(filters?: CreditsReportFilters) => ReportReply<CreditsReportData>>,
  ),
]
