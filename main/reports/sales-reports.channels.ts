/*
 * Registers the channels through which the app's windows ask for reports. All but the dashboard
 * call the handlers of the REST routes, so filters and rights are checked there, and each channel
 * only shapes the reply. The sales report and the dashboard throw on failure, while the other
 * three answer with `success: false` and a message.
 */
import { BusinessError } from "../../common/business-error.ts"
import {
  buildSalesReportQuery,
  type DashboardSales,
  type SalesReportParams,
} from "../../common/reports/sales-report.ts"
import type { TopProductRow } from "../../common/reports/top-products.ts"
import { handle } from "../service-access/bridge/channels.ts"
import { handleByRoute, routeCall } from "../service-access/bridge/route-calls.ts"
import { lanGet } from "../service-access/lan/lan-client.ts"
import { dashboard } from "./dashboard.routes.ts"
import { getDashboardSnapshot } from "./dashboard-snapshot.ts"
import { posReports } from "./pos-reports.routes.ts"
import { askForReport } from "./report-reply.ts"
import { reports } from "./reports.routes.ts"

/** A window that sends no filters hears from the route which ones it needs. */
const filteredBy = (filters: SalesReportParams) => ({ query: buildSalesReportQuery({ ...filters }) })

export function registerSalesReportChannels(): void {
  handleByRoute("offline:get-sales-report", (filters) =>
    routeCall(posReports, "GET /sales", filteredBy(filters)),
  )

  handle("reports:sales", {
    access: "by-route",
    run: async ([filters]) => {
      const reply = await askForReport<Partial<DashboardSales> | null>("reports:sales", () =>
        routeCall(posReports, "GET /dashboard-sales", filteredBy(filters)),
      )
      // The window gets `tickets` and `summary` in either case, so a refusal carries an empty list
      // and null beside its message.
      return reply.success
        ? { success: true, tickets: reply.data?.tickets ?? [], summary: reply.data?.summary ?? null }
        : { ...reply, tickets: [], summary: null }
    },
  })

  handle("offline:get-credits-report", {
    access: "by-route",
    run: ([filters]) => {
      // Without filters this asks for all credits; other fields that a window sends are not passed
      // on.
      const { dateFrom, dateTo, search, status } = filters ?? {}
      return askForReport("offline:get-credits-report", () =>
        routeCall(reports, "GET /credits", { query: { dateFrom, dateTo, search, status } }),
      )
    },
  })

  handle("offline:get-top-products", {
    access: "by-route",
    run: async ([limit]) => {
      const reply = await askForReport<TopProductRow[] | null>("offline:get-top-products", () =>
        routeCall(dashboard, "GET /top-products", { query: { limit: limit ?? 10 } }),
      )
      // A success without data becomes an empty list, and a refusal goes through unchanged.
      return reply.success ? { ...reply, data: reply.data ?? [] } : reply
    },
  })

  // Only the cloud service has a path for it: a server computes it for its own windows alone.
  handle("offline:get-dashboard", {
    access: "canAccessDashboard",
    run: async () => {
      const { success, payload, error } = await lanGet("/dashboard", getDashboardSnapshot)
      // The failure is logged here before it is thrown, with a general message when the reply
      // brings none.
      if (success) return payload
      console.error("[offline:get-dashboard]", error)
      throw new BusinessError(error || "Error obteniendo dashboard")
    },
  })
}
