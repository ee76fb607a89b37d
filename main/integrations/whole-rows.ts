import { sql } from "kysely"
import { type DataSource, getDataSource } from "../database/data-source.ts"
import type { Database } from "../database/tables.ts"

// Rows that come from another database and keep their ids.

export type Row = Record<string, unknown>

/** One parameter carries all the rows, however many; the database reads each value as its column's type. */
export function insertionOf(table: keyof Database, columns: readonly string[], rows: readonly Row[]) {
  const names = sql.join(columns.map((column) => sql.id(column)))
  return sql`
    insert into ${sql.table(table)} (${names})
    select ${names} from json_populate_recordset(null::${sql.table(table)}, ${JSON.stringify(rows)})`
}

/**
 * The next id is above every one that was ever given. Tills remember ids of rows that are gone, and what still names one
 * of them must never meet another row. A new machine doesn't know how many there were, so the clock counts too: it
 * gains a number each second, and no shop writes that fast for long.
 */
export async function leapAhead(source: DataSource, table: keyof Database): Promise<void> {
  const sequence = sql`pg_get_serial_sequence(${table}, 'id')::regclass`
  const seconds = sql`extract(epoch from now() - timestamptz '2020-01-01')::bigint`
  await sql`
    select setval(${sequence}, greatest(max(id), pg_sequence_last_value(${sequence}), ${seconds}))
    from ${sql.table(table)}`.execute(source)
}

/** How far the ids have come, for a schema that is made anew. */
export async function readGivenIds(): Promise<Row[]> {
  const { rows } = await sql<Row>`
    select sequencename as name, last_value as last from pg_sequences
    where schemaname = 'public' and last_value is not null`.execute(getDataSource())
  return rows
}

/** 0 where none was given yet. */
export async function readLastId(table: keyof Database): Promise<number> {
  const { rows } = await sql<{ last: number | null }>`
    select pg_sequence_last_value(pg_get_serial_sequence(${table}, 'id')::regclass) as last`.execute(
    getDataSource(),
  )
  return rows[0]!.last ?? 0
}

export const goOnFrom = (given: Row[]) =>
  sql`
    select setval(to_regclass(quote_ident(name)), last)
    from json_to_recordset(${JSON.stringify(given)}) as given (name text, last bigint)`.execute(
    getDataSource(),
  )

export async function countRows<Table extends keyof Database>(tables: readonly Table[]) {
  const counts = tables.map((table) => sql`(select count(*) from ${sql.table(table)}) as ${sql.id(table)}`)
  const { rows } = await sql<Record<Table, number>>`select ${sql.join(counts)}`.execute(getDataSource())
  return rows[0]!
}
