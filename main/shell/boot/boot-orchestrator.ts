import { randomBytes } from "node:crypto"
import { setTimeout as pause } from "node:timers/promises"
import { sql } from "kysely"
import type { BootEvent, CredentialsPayload, CredentialsRequest } from "../../../common/machine/boot.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { closeDataSource, openDataSource } from "../../database/data-source.ts"
import { applySeeds } from "../../database/essential-seeds.ts"
import { isDatabaseLost } from "../../database/lost-database.ts"
import { applyMigrations } from "../../database/migrator.ts"
import { undoCutImport } from "../../integrations/legacy-import/undo-import.ts"
import {
  type AdminContext,
  type AdminMode,
  detectPasswordlessAdminMode,
  tryAdminWithPassword,
} from "./admin-access.ts"
import { clearPgAdminPassword, getPgAdminPassword, setPgAdminPassword } from "./admin-password.ts"
import {
  BOOT_STEPS,
  type BootStepId,
  DISK_FULL,
  installHint,
  osLabel,
  passwordHint,
  STILL_STARTING,
  silentServerHint,
} from "./boot-texts.ts"
import { canBundlePostgres } from "./bundled-postgres.ts"
import { buildDatabaseUrl, envFileIn, readEnvDatabaseUrl, writeEnvFile } from "./env-file.ts"
import { findPostgres, startBundled } from "./find-postgres.ts"
import { answersOn, detectOs, type OsKind, PG_DEFAULTS, type PgLocation } from "./postgres-location.ts"
import { databaseExists, ensureAppUser, ensureDatabase, userExists } from "./role-and-database.ts"

const MAX_ADMIN_PASSWORD_ATTEMPTS = 3
/** How long a server may take to recover its data, and how long one may be silent whose machine has just started. */
const RECOVERY_LIMIT_MS = 120_000
const SILENCE_LIMIT_MS = 10_000
/** One frame: each step is drawn, and a shop waits no longer for its server than it must. */
const stepDelayMs = () => 16

const { adminUser, appUser, dbName } = PG_DEFAULTS
const NOT_MANAGED = "No hace falta"

interface BootState {
  osKind: OsKind
  location: PgLocation | null
  /** No server was found, but an address names one: it is used as it stands, and nothing is prepared in it. */
  unmanaged: boolean
  /** What the stored address opened before anything was prepared: then nothing needs to be. */
  opened: { user: string; database: string } | null
  /** The person at the machine wants the included server, whatever else is there. */
  prefersBundled: boolean
  adminMode: AdminMode | null
  adminPassword: string | null
  appPassword: string | null
  /** The step to run next. */
  cursor: number
  hadExistingEnv: boolean
  needsEnvWrite: boolean
  adminPasswordAttempts: number
}

const freshState = (): BootState => ({
  osKind: "unsupported",
  location: null,
  unmanaged: false,
  opened: null,
  prefersBundled: false,
  adminMode: null,
  adminPassword: null,
  appPassword: null,
  cursor: 0,
  hadExistingEnv: false,
  needsEnvWrite: false,
  adminPasswordAttempts: 0,
})

/** Ends a step that has told its failure already. */
class SilentStepError extends Error {}
const isSilent = (error: unknown) => error instanceof SilentStepError

const indexOfStep = (stepId: BootStepId) => BOOT_STEPS.findIndex(({ id }) => id === stepId)

/**
 * If a name has several addresses and all refuse, the error has no text: each address has an error of its own in it.
 */
const wordsOf = (error: unknown): string =>
  error instanceof AggregateError && !error.message
    ? wordsOf(error.errors[0])
    : error instanceof Error
      ? error.message
      : String(error)

/** It refuses everybody while it starts, whatever they know. */
const isStarting = (error: unknown) => (error as { code?: string }).code === "57P03"

/** A full disk has the same words everywhere: from the system, from PostgreSQL and from its programs. */
function messageOf(error: unknown): string {
  if (isStarting(error)) return STILL_STARTING
  const words = wordsOf(error)
  if (!/no space left on device/i.test(words)) return words
  console.error("[boot]", words)
  return DISK_FULL
}

const describeLocation = ({ psqlBin, dockerContainer, versionMajor, port }: PgLocation) =>
  dockerContainer
    ? `Docker '${dockerContainer}' (postgres ${versionMajor}, puerto ${port})`
    : `psql nativo ${versionMajor} en ${psqlBin}`

/** Leads from a bare machine to an open, migrated database, and reports each step. */
export class BootOrchestrator {
  private readonly state = freshState()
  private readonly emit: (event: BootEvent) => void
  private cancelled = false
  private running = false
  private pendingCredentials: ((payload: CredentialsPayload) => void) | null = null

