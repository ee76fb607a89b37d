import type { AreaRoutes } from "../shell/routing/area-routes.ts"

export const routes: AreaRoutes = {
  "/pos": () => import("./point-of-sale.tsx").then((screens) => screens.PointOfSale),
}
