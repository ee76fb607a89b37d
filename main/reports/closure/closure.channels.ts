/*
 * Offers the daily closure and the cashiers' summary to the app's windows by passing each request
 * on to the route that answers the same question, so access and figures are settled there.
 */
import { handle } from "../../service-access/bridge/channels.ts"
import { routeCall } from "../../service-access/bridge/route-calls.ts"
import { parseDateParameter } from "../../service-access/rest/date-range.ts"
import { dashboard } from "../dashboard.routes.ts"
import { askForReport } from "../report-reply.ts"
import { reports } from "../reports.routes.ts"

/**
 * The date arrives unchecked from the caller and is parsed before it becomes the route's query.
 */
const ofDay = (date: unknown) => ({ query: { date: parseDateParameter(date) } })

export function registerClosureChannels() {
  handle("offline:get-daily-closure", {
    access: "by-route",
    run: ([date]) =>
      askForReport("offline:get-daily-closure", () => routeCall(reports, "GET /daily-closure", ofDay(date))),
  })
  handle("offline:get-day-summary-by-cashier", {
    access: "by-route",
    run: ([date]) =>
      askForReport("offline:get-day-summary-by-cashier", () =>
        routeCall(dashboard, "GET /today-by-cashier", ofDay(date)),
      ),
  })
}
