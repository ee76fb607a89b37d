import { sql } from "kysely"
import { BusinessError } from "../../common/business-error.ts"
import type { TicketSettingType } from "../../common/enumerations.ts"
import type { DataSource, Tx } from "../database/data-source.ts"
import { highestNumberUnder } from "../database/highest-number.ts"
import { noteLocks } from "../database/row-locks.ts"
import type { TicketSetting } from "../database/tables.ts"

/** Where the documents of a series keep their numbers. Purchase payments are not searched: their counter is enough. */
const COLUMNS = {
  ORDER: "sale_invoices.ticket_number",
  SALE: "sale_invoices.sale_number",
  // Both kinds of note live in one table, under one unique number.
  CREDIT_NOTE: "credit_notes.note_number",
  DEBIT_NOTE: "credit_notes.note_number",
  PURCHASE: "purchases.purchase_number",
  PURCHASE_PAYMENT: null,
} as const satisfies Record<TicketSettingType, unknown>

/** What a series can hold; an imported number may be larger. */
const HIGHEST_COUNTER = 2_147_483_647

const missingSeries = {
  ORDER: "No se encontró configuración para el tipo de ticket: ORDER",
  SALE: "No se encontró configuración para el tipo de ticket: SALE",
  CREDIT_NOTE: "No se encontró configuración para notas crédito",
  DEBIT_NOTE: "No se encontró configuración para notas débito",
}

/** The number that the series gives next: it steps over those that exist (imported documents, a restored counter). */
export async function nextNumber(
  source: DataSource | Tx,
  { ticket_type, prefix, current_number }: Pick<TicketSetting, "ticket_type" | "prefix" | "current_number">,
): Promise<number> {
  const column = COLUMNS[ticket_type]
  return column
    ? Math.max(current_number, (await highestNumberUnder(source, column, prefix)) + 1)
    : current_number
}

/**
 * Takes the next number of a series. An operation that fails gives its number back: the series is held until its
 * transaction ends.
 */
export async function takeNumber(tx: Tx, series: keyof typeof missingSeries): Promise<string> {
  const row = await tx
    .selectFrom("ticket_settings")
    .select(["id", "ticket_type", "prefix", "current_number"])
    .where("ticket_type", "=", series)
    .orderBy("id")
    .limit(1)
    .forNoKeyUpdate()
    .executeTakeFirst()
  if (!row) throw new BusinessError(missingSeries[series])
  noteLocks(tx, "ticket_settings", [row.id])
  const number = await nextNumber(tx, row)
  await tx
    .updateTable("ticket_settings")
    .set({ current_number: Math.min(number + 1, HIGHEST_COUNTER), updated_at: sql<Date>`now()` })
    .where("id", "=", row.id)
    .execute()
  return `${row.prefix}-${number}`
}
