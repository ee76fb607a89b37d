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

/** The next id is one above the highest, or 1 in an empty table. */
export async function resetSequence(source: DataSource, table: keyof Database): Promise<void> {
  await sql`
    select setval(pg_get_serial_sequence(${table}, 'id'), greatest(max(id), 0) + 1, false)
    from ${sql.table(table)}`.execute(source)
}

export async function countRows<Table extends keyof Database>(tables: readonly Table[]) {
  const counts = tables.map((table) => sql`(select count(*) from ${sql.table(table)}) as ${sql.id(table)}`)
  const { rows } = await sql<Record<Table, number>>`select ${sql.join(counts)}`.execute(getDataSource())
  return rows[0]!
}
