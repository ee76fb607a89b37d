/*
 * Keeps the packagings table: lists what forms may offer, creates, edits and archives rows, and
 * turns packaging ids into unit values. Request bodies are parsed before any write, and rows bound
 * for a client pass through one mapper that drops the internal columns and turns the date into ISO
 * text. Edits and archiving share a single update that only matches rows still in use. The value
 * loaders and the automatic packagings work on the caller's connection or transaction, so they see
 * its uncommitted rows and roll back with it.
 */
import { randomUUID } from "node:crypto"
import { sql } from "kysely"
import { z } from "zod"
import { notFound } from "../../../common/business-error.ts"
import { sortByName } from "../../../common/catalogue/names.ts"
import type { PackagingRow, ProductSummaryRow } from "../../../common/catalogue/products.ts"
import { safePackagingValue } from "../../../common/catalogue/units.ts"
import { type DataSource, getDataSource, type Tx } from "../../database/data-source.ts"
import type { Filled, Packaging } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { type CurrentUser, getCurrentUser, stampOf } from "../../identity/acting-user.ts"
import { nameField, parseBody } from "../../service-access/rest/request-values.ts"
import { packagingValueField } from "./product-fields.ts"
import { listProductsNaming } from "./product-summaries.ts"

export const packagingSchema = z.object(
  { name: nameField, value: packagingValueField } satisfies Filled<Packaging, "is_auto">,
  "Payload inválido",
)

const packagingNotFound = () => notFound("Empaque no encontrado.")

const mapPackagingRow = ({ id, name, value, is_archived, created_at }: Packaging): PackagingRow => ({
  id,
  name,
  value,
  is_archived,
  created_at: created_at.toISOString(),
})

/** Those that a form offers. */
export async function listPackagings(): Promise<PackagingRow[]> {
  // Automatic packagings carry a random UUID as their name, so they are kept out along with the
  // archived ones.
  const rows = await getDataSource()
    .selectFrom("packagings")
    .selectAll()
    .where("is_archived", "=", false)
    .where("is_auto", "=", false)
    .orderBy("value")
    .execute()
  return sortByName(rows).map(mapPackagingRow)
}

/**
 * The stamp is spread last, so its columns win over any of the same name in the values.
 */
export const insertPackaging = (
  db: DataSource,
  values: { name: string; value: number; is_auto?: boolean },
  user: CurrentUser,
): Promise<Packaging> =>
  db
    .insertInto("packagings")
    .values({ ...values, ...stampOf(user) })
    .returningAll()
    .executeTakeFirstOrThrow()

export async function createPackaging(body: unknown): Promise<PackagingRow> {
  const values = parseBody(packagingSchema, body)
  return mapPackagingRow(await inTransaction((tx) => insertPackaging(tx, values, getCurrentUser())))
}

/**
 * The archived filter sits in the update itself, so an unknown id and an archived one both match
 * no row and end in the same not-found error.
 */
async function changePackaging(id: number, values: Partial<Packaging>): Promise<PackagingRow> {
  const row = await getDataSource()
    .updateTable("packagings")
    .set({ ...values, updated_at: sql`now()` })
    .where("id", "=", id)
    .where("is_archived", "=", false)
    .returningAll()
    .executeTakeFirstOrThrow(packagingNotFound)
  return mapPackagingRow(row)
}

/** Touches no product: costs, stocks and prices stay as they are. */
export const updatePackaging = async (id: number, body: unknown): Promise<PackagingRow> =>
  changePackaging(id, parseBody(packagingSchema, body))

/** Its products go on naming it. */
export async function archivePackaging(id: number): Promise<{ archived: true }> {
  // Archiving a second time is refused as not found, because the first call took the row out of
  // reach of the update.
  await changePackaging(id, { is_archived: true })
  return { archived: true }
}

export async function listPackagingProducts(id: number): Promise<ProductSummaryRow[]> {
  // Existence is checked without regard to is_archived, so the products of an archived packaging
  // can still be listed.
  if (!(await loadPackagingValuesById(getDataSource(), [id])).has(id)) throw packagingNotFound()
  return listProductsNaming("packaging_id", id)
}

/** The values as they are stored, usable or not. */
export async function loadPackagingValuesById(db: DataSource, ids: readonly number[]) {
  // PostgreSQL rejects an empty IN list, so no ids means no query. Ids without a row are simply
  // missing from the map.
  if (ids.length === 0) return new Map<number, number>()
  const rows = await db.selectFrom("packagings").select(["id", "value"]).where("id", "in", ids).execute()
  return new Map(rows.map((row) => [row.id, row.value]))
}

/** Minimum units in one package of a product with this packaging, or with none. */
export async function loadPackagingValue(tx: Tx, id: number | null): Promise<number> {
  // No packaging counts as 1 unit and costs no query.
  return id === null ? 1 : safePackagingValue((await loadPackagingValuesById(tx, [id])).get(id))
}

/** The packaging that stands for a variable weight or amount: known by its value, never by its name. */
export async function resolveAutoPackagingId(tx: Tx, rawValue: number, user: CurrentUser): Promise<number> {
  // Rounding comes before the lookup because rows are matched by equality with the rounded value.
  // A raw value that rounds to 0 is refused here.
  const value = parseBody(packagingValueField, rawValue)
  // Should several rows share the value, the lowest id wins, so repeated calls settle on the same
  // packaging.
  const found = await tx
    .selectFrom("packagings")
    .select("id")
    .where("is_auto", "=", true)
    .where("is_archived", "=", false)
    .where("value", "=", value)
    .orderBy("id")
    .executeTakeFirst()
  return (found ?? (await insertPackaging(tx, { name: randomUUID(), value, is_auto: true }, user))).id
}
