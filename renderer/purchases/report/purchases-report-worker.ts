import { serveFiles } from "../../shell/file-worker.ts"
import { renderPdf } from "../../shell/pdf/render-pdf.ts"
import type { PurchasesReportData } from "./purchases-report.ts"
import { PurchasesReportPdf } from "./purchases-report-pdf.ts"

serveFiles((report: PurchasesReportData) => renderPdf(PurchasesReportPdf(report)))
