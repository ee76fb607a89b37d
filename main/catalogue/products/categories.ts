/*
 * Keeps the product categories: lists, reads, creates, renames and archives them. Reads start from
 * selectCategories, and both kinds of change go through changeCategory, which touches only
 * categories in use. Names are unique in the database, archived rows included, and a clash is
 * answered as a conflict. Rows leave the exported route functions as CategoryRow, with the
 * creation time as ISO text.
 */
import { sql } from "kysely"
import { z } from "zod"
import { conflict, notFound } from "../../../common/business-error.ts"
import { sortByName } from "../../../common/catalogue/names.ts"
import type { CategoryRow, ProductSummaryRow } from "../../../common/catalogue/products.ts"
import { type DataSource, getDataSource } from "../../database/data-source.ts"
import type { Category, Filled } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { refuseDuplicates } from "../../database/unique-violation.ts"
import { type CurrentUser, getCurrentUser, stampOf } from "../../identity/acting-user.ts"
import { nameField, parseBody } from "../../service-access/rest/request-values.ts"
import { listProductsNaming } from "./product-summaries.ts"

const categorySchema = z.object({ name: nameField } satisfies Filled<Category>, "Payload inválido")
type CategoryValues = z.output<typeof categorySchema>

const categoryNotFound = () => notFound("Categoría no encontrada.")
const nameTaken = () => conflict("Ya existe una categoría con ese nombre")

const mapCategoryRow = ({ id, name, is_archived, created_at }: Category): CategoryRow => ({
  id,
  name,
  is_archived,
  created_at: created_at.toISOString(),
})

const selectCategories = () => getDataSource().selectFrom("categories").selectAll()

/**
 * Sorting happens here and not in the query, so that names follow the rules of sortByName.
 */
export const listCategories = async (): Promise<CategoryRow[]> =>
  sortByName(await selectCategories().where("is_archived", "=", false).execute()).map(mapCategoryRow)

/** Archived or not. */
export const getCategory = async (id: number): Promise<CategoryRow> =>
  mapCategoryRow(await selectCategories().where("id", "=", id).executeTakeFirstOrThrow(categoryNotFound))

export async function listCategoryProducts(id: number): Promise<ProductSummaryRow[]> {
  // Called only for its refusal: an unknown id gets 404 instead of an empty list. An archived
  // category passes.
  await getCategory(id)
  return listProductsNaming("category_id", id)
}

/**
 * Takes the connection and user from the caller, so the insert can be part of a larger
 * transaction. It returns the raw row, still to be mapped.
 */
export const insertCategory = (
  db: DataSource,
  values: CategoryValues,
  user: CurrentUser,
): Promise<Category> =>
  refuseDuplicates(
    db
      .insertInto("categories")
      .values({ ...values, ...stampOf(user) })
      .returningAll()
      .executeTakeFirstOrThrow(),
    nameTaken(),
  )

export async function createCategory(body: unknown): Promise<CategoryRow> {
  // Parsed before the transaction opens, so a bad body never starts one.
  const values = parseBody(categorySchema, body)
  return mapCategoryRow(await inTransaction((tx) => insertCategory(tx, values, getCurrentUser())))
}

/**
 * The archived test is part of the update itself, so a category archived a moment earlier matches
 * no row and gives 404. Archiving twice fails the same way.
 */
const changeCategory = (id: number, values: Partial<Category>): Promise<Category> =>
  getDataSource()
    .updateTable("categories")
    .set({ ...values, updated_at: sql`now()` })
    .where("id", "=", id)
    .where("is_archived", "=", false)
    .returningAll()
    .executeTakeFirstOrThrow(categoryNotFound)

export async function renameCategory(id: number, body: unknown): Promise<CategoryRow> {
  // Checked ahead of parsing, so an archived category answers 404 even when the new name is
  // invalid too.
  if ((await getCategory(id)).is_archived) throw categoryNotFound()
  return mapCategoryRow(
    await refuseDuplicates(changeCategory(id, parseBody(categorySchema, body)), nameTaken()),
  )
}

/** Its products go on naming it. */
export async function archiveCategory(id: number): Promise<{ archived: true }> {
  await changeCategory(id, { is_archived: true })
  return { archived: true }
}
