/*
 * Registers the requests that print the daily closure, the summary by cashier and the extended
 * summary. Each one reads its dates, builds the ticket's data and passes them to the print
 * function, all within the callback that onThisPrinter calls with the configuration.
 */
import { businessToday, firstOfMonth } from "../../../common/business-day.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { parseDateParameter, parseRangeParameters } from "../../service-access/rest/date-range.ts"
import { onThisPrinter } from "../on-this-printer.ts"
import { printDaySummaryByCashier } from "./cashier-summary-ticket.ts"
import { printDailyClosure } from "./daily-closure-ticket.ts"
import { printExtendedSummary } from "./extended-summary-ticket.ts"
import {
  buildDailyClosureTicketData,
  buildDaySummaryByCashierTicketData,
  buildExtendedSummaryTicketData,
} from "./print-records.ts"

/** A report prints on this machine's printer in every mode, wherever its figures come from. */
export function registerReportPrintChannels() {
  handle("offline:print-daily-closure", {
    access: "by-route",
    // The inner calls finish first, so printing starts only once the date is parsed and the
    // figures have arrived.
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
        // A call without a range is parsed as an empty one. The first day of the business month is
        // worked out on each call, so it stays right while the program runs from one month into
        // the next.
        const { from, to } = parseRangeParameters(range ?? {}, firstOfMonth(businessToday()))
        return printExtendedSummary(config, await buildExtendedSummaryTicketData(from, to))
      }),
  })
}