  /** Each step answers the words of its success. */
  private readonly steps: Record<BootStepId, () => string | Promise<string>> = {
    "detect-os": this.stepDetectOs,
    "detect-postgres": this.stepDetectPostgres,
    "admin-connection": this.stepAdminConnection,
    "ensure-user": this.stepEnsureUser,
    "ensure-database": this.stepEnsureDatabase,
    "write-env": this.stepWriteEnv,
    "open-datasource": this.stepOpenDataSource,
    "run-migrations": this.stepRunMigrations,
    "run-seeds": this.stepRunSeeds,
  }

  constructor(emit: (event: BootEvent) => void) {
    this.emit = emit
  }

  async start(): Promise<void> {
    if (this.running) return
    this.cancelled = false
    this.emit({ kind: "ready", steps: BOOT_STEPS.map((step) => ({ ...step })) })
    await this.retry()
  }

  /** Goes on at the step that failed. */
  async retry(): Promise<void> {
    if (this.running) return
    this.running = true
    try {
      await this.runFromCursor()
    } finally {
      this.running = false
    }
  }

  submitCredentials(payload: CredentialsPayload): void {
    const resume = this.pendingCredentials
    this.pendingCredentials = null
    resume?.(payload)
  }

  /** Leaves this machine's own server alone, while it asks for a password or doesn't answer. */
  async useBundled(): Promise<void> {
    if (!this.canUseBundled()) return
    this.state.prefersBundled = true
    if (this.pendingCredentials) this.submitCredentials({ reason: "admin-password", password: "" })
    else await this.retry()
  }

  /** Never by itself: the other server may hold a shop whose settings were lost. */
  private canUseBundled(): boolean {
    const { osKind, cursor } = this.state
    return (
      cursor === indexOfStep("admin-connection") && !process.env.DATABASE_URL && canBundlePostgres(osKind)
    )
  }

  /** A command under way runs to its end; no further step begins. */
  cancel(reason = "cancelado por el usuario"): void {
    this.cancelled = true
    this.submitCredentials({ reason: "admin-password", password: "" })
    this.emit({ kind: "aborted", reason })
  }

  private async runFromCursor(): Promise<void> {
    for (; this.state.cursor < BOOT_STEPS.length; this.state.cursor++) {
      if (this.cancelled || !(await this.runStep(this.stepId))) return
    }
    if (!this.cancelled) this.emit({ kind: "complete" })
  }

  private async runStep(stepId: BootStepId): Promise<boolean> {
    this.emit({ kind: "step-start", stepId })
    try {
      const message = await this.steps[stepId].call(this)
      this.emit({ kind: "step-success", stepId, message })
      await pause(stepDelayMs())
      return true
    } catch (error) {
      if (!this.cancelled && !isSilent(error)) this.fail(messageOf(error), { retryable: true })
      return false
    }
  }

  private get stepId(): BootStepId {
    return BOOT_STEPS[this.state.cursor]!.id
  }

  private progress(message: string): void {
    this.emit({ kind: "step-progress", stepId: this.stepId, message })
  }

  /** Reports the failure of the current step and gives the error that ends it. */
  private fail(
    message: string,
    how: { retryable: boolean; hint?: string; canUseBundled?: boolean },
  ): SilentStepError {
    this.emit({ kind: "step-error", stepId: this.stepId, message, ...how })
    return new SilentStepError(message)
  }

  private async requestCredentials(request: CredentialsRequest): Promise<CredentialsPayload> {
    if (this.cancelled) throw new SilentStepError()
    const answer = await new Promise<CredentialsPayload>((resume) => {
      this.pendingCredentials = resume
      this.emit({ kind: "credentials-required", request })
    })
    if (this.cancelled) throw new SilentStepError()
    return answer
  }

  private requireLocation(): PgLocation {
    if (!this.state.location) throw new Error("Se requiere haber completado detect-postgres")
    return this.state.location
  }

  private requireAdminContext(): AdminContext {
    const { osKind, adminMode: mode, adminPassword } = this.state
    if (!mode) throw new Error("Se requiere haber completado admin-connection")
    return { osKind, location: this.requireLocation(), mode, adminPassword }
  }

  private stepDetectOs(): string {
    const osKind = detectOs()
    if (osKind === "unsupported") {
      throw this.fail(`Sistema operativo no soportado: ${process.platform}`, { retryable: false })
    }
    this.state.osKind = osKind
    return osLabel(osKind)
  }

  private async stepDetectPostgres(): Promise<string> {
    const { state } = this
    state.location = await findPostgres(state.osKind, (message) => this.progress(message))
    if (state.location) return describeLocation(state.location)
    state.unmanaged = Boolean(process.env.DATABASE_URL)
    if (state.unmanaged) return "El indicado en DATABASE_URL"
    throw this.fail("PostgreSQL 16+ no encontrado (ni nativo ni en Docker).", {
      retryable: false,
      hint: installHint(state.osKind),
    })
  }

