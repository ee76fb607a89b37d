/*
 * Runs inside a worker: builds the PDF of each report data it is handed and serves the result
 * back.
 */
import { renderPdf } from "../../shell/pdf/render-pdf.ts"
import { serveResults } from "../../shell/worker.ts"
import type { PurchasesReportData } from "./purchases-report.ts"
import { PurchasesReportPdf } from "./purchases-report-pdf.ts"

serveResults((report: PurchasesReportData) => renderPdf(PurchasesReportPdf(report)))
