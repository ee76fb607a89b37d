import { constants, existsSync } from "node:fs"
import { access } from "node:fs/promises"
import { setTimeout as wait } from "node:timers/promises"
import { sql } from "kysely"
import type { BackupLogEntry } from "../../../common/integrations/backups.ts"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import type { CurrentUser } from "../../identity/acting-user.ts"
import { insertionOf, leapAhead, type Row } from "../whole-rows.ts"
import { type BackupPrefix, buildBackupName } from "./archive-format.ts"
import { writeArchive } from "./archive-writer.ts"
import { archivePath, ensureBackupsDir } from "./backups-folder.ts"

type Author = Pick<CurrentUser, "user_id" | "full_name">

export interface StoredBackup {
  name: string
  filePath: string
}

let latestBuild: Promise<unknown> = Promise.resolve()

/** Writes an archive into the backups folder and logs it. Builds take turns, so no two choose one name. */
export function generateBackup(user: Author, prefix: BackupPrefix = "backup"): Promise<StoredBackup> {
  const build = latestBuild.then(() => buildBackup(user, prefix))
  // Its failure is its caller's to report; the next one only waits for its end.
  latestBuild = build.catch(() => {})
  return build
}

async function buildBackup(user: Author, prefix: BackupPrefix): Promise<StoredBackup> {
  const moment = await untilNameIsFree(prefix)
  const name = buildBackupName(moment, prefix)
  const filePath = archivePath(name)
  ensureBackupsDir()
  await writeArchive(filePath, { name, moment, author: { id: user.user_id, full_name: user.full_name } })
  await logBackup(name, user)
  return { name, filePath }
}

async function untilNameIsFree(prefix: BackupPrefix): Promise<Date> {
  for (;;) {
    const now = new Date()
    if (!existsSync(archivePath(buildBackupName(now, prefix)))) return now
    await wait(1000 - now.getMilliseconds())
  }
}

async function logBackup(name: string, { user_id, full_name }: Author): Promise<void> {
  await getDataSource()
    .insertInto("backup_logs")
    .values({ name, full_name, created_by_id: user_id })
    .execute()
}

export const readBackupLog = (): Promise<Row[]> =>
  getDataSource().selectFrom("backup_logs").selectAll().execute()

/** Into a schema that was made anew: the archives are still in their folder. What is listed already stays. */
export async function refillBackupLog(tx: Tx, rows: Row[]): Promise<void> {
  const columns = ["id", "name", "full_name", "created_by_id", "created_at"]
  await sql`${insertionOf("backup_logs", columns, rows)} on conflict do nothing`.execute(tx)
  await leapAhead(tx, "backup_logs")
}

export async function listBackups(): Promise<BackupLogEntry[]> {
  const rows = await getDataSource()
    .selectFrom("backup_logs")
    .select(["id", "name", "full_name", "created_at"])
    .orderBy("created_at", "desc")
    .orderBy("id", "desc")
    .execute()
  return rows.map(withIsoMoments)
}

/** Undefined for an id that the log does not know. A logged archive's file can be gone. */
export async function loadBackupFromLog(
  id: number,
): Promise<(StoredBackup & { isReadable: boolean }) | undefined> {
  const row = await getDataSource()
    .selectFrom("backup_logs")
    .select("name")
    .where("id", "=", id)
    .executeTakeFirst()
  if (!row) return undefined
  const filePath = archivePath(row.name)
  const isReadable = await access(filePath, constants.R_OK).then(
    () => true,
    () => false,
  )
  return { name: row.name, filePath, isReadable }
}
