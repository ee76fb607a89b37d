/*
 * Serves the closure, summary, credit and customer reports under /reports, each behind one right.
 * Most handlers turn the query into a day or a range first; the credits and the day's tickets
 * receive it as it came.
 */
import { businessToday, daysBefore, firstOfMonth } from "../../common/business-day.ts"
import { parseDateParameter, parseRangeParameters } from "../service-access/rest/date-range.ts"
import { resource } from "../service-access/rest/resource.ts"
import { buildDailyClosureResult } from "./closure/daily-closure.ts"
import { buildExtendedSummaryResult } from "./closure/extended-summary.ts"
import { getCreditsReport } from "./customers/credits-report.ts"
import { getCustomerRfm, getDayTickets } from "./customers/customer-rfm.ts"
import { getSalesByHour } from "./trends/sales-by-hour.ts"

export const reports = resource("/reports", {
  "GET /daily-closure": {
    access: "canAccessDailyClosureReport",
    run: ({ query }) => buildDailyClosureResult(parseDateParameter(query.date)),
  },
  "GET /extended-summary": {
    access: "canAccessDailyClosureReport",
    run: ({ query }) => {
      // Starts on the first of the current month when no range is given. No limit is passed here,
      // so the parser's own applies.
      const { from, to } = parseRangeParameters(query, firstOfMonth(businessToday()))
      return buildExtendedSummaryResult(from, to)
    },
  },
  "GET /sales-by-hour": {
    access: "canAccessDailyClosureReport",
    run: ({ query }) => getSalesByHour(parseDateParameter(query.date)),
  },
  "GET /credits": { access: "canAccessCreditsReport", run: ({ query }) => getCreditsReport(query) },
  "GET /customers-rfm": {
    access: "canAccessClientsReport",
    // Looks back 90 days unless told otherwise, and accepts up to 1100, far more than the
    // dashboard's 366; `unit` words that limit for the user.
    run: ({ query }) =>
      getCustomerRfm(
        parseRangeParameters(query, daysBefore(businessToday(), 90), {
          maxDays: 1100,
          unit: "días (~3 años)",
        }),
      ),
  },
  "GET /customers-rfm/day-tickets": {
    access: "canAccessClientsReport",
    run: ({ query }) => getDayTickets(query),
  },
})
