import { Readable } from "node:stream"
import { sql } from "kysely"
import { ZipFile } from "yazl"
import { writeWhole } from "../../../platform/storage/atomic-file.ts"
import type { Tx } from "../../database/data-source.ts"
import { migrations } from "../../database/migrations/index.ts"
import { inSnapshot } from "../../database/transaction.ts"
import {
  ARCHIVED_TABLES,
  type ArchivedTable,
  BACKUP_ENTITIES,
  type BackupManifest,
  dataEntryOf,
  MANIFEST_ENTRY,
} from "./archive-format.ts"

const ROWS_PER_FETCH = 2000

interface Heading {
  name: string
  moment: Date
  author: BackupManifest["generated_by"]
}

/**
 * Writes every table, as it stood at one instant, into a new file that only its owner can read: it holds password
 * hashes. Tills go on selling meanwhile, and no more than a few thousand rows are in memory at a time.
 */
export const writeArchive = (path: string, { name, moment, author }: Heading): Promise<void> =>
  inSnapshot(async (tx) => {
    await sql`set local timezone = 'UTC'`.execute(tx)
    const tables = ARCHIVED_TABLES.map((table) => ({ name: table, entity: BACKUP_ENTITIES[table], count: 0 }))
    const manifest: BackupManifest = {
      version: 1,
      name,
      generated_at: moment.toISOString(),
      generated_by: author,
      last_migration: Object.keys(migrations).at(-1)!,
      tables,
    }
    await writeZip(path, [
      ...tables.map((table): Entry => [dataEntryOf(table.name), () => tableAsJson(tx, table)]),
      // Last, when the rows have been counted.
      [MANIFEST_ENTRY, () => [JSON.stringify(manifest, null, 2)]],
    ])
  })

type Entry = [name: string, readText: () => Iterable<string> | AsyncIterable<string>]

/** An entry is read only when those before it are written. */
async function writeZip(path: string, entries: Entry[]): Promise<void> {
  const zip = new ZipFile()
  const output = zip.outputStream as Readable
  // The library passes no failure on to its output, which would then wait for ever.
  const fail = (error: Error) => output.destroy(error)
  let reading: Readable | undefined
  zip.on("error", fail)
  for (const [name, readText] of entries) {
    zip.addReadStreamLazy(name, (begin) => {
      reading = Readable.from(readText(), { objectMode: false }).on("error", fail)
      begin(null, reading)
    })
  }
  zip.end()
  try {
    await writeWhole(path, output)
  } finally {
    reading?.destroy()
  }
}

/** The text of one indented list, in pieces; counts the rows as they pass. */
async function* tableAsJson(tx: Tx, table: { name: ArchivedTable; count: number }): AsyncGenerator<string> {
  await sql`declare archived no scroll cursor for select row_to_json(t) as row from ${sql.table(table.name)} t`.execute(
    tx,
  )
  for (;;) {
    const { rows } = await sql<{ row: object }>`fetch ${sql.lit(ROWS_PER_FETCH)} from archived`.execute(tx)
    if (rows.length === 0) break
    const list = JSON.stringify(
      rows.map(({ row }) => row),
      null,
      2,
    )
    yield (table.count === 0 ? "[" : ",") + list.slice(1, -2)
    table.count += rows.length
  }
  await sql`close archived`.execute(tx)
  yield table.count === 0 ? "[]" : "\n]"
}
