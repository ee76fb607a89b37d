import { existsSync } from "node:fs"
import type { DatabaseSync } from "node:sqlite"
import { sql } from "kysely"
import { BusinessError, invalidInput } from "../../../common/business-error.ts"
import type { SqliteImportReply } from "../../../common/integrations/legacy-import.ts"
import { scheduleRelaunch } from "../../../platform/lifecycle.ts"
import { countOwners } from "../../access/sign-in/first-owner.ts"
import { closeDataSource, getDataSource, openDataSource } from "../../database/data-source.ts"
import { initDataSource } from "../../database/init-data-source.ts"
import { holdEverything, refuseSecondRestore } from "../../database/restore-flag.ts"
import { inTransaction } from "../../database/transaction.ts"
import { type CurrentUser, getCurrentUser } from "../../identity/acting-user.ts"
import { requireRight } from "../../identity/rights.ts"
import { setToken } from "../../identity/stored-session.ts"
import { generateToken, setSessionFromToken } from "../../identity/tokens.ts"
import { setAppMode } from "../../service-access/machine/machine-settings.ts"
import { getOrCreateCashRegisterForUser } from "../../treasury/register/cash-register.ts"
import { generateBackup, readBackupLog, refillBackupLog } from "../backup/backups.ts"
import { endAllSessions } from "../end-sessions.ts"
import { goOnFrom, readGivenIds } from "../whole-rows.ts"
import { openLegacyFile } from "./legacy-file.ts"
import { buildErrorMessage, runMigration } from "./migration-run.ts"

const INVALID_PATH = "Ruta del archivo SQLite no válida."
const UNDEFINED_TABLE = "42P01"

/** What the log says when a stage fails, and what the user is told. */
const STAGES = {
  connect: ["Error abriendo conexión", "No se pudo conectar con PostgreSQL."],
  snapshot: ["Error respaldando los datos", "No se pudo respaldar la base de datos antes de importar."],
  reset: ["Error reseteando schema", "No se pudo limpiar la base de datos PostgreSQL antes de importar."],
  recreate: ["Error recreando schema", "No se pudo recrear el schema después de limpiarlo."],
  unseed: [
    "Error limpiando filas seed",
    "No se pudieron limpiar los datos iniciales antes de la importación.",
  ],
  run: ["Error fatal corriendo migración", "Error inesperado durante la migración."],
  register: [
    "Error garantizando seed de caja",
    "La migración fue exitosa pero no se pudo crear la caja inicial.",
  ],
} as const

class StageFailed extends Error {
  declare cause: Error
}

const stage = <Result>(name: keyof typeof STAGES, work: () => Promise<Result>): Promise<Result> =>
  work().catch((cause) => {
    const [title, text] = STAGES[name]
    console.error(`[ImportDataController] ${title}:`, cause)
    throw new StageFailed(text, { cause })
  })

/** Puts the database of an older installation in the place of this one, and starts again as its server. */
export async function handleFromSqlite(sqlitePath: unknown): Promise<SqliteImportReply> {
  try {
    if (typeof sqlitePath !== "string" || !sqlitePath) throw invalidInput(INVALID_PATH)
    if (!existsSync(sqlitePath)) throw invalidInput(`El archivo no existe en la ruta indicada: ${sqlitePath}`)
    // First: in the middle of another import the database has no owner to ask for.
    refuseSecondRestore()
    const isOwned = await stage("connect", hasOwner)
    if (isOwned) await requireRight("owner")
    const owner = isOwned ? getCurrentUser() : undefined
    using sqlite = openOrRefuse(sqlitePath)
    return await holdEverything(() => replaceDatabase(sqlite, owner))
  } catch (error) {
    if (error instanceof StageFailed)
      return { success: false, error: error.message, details: error.cause.message }
    if (error instanceof BusinessError) return { success: false, error: error.message }
    throw error
  }
}

async function hasOwner(): Promise<boolean> {
  await openDataSource()
  return (await countOwners().catch(whenNoSchema(0))) > 0
}

const whenNoSchema =
  <Value>(value: Value) =>
  (error: { code?: string }) =>
    error.code === UNDEFINED_TABLE ? value : Promise.reject(error)

function openOrRefuse(path: string): DatabaseSync {
  try {
    return openLegacyFile(path)
  } catch (error) {
    console.error("[ImportDataController] Archivo rechazado:", error)
    throw invalidInput(INVALID_PATH)
  }
}

async function replaceDatabase(
  sqlite: DatabaseSync,
  owner: CurrentUser | undefined,
): Promise<SqliteImportReply> {
  const backupLog = await stage("snapshot", async () => {
    if (owner) await generateBackup(owner, "pre-restore")
    return readBackupLog().catch(whenNoSchema([]))
  })
  const givenIds = await stage("reset", async () => {
    const given = await readGivenIds()
    await resetDatabase()
    return given
  })
  // Now, however the rest ends: the first row that arrives can take the id that an old token names.
  endAllSessions()
  if (owner) await keepSignedIn(owner)
  await stage("recreate", async () => {
    // The open connections have prepared statements for tables and types that are gone.
    await closeDataSource()
    await initDataSource()
    await goOnFrom(givenIds)
    // Whole: after a failed attempt the shop is in that attempt's snapshot, and not in this one's.
    await refillBackupLog(backupLog)
  })
  await stage("unseed", () =>
    sql`truncate app_settings, ticket_settings, cash_register cascade`.execute(getDataSource()),
  )
  const result = await stage("run", async () => {
    const result = await runMigration(sqlite)
    await sql`analyze`.execute(getDataSource())
    return result
  })
  if (!result.success) return { success: false, error: buildErrorMessage(result), details: result.results }
  await stage("register", ensureCashRegisterSeed)

  endAllSessions()
  setAppMode("server")
  scheduleRelaunch()
  const { totalMigrated, integrityIssues } = result
  return { success: true, summary: { totalMigrated, integrityIssues } }
}

/** After a failure the owner must be able to try again or to restore the snapshot: under an id that no row has. */
async function keepSignedIn({ name, lastname, type }: CurrentUser): Promise<void> {
  const token = await generateToken({ user_id: 0, name, lastname, type })
  setToken(token)
  await setSessionFromToken(token)
}

/** In one transaction: who may not create the schema again does not lose it either. */
async function resetDatabase(): Promise<void> {
  console.log("[resetDatabase] DROP SCHEMA public CASCADE...")
  await inTransaction((tx) =>
    sql`
      drop schema if exists public cascade;
      create schema public;
      grant all on schema public to current_user;
      grant all on schema public to public`.execute(tx),
  )
  console.log("[resetDatabase] OK: schema public reseteado")
}

/** A shop that came without any register gets one, its first owner's. */
const ensureCashRegisterSeed = () =>
  inTransaction(async (tx) => {
    if (await tx.selectFrom("cash_register").select("id").limit(1).executeTakeFirst()) return
    const owner = await tx
      .selectFrom("users")
      .select("id")
      .where("type", "=", "owner")
      .orderBy("id")
      .executeTakeFirst()
    if (owner) await getOrCreateCashRegisterForUser(tx, owner.id)
  })
