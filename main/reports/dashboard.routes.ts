import { parseDateParameter } from "../service-access/rest/date-range.ts"
import { readCount } from "../service-access/rest/request-values.ts"
import { resource } from "../service-access/rest/resource.ts"
import { getBreakEvenProgress } from "./break-even-progress.ts"
import { buildTodayByCashier } from "./closure/cashier-summary.ts"
import { buildTodaySummary } from "./closure/today-summary.ts"
import { getTopProducts } from "./top-products.ts"

export const dashboard = resource("/dashboard", {
  // The closure prints the day's purchases from it.
  "GET /today": {
    access: ["canAccessDashboard", "canAccessDailyClosureReport"],
    run: ({ query }) => buildTodaySummary(parseDateParameter(query.date)),
  },
  "GET /today-by-cashier": {
    access: "canAccessCashierReport",
    run: ({ query }) => buildTodayByCashier(parseDateParameter(query.date)),
  },
  "GET /top-products": {
    access: ["canAccessDashboard", "canAccessInventory"],
    run: ({ query }) => getTopProducts(readCount(Number.parseInt(String(query.limit), 10))),
  },
  // The quota bar of every till asks for it.
  "GET /break-even-progress": {
    access: "signed-in",
    run: ({ query }) => getBreakEvenProgress(parseDateParameter(query.date)),
  },
})
