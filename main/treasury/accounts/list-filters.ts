import { type Expression, type SqlBool, sql } from "kysely"
import { invalidInput } from "../../../common/business-error.ts"
import { readDay } from "../../service-access/rest/request-values.ts"

type Query = Record<string, unknown>

const EVERY_ROW = sql<SqlBool>`true`

function localMoment(text: unknown, plainTime: string): Date {
  const day = readDay(text)
  if (!day) throw invalidInput("Formato de fecha inválido (YYYY-MM-DD)")
  return new Date(day.toZonedDateTime({ timeZone: Temporal.Now.timeZoneId(), plainTime }).epochMilliseconds)
}

/** Rows created from `date_from` to `date_to`, by this machine's clock; an end without a start bounds nothing. */
export function createdWithin({ date_from, date_to }: Query): Expression<SqlBool> {
  if (!date_from) return EVERY_ROW
  const start = localMoment(date_from, "00:00:00")
  return date_to
    ? sql`created_at between ${start} and ${localMoment(date_to, "23:59:59")}`
    : sql`created_at >= ${start}`
}

/** Rows that hold the text of `search` in any of the columns, in whichever letter case. */
export function matchingSearch({ search }: Query, columns: string[]): Expression<SqlBool> {
  if (typeof search !== "string" || !search) return EVERY_ROW
  const tests = columns.map((column) => sql`${sql.ref(column)} ilike ${`%${search}%`}`)
  return sql`(${sql.join(tests, sql` or `)})`
}
