import { message, request, takes } from "../lines.ts"

export const reportsMethods = {
  reports: {
    printDailyClosure: request("offline:print-daily-closure", takes<(date: string) => unknown>),
    downloadDailyClosure: request("offline:download-daily-closure", takes<(date: string) => unknown>),
    getDaySummaryByCashier: request("offline:get-day-summary-by-cashier", takes<(date: string) => unknown>),
    printDaySummaryByCashier: request(
      "offline:print-day-summary-by-cashier",
      takes<(date: string) => unknown>,
    ),
    printExtendedSummary: request(
      "offline:print-extended-summary",
      takes<(range: { from: string; to: string }) => unknown>,
      (from: string, to: string) => [{ from, to }],
    ),
  },

  print: {
    ready: message("print:ready", takes<() => void>),
  },
}

export const reportsRawChannels = [
  request("reports:sales", takes<(filters: unknown) => unknown>),
  request("offline:get-sales-report", takes<(filters: unknown) => unknown>),
  request("offline:get-dashboard", takes<(filters: unknown) => unknown>),
  request("offline:get-top-products", takes<(filters: unknown) => unknown>),
  request("offline:get-daily-closure", takes<(payload: unknown) => unknown>),
  request("offline:get-credits-report", takes<(payload: unknown) => unknown>),
]
