import { writeFileSync } from "node:fs"
import { join } from "node:path"
import { sql } from "kysely"
import { beforeAll, expect, test, vi } from "vitest"
import { fillShop } from "../../../bench/shop/fill-shop.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { zip } from "../../../tests/support/archives.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { addCustomer, addUser } from "../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../database/data-source.ts"
import { initDataSource } from "../../database/init-data-source.ts"
import { migrations } from "../../database/migrations/index.ts"
import { holdEverything } from "../../database/restore-flag.ts"
import type { CurrentUser } from "../../identity/acting-user.ts"
import type { Row } from "../whole-rows.ts"
import { ARCHIVED_TABLES } from "./archive-format.ts"
import { parseBackupZip } from "./archive-reader.ts"
import { readBackupLog } from "./backups.ts"
import { executeRestore } from "./restore.ts"
import { buildRestorePreview } from "./restore-preview.ts"

/** Comes after all others, and does whatever a migration may do to a shop. */
vi.mock("../../database/migrations/index.ts", async (original) => {
  const { migrations } = await original<{ migrations: object }>()
  const { plainSql } = await import("../../database/migration.ts")
  const InventedForThisTest9999900000000 = plainSql(
    `alter table sale_invoices add channel text;
    update sale_invoices set channel = lower(ticket_type::text);
    alter table sale_invoices alter channel set not null;
    update app_settings set value = '{"margins":' || value || '}' where key = 'pos_margins';
    delete from app_settings where key = 'pos_margins_enabled';
    insert into categories (name, created_by) values ('Sin categoría', 'Tendalix');
    create table visits (id serial primary key, customer_id int references customers);
    insert into visits (customer_id) select id from customers`,
    `drop table visits;
    delete from categories where name = 'Sin categoría';
    update app_settings set value = value::json ->> 'margins' where key = 'pos_margins';
    insert into app_settings (key, value) values ('pos_margins_enabled', 'true') on conflict do nothing;
    alter table sale_invoices drop channel`,
  )
  return { migrations: { ...migrations, InventedForThisTest9999900000000 } }
})

useTestDatabase()
useFreshDataFolder()

const names = Object.keys(migrations)
/** The last one of the version whose archives don't name it. */
const FIRST = names.indexOf("AddRequestKeys1793300000000")
const started = new Date()
let ana: CurrentUser

beforeAll(async () => {
  await fillShop({ products: 30, customers: 5, tickets: 40, today: 10 })
  ana = await addUser()
  await initDataSource()
})

const rowsOf = async (table: string) =>
  (
    await sql<{ row: Row }>`select to_jsonb(t) as row from ${sql.table(table)} t`.execute(getDataSource())
  ).rows.map(({ row }) => row)

/** What was written today has other moments and ids each time. */
async function readShop() {
  const { rows } = await sql<{ name: string }>`
    select tablename as name from pg_tables where schemaname = 'public' and tablename not in
      ('schema_migrations', 'backup_logs', 'request_keys')`.execute(getDataSource())
  const withoutMoment = (_key: string, value: unknown) =>
    typeof value === "string" && /^\d{4}-\d\d-\d\dT/.test(value) && new Date(value) >= started ? "now" : value
  const shop = rows.map(async ({ name }) => {
    const texts = (await rowsOf(name)).map(({ id: _, ...row }) => JSON.stringify(row, withoutMoment))
    return [name, texts.toSorted()]
  })
  return Object.fromEntries(await Promise.all(shop))
}

/** Takes the shop back to where it stood then, and answers the backup of that day. */
async function goBackTo(position: number): Promise<Buffer> {
  for (const [name, { down }] of Object.entries(migrations)
    .slice(position + 1)
    .toReversed()) {
    await getDataSource().transaction().execute(down)
    await sql`delete from schema_migrations where name = ${name}`.execute(getDataSource())
  }
  const entries: Record<string, string> = {}
  const tables = []
  for (const name of ARCHIVED_TABLES) {
    const { rows } = await sql`select from pg_tables where tablename = ${name}`.execute(getDataSource())
    if (rows.length === 0) continue
    const content = await rowsOf(name)
    entries[`data/${name}.json`] = JSON.stringify(content)
    tables.push({ name, entity: name, count: content.length })
  }
  const last_migration = position > FIRST ? names[position] : undefined
  return zip({ ...entries, "manifest.json": JSON.stringify({ version: 1, tables, last_migration }) })
}

// The next migration is among them as soon as it stands in the list.
test.each(names.slice(FIRST + 1).toReversed())(
  "a backup from before %s restores as that shop would have been updated",
  async (name) => {
    const path = join(getDataFolder(), "respaldo.zip")
    writeFileSync(path, await goBackTo(names.indexOf(name) - 1))
    await initDataSource()
    const updated = await readShop()
    const logged = await readBackupLog()
    await addCustomer()

    using archive = await parseBackupZip(path)
    const { warnings } = await buildRestorePreview(archive.manifest)
    // A table that is made later joins `MADE_SINCE`.
    expect(warnings.filter((warning) => warning.includes("VACIARÁ"))).toEqual([])
    await holdEverything(() => executeRestore(archive, ana))
    expect(await readShop()).toEqual(updated)
    expect(await readBackupLog()).toEqual(expect.arrayContaining(logged))
  },
)
