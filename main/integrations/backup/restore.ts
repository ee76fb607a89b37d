import { sql } from "kysely"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import { applySeeds } from "../../database/essential-seeds.ts"
import { onSchemaAfter } from "../../database/migrator.ts"
import { inTransaction } from "../../database/transaction.ts"
import type { CurrentUser } from "../../identity/acting-user.ts"
import { forgetChanges } from "../../service-access/rest/done-once.ts"
import { rearmAlerts } from "../alerts/alert-scheduler.ts"
import { endAllSessions } from "../end-sessions.ts"
import { forgetWayBack } from "../way-back.ts"
import { insertionOf, leapAhead, type Row } from "../whole-rows.ts"
import { ARCHIVED_TABLES, type ArchivedTable, schemaOf } from "./archive-format.ts"
import { damaged, type OpenArchive } from "./archive-reader.ts"
import { generateBackup, type StoredBackup } from "./backups.ts"
import { readTableInfo } from "./table-info.ts"

interface RestoreSummary {
  totalRows: number
  perTable: { table: ArchivedTable; inserted: number }[]
}

const ALL_TABLES = sql.join(ARCHIVED_TABLES.map((table) => sql.table(table)))

/** The database's codes for values that no column takes, and for rows that break a rule. */
const UNFIT_ROWS = /^2[23]/

/** Puts the archive in the place of the shop, whole or not at all, after a snapshot of what was there. */
export async function executeRestore(
  archive: OpenArchive,
  user: CurrentUser,
): Promise<{ snapshot: string; summary: RestoreSummary }> {
  let snapshot: StoredBackup | undefined
  const perTable = await replaceShop(archive, async () => {
    // On another connection, so that a rollback keeps its row in the log.
    snapshot ??= await generateBackup(user, "pre-restore")
  })
  const totalRows = perTable.reduce((total, { inserted }) => total + inserted, 0)
  return { snapshot: snapshot!.name, summary: { totalRows, perTable } }
}

/** `begin` finds the shop as it was, and nobody else writes any more, not even another program. */
export async function replaceShop(
  archive: OpenArchive,
  begin: (tx: Tx) => Promise<void>,
): Promise<RestoreSummary["perTable"]> {
  const perTable = await inTransaction(async (tx) => {
    await sql`lock table ${ALL_TABLES} in exclusive mode`.execute(tx)
    await begin(tx)
    await sql`set local timezone = 'UTC'`.execute(tx)
    // A change that the restore takes back is no longer done.
    await sql`truncate ${ALL_TABLES}, request_keys cascade`.execute(tx)
    const isArchived = (table: ArchivedTable) => archive.manifest.tables.some(({ name }) => name === table)
    const filled: RestoreSummary["perTable"] = []
    await onSchemaAfter(schemaOf(archive.manifest), tx, async () => {
      for (const table of ARCHIVED_TABLES) {
        // What the archive lacks may not exist yet.
        const inserted = isArchived(table) ? await fillTable(tx, table, archive) : 0
        filled.push({ table, inserted })
      }
    })
    for (const table of ARCHIVED_TABLES) if (!isArchived(table)) await leapAhead(tx, table)
    await forgetWayBack(tx)
    // Before the commit: a power cut right after it would leave tokens that name other people.
    endAllSessions()
    return filled
  })
  forgetChanges()
  // The shop stands whatever becomes of this; the next start seeds again.
  await settleIn().catch((error) => console.error("[backup] Tras la restauración:", error))
  return perTable
}

async function settleIn(): Promise<void> {
  await applySeeds()
  await sql`analyze ${ALL_TABLES}`.execute(getDataSource())
  await rearmAlerts()
}

const fillTable = (tx: Tx, table: ArchivedTable, archive: OpenArchive): Promise<number> =>
  insertRows(tx, table, archive).catch((error) => {
    throw UNFIT_ROWS.test(error.code) ? damaged(table, error) : error
  })

async function insertRows(tx: Tx, table: ArchivedTable, archive: OpenArchive): Promise<number> {
  // A migration that is taken back may put rows of its day into the empty table.
  await sql`delete from ${sql.table(table)}`.execute(tx)
  const { colNames, selfRefCols, notNullDefaults } = await readTableInfo(tx, table)
  const firstPass = colNames.filter((column) => !selfRefCols.includes(column))
  const defaults = Object.entries(notNullDefaults)
  const links: Row[] = []
  let inserted = 0
  for await (const rows of archive.chunksOf(table)) {
    for (const row of rows) {
      for (const [column, value] of defaults) if (row[column] === undefined) row[column] = value
      if (selfRefCols.some((column) => row[column] != null))
        links.push(Object.fromEntries(["id", ...selfRefCols].map((column) => [column, row[column]])))
    }
    await insertionOf(table, firstPass, rows).execute(tx)
    inserted += rows.length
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
