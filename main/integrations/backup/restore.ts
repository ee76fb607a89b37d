import { sql } from "kysely"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import { applySeeds } from "../../database/essential-seeds.ts"
import { inTransaction } from "../../database/transaction.ts"
import type { CurrentUser } from "../../identity/acting-user.ts"
import { forgetChanges } from "../../service-access/rest/done-once.ts"
import { rearmAlerts } from "../alerts/alert-scheduler.ts"
import { endAllSessions } from "../end-sessions.ts"
import { insertionOf, leapAhead, type Row } from "../whole-rows.ts"
import { ARCHIVED_TABLES, type ArchivedTable } from "./archive-format.ts"
import type { OpenArchive } from "./archive-reader.ts"
import { generateBackup, type StoredBackup } from "./backups.ts"
import { readTableInfo } from "./table-info.ts"

interface RestoreSummary {
  totalRows: number
  perTable: { table: ArchivedTable; inserted: number }[]
}

const ALL_TABLES = sql.join(ARCHIVED_TABLES.map((table) => sql.table(table)))

/** Puts the archive in the place of the shop, whole or not at all, after a snapshot of what was there. */
export async function executeRestore(
  archive: OpenArchive,
  user: CurrentUser,
): Promise<{ snapshot: string; summary: RestoreSummary }> {
  let snapshot: StoredBackup | undefined
  const perTable = await inTransaction(async (tx) => {
    // From here on nobody writes, not even another program: the snapshot misses nothing that the restore removes.
    await sql`lock table ${ALL_TABLES} in exclusive mode`.execute(tx)
    // On another connection, so that a rollback keeps its row in the log.
    snapshot ??= await generateBackup(user, "pre-restore")
    await sql`set local timezone = 'UTC'`.execute(tx)
    // A change that the restore takes back is no longer done.
    await sql`truncate ${ALL_TABLES}, request_keys cascade`.execute(tx)
    const filled: RestoreSummary["perTable"] = []
    for (const table of ARCHIVED_TABLES) filled.push({ table, inserted: await fillTable(tx, table, archive) })
    return filled
  })
  endAllSessions()
  forgetChanges()
  // The restore stands whatever becomes of this; the next start seeds again.
  await settleIn().catch((error) => console.error("[backup] Tras la restauración:", error))
  const totalRows = perTable.reduce((total, { inserted }) => total + inserted, 0)
  return { snapshot: snapshot!.name, summary: { totalRows, perTable } }
}

async function settleIn(): Promise<void> {
  await applySeeds()
  await sql`analyze ${ALL_TABLES}`.execute(getDataSource())
  await rearmAlerts()
}

async function fillTable(tx: Tx, table: ArchivedTable, archive: OpenArchive): Promise<number> {
  const { colNames, selfRefCols, notNullDefaults } = await readTableInfo(tx, table)
  const firstPass = colNames.filter((column) => !selfRefCols.includes(column))
  const defaults = Object.entries(notNullDefaults)
  const links: Row[] = []
  let inserted = 0
  // The database takes in one chunk while the next is parsed.
  let inserting: Promise<unknown> = Promise.resolve()
  try {
    for await (const rows of archive.chunksOf(table)) {
      for (const row of rows) {
        for (const [column, value] of defaults) if (row[column] === undefined) row[column] = value
        if (selfRefCols.some((column) => row[column] != null))
          links.push(Object.fromEntries(["id", ...selfRefCols].map((column) => [column, row[column]])))
      }
      const insertion = insertionOf(table, firstPass, rows)
      await inserting
      inserting = insertion.execute(tx)
      inserting.catch(() => {})
      inserted += rows.length
    }
  } finally {
    await inserting
  }
  if (links.length > 0) await linkRows(tx, table, selfRefCols, links)
  await leapAhead(tx, table)
  return inserted
}

/** A row can refer to one that comes later in the archive, so these references are written when all stand. */
async function linkRows(tx: Tx, table: ArchivedTable, columns: string[], links: Row[]): Promise<void> {
  const assignments = columns.map((column) => sql`${sql.id(column)} = ${sql.id("link", column)}`)
  await sql`
    update ${sql.table(table)} stored set ${sql.join(assignments)}
    from json_populate_recordset(null::${sql.table(table)}, ${JSON.stringify(links)}) link
    where stored.id = link.id`.execute(tx)
}