  private async stepAdminConnection(): Promise<string> {
    const { state } = this
    if (state.unmanaged) return NOT_MANAGED
    state.opened = await this.openStoredAddress()
    if (state.opened) return NOT_MANAGED
    if (state.prefersBundled) {
      state.location = await startBundled((message) => this.progress(message))
      const message = describeLocation(state.location)
      this.emit({ kind: "step-success", stepId: "detect-postgres", message })
    }
    const location = this.requireLocation()
    const mode = await this.askServer(location, () => detectPasswordlessAdminMode(state.osKind, location))
    if (!mode) return this.attemptDockerOrPasswordAdmin(location.dockerContainer ? "docker" : "password")
    Object.assign(state, { adminMode: mode, adminPassword: null })
    return mode === "socket"
      ? "Conexión por socket local (sin contraseña)"
      : `Conexión por sudo -u ${adminUser} (sin contraseña)`
  }

  /**
   * Most starts end their preparations here. Nobody is asked for an administrator whom they don't need: not every
   * machine can keep that password, and data that came from another one know the administrator by another name.
   */
  private async openStoredAddress(): Promise<BootState["opened"]> {
    if (!process.env.DATABASE_URL) return null
    try {
      const names = sql<NonNullable<BootState["opened"]>>`select user, current_database() as database`
      return (await names.execute(await this.whenUp(openDataSource))).rows[0]!
    } catch (error) {
      if (isStarting(error) || isSilent(error)) throw error
      return null
    }
  }

  /** After a power cut a server comes up late, and lets nobody in before it has recovered its data. */
  private async whenUp<T>(connect: () => Promise<T>): Promise<T> {
    const began = performance.now()
    for (let isFirst = true; ; isFirst = false) {
      const attempt = connect()
      const failure = await attempt.then(
        () => null,
        (error) => error,
      )
      if (failure && this.cancelled) throw new SilentStepError()
      if (!isDatabaseLost(failure)) {
        // A refusal is an answer too, and may lead to a question: nobody should wait beside it.
        if (!isFirst) this.progress("PostgreSQL ya inició")
        return attempt
      }
      const limit = isStarting(failure) ? RECOVERY_LIMIT_MS : SILENCE_LIMIT_MS
      if (performance.now() - began > limit) throw failure
      if (isFirst) this.progress("Esperando a que PostgreSQL inicie")
      await pause(1000)
    }
  }

  private askServer<T>(location: PgLocation, ask: () => Promise<T>): Promise<T> {
    return this.whenUp(ask).catch((error) => {
      if (!isDatabaseLost(error)) throw error
      throw isStarting(error)
        ? this.fail(STILL_STARTING, { retryable: true, canUseBundled: this.canUseBundled() })
        : this.failSilent(location)
    })
  }

  /** A server that is off or elsewhere can't tell a right password from a wrong one. */
  private async requireAnswer(location: PgLocation): Promise<void> {
    if (!(await answersOn(location.port))) throw this.failSilent(location)
  }

  private failSilent({ port }: PgLocation): SilentStepError {
    return this.fail(`PostgreSQL está instalado pero no responde en el puerto ${port}.`, {
      retryable: true,
      hint: silentServerHint(this.state.osKind),
      canUseBundled: this.canUseBundled(),
    })
  }

  private async attemptDockerOrPasswordAdmin(mode: "docker" | "password"): Promise<string> {
    const { state } = this
    const location = this.requireLocation()
    const container = mode === "docker" && `'${location.dockerContainer}'`
    const accept = async (password: string) => {
      const works = await this.askServer(location, () =>
        tryAdminWithPassword(state.osKind, location, password, mode === "docker"),
      )
      if (works) Object.assign(state, { adminMode: mode, adminPassword: password })
      else await this.requireAnswer(location)
      return works
    }

    await this.requireAnswer(location)
    const remembered = await getPgAdminPassword()
    if (remembered !== null) {
      if (await accept(remembered)) {
        return `Conexión admin OK (${container ? `Docker ${container}, ` : ""}credencial guardada)`
      }
      clearPgAdminPassword()
      this.progress("La contraseña guardada ya no es válida — ingresa la nueva.")
    }

    while (state.adminPasswordAttempts < MAX_ADMIN_PASSWORD_ATTEMPTS) {
      const { password } = await this.requestCredentials({
        reason: "admin-password",
        hint: `Contraseña del admin '${adminUser}' ${container ? `del contenedor ${container}` : `de PostgreSQL${passwordHint(state.osKind)}`}`,
        canUseBundled: this.canUseBundled(),
      })
      if (state.prefersBundled) return this.stepAdminConnection()
      const works = await accept(password)
      state.adminPasswordAttempts++
      if (works) {
        await setPgAdminPassword(password)
        return `Conexión admin OK (${container ? `Docker ${container}` : "con contraseña"})`
      }
      this.progress(
        `Contraseña incorrecta (intento ${state.adminPasswordAttempts}/${MAX_ADMIN_PASSWORD_ATTEMPTS})`,
      )
    }
    throw this.fail("Se agotaron los intentos de contraseña admin.", {
      retryable: false,
      hint: "Reinicia el flujo de configuración para volver a intentarlo.",
      canUseBundled: this.canUseBundled(),
    })
  }

