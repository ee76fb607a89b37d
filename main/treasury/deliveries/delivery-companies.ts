/*
 * Lists, creates, edits and archives the companies that carry deliveries. Input passes through one
 * schema, which tidies the phones and turns them into the JSON text that the table stores; toView
 * parses them again on the way out. Reads and changes alike end in toView, which answers 404 when
 * the query gave no row. Changes therefore need no lookup beforehand: the state they require is
 * part of their condition.
 */
import { sql } from "kysely"
import { z } from "zod"
import { notFound } from "../../../common/business-error.ts"
import {
  type DeliveryCompanyView,
  MAX_ADDRESS,
  MAX_NAME,
  MAX_PHONE,
} from "../../../common/treasury/deliveries.ts"
import { getDataSource } from "../../database/data-source.ts"
import type { DeliveryCompany, Filled } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { getCurrentUser, stampOf } from "../../identity/acting-user.ts"
import { matchingSearch } from "../../service-access/rest/list-filters.ts"
import { optionalText, parseBody, requiredText } from "../../service-access/rest/request-values.ts"

const MAX_PHONES = 10

/** Each once, without the blanks around it. */
const normalizePhones = (phones: (string | number)[]) => [
  ...new Set(phones.map((phone) => String(phone).trim()).filter(Boolean)),
]

/**
 * Used for a value that is no list and for a list holding something other than strings and
 * numbers.
 */
const NO_LIST = "Los teléfonos deben ser una lista."
/**
 * The phones are trimmed and freed of duplicates before they are counted, so eleven entries with
 * one repeated still pass. Turning them into JSON comes last, since the checks before it need the
 * list: [" 300 ", "", "300", "311"] is stored as ["300","311"].
 */
const companySchema = z.object({
  name: requiredText("El nombre es obligatorio.").max(
    MAX_NAME,
    `El nombre no puede superar ${MAX_NAME} caracteres.`,
  ),
  address: optionalText("La dirección").refine(
    (address) => !address || address.length <= MAX_ADDRESS,
    `La dirección no puede superar ${MAX_ADDRESS} caracteres.`,
  ),
  phones: z
    .array(z.union([z.string(), z.number()], NO_LIST), NO_LIST)
    .transform(normalizePhones)
    .refine((phones) => phones.length <= MAX_PHONES, `Máximo ${MAX_PHONES} teléfonos.`)
    .refine(
      (phones) => phones.every((phone) => phone.length <= MAX_PHONE),
      `Cada teléfono no puede superar ${MAX_PHONE} caracteres.`,
    )
    .transform((phones) => JSON.stringify(phones)),
} satisfies Filled<DeliveryCompany>)

/**
 * Accepts undefined so that a query for a single row can be passed straight in.
 */
function toView(company: DeliveryCompany | undefined): DeliveryCompanyView {
  if (!company) throw notFound("Empresa de domicilios no encontrada.")
  return { ...company, phones: JSON.parse(company.phones) }
}

export async function listDeliveryCompanies(query: Record<string, unknown>): Promise<DeliveryCompanyView[]> {
  // Archived companies are left out unless the parameter is exactly "true". The id settles the
  // order of companies with equal names.
  const companies = await getDataSource()
    .selectFrom("delivery_companies")
    .selectAll()
    .$if(query.include_archived !== "true", (rows) => rows.where("is_archived", "=", false))
    .where(matchingSearch(query, ["name"]))
    .orderBy("name")
    .orderBy("id")
    .execute()
  return companies.map(toView)
}

export const getDeliveryCompany = async (id: number) =>
  toView(
    await getDataSource()
      .selectFrom("delivery_companies")
      .selectAll()
      .where("id", "=", id)
      .executeTakeFirst(),
  )

export async function createDeliveryCompany(body: unknown) {
  // The body is checked before the transaction opens, so a refused one costs no database work.
  const company = { ...parseBody(companySchema, body), ...stampOf(getCurrentUser()) }
  return toView(
    await inTransaction((tx) =>
      tx.insertInto("delivery_companies").values(company).returningAll().executeTakeFirst(),
    ),
  )
}

/** A company in the other state counts as missing. */
const changeCompany = async (id: number, { archived = false }, values: Partial<DeliveryCompany>) =>
  toView(
    await getDataSource()
      .updateTable("delivery_companies")
      .set({ ...values, updated_at: sql<Date>`now()` })
      .where("id", "=", id)
      .where("is_archived", "=", archived)
      .returningAll()
      .executeTakeFirst(),
  )

/**
 * The body is checked against the full schema, so name and phones must be sent with every edit. An
 * archived company cannot be edited until it is brought back.
 */
export const updateDeliveryCompany = (id: number, body: unknown) =>
  changeCompany(id, { archived: false }, parseBody(companySchema, body))

export async function setDeliveryCompanyArchived(
  id: number,
  archived: boolean,
): Promise<{ archived: boolean }> {
  // Asks for the opposite state: archiving matches only an active company. Repeating the call
  // finds no row and ends in 404, and of two calls at once only one succeeds.
  await changeCompany(id, { archived: !archived }, { is_archived: archived })
  return { archived }
}
