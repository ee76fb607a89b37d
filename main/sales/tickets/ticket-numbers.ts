import { type RawBuilder, sql } from "kysely"
import { BusinessError } from "../../../common/business-error.ts"
import type { TicketSettingType } from "../../../common/enumerations.ts"
import { compiledOnce } from "../../database/compiled-once.ts"
import type { DataSource, Tx } from "../../database/data-source.ts"
import { noteLocks } from "../../database/row-locks.ts"
import type { TicketSetting } from "../../database/tables.ts"
import { highestNumber, highestNumberUnder } from "./highest-number.ts"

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
  PURCHASE: "Configuración de consecutivo de compras no encontrada (TicketSettingType.PURCHASE)",
  PURCHASE_PAYMENT: "Configuración de consecutivo de abonos a compras no encontrada (PURCHASE_PAYMENT)",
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

type Series = keyof typeof missingSeries

const idOf = (series: Series) =>
  sql<number>`(select min(id) from ticket_settings where ticket_type = ${series})`

const setCounter = (tx: Tx, series: Series, next: RawBuilder<number>) =>
  tx
    .updateTable("ticket_settings")
    .set({ current_number: sql<number>`least(${next}, ${HIGHEST_COUNTER})`, updated_at: sql<Date>`now()` })
    .where("id", "=", idOf(series))

function highestInUse(series: Series) {
  const column = COLUMNS[series]
  return column ? highestNumber(column, sql.ref<string>("ticket_settings.prefix")) : sql<number>`0`
}

/** Every till waits here, so one statement locks the series, counts on and looks whether that was enough. */
const counter = (series: Series) =>
  compiledOnce((tx) =>
    setCounter(tx, series, sql`current_number::bigint + 1`)
      .returning(["id", "ticket_type", "prefix"])
      .returning(sql<number>`current_number - 1`.as("current_number"))
      .returning(highestInUse(series).as("highest")),
  )

const COUNTERS = {
  ORDER: counter("ORDER"),
  SALE: counter("SALE"),
  CREDIT_NOTE: counter("CREDIT_NOTE"),
  DEBIT_NOTE: counter("DEBIT_NOTE"),
  PURCHASE: counter("PURCHASE"),
  PURCHASE_PAYMENT: counter("PURCHASE_PAYMENT"),
}

/** For work that takes its numbers only after it has locked what comes later in the order of locks. */
export async function lockSeries(tx: Tx, series: Series): Promise<void> {
  const row = await tx
    .selectFrom("ticket_settings")
    .select("id")
    .where("id", "=", idOf(series))
    .forNoKeyUpdate()
    .executeTakeFirst()
  if (row) noteLocks(tx, "ticket_settings", [row.id])
}

/**
 * Takes the next number of a series. An operation that fails gives its number back: the series is held until its
 * transaction ends.
 */
export async function takeNumber(tx: Tx, series: Series): Promise<string> {
  const [row] = await COUNTERS[series](tx, {})
  if (!row) throw new BusinessError(missingSeries[series])
  noteLocks(tx, "ticket_settings", [row.id])
  if (row.highest < row.current_number) return `${row.prefix}-${row.current_number}`

  // That look is from before the wait for the lock: a counter that is behind needs a new one.
  const number = await nextNumber(tx, row)
  await setCounter(tx, series, sql`${number + 1}::numeric`).execute()
  return `${row.prefix}-${number}`
}
