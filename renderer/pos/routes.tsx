import type { AreaHosts, AreaRoutes } from "../shell/routing/area-routes.ts"

export const routes: AreaRoutes = {
  "/pos": () => import("./point-of-sale.tsx").then((screens) => screens.PointOfSale),
  "/sale-ticket-window": () =>
    import("./ticket-window/sale-ticket-window-page.tsx").then((screens) => screens.SaleTicketWindowPage),
}

export const hosts: AreaHosts = [
  () => import("./ticket-window/sale-ticket-window-host.tsx").then((host) => host.SaleTicketWindowHost),
]
