import { Kysely, PostgresDialect, type Transaction } from "kysely"
import pg from "pg"
import type { Database } from "./tables.ts"

export type DataSource = Kysely<Database>
export type Tx = Transaction<Database>

const { builtins } = pg.types
const types = new pg.TypeOverrides()
types.setTypeParser(builtins.NUMERIC, Number)
types.setTypeParser(builtins.INT8, Number)
types.setTypeParser(builtins.DATE, (text: string) => text)

let open: { dataSource: DataSource; address: string } | undefined

export function describeMissingDatabaseUrl(): string {
  return "DATABASE_URL no está configurado"
}

/** The one data source of the process; built from the current address at first use. */
export function getDataSource(): DataSource {
  if (!open) {
    const address = process.env.DATABASE_URL
    if (!address) throw new Error(describeMissingDatabaseUrl())
    const pool = new pg.Pool({ connectionString: address, types, max: 20 })
    // An idle connection that the server ends must not end the process; the next query opens another.
    pool.on("error", (error) => console.error("[DB] Conexión inactiva perdida:", error.message))
    open = { dataSource: new Kysely<Database>({ dialect: new PostgresDialect({ pool }) }), address }
  }
  return open.dataSource
}

export async function closeDataSource(): Promise<void> {
  const closing = open
  open = undefined
  await closing?.dataSource.destroy()
}
