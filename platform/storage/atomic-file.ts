import { closeSync, fsyncSync, openSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs"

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
