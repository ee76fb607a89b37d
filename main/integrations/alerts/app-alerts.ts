import { sql } from "kysely"
import type { AppAlertList } from "../../../common/app-alerts.ts"
import { notFound } from "../../../common/business-error.ts"
import { getDataSource } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"

/**
 * While the clock was wrong, alerts may have been made for fixed expenses that are due next month. Such an alert shows
 * on its own day, and can't be marked as read before.
 */
const selectArrived = () => getDataSource().selectFrom("app_alerts").where("triggered_at", "<=", new Date())

export async function countUnreadAlerts(): Promise<number> {
  const { count } = await selectArrived()
    .select(({ fn }) => fn.countAll<number>().as("count"))
    .where("is_read", "=", false)
    .executeTakeFirstOrThrow()
  return count
}

const MOST_LISTED = 200

export async function listAlerts(unreadOnly: boolean, limit = 50): Promise<AppAlertList> {
  const [alerts, unread_count] = await Promise.all([
    selectArrived()
      .selectAll()
      .$if(unreadOnly, (query) => query.where("is_read", "=", false))
      .orderBy("triggered_at", "desc")
      .orderBy("id", "desc")
      .limit(Math.min(limit, MOST_LISTED))
      .execute(),
    countUnreadAlerts(),
  ])
  return { alerts: alerts.map(withIsoMoments), unread_count }
}

/** Whoever read an alert first stays its reader. */
const markUnread = () =>
  getDataSource()
    .updateTable("app_alerts")
    .set({
      is_read: true,
      read_at: sql<Date>`now()`,
      read_by_id: getCurrentUser().user_id,
      updated_at: sql<Date>`now()`,
    })
    .where("is_read", "=", false)
    .where("triggered_at", "<=", new Date())

export async function markAlertRead(id: number): Promise<void> {
  const alert = await selectArrived().select("id").where("id", "=", id).executeTakeFirst()
  if (!alert) throw notFound("Alerta no encontrada")
  await markUnread().where("id", "=", id).execute()
}

export async function markAllAlertsRead(): Promise<{ marked_count: number }> {
  const { numUpdatedRows } = await markUnread().executeTakeFirst()
  return { marked_count: Number(numUpdatedRows) }
}
