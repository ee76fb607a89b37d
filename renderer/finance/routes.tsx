import type { AreaRoutes } from "../shell/routing/area-routes.ts"

export const routes: AreaRoutes = {
  "/dashboard/treasury/summary": () =>
    import("./summary/treasury-summary.tsx").then((screens) => screens.TreasurySummary),
  "/dashboard/banks": () => import("./accounts/accounts-page.tsx").then((screens) => screens.Banks),
  "/dashboard/wallets": () => import("./accounts/accounts-page.tsx").then((screens) => screens.Wallets),
}
