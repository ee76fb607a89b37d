import { randomUUID } from "node:crypto"
import { mkdir, readdir, rm } from "node:fs/promises"
import { join } from "node:path"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"

const DRAFT = ".draft"
const draftsInUse = new Set<string>()

export const getBackupsDir = () => join(getDataFolder(), "backups")

export const archivePath = (name: string) => join(getBackupsDir(), `${name}.zip`)

const ensureBackupsDir = () => mkdir(getBackupsDir(), { recursive: true, mode: 0o700 })

/** Lends a free path in the backups folder. Whatever still lies there afterwards is deleted. */
export async function withDraft<Result>(use: (path: string) => Promise<Result>): Promise<Result> {
  await ensureBackupsDir()
  await removeAbandonedDrafts()
  const name = randomUUID() + DRAFT
  const path = join(getBackupsDir(), name)
  draftsInUse.add(name)
  try {
    return await use(path)
  } finally {
    draftsInUse.delete(name)
    await rm(path, { force: true })
  }
}

/** Those of a process that was killed. */
async function removeAbandonedDrafts(): Promise<void> {
  for (const name of await readdir(getBackupsDir())) {
    if (name.endsWith(DRAFT) && !draftsInUse.has(name)) await rm(join(getBackupsDir(), name), { force: true })
  }
}
