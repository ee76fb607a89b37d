/*
 * Maps the paths of the reports area, and one print page, to functions that load their screens.
 * Each screen sits behind a dynamic import, so its module is asked for when the function is called
 * and not when this table is read. The modules use named exports, so each loader also picks its
 * component.
 */
import type { AreaRoutes } from "../shell/routing/area-routes.ts"

/**
 * Keep the arrow in front of each import: without it, loading would start as soon as this module
 * runs.
 */
export const routes: AreaRoutes = {
  "/dashboard": () => import("./home/home.tsx").then((screens) => screens.Home),
  "/dashboard/reports": () => import("./sales/sales-report.tsx").then((screens) => screens.SalesReport),
  "/dashboard/reports/credits": () =>
    import("./credits/credits-report.tsx").then((screens) => screens.CreditsReport),
  "/dashboard/reports/daily-closure": () =>
    import("./closure/finanzas.tsx").then((screens) => screens.Finanzas),
  "/dashboard/reports/cashiers": () =>
    import("./cashiers/day-summary-by-cashier.tsx").then((screens) => screens.DaySummaryByCashier),
  "/dashboard/reports/clients": () =>
    import("./clients/rfm-analysis.tsx").then((screens) => screens.RFMAnalysis),
  "/dashboard/reports/comparative": () =>
    import("./comparative/comparative-report.tsx").then((screens) => screens.ComparativeReport),
  "/dashboard/reports/net-worth": () =>
    import("./net-worth/net-worth-report.tsx").then((screens) => screens.NetWorthReport),
  "/dashboard/reports/inventory-loans": () =>
    import("./inventory-loans/inventory-loans-report.tsx").then((screens) => screens.InventoryLoansReport),
  "/print/daily-closure-pdf": () =>
    import("./closure/sheet/pdf-daily-closure.tsx").then((screens) => screens.PdfDailyClosure),
}
