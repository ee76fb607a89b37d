import { sql } from "kysely"
import type { AppAlertRecord } from "../../../common/app-alerts.ts"
import type { Tx } from "../data-source.ts"

interface NewAlert {
  type: string
  /** What it is about, in at most 64 characters: equal signatures are the same news. */
  signature: string
  triggeredAt: Date
  payload: AppAlertRecord["payload"]
}

/** Answers the ids in the order of the alerts. */
export async function raiseAlerts(tx: Tx, alerts: NewAlert[]): Promise<number[]> {
  const { rows } = await sql<{ id: number }>`
    insert into app_alerts (alert_type, entity_signature, triggered_at, payload)
    select * from jsonb_to_recordset(${JSON.stringify(alerts)})
      as alert (type text, signature text, "triggeredAt" timestamptz, payload jsonb)
    returning id`.execute(tx)
  return rows.map((row) => row.id)
}
