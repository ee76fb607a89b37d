/*
 * Requests that change tickets or expenses are wrapped so that an event follows each one that
 * succeeds, and alerts can be raised by hand. `announce` does the wrapping for any event and list
 * of signatures, so other features can use it with `TICKET_CHANGES`. A ticket change sends two
 * events, as it is wrapped once for the tickets and once for the dashboard.
 */
import { randomUUID } from "node:crypto"
import { getDataSource } from "../../../../../main/database/data-source.ts"
import type { Cloud } from "../cloud.ts"
import type { Signature } from "../request.ts"

export const TICKET_CHANGES: Signature[] = [
  "POST /sales",
  "PUT /sales/:id",
  // Voids, collections, loans and their conversions.
  "POST /sales/:id/:action",
  "PATCH /sales/:id/:field",
  "DELETE /sales/:id/payments/:paymentId",
  "POST /payments",
  "POST /credits",
]
const EXPENSE_CHANGES: Signature[] = ["POST /expenses", "POST /expenses/:id/:action"]

export function announce(cloud: Cloud, event: string, signatures: Signature[]): void {
  for (const signature of signatures) {
    cloud.around(signature, async (_request, next) => {
      // The event waits for the work to finish, so listeners who read again see the change. If the
      // work throws, no event goes out.
      const payload = await next()
      cloud.emit(event)
      return payload
    })
  }
}

/** What the realtime channel says of the real server's work. */
export default function announcements(cloud: Cloud) {
  announce(cloud, "tickets:changed", TICKET_CHANGES)
  announce(cloud, "dashboard:changed", [...TICKET_CHANGES, ...EXPENSE_CHANGES])

  return {
    /** As the cloud's own scheduler would. */
    async raiseAlert(message: string, type = "NOTICE", keys: object = {}) {
      await getDataSource()
        .insertInto("app_alerts")
        .values({
          alert_type: type,
          payload: JSON.stringify({ message, ...keys }),
          entity_signature: randomUUID(),
        })
        .execute()
      // The row is already stored when the event goes out. Employees are left out of those who
      // receive it.
      cloud.emit("alert:created", {}, { only: ({ type }) => type !== "employee" })
    },
  }
}
