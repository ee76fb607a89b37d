import { type RawBuilder, sql } from "kysely"
import type { ShopVersions } from "../../../common/treasury/till-data.ts"
import { getDataSource } from "../../database/data-source.ts"
import type { Database } from "../../database/tables.ts"

/** A sum over the rows themselves: no writer has to keep a version, or can forget to. */
const versionOf = <Table extends keyof Database & string>(
  table: Table,
  columns: (keyof Database[Table] & string)[],
): RawBuilder<string> =>
  sql`(select sum(hash_record_extended(row(${sql.join(columns.map((column) => sql.ref(column)))}), 0)) from ${sql.table(table)})`

const PRODUCT = versionOf("products", [
  ...(["id", "name", "product_type", "parent_id", "packaging_id", "cost", "bar_code", "sku_code"] as const),
  ...(["description", "show_in_pos", "is_purchasable", "archived"] as const),
])
const PRICES = versionOf("product_prices", ["id", "product_id", "sale_price", "profit", "margin"])
const PACKAGINGS = versionOf("packagings", ["id", "name", "value", "is_auto"])
const STOCK = versionOf("products", ["id", "stock"])
const RECIPES = versionOf("combo_components", ["combo_product_id", "component_product_id", "quantity"])

const PARTS: Record<keyof ShopVersions, RawBuilder<string>> = {
  catalogue: sql`concat_ws('/', ${PRODUCT}, ${PRICES}, ${PACKAGINGS})`,
  stock: sql`concat_ws('/', ${STOCK}, ${RECIPES})`,
  customers: sql`concat(${versionOf("customers", ["id", "name", "address", "advance_balance", "phone", "is_archived"])})`,
  banks: sql`concat(${versionOf("banks", ["id", "name", "available_in_pos", "is_archived"])})`,
  settings: sql`concat(${versionOf("app_settings", ["key", "value"])})`,
  registers: sql`concat(${versionOf("cash_register", ["id", "balance", "base_amount"])})`,
}

/**
 * What a till asks each minute, so that it reads ten thousand products only when one of them has changed. `parts`
 * names those that it wants to know of, with commas between; all unless given.
 */
export async function readShopVersions({ parts }: Record<string, unknown> = {}): Promise<ShopVersions> {
  const names = Object.keys(PARTS) as (keyof ShopVersions)[]
  const wanted = new Set(typeof parts === "string" ? parts.split(",") : names)
  const columns = names
    .filter((name) => wanted.has(name))
    .map((name) => sql`${PARTS[name]} as ${sql.ref(name)}`)
  const { rows } = await sql<ShopVersions>`select ${sql.join(columns)}`.execute(getDataSource())
  return rows[0]!
}
