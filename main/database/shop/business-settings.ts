import { sql } from "kysely"
import type { DataSource, Tx } from "../data-source.ts"

// Every reader takes the handle of its caller, so that inside a transaction it sees what that one wrote.
type Source = DataSource | Tx

/** The stored texts of the given keys; a key without a row is absent. */
export async function readSettings<K extends string>(
  source: Source,
  keys: readonly K[],
): Promise<Partial<Record<K, string>>> {
  const rows = await source
    .selectFrom("app_settings")
    .select(["key", "value"])
    .where("key", "in", keys)
    .execute()
  return Object.fromEntries(rows.map((row) => [row.key, row.value])) as Partial<Record<K, string>>
}

/** A save that changes nothing leaves the setting as old as it was. */
export async function writeSetting(source: Source, key: string, value: string): Promise<void> {
  await source
    .insertInto("app_settings")
    .values({ key, value })
    .onConflict((conflict) =>
      conflict
        .column("key")
        .doUpdateSet({ value, updated_at: sql<Date>`now()` })
        .where("app_settings.value", "is distinct from", value),
    )
    .execute()
}

/** A switch is on only while its text is "true": a missing row leaves it off. */
const readSwitch = (key: string) => async (source: Source) =>
  (await readSettings(source, [key]))[key] === "true"
/** The same, for a statement that cannot spare a query of its own. */
const isOn = (key: string) =>
  sql<boolean>`exists (select from app_settings where key = ${key} and value = 'true')`
const writeSwitch = (key: string) => (source: Source, enabled: boolean) =>
  writeSetting(source, key, String(enabled))

export const STRICT_INVENTORY = "strict_inventory"
export const isStrictInventoryEnabled = readSwitch(STRICT_INVENTORY)
export const IS_STRICT_INVENTORY = isOn(STRICT_INVENTORY)
export const setStrictInventoryEnabled = writeSwitch(STRICT_INVENTORY)

const ORDERS_IN_REPORTS = "include_orders_in_reports"
export const isIncludeOrdersInReportsEnabled = readSwitch(ORDERS_IN_REPORTS)
export const IS_INCLUDING_ORDERS = isOn(ORDERS_IN_REPORTS)
export const setIncludeOrdersInReportsEnabled = writeSwitch(ORDERS_IN_REPORTS)

const ALL_BASE_PRODUCTS_IN_PURCHASES = "show_all_base_products_in_purchases"
export const isShowAllBaseProductsInPurchasesEnabled = readSwitch(ALL_BASE_PRODUCTS_IN_PURCHASES)
export const setShowAllBaseProductsInPurchasesEnabled = writeSwitch(ALL_BASE_PRODUCTS_IN_PURCHASES)
