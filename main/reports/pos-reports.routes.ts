/*
 * Binds the /pos-reports paths to the sales list and the comparisons, each behind its rights.
 * Where a handler passes the query on, it does so unparsed, so reading the dates and filters falls
 * to the report functions.
 */
import { resource } from "../service-access/rest/resource.ts"
import { getDashboardSales, getSalesMonths, getSalesReport } from "./sales-list/sales-report.ts"
import { getComparativeReport, getDayComparativeReport } from "./trends/comparisons.ts"

export const posReports = resource("/pos-reports", {
  "GET /sales": { access: "canAccessSalesReport", run: ({ query }) => getSalesReport(query) },
  "GET /sales/months": { access: "canAccessSalesReport", run: getSalesMonths },
  "GET /dashboard-sales": {
    // It lists everybody's sales, whoever asks.
    access: { allOf: ["canAccessSalesReport", "canViewAllSales"] },
    // Needs both rights, unlike /sales, which asks for one.
    run: ({ query }) => getDashboardSales(query),
  },
  "GET /comparative": {
    access: "canAccessComparativeReport",
    run: ({ query }) => getComparativeReport(query),
  },
  "GET /comparative/by-day": {
    access: "canAccessComparativeReport",
    run: ({ query }) => getDayComparativeReport(query),
  },
})
