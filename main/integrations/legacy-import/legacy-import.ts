import { existsSync } from "node:fs"
import type { DatabaseSync } from "node:sqlite"
import { sql } from "kysely"
import { BusinessError, invalidInput } from "../../../common/business-error.ts"
import type { DomainResult, SqliteImportReply } from "../../../common/integrations/legacy-import.ts"
import { scheduleRelaunch } from "../../../platform/lifecycle.ts"
import { countOwners } from "../../access/sign-in/first-owner.ts"
import { getDataSource, openDataSource } from "../../database/data-source.ts"
import { asWrite, holdEverything, refuseSecondRestore } from "../../database/restore-flag.ts"
import { inTransaction } from "../../database/transaction.ts"
import { type CurrentUser, getCurrentUser, setCurrentUser } from "../../identity/acting-user.ts"
import { requireRight } from "../../identity/rights.ts"
import { getToken, setToken } from "../../identity/stored-session.ts"
import { type AccessTokenClaims, generateToken, setSessionFromToken } from "../../identity/tokens.ts"
import { isRemoteMode, setAppMode } from "../../service-access/machine/machine-settings.ts"
import { getOrCreateCashRegisterForUser } from "../../treasury/register/cash-register.ts"
import { generateBackup, readBackupLog, refillBackupLog } from "../backup/backups.ts"
import { endAllSessions } from "../end-sessions.ts"
import { forgetWayBack, readWayBack, type WayBack, whenNoTable } from "../way-back.ts"
import { readGivenIds } from "../whole-rows.ts"
import { setImportNotice } from "./import-notice.ts"
import { openLegacyFile } from "./legacy-file.ts"
import { buildErrorMessage, runMigration } from "./migration-run.ts"
import { findHeir, type Heir } from "./next-owner.ts"
import { reopenDatabase, resetDatabase, undoImport } from "./undo-import.ts"

const INVALID_PATH = "Ruta del archivo SQLite no válida."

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

class ImportFailed extends Error {
  readonly details: string | DomainResult[]

  constructor(message: string, details: string | DomainResult[]) {
    super(message)
    this.details = details
  }
}

const stage = <Result>(name: keyof typeof STAGES, work: () => Promise<Result>): Promise<Result> =>
  work().catch((cause) => {
    const [title, text] = STAGES[name]
    console.error(`[ImportDataController] ${title}:`, cause)
    throw new ImportFailed(text, cause.message)
  })

/** Puts the database of an older installation in the place of this one, and starts again as its server. */
export async function handleFromSqlite(sqlitePath: unknown): Promise<SqliteImportReply> {
  try {
    if (typeof sqlitePath !== "string" || !sqlitePath) throw invalidInput(INVALID_PATH)
    if (!existsSync(sqlitePath)) throw invalidInput(`El archivo no existe en la ruta indicada: ${sqlitePath}`)
    refuseSecondRestore()
    // Whole, before another restore takes the tables away: in the middle of one there is no owner to ask for.
    const owner = await asWrite(findImporter)
    using sqlite = openOrRefuse(sqlitePath)
    return await holdEverything(async () => replaceOrUndo(sqlite, owner, await findHeir(sqlite, owner)))
  } catch (error) {
    if (error instanceof ImportFailed) return { success: false, error: error.message, details: error.details }
    if (error instanceof BusinessError) return { success: false, error: error.message }
    throw error
  }
}

/** A business belongs to its owners, and nobody else replaces it. Undefined on a machine that has none yet. */
async function findImporter(): Promise<CurrentUser | undefined> {
  if (!(await stage("connect", hasOwner))) return undefined
  await requireRight("owner")
  return getCurrentUser()
}

async function hasOwner(): Promise<boolean> {
  await openDataSource()
  return (await countOwners().catch(whenNoTable(0))) > 0
}

function openOrRefuse(path: string): DatabaseSync {
  try {
    return openLegacyFile(path)
  } catch (error) {
    console.error("[ImportDataController] Archivo rechazado:", error)
    throw invalidInput(INVALID_PATH)
  }
}

/** Whoever sold in half a shop would lose those sales with it. So the old one comes back at once, and its owner into it. */
async function replaceOrUndo(sqlite: DatabaseSync, owner: CurrentUser | undefined, heir: Heir | undefined) {
  const token = getToken()
  try {
    return await replaceDatabase(sqlite, owner, heir)
  } catch (failure) {
    try {
      if ((await undoImport()) && owner) await comeBack(owner, token)
    } catch (error) {
      console.error("[ImportDataController] No se pudo recuperar el negocio anterior:", error)
      // The next start tries again, and opens nothing before it has succeeded.
      scheduleRelaunch()
    }
    throw failure
  }
}

/** The session of a till belongs to its server, which has noticed nothing. */
async function comeBack(owner: CurrentUser, token: string | null): Promise<void> {
  if (!isRemoteMode()) return signInAs(owner)
  if (token) setToken(token)
  setCurrentUser(owner)
}

async function signInAs(claims: AccessTokenClaims): Promise<void> {
  const token = await generateToken(claims)
  setToken(token)
  await setSessionFromToken(token)
}

async function replaceDatabase(
  sqlite: DatabaseSync,
  owner: CurrentUser | undefined,
  heir: Heir | undefined,
): Promise<SqliteImportReply> {
  const wayBack = await stage("snapshot", () => prepareWayBack(owner))
  await stage("reset", () => resetDatabase(wayBack))
  // Now, however the rest ends: the first row that arrives can take the id that an old token names.
  endAllSessions()
  if (owner) await keepSignedIn(owner)
  await stage("recreate", async () => {
    await reopenDatabase(wayBack)
    await inTransaction((tx) => refillBackupLog(tx, wayBack.backupLog))
  })
  await stage("unseed", () =>
    sql`truncate app_settings, ticket_settings, cash_register cascade`.execute(getDataSource()),
  )
  const result = await stage("run", async () => {
    const result = await runMigration(sqlite)
    await sql`analyze`.execute(getDataSource())
    return result
  })
  if (!result.success) throw new ImportFailed(buildErrorMessage(result), result.results)
  await stage("register", async () => {
    await ensureCashRegisterSeed()
    if (heir) await handOver(heir)
  })

  endAllSessions()
  setAppMode("server")
  // The last step: until then a start finds the way back, and takes it.
  await forgetWayBack(getDataSource())
  scheduleRelaunch()
  const { totalMigrated, integrityIssues } = result
  return { success: true, summary: { totalMigrated, integrityIssues } }
}

/** What an import has left that could not be undone is no shop to come back to: the one before it still is. */
async function prepareWayBack(owner: CurrentUser | undefined): Promise<WayBack> {
  const ofEarlier = await readWayBack()
  if (ofEarlier) return ofEarlier
  const snapshot = owner ? (await generateBackup(owner, "pre-restore")).name : null
  const backupLog = await readBackupLog().catch(whenNoTable([]))
  return { snapshot, backupLog, givenIds: await readGivenIds() }
}

/** The windows go on asking until the end, and a refused token would close them: under an id that no row has. */
const keepSignedIn = ({ name, lastname, type }: CurrentUser) => signInAs({ user_id: 0, name, lastname, type })

async function handOver({ id, email, password }: Heir): Promise<void> {
  await getDataSource().updateTable("users").set({ password }).where("id", "=", id).execute()
  setImportNotice(
    `Los datos se importaron. Entra como ${email} con la contraseña que ya tenías en este equipo: la del archivo no se puede comprobar aquí.`,
  )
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
