/*
 * Reads and changes the single company of an installation. Both ways out pass through one mapper,
 * so a read and a change answer with the same fields. A change is checked by a schema in which
 * every field is optional, and only the fields present in the body reach the update.
 */
import { sql } from "kysely"
import { z } from "zod"
import type { CompanyRecord } from "../../../common/access/business.ts"
import { roundMoney } from "../../../common/amounts.ts"
import { BusinessError, notFound } from "../../../common/business-error.ts"
import { getDataSource } from "../../database/data-source.ts"
import type { Company, Filled } from "../../database/tables.ts"
import { parseBody, requiredText, textOrNull } from "../../service-access/rest/request-values.ts"

const NOT_FOUND = "No se encontró información de la empresa"
const AMOUNT_WRONG = "break_even_amount debe ser un número mayor o igual a 0"
const PERIOD_WRONG = "break_even_period_days debe ser un entero entre 1 y 30"

/** The business: an installation has one. */
export const readCompany = () =>
  getDataSource().selectFrom("companies").selectAll().orderBy("id").limit(1).executeTakeFirst()

export async function getCompanyLocal(): Promise<CompanyRecord> {
  const company = await readCompany()
  if (!company) throw notFound(NOT_FOUND)
  return mapCompanyRow(company)
}

/**
 * Fields are copied by name, so a column added to the table stays out of the answers until it is
 * listed here.
 */
const mapCompanyRow = (company: Company): CompanyRecord => ({
  id: company.id,
  name: company.name,
  document_number: company.document_number,
  address: company.address,
  email: company.email,
  phone_number: company.phone_number,
  break_even_amount: company.break_even_amount,
  break_even_period_days: company.break_even_period_days,
})

/**
 * Absent and empty differ: an absent field stays undefined and its column is not updated, while an
 * empty email is stored as null. The two numbers are coerced first, so "26" is accepted and "mil"
 * becomes NaN and is refused. Coercion also turns null and "" into 0, which the amount accepts and
 * the period refuses, as it starts at 1.
 */
const changesSchema = z.object({
  name: requiredText("El nombre del negocio es obligatorio").optional(),
  document_number: textOrNull("El documento").optional(),
  address: textOrNull("La dirección").optional(),
  email: textOrNull("El correo").optional(),
  phone_number: textOrNull("El teléfono").optional(),
  break_even_amount: z.coerce.number(AMOUNT_WRONG).min(0, AMOUNT_WRONG).transform(roundMoney).optional(),
  break_even_period_days: z.coerce
    .number(PERIOD_WRONG)
    .int(PERIOD_WRONG)
    .min(1, PERIOD_WRONG)
    .max(30, PERIOD_WRONG)
    .optional(),
} satisfies Filled<Company, "owner_id" | "balance">)

/** Changes the fields that the body names and leaves the others as they are. */
export async function updateCompany(id: number | undefined, body: unknown): Promise<CompanyRecord> {
  // The body is checked before the id, so a wrong body is reported even when the company doesn't
  // exist.
  const changes = parseBody(changesSchema, body)
  // An undefined or zero id skips the query and ends in the same error as an id that matches no
  // row.
  const company =
    id &&
    (await getDataSource()
      .updateTable("companies")
      .set({ ...changes, updated_at: sql<Date>`now()` })
      .where("id", "=", id)
      .returningAll()
      .executeTakeFirst())
  if (!company) throw new BusinessError(NOT_FOUND, { status: 500 })
  return mapCompanyRow(company)
}
