import { Kysely, PostgresDialect, sql, type Transaction } from "kysely"
import pg from "pg"
import { getDataFolder } from "../../platform/storage/data-folder.ts"
import { connectOrRevive, endVanishedConnections, noteSocketFailure } from "./lost-database.ts"
import { PreparingClient } from "./prepared-statements.ts"
import type { Database } from "./tables.ts"

export type DataSource = Kysely<Database>
export type Tx = Transaction<Database>

const { builtins } = pg.types
const types = new pg.TypeOverrides()
types.setTypeParser(builtins.NUMERIC, Number)
types.setTypeParser(builtins.INT8, Number)
types.setTypeParser(builtins.DATE, (text: string) => text)

let open: { dataSource: DataSource; address: string } | undefined

function describeMissingDatabaseUrl(): string {
  let dataFolder: string
  try {
    dataFolder = getDataFolder()
  } catch {
    return "DATABASE_URL no está configurado"
  }
  return `DATABASE_URL no está configurado.

Ejecuta el instalador incluido:
  bash installer/install.sh   (Mac, Linux, o Git Bash en Windows)

O crea manualmente el archivo:
${dataFolder}/.env

con el contenido:
DATABASE_URL=postgresql://tendalix:CLAVE@localhost:5432/tendalix_prod

Luego cierra y vuelve a abrir la aplicación.`
}

/** The one data source of the process; built from the current address at first use. */
export function getDataSource(): DataSource {
  if (!open) {
    const address = process.env.DATABASE_URL
    if (!address) throw new Error(describeMissingDatabaseUrl())
    const pool = new pg.Pool({ connectionString: address, types, Client: PreparingClient, max: 20 })
    // An idle connection that the server ends must not end the process; the next query opens another.
    pool.on("error", (error) => console.error("[DB] Conexión inactiva perdida:", error.message))
    // The pool does not listen to one that is in use. There the query that fails tells whoever asked.
    pool.on("connect", (client) => client.on("error", noteSocketFailure))
    endVanishedConnections(pool, address)
    const dialect = new PostgresDialect({
      pool: { connect: () => connectOrRevive(pool), end: () => pool.end() },
    })
    open = { dataSource: new Kysely<Database>({ dialect }), address }
  }
  return open.dataSource
}

/** The data source with its connection proven; a changed address replaces the one that was open. */
export async function openDataSource(): Promise<DataSource> {
  const address = process.env.DATABASE_URL
  if (!address) throw new Error(describeMissingDatabaseUrl())
  if (open && open.address !== address) await closeDataSource()
  const dataSource = getDataSource()
  await sql`select 1`.execute(dataSource)
  return dataSource
}

/** The next use builds a new data source from the address of that moment. */
export async function closeDataSource(): Promise<void> {
  const closing = open
  open = undefined
  await closing?.dataSource.destroy()
}
