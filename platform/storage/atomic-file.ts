import { randomUUID } from "node:crypto"
import {
  closeSync,
  fsyncSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs"
import { rename, rm, writeFile } from "node:fs/promises"
import { dirname, join } from "node:path"

/** The ending of a file that is of no use to the next process. */
export const DRAFT = ".draft"

/**
 * Writes a large file, readable by its owner only, as its content arrives. It gets its name once it is whole on the
 * disk: whatever fails leaves no part behind, and the file that it was to replace stays.
 */
export async function writeWhole(path: string, content: AsyncIterable<Uint8Array>): Promise<void> {
  const draft = `${path}.${randomUUID().slice(0, 8)}${DRAFT}`
  try {
    // A pipeline would never end when the disk is full and the sender has closed its connection.
    await writeFile(draft, content, { flag: "wx", mode: 0o600, flush: true })
    await rename(draft, path)
  } catch (error) {
    await rm(draft, { force: true })
    throw error
  }
  syncFolder(path)
}

/** Deletes the drafts of a process that was killed. Nobody may be at work on one there. */
export function removeDrafts(folder: string): void {
  for (const name of readdirSync(folder)) if (name.endsWith(DRAFT)) rmSync(join(folder, name))
}

/** A file's new name is only sure to outlive a power cut when its folder is on the disk too. */
function syncFolder(path: string): void {
  try {
    const folder = openSync(dirname(path), "r")
    try {
      fsyncSync(folder)
    } finally {
      closeSync(folder)
    }
  } catch {
    // Windows and some memory sticks have no such thing. The file is whole all the same.
  }
}

/**
 * Replaces a file's content in one step, readable by its owner only: whoever reads it, or restarts after a power
 * cut, finds the old content or the new one, never a part.
 */
export function writePrivateFile(path: string, content: string): void {
  const draft = `${path}.${process.pid}.tmp`
  rmSync(draft, { force: true })
  try {
    const file = openSync(draft, "wx", 0o600)
    try {
      writeFileSync(file, content)
      fsyncSync(file)
    } finally {
      closeSync(file)
    }
    renameSync(draft, path)
  } catch (error) {
    rmSync(draft, { force: true })
    throw error
  }
  syncFolder(path)
}

/**
 * What a JSON file holds; undefined when there is none. Any other failure to read is thrown and a damaged file is
 * kept aside, so that the next write never wipes what could not be read.
 */
export function readPrivateJson(path: string, hasShape: (value: unknown) => boolean): unknown {
  try {
    const value: unknown = JSON.parse(readFileSync(path, "utf8"))
    if (hasShape(value)) return value
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return undefined
    if (!(error instanceof SyntaxError)) throw error
  }
  const aside = path.replace(/\.json$/, `.damaged-${Date.now()}.json`)
  renameSync(path, aside)
  console.error(`[archivos] Un archivo estaba dañado; se guardó como ${aside}`)
  return undefined
}
