/*
 * Ties the paths of the purchasing screens to functions that import them. Nothing but types is
 * imported up front, so a screen's module is loaded when its function is first called.
 */
import type { AreaHosts, AreaRoutes } from "../shell/routing/area-routes.ts"

/**
 * Shared by the paths with and without an id, so both resolve to the same component.
 */
const editor = () => import("./editor/purchase.tsx").then((screens) => screens.Purchase)

export const routes: AreaRoutes = {
  "/purchase": editor,
  "/purchase/:id": editor,
  "/purchase-ticket-window": () =>
    import("./viewer/purchase-ticket-window-page.tsx").then((screens) => screens.PurchaseTicketWindowPage),
  "/dashboard/carriers": () => import("./carriers/carriers.tsx").then((screens) => screens.Carriers),
  "/dashboard/purchases": () => import("./list/purchases.tsx").then((screens) => screens.Purchases),
  "/dashboard/suppliers": () => import("./suppliers/suppliers.tsx").then((screens) => screens.Suppliers),
}

export const hosts: AreaHosts = [
  () => import("./viewer/purchase-ticket-window-host.tsx").then((host) => host.PurchaseTicketWindowHost),
  () => import("./carriers/carrier-payment-form.tsx").then((dialogs) => dialogs.CarrierPaymentForm),
]
