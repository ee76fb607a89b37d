import type { AreaRoutes } from "../shell/routing/area-routes.ts"

export const routes: AreaRoutes = {
  "/dashboard/reports/agent": () =>
    import("./agent-orders/agent-orders-report.tsx").then((screens) => screens.AgentOrdersReport),
}
