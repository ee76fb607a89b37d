import { buffer } from "node:stream/consumers"
import { sql } from "kysely"
import { fromBufferPromise } from "yauzl"
import { ZipFile } from "yazl"
import { getDataSource } from "../../main/database/data-source.ts"
import { ARCHIVED_TABLES } from "../../main/integrations/backup/archive-format.ts"

/** The texts of a ZIP file by their names, in its order. */
export async function unzip(bytes: Uint8Array): Promise<Record<string, string>> {
  const zip = await fromBufferPromise(Buffer.from(bytes))
  const entries: Record<string, string> = {}
  for await (const entry of zip.eachEntry()) {
    entries[entry.fileName] = (await buffer(await zip.openReadStreamPromise(entry))).toString()
  }
  return entries
}

/** Without compression, so that a test can find a text among the bytes. What is undefined is left out. */
export function zip(entries: Record<string, string | undefined>): Promise<Buffer> {
  const file = new ZipFile()
  for (const [name, text] of Object.entries(entries)) {
    if (text !== undefined) file.addBuffer(Buffer.from(text), name, { compress: false })
  }
  file.end()
  return buffer(file.outputStream)
}

/** A checksum of each table that a backup holds: two shops with equal ones have equal rows. */
export async function fingerprintShop(): Promise<Record<string, string>> {
  const sums = ARCHIVED_TABLES.map(
    (table) => sql`(
      select count(*) || ':' || coalesce(sum(hashtextextended(t::text, 0)), 0) from ${sql.table(table)} t
    ) as ${sql.id(table)}`,
  )
  return (await sql<Record<string, string>>`select ${sql.join(sums)}`.execute(getDataSource())).rows[0]!
}
