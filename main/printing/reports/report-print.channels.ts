import { businessToday, firstOfMonth } from "../../../common/business-day.ts"
import type { PrintResult, ThermalPrinterConfig } from "../../../common/printing/printers.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { parseDateParameter, parseRangeParameters } from "../../service-access/rest/date-range.ts"
import { errorText } from "../printer-client.ts"
import { getThermalPrinterConfig } from "../printer-settings.ts"
import { NO_PRINTER } from "../ticket-print.channels.ts"
import { printDaySummaryByCashier } from "./cashier-summary-ticket.ts"
import { printDailyClosure } from "./daily-closure-ticket.ts"
import { printExtendedSummary } from "./extended-summary-ticket.ts"
import {
  buildDailyClosureTicketData,
  buildDaySummaryByCashierTicketData,
  buildExtendedSummaryTicketData,
} from "./print-records.ts"

async function onThisPrinter(
  what: string,
  print: (config: ThermalPrinterConfig) => Promise<PrintResult>,
): Promise<PrintResult> {
  const config = getThermalPrinterConfig()
  if (!config) return { success: false, message: NO_PRINTER }
  return print(config).catch((error) => {
    console.error(`[OFFLINE] Error al imprimir ${what}:`, error)
    return { success: false, message: errorText(error, "Error desconocido") }
  })
}

/** A report prints on this machine's printer in every mode, wherever its figures come from. */
export function registerReportPrintChannels() {
  handle("offline:print-daily-closure", {
    access: "by-route",
    run: ([date]) =>
      onThisPrinter("cierre", async (config) =>
        printDailyClosure(config, await buildDailyClosureTicketData(parseDateParameter(date))),
      ),
  })
  handle("offline:print-day-summary-by-cashier", {
    access: "by-route",
    run: ([date]) =>
      onThisPrinter("resumen por cajero", async (config) =>
        printDaySummaryByCashier(config, await buildDaySummaryByCashierTicketData(parseDateParameter(date))),
      ),
  })
  handle("offline:print-extended-summary", {
    access: "by-route",
    run: ([range]) =>
      onThisPrinter("resumen extendido", async (config) => {
        const { from, to } = parseRangeParameters(range ?? {}, firstOfMonth(businessToday()))
        return printExtendedSummary(config, await buildExtendedSummaryTicketData(from, to))
      }),
  })
}