  private async stepEnsureUser(): Promise<string> {
    const { state } = this
    if (state.unmanaged) return NOT_MANAGED
    if (state.opened) return `Usuario '${state.opened.user}' ya existe; se reusa configuración`
    const admin = this.requireAdminContext()
    const existed = await userExists(admin, appUser)
    if (existed && readEnvDatabaseUrl(getDataFolder()) && !state.needsEnvWrite) {
      state.hadExistingEnv = true
      return `Usuario '${appUser}' ya existe; se reusa configuración`
    }

    const password = await this.chooseAppPassword()
    await ensureAppUser(admin, appUser, password)
    Object.assign(state, { appPassword: password, needsEnvWrite: true, hadExistingEnv: false })
    return existed ? `Contraseña de '${appUser}' rotada` : `Usuario '${appUser}' creado`
  }

  /** Only the settings file ever needs it: for the included server, which nobody else uses, none is asked. */
  private async chooseAppPassword(): Promise<string> {
    if (this.requireLocation().isBundled) return randomBytes(24).toString("base64url")
    const { password, confirmPassword = password } = await this.requestCredentials({
      reason: "new-app-password",
      hint: `Define una contraseña para el usuario '${appUser}' que la app usará para conectarse a PostgreSQL.`,
    })
    if (!password) throw this.fail("La contraseña no puede estar vacía.", { retryable: true })
    if (confirmPassword !== password) throw this.fail("Las contraseñas no coinciden.", { retryable: true })
    return password
  }

  private async stepEnsureDatabase(): Promise<string> {
    const { opened, unmanaged } = this.state
    if (unmanaged) return NOT_MANAGED
    if (opened) return `Base de datos '${opened.database}' ya existía (datos preservados)`
    const admin = this.requireAdminContext()
    const { created } = await ensureDatabase(admin, dbName, appUser)
    if (!(await databaseExists(admin, dbName))) {
      throw this.fail(`La base de datos '${dbName}' no pudo ser verificada tras la creación.`, {
        retryable: true,
      })
    }
    return `Base de datos '${dbName}' ${created ? "creada" : "ya existía (datos preservados)"}`
  }

  private stepWriteEnv(): string {
    const { needsEnvWrite, appPassword } = this.state
    if (!needsEnvWrite) return "Configuración existente reutilizada (no se sobrescribe .env)"
    if (!appPassword) {
      throw this.fail("No hay contraseña en memoria para construir DATABASE_URL.", { retryable: false })
    }
    const address = buildDatabaseUrl(
      appUser,
      appPassword,
      PG_DEFAULTS.host,
      this.requireLocation().port,
      dbName,
    )
    const { path, backed } = writeEnvFile(getDataFolder(), address)
    process.env.DATABASE_URL = address
    return backed ? `.env actualizado en ${path} (backup en .env.bak)` : `.env creado en ${path}`
  }

  private async stepOpenDataSource(): Promise<string> {
    const { state } = this
    try {
      await this.whenUp(openDataSource)
    } catch (error) {
      if (isStarting(error)) throw error
      if (state.unmanaged) {
        const hint = `Enciende el servidor indicado en DATABASE_URL, o corrige esa dirección en ${envFileIn(getDataFolder())}.`
        throw this.fail(messageOf(error), { retryable: true, hint })
      }
      if (!state.hadExistingEnv) throw error
      await closeDataSource().catch(() => {})
      const failure = this.fail(
        `No se pudo conectar con la configuración existente; ${state.location?.isBundled ? "al reintentar se creará otra" : "se solicitará nueva"} contraseña.`,
        {
          retryable: true,
          hint: messageOf(error),
        },
      )
      Object.assign(state, { hadExistingEnv: false, needsEnvWrite: true, cursor: indexOfStep("ensure-user") })
      throw failure
    }
    Object.assign(state, { adminPassword: null, appPassword: null })
    return "Conexión a PostgreSQL establecida"
  }

  private async stepRunMigrations(): Promise<string> {
    const applied = await applyMigrations()
    return applied.length > 0 ? `${applied.length} migración(es) aplicada(s)` : "Esquema al día"
  }

  private async stepRunSeeds(): Promise<string> {
    await applySeeds()
    return (await undoCutImport())
      ? "Negocio recuperado como estaba antes de importar"
      : "Datos esenciales verificados"
  }
}
