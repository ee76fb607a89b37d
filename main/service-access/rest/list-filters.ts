import { type Expression, type RawBuilder, type SqlBool, sql } from "kysely"
import { parseDateParameter, parseDateRange } from "./date-range.ts"

type Query = Record<string, unknown>

const EVERY_ROW = sql<SqlBool>`true`

/** Rows created on the business days from `date_from` to `date_to`; an end without a start bounds nothing. */
export function createdWithin({ date_from, date_to }: Query): Expression<SqlBool> {
  if (!date_from) return EVERY_ROW
  const { dateStart, dateEnd } = parseDateRange(parseDateParameter(date_from), parseDateParameter(date_to))
  return date_to ? sql`created_at between ${dateStart} and ${dateEnd}` : sql`created_at >= ${dateStart}`
}

/** "rodriguez" finds Rodríguez, as where the till picks a customer. */
const withoutAccents = (text: RawBuilder<unknown>) =>
  sql`translate(${text}, 'áéíóúüñÁÉÍÓÚÜÑ', 'aeiouunAEIOUUN')`

/** Rows that hold the text of `search` in any of the columns, whatever its case and accents. */
export function matchingSearch({ search }: Query, columns: string[]): Expression<SqlBool> {
  if (typeof search !== "string" || !search) return EVERY_ROW
  const pattern = withoutAccents(sql`${`%${search}%`}`)
  const tests = columns.map((column) => sql`${withoutAccents(sql.ref(column))} ilike ${pattern}`)
  return sql`(${sql.join(tests, sql` or `)})`
}
