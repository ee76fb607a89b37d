/*
 * Maps each customer path to a function that imports its screen when called and picks out the
 * component, so listing the routes loads none of the screens.
 */
import type { AreaRoutes } from "../shell/routing/area-routes.ts"

export const routes: AreaRoutes = {
  "/dashboard/customers": () => import("./list/customers.tsx").then((screens) => screens.Customer),
  "/customer-sales-history": () =>
    import("./sales-history/sales-history.tsx").then((screens) => screens.CustomerSalesHistory),
  "/dashboard/loans": () =>
    import("./lending/loans/lender-portfolio.tsx").then((screens) => screens.LenderPortfolio),
  "/dashboard/loan-plans": () =>
    import("./lending/plans/loan-plans.tsx").then((screens) => screens.LoanPlans),
}
