import type { AreaRoutes } from "../shell/routing/area-routes.ts"

export const routes: AreaRoutes = {
  "/dashboard": () => import("./home/home.tsx").then((screens) => screens.Home),
  "/dashboard/reports": () => import("./sales/sales-report.tsx").then((screens) => screens.SalesReport),
}
