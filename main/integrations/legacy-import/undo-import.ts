import { existsSync } from "node:fs"
import { sql } from "kysely"
import { BusinessError } from "../../../common/business-error.ts"
import { closeDataSource } from "../../database/data-source.ts"
import { initDataSource } from "../../database/init-data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import { parseBackupZip } from "../backup/archive-reader.ts"
import { refillBackupLog } from "../backup/backups.ts"
import { archivePath } from "../backup/backups-folder.ts"
import { replaceShop } from "../backup/restore.ts"
import { endAllSessions } from "../end-sessions.ts"
import { noteWayBack, readWayBack, type WayBack } from "../way-back.ts"
import { goOnFrom } from "../whole-rows.ts"
import { removeImportNotice, setImportNotice } from "./import-notice.ts"

/** For each start of a server: an import that a power cut ended leaves half a shop, and nobody who could sign in. */
export async function undoCutImport(): Promise<boolean> {
  const wayBack = await readWayBack()
  if (!wayBack) return false
  // Beforehand: once the shop is back, nothing else would know.
  setImportNotice(
    wayBack.snapshot
      ? "La última importación no llegó a terminar. Tu negocio está como antes de empezarla: entra con tu usuario de siempre."
      : "La última importación no llegó a terminar, y no quedó nada de ella. Puedes empezarla de nuevo.",
  )
  return undoImport().catch((error) => {
    removeImportNotice()
    throw error
  })
}

/** False when no import has left anything to undo. */
export async function undoImport(): Promise<boolean> {
  const wayBack = await readWayBack()
  if (!wayBack) return false
  const { snapshot, backupLog } = wayBack
  if (snapshot === null) {
    await resetDatabase()
    endAllSessions()
    await reopenDatabase(wayBack)
    await inTransaction((tx) => refillBackupLog(tx, backupLog))
    return true
  }
  const path = archivePath(snapshot)
  if (!existsSync(path)) {
    throw new BusinessError(
      `La última importación no llegó a terminar, y falta el respaldo de tu negocio. Ponlo en ${path} y reintenta.`,
    )
  }
  using archive = await parseBackupZip(path)
  await reopenDatabase(wayBack)
  await replaceShop(archive, (tx) => refillBackupLog(tx, backupLog))
  return true
}

/** The open connections have prepared statements for tables and types that are gone. */
export async function reopenDatabase({ givenIds }: WayBack): Promise<void> {
  await closeDataSource()
  await initDataSource()
  await goOnFrom(givenIds)
}

/** In one transaction: who may not create the schema again does not lose it either. */
export async function resetDatabase(wayBack?: WayBack): Promise<void> {
  console.log("[resetDatabase] DROP SCHEMA public CASCADE...")
  await inTransaction(async (tx) => {
    await sql`
      drop schema if exists public cascade;
      create schema public;
      grant all on schema public to current_user;
      grant all on schema public to public`.execute(tx)
    if (wayBack) await noteWayBack(tx, wayBack)
  })
  console.log("[resetDatabase] OK: schema public reseteado")
}
