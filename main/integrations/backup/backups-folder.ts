/*
 * Names the places of archives in the data folder's backups folder and lends draft paths beside
 * them; the folder is made, and swept once, before a draft is lent.
 */
import { randomUUID } from "node:crypto"
import { mkdirSync } from "node:fs"
import { rm } from "node:fs/promises"
import { join } from "node:path"
import { DRAFT, removeDrafts } from "../../../platform/storage/atomic-file.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"

export const getBackupsDir = () => join(getDataFolder(), "backups")

export const archivePath = (name: string) => join(getBackupsDir(), `${name}.zip`)

/**
 * One sweep for each folder and process is enough; a repeated one could take a draft still in use.
 */
const swept = new Set<string>()

export function ensureBackupsDir(): void {
  const folder = getBackupsDir()
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  if (swept.has(folder)) return
  removeDrafts(folder)
  swept.add(folder)
}

/** Lends a path for a file that nobody needs afterwards. */
export async function withDraft<Result>(use: (path: string) => Promise<Result>): Promise<Result> {
  ensureBackupsDir()
  const path = join(getBackupsDir(), randomUUID() + DRAFT)
  try {
    return await use(path)
  } finally {
    // With force, a draft that was not created is no error.
    await rm(path, { force: true })
  }
}
