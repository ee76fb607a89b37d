/*
 * Maps the paths of the finance area to functions that import their screen on demand, so a
 * screen's module is requested only when its function is called.
 */
import type { AreaHosts, AreaRoutes } from "../shell/routing/area-routes.ts"

/**
 * Each function resolves to the component itself, not to its module. Banks and wallets are two
 * exports of one module.
 */
export const routes: AreaRoutes = {
  "/dashboard/deliveries": () => import("./deliveries/deliveries.tsx").then((screens) => screens.Deliveries),
  "/delivery-entry": () => import("./deliveries/delivery-entry.tsx").then((screens) => screens.DeliveryEntry),
  "/dashboard/treasury/summary": () =>
    import("./summary/treasury-summary.tsx").then((screens) => screens.TreasurySummary),
  "/dashboard/banks": () => import("./accounts/accounts-page.tsx").then((screens) => screens.Banks),
  "/dashboard/wallets": () => import("./accounts/accounts-page.tsx").then((screens) => screens.Wallets),
  "/dashboard/expenses": () => import("./expenses/expenses.tsx").then((screens) => screens.Expenses),
  "/fixed-expense-periods-window": () =>
    import("./fixed-expenses/periods/periods-window-page.tsx").then(
      (screens) => screens.FixedExpensePeriodsWindowPage,
    ),
}

/**
 * Hosts have no path of their own, hence a plain list.
 */
export const hosts: AreaHosts = [
  () =>
    import("./fixed-expenses/periods/periods-modal.tsx").then((host) => host.FixedExpensePeriodsWindowHost),
]
