import { type Insertable, sql } from "kysely"
import { getDataSource } from "../../main/database/data-source.ts"
import type { Database } from "../../main/database/tables.ts"

/**
 * Collects rows and writes each table's in one statement. Ids are given here, so that rows can refer to one
 * another before they exist; the tables are written in the order named, and must be empty of such ids.
 */
export async function openRowBuffer<Table extends keyof Database>(tables: readonly Table[]) {
  const buffers = new Map<Table, { lastId: number; rows: object[] }>()
  for (const table of tables) {
    const { rows } = await sql<{
      id: number
    }>`select coalesce(max(id), 0) as id from ${sql.table(table)}`.execute(getDataSource())
    buffers.set(table, { lastId: rows[0]!.id, rows: [] })
  }
  return {
    /** Every row of a table must name the same columns. Answers the row's id. */
    add<Name extends Table>(table: Name, row: Insertable<Database[Name]>): number {
      const buffer = buffers.get(table)!
      buffer.rows.push({ ...row, id: ++buffer.lastId })
      return buffer.lastId
    },
    async flush(): Promise<void> {
      for (const [table, buffer] of buffers) {
        const rows = buffer.rows.splice(0)
        if (!rows[0]) continue
        const columns = sql.join(Object.keys(rows[0]).map((column) => sql.ref(column)))
        await sql`
          with written as (
            insert into ${sql.table(table)} (${columns})
            select ${columns} from json_populate_recordset(null::${sql.table(table)}, ${JSON.stringify(rows)})
          )
          select setval(pg_get_serial_sequence(${table}, 'id'), ${buffer.lastId})`.execute(getDataSource())
      }
    },
  }
}

export type RowBuffer<Table extends keyof Database> = Awaited<ReturnType<typeof openRowBuffer<Table>>>
