import type { AreaHosts, AreaRoutes } from "../shell/routing/area-routes.ts"

export const routes: AreaRoutes = {}

export const hosts: AreaHosts = [
  () => import("./carriers/carrier-payment-form.tsx").then((dialogs) => dialogs.CarrierPaymentForm),
]
