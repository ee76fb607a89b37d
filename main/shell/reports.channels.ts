/*
 * Registers the channels for closures, sales reports and their printing, and adds one of its own
 * that exports a daily closure as PDF.
 */
import { errorText } from "../printing/print-document.ts"
import { registerReportPrintChannels } from "../printing/reports/report-print.channels.ts"
import { registerClosureChannels } from "../reports/closure/closure.channels.ts"
import { registerSalesReportChannels } from "../reports/sales-reports.channels.ts"
import { handle } from "../service-access/bridge/channels.ts"
import { parseDateParameter } from "../service-access/rest/date-range.ts"
import { createPdfDailyClosureWindow } from "./windows/closure-export.ts"

export function registerReportController() {
  registerClosureChannels()
  registerSalesReportChannels()
  registerReportPrintChannels()
  handle("offline:download-daily-closure", {
    access: "canAccessDailyClosureReport",
    run: async ([date]) => {
      // The export is awaited inside the try; returned without await, its rejection would slip
      // past the catch and reach the page as an error instead of a reply.
      try {
        // The date becomes part of an address and of a file's path.
        return await createPdfDailyClosureWindow(parseDateParameter(date))
      } catch (error) {
        console.error("[OFFLINE] Error al exportar cierre PDF:", error)
        return { success: false as const, message: errorText(error, "Error desconocido") }
      }
    },
  })
}
