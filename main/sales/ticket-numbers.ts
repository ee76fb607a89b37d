import { sql } from "kysely"
import { BusinessError } from "../../common/business-error.ts"
import type { TicketSettingType } from "../../common/enumerations.ts"
import type { Tx } from "../database/data-source.ts"
import { highestNumberUnder } from "../database/highest-number.ts"
import { noteLocks } from "../database/row-locks.ts"

const COLUMNS = {
  ORDER: "sale_invoices.ticket_number",
  SALE: "sale_invoices.sale_number",
  // Both kinds of note live in one table, under one unique number.
  CREDIT_NOTE: "credit_notes.note_number",
  DEBIT_NOTE: "credit_notes.note_number",
} as const satisfies Partial<Record<TicketSettingType, unknown>>

/** What a series can hold; an imported number may be larger. */
const HIGHEST_COUNTER = 2_147_483_647

const missingSeries = {
  ORDER: "No se encontró configuración para el tipo de ticket: ORDER",
  SALE: "No se encontró configuración para el tipo de ticket: SALE",
  CREDIT_NOTE: "No se encontró configuración para notas crédito",
  DEBIT_NOTE: "No se encontró configuración para notas débito",
}

/**
 * Takes the next number of a series. It steps over numbers that exist already (imported documents, a restored
 * counter), and an operation that fails gives its number back: the series is held until its transaction ends.
 */
export async function takeNumber(tx: Tx, series: keyof typeof COLUMNS): Promise<string> {
  const row = await tx
    .selectFrom("ticket_settings")
    .select(["id", "prefix", "current_number"])
    .where("ticket_type", "=", series)
    .orderBy("id")
    .limit(1)
    .forNoKeyUpdate()
    .executeTakeFirst()
  if (!row) throw new BusinessError(missingSeries[series])
  noteLocks(tx, "ticket_settings", [row.id])
  const column = COLUMNS[series]
  const number = Math.max(row.current_number, (await highestNumberUnder(tx, column, row.prefix)) + 1)
  await tx
    .updateTable("ticket_settings")
    .set({ current_number: Math.min(number + 1, HIGHEST_COUNTER), updated_at: sql<Date>`now()` })
    .where("id", "=", row.id)
    .execute()
  return `${row.prefix}-${number}`
}
