import { businessToday, firstOfMonth } from "../../common/business-day.ts"
import { parseDateParameter, parseRangeParameters } from "../service-access/rest/date-range.ts"
import { resource } from "../service-access/rest/resource.ts"
import { buildDailyClosureResult } from "./closure/daily-closure.ts"
import { buildExtendedSummaryResult } from "./closure/extended-summary.ts"

export const reports = resource("/reports", {
  "GET /daily-closure": {
    access: "canAccessDailyClosureReport",
    run: ({ query }) => buildDailyClosureResult(parseDateParameter(query.date)),
  },
  "GET /extended-summary": {
    access: "canAccessDailyClosureReport",
    run: ({ query }) => {
      const { from, to } = parseRangeParameters(query, firstOfMonth(businessToday()))
      return buildExtendedSummaryResult(from, to)
    },
  },
})
