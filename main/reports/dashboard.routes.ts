/*
 * Maps the /dashboard paths to the report builders, each with the right it asks for. A handler
 * turns the raw query text into a day, a range or a count and hands that over; the builders work
 * out the figures.
 */
import { businessToday, daysBefore, firstOfMonth } from "../../common/business-day.ts"
import { parseDateParameter, parseRangeParameters } from "../service-access/rest/date-range.ts"
import { readCount } from "../service-access/rest/request-values.ts"
import { resource } from "../service-access/rest/resource.ts"
import { getBreakEvenProgress } from "./break-even-progress.ts"
import { buildTodayByCashier } from "./closure/cashier-summary.ts"
import { buildTodaySummary } from "./closure/today-summary.ts"
import { getTopProducts } from "./top-products.ts"
import { getExpenseImpact, getPerformance } from "./trends/performance.ts"

const MAX_RANGE_DAYS = 366
const LONGEST_RANGE = { maxDays: MAX_RANGE_DAYS }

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
  "GET /performance": {
    access: "canAccessDashboard",
    // Without dates in the query the range starts six days before today: on the 15th, from the
    // 9th. Today is read inside the handler, so a server that runs past midnight moves on with the
    // date.
    run: ({ query }) =>
      getPerformance(parseRangeParameters(query, daysBefore(businessToday(), 6), LONGEST_RANGE)),
  },
  "GET /expense-impact": {
    access: "canAccessDashboard",
    run: ({ query }) =>
      getExpenseImpact(parseRangeParameters(query, firstOfMonth(businessToday()), LONGEST_RANGE)),
  },
  "GET /top-products": {
    access: ["canAccessDashboard", "canAccessInventory"],
    // A missing limit becomes the text "undefined" and so NaN, as "abc" does, while "2.9" is cut
    // to 2. What NaN stands for is left to readCount.
    run: ({ query }) => getTopProducts(readCount(Number.parseInt(String(query.limit), 10))),
  },
  // The quota bar of every till asks for it.
  "GET /break-even-progress": {
    access: "signed-in",
    run: ({ query }) => getBreakEvenProgress(parseDateParameter(query.date)),
  },
})
