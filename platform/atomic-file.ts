import { closeSync, fsyncSync, openSync, renameSync, rmSync, writeFileSync } from "node:fs"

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
