/*
 * Opens a backup .zip, checks its manifest, and hands out table rows in chunks. parseBackupZip
 * indexes the entries and validates the manifest before it returns, so an unsuitable archive is
 * refused before any row is read. Rows are inflated only while a caller walks chunksOf, and their
 * checksum and count are compared at the end of each table. The file stays open until the archive
 * is disposed of.
 */
import { buffer } from "node:stream/consumers"
import { crc32 } from "node:zlib"
import { type Entry, openPromise, type ZipFile } from "yauzl"
import { z } from "zod"
import { migrations } from "../../database/migrations/index.ts"
import type { Row } from "../whole-rows.ts"
import { type ArchivedTable, type BackupManifest, dataEntryOf, MANIFEST_ENTRY } from "./archive-format.ts"
import { readRowChunks } from "./row-chunks.ts"

/** It is read whole; a true one has a few kilobytes. */
const MOST_MANIFEST_BYTES = 2 ** 20

/** What the packers that people use offer beside Deflate. */
const METHODS: Record<number, string> = {
  9: "Deflate64",
  12: "BZip2",
  14: "LZMA",
  93: "Zstandard",
  98: "PPMd",
}

/**
 * Whoever gets one must dispose of it, and only after the last chunk has been read.
 */
export interface OpenArchive extends Disposable {
  manifest: BackupManifest
  /** The rows of a table in chunks; none when the manifest does not list it. Damage may show only after the last. */
  chunksOf(table: ArchivedTable): AsyncGenerator<Row[]>
}

export async function parseBackupZip(path: string): Promise<OpenArchive> {
  // By default the library closes the file once the entries have been listed, but the tables are
  // read later.
  const zip = await openPromise(path, { autoClose: false }).catch(refuseZip)
  try {
    const findEntry = await findEntries(zip).catch(refuseZip)
    const manifest = await readManifest(zip, findEntry(MANIFEST_ENTRY))
    return {
      manifest,
      async *chunksOf(table) {
        const listed = manifest.tables.find(({ name }) => name === table)
        if (!listed) return
        try {
          const entry = findEntry(dataEntryOf(table))
          if (!entry) throw new Error("the entry is absent")
          let count = 0
          for await (const rows of readRowChunks(bytesOf(zip, entry))) {
            count += rows.length
            if (rows.length > 0) yield rows
          }
          // With 3 listed and 2 read this throws, though both rows have already been handed out,
          // so a caller must be able to take them back.
          if (count !== listed.count) throw new Error(`${count} rows in place of ${listed.count}`)
        } catch (cause) {
          throw damaged(table, cause)
        }
      },
      [Symbol.dispose]: () => zip.close(),
    }
  } catch (error) {
    // Nobody has received the archive yet, so nobody else could close the file.
    zip.close()
    throw error
  }
}

export const damaged = (table: ArchivedTable, cause: unknown) =>
  new Error(`El respaldo está incompleto o dañado: ${table}`, { cause })

function refuseZip(cause: NodeJS.ErrnoException): never {
  // The system's errors, unlike the library's, have a code: they are about this machine.
  throw cause.code ? cause : new Error("El archivo no es un .zip, o está dañado", { cause })
}

/** By our names for them: who packs a backup again often packs the folder into which it was unpacked. */
async function findEntries(zip: ZipFile): Promise<(name: string) => Entry | undefined> {
  const entries = new Map<string, Entry>()
  for await (const entry of zip.eachEntry()) {
    if (/(^|\/)(manifest|data\/\w+)\.json$/.test(entry.fileName)) entries.set(entry.fileName, entry)
  }
  const manifests = [...entries.keys()].filter((name) => name.endsWith(`/${MANIFEST_ENTRY}`))
  // A manifest at the top wins. With none there and two in folders, the choice would be a guess,
  // so none is found and the archive is refused.
  const isPacked = !entries.has(MANIFEST_ENTRY) && manifests.length === 1
  // "copia/manifest.json" leaves "copia/", so users is looked up as "copia/data/users.json".
  const folder = isPacked ? manifests[0]!.slice(0, -MANIFEST_ENTRY.length) : ""
  return (name) => entries.get(folder + name)
}

/** The library inflates a changed digit without complaint. */
async function* bytesOf(zip: ZipFile, entry: Entry): AsyncGenerator<Buffer> {
  // Each piece continues the checksum of those before it, so the result is that of the whole
  // entry.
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
  if (entry.isEncrypted())
    throw new Error("El .zip tiene contraseña. Descomprímelo y comprímelo de nuevo sin ella.")
  if (!entry.canDecodeFileData()) {
    const method = METHODS[entry.compressionMethod] ?? entry.compressionMethod
    throw new Error(
      `El .zip está comprimido con ${method}, que no se admite. Descomprímelo y comprímelo de nuevo con Deflate.`,
    )
  }
  const corrupt = new Error("manifest.json está corrupto o no es JSON válido")
  // Tested on the size that the entry declares, before anything is inflated.
  if (entry.uncompressedSize > MOST_MANIFEST_BYTES) throw corrupt
  const manifest = await buffer(bytesOf(zip, entry))
    .then((bytes) => JSON.parse(bytes.toString()))
    .catch(() => Promise.reject(corrupt))
  // The text null is valid JSON too, hence the optional access.
  if (manifest?.version !== 1) throw new Error(`Versión de respaldo no soportada: ${manifest?.version}`)
  if (!listedTables.safeParse(manifest.tables).success) throw corrupt
  // Archives without the field pass. A name that isn't among this program's migrations stands for
  // a schema it doesn't know.
  if (manifest.last_migration !== undefined && !Object.hasOwn(migrations, manifest.last_migration))
    throw new Error(
      "El respaldo es de una versión más nueva de Tendalix. Instala esa versión en este equipo y restáuralo con ella.",
    )
  return manifest
}
