/*
 * Exposes the stored alerts over REST to signed-in users: list, unread count, and marking one or
 * all as read.
 */
import { invalidInput } from "../../../common/business-error.ts"
import { readCount, readId } from "../../service-access/rest/request-values.ts"
import { resource } from "../../service-access/rest/resource.ts"
import { syncDuePeriodsSafe } from "../../treasury/expenses/period-sync.ts"
import { countUnreadAlerts, listAlerts, markAlertRead, markAllAlertsRead } from "./app-alerts.ts"

/** The reads first let fixed expenses come due, so that an alert does not wait for the scheduler's next round. */
export const appAlerts = resource("/app-alerts", {
  "GET /": {
    access: "signed-in",
    run: async ({ query }) => {
      await syncDuePeriodsSafe()
      // Just the exact text "true" filters; "false", or no value, lists read alerts too.
      return listAlerts(query.unread_only === "true", readCount(query.limit))
    },
  },
  "GET /unread-count": {
    access: "signed-in",
    run: async () => {
      await syncDuePeriodsSafe()
      return { count: await countUnreadAlerts() }
    },
  },
  "PUT /read-all": { access: "signed-in", run: markAllAlertsRead },
  "PUT /:id/read": {
    access: "signed-in",
    run: ({ params }) => {
      const id = readId(params.id)
      // "1.5" gives no id and ends here with a 400, while "999" passes and gets its 404 from
      // markAlertRead.
      if (!id) throw invalidInput("ID inválido")
      return markAlertRead(id)
    },
  },
})
