import { type Expression, sql } from "kysely"

type AsText<Value> = Value extends Date ? string : Value

/** The row as it travels: every moment as ISO 8601 text, on the bridge as over HTTP. */
export const withIsoMoments = <Row extends object>(row: Row) =>
  Object.fromEntries(
    Object.entries(row).map(([name, value]) => [name, value instanceof Date ? value.toISOString() : value]),
  ) as { [Name in keyof Row]: AsText<Row[Name]> }

/** The same text, written by the database: a list of thousands would spend most of its time on a Date for each. */
export const isoTextOf = (moment: Expression<unknown>) =>
  sql<string>`to_char(${moment} at time zone 'UTC', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"')`
