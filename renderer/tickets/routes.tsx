/*
 * Maps the ticket window's path to a page imported on demand.
 */
import type { AreaRoutes } from "../shell/routing/area-routes.ts"

export const routes: AreaRoutes = {
  "/sale-ticket-window": () =>
    import("./sale-ticket-window-page.tsx").then((screens) => screens.SaleTicketWindowPage),
}
