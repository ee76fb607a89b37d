/*
 * Maps the paths of the sales screens to loaders that import a module when they are called, so
 * reading this table loads none of them.
 */
import type { AreaHosts, AreaRoutes } from "../shell/routing/area-routes.ts"

/**
 * The screens are named exports, so each loader picks its component out of the module.
 */
export const routes: AreaRoutes = {
  "/pos": () => import("./point-of-sale.tsx").then((screens) => screens.PointOfSale),
  "/pos-restaurant": () =>
    import("./restaurant/restaurant-point-of-sale.tsx").then((screens) => screens.RestaurantPointOfSale),
  "/customer-purchase-history": () =>
    import("./customer/history/purchase-history-window-page.tsx").then(
      (screens) => screens.PurchaseHistoryWindowPage,
    ),
  "/customer-credits": () =>
    import("./customer/credits/customer-credits-window-page.tsx").then(
      (screens) => screens.CustomerCreditsWindowPage,
    ),
  "/dashboard/salones": () => import("./restaurant/salons/salones.tsx").then((screens) => screens.Salones),
  "/comandas": () => import("./restaurant/comandas/comandas.tsx").then((screens) => screens.Comandas),
  "/sale-ticket-window": () =>
    import("./ticket-window/sale-ticket-window-page.tsx").then((screens) => screens.SaleTicketWindowPage),
}

/**
 * Loaded in the same way, but listed without a path.
 */
export const hosts: AreaHosts = [
  () => import("./ticket-window/sale-ticket-window-host.tsx").then((host) => host.SaleTicketWindowHost),
]
