import { sql } from "kysely"
import { BusinessError } from "../../common/business-error.ts"
import { getDataSource, type Tx } from "./data-source.ts"
import type { Migration } from "./migration.ts"
import { migrations } from "./migrations/index.ts"

/** What the database, which was migrated before, lacks of the list. */
export async function findPendingMigrations(list: Record<string, Migration> = migrations) {
  const { rows } = await sql<{ name: string }>`select name from schema_migrations`.execute(getDataSource())
  const applied = new Set(rows.map(({ name }) => name))
  if (rows.some(({ name }) => !Object.hasOwn(migrations, name) && !Object.hasOwn(list, name)))
    throw new BusinessError(
      "Los datos son de una versión más nueva de Tendalix. Descomprime esa versión encima de esta carpeta y ábrela.",
    )
  return Object.entries(list).filter(([name]) => !applied.has(name))
}

/**
 * Applies what the database lacks of the list, in its order, and answers the names. Each migration stands alone:
 * when one fails, those before it stay and the next start goes on from there.
 */
export async function applyMigrations(list?: Record<string, Migration>): Promise<string[]> {
  const dataSource = getDataSource()
  await sql`
    create table if not exists schema_migrations (
      name text primary key,
      ordering_number bigint not null,
      applied_at timestamptz not null default now()
    )`.execute(dataSource)
  const pending = await findPendingMigrations(list)
  for (const [name, migration] of pending) {
    await dataSource.transaction().execute(async (tx) => {
      await migration.up(tx)
      await sql`insert into schema_migrations values (${name}, ${name.slice(-13)})`.execute(tx)
    })
  }
  return pending.map(([name]) => name)
}

/**
 * Lets `fill` work on the schema as it stood after that migration, and takes what it wrote through the later ones. The
 * tables must be empty: going back drops what is newer.
 */
export async function onSchemaAfter(name: string, tx: Tx, fill: () => Promise<void>): Promise<void> {
  const later = Object.values(migrations).slice(Object.keys(migrations).indexOf(name) + 1)
  for (const { down } of later.toReversed()) await down(tx)
  await fill()
  // The shop's tables have just been filled, and without statistics a large one would take for ever.
  if (later.length > 0) await sql`analyze`.execute(tx)
  for (const { up } of later) await up(tx)
}
