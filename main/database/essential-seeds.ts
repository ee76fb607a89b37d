import type { TicketSettingType } from "../../common/enumerations.ts"
import type { Tx } from "./data-source.ts"
import { inTransaction } from "./transaction.ts"

const DEFAULT_SETTINGS = [
  { key: "pos_margins_enabled", value: "false" },
  { key: "pos_margins", value: "[]" },
  { key: "include_orders_in_reports", value: "false" },
  { key: "show_all_base_products_in_purchases", value: "false" },
]

const DEFAULT_SERIES: { ticket_type: TicketSettingType; prefix: string }[] = [
  { ticket_type: "ORDER", prefix: "PED-KVR" },
  { ticket_type: "SALE", prefix: "VEN-KVR" },
  { ticket_type: "CREDIT_NOTE", prefix: "NC-KVR" },
  { ticket_type: "DEBIT_NOTE", prefix: "ND-KVR" },
  { ticket_type: "PURCHASE", prefix: "COMP-KVR" },
  { ticket_type: "PURCHASE_PAYMENT", prefix: "APC-KVR" },
]

const DEFAULT_ALERT_CONFIGS = [
  {
    alert_type: "INACTIVE_CUSTOMER",
    is_enabled: true,
    check_time: "07:00",
    params: { inactivity_days: 30, min_purchases: 3, recurrence_window_days: 90 },
  },
]

/** Inserts the rows that no shop can do without. What is there stays as its users left it. */
export async function applySeeds(): Promise<void> {
  await inTransaction(ensureAppSettings)
  await inTransaction(ensureTicketSettings)
  await inTransaction(seedAlertConfigs)
}

async function ensureAppSettings(tx: Tx): Promise<void> {
  const stored = await tx.selectFrom("app_settings").select("key").execute()
  const missing = DEFAULT_SETTINGS.filter(({ key }) => !stored.some((row) => row.key === key))
  if (missing.length > 0) await tx.insertInto("app_settings").values(missing).execute()
}

async function ensureTicketSettings(tx: Tx): Promise<void> {
  const stored = await tx.selectFrom("ticket_settings").select(["ticket_type", "prefix"]).execute()
  const missing = DEFAULT_SERIES.filter(
    (series) => !stored.some((row) => row.ticket_type === series.ticket_type || row.prefix === series.prefix),
  )
  if (missing.length > 0) await tx.insertInto("ticket_settings").values(missing).execute()
}

async function seedAlertConfigs(tx: Tx): Promise<void> {
  const stored = await tx.selectFrom("alert_configs").select("alert_type").execute()
  const missing = DEFAULT_ALERT_CONFIGS.filter(
    ({ alert_type }) => !stored.some((row) => row.alert_type === alert_type),
  )
  if (missing.length > 0) {
    const rows = missing.map((config) => ({ ...config, params: JSON.stringify(config.params) }))
    await tx.insertInto("alert_configs").values(rows).execute()
  }
}
