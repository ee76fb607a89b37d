import { buffer } from "node:stream/consumers"
import { crc32 } from "node:zlib"
import { type Entry, openPromise, type ZipFile } from "yauzl"
import { z } from "zod"
import type { Row } from "../whole-rows.ts"
import {
  ARCHIVED_TABLES,
  type ArchivedTable,
  type BackupManifest,
  dataEntryOf,
  MANIFEST_ENTRY,
} from "./archive-format.ts"
import { readRowChunks } from "./row-chunks.ts"

/** It is read whole; a true one has a few kilobytes. */
const MOST_MANIFEST_BYTES = 2 ** 20

const KNOWN_ENTRIES = new Set([MANIFEST_ENTRY, ...ARCHIVED_TABLES.map(dataEntryOf)])

export interface OpenArchive extends Disposable {
  manifest: BackupManifest
  /** The rows of a table in chunks; none when the manifest does not list it. Damage may show only after the last. */
  chunksOf(table: ArchivedTable): AsyncGenerator<Row[]>
}

export async function parseBackupZip(path: string): Promise<OpenArchive> {
  const zip = await openPromise(path, { autoClose: false })
  try {
    const entries = new Map<string, Entry>()
    for await (const entry of zip.eachEntry()) {
      if (KNOWN_ENTRIES.has(entry.fileName)) entries.set(entry.fileName, entry)
    }
    const manifest = await readManifest(zip, entries.get(MANIFEST_ENTRY))
    return {
      manifest,
      async *chunksOf(table) {
        const listed = manifest.tables.find(({ name }) => name === table)
        if (!listed) return
        try {
          const entry = entries.get(dataEntryOf(table))
          if (!entry) throw new Error("the entry is absent")
          let count = 0
          for await (const rows of readRowChunks(bytesOf(zip, entry))) {
            count += rows.length
            if (rows.length > 0) yield rows
          }
          if (count !== listed.count) throw new Error(`${count} rows in place of ${listed.count}`)
        } catch (cause) {
          throw new Error(`El respaldo está incompleto o dañado: ${table}`, { cause })
        }
      },
      [Symbol.dispose]: () => zip.close(),
    }
  } catch (error) {
    zip.close()
    throw error
  }
}

/** The library inflates a changed digit without complaint. */
async function* bytesOf(zip: ZipFile, entry: Entry): AsyncGenerator<Buffer> {
  let checksum = 0
  for await (const bytes of await zip.openReadStreamPromise(entry)) {
    checksum = crc32(bytes, checksum)
    yield bytes
  }
  if (checksum !== entry.crc32) throw new Error("wrong checksum")
}

const listedTables = z.array(z.object({ name: z.string(), count: z.int().nonnegative() }))

async function readManifest(zip: ZipFile, entry: Entry | undefined): Promise<BackupManifest> {
  if (!entry) throw new Error("El archivo no contiene manifest.json — no es un respaldo válido")
  const corrupt = new Error("manifest.json está corrupto o no es JSON válido")
  if (entry.uncompressedSize > MOST_MANIFEST_BYTES) throw corrupt
  const manifest = await buffer(bytesOf(zip, entry))
    .then((bytes) => JSON.parse(bytes.toString()))
    .catch(() => Promise.reject(corrupt))
  if (manifest?.version !== 1) throw new Error(`Versión de respaldo no soportada: ${manifest?.version}`)
  if (!listedTables.safeParse(manifest.tables).success) throw corrupt
  return manifest
}
