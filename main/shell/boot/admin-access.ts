import pg from "pg"
import { type CommandOutput, runCommand } from "../../../platform/system/child-process.ts"
import { isDatabaseLost, noteSocketFailure } from "../../database/lost-database.ts"
import { type OsKind, PG_DEFAULTS, type PgLocation, SUBPROCESS_TIMEOUT_MS } from "./postgres-location.ts"

export type AdminMode = "socket" | "sudo" | "password" | "docker"

/** How the database's administrator is reached. */
export interface AdminContext {
  osKind: OsKind
  location: PgLocation
  mode: AdminMode
  adminPassword: string | null
}

/** The program and its first arguments. A password travels in the environment, where other users can't read it. */
function commandOf({ location, mode, adminPassword }: AdminContext) {
  const { psqlBin, dockerContainer, port } = location
  const { adminUser, host } = PG_DEFAULTS
  const env = { PGPASSWORD: adminPassword ?? "" }
  switch (mode) {
    case "socket":
      if (!psqlBin) throw new Error("psql nativo no disponible para modo socket")
      return { program: psqlBin, args: [] }
    case "sudo":
      return { program: "sudo", args: ["-u", adminUser, "psql"] }
    case "password":
      if (!psqlBin) throw new Error("psql nativo no disponible para modo password")
      return { program: psqlBin, args: ["-h", host, "-p", String(port), "-U", adminUser], env }
    case "docker": {
      if (!dockerContainer) throw new Error("docker mode requiere un contenedor objetivo")
      const psql = ["psql", "-h", "localhost", "-p", "5432", "-U", adminUser]
      return { program: "docker", args: ["exec", "-i", "-e", "PGPASSWORD", dockerContainer, ...psql], env }
    }
    default:
      throw new Error(`Modo admin desconocido: ${mode}`)
  }
}

/** Runs `psql` as the administrator; a failure carries its own words. */
export async function adminExec(
  context: AdminContext,
  database: string,
  extraArgs: string[],
  { stdin, captureStdout = false }: { stdin?: string; captureStdout?: boolean } = {},
): Promise<CommandOutput> {
  const { program, args, env } = commandOf(context)
  const { stdout, stderr } = await runCommand(
    program,
    [...args, "-d", database, "-v", "ON_ERROR_STOP=1", ...extraArgs],
    { env, input: stdin, timeoutMs: SUBPROCESS_TIMEOUT_MS },
  )
  return { stdout: captureStdout ? stdout : "", stderr }
}

export async function runAdminQuietly(context: AdminContext, database: string, extraArgs: string[]) {
  await adminExec(context, database, extraArgs).catch(() => {})
}

/** The one value that a query selects; null when it fails. */
export const selectAsAdmin = (context: AdminContext, query: string): Promise<string | null> =>
  adminExec(context, "postgres", ["-tAc", query], { captureStdout: true }).then(
    ({ stdout }) => stdout.trim(),
    () => null,
  )

/** A connection is not enough: the user of this machine may have a role that administers nothing. */
const probeAdminConnection = async (context: AdminContext) =>
  (await selectAsAdmin(context, "SHOW is_superuser")) === "on"

const PASSWORDLESS_MODES: Partial<Record<OsKind, ("socket" | "sudo")[]>> = {
  macos: ["socket"],
  linux: ["socket", "sudo"],
}

/**
 * What the server itself answers to a password: `psql` gives its reason in the server's language, and no code. A server
 * that is still starting refuses everybody alike, which is no answer, and thrown.
 */
async function letsIn(port: number | string, password: string): Promise<boolean> {
  const { host, adminUser: user } = PG_DEFAULTS
  const client = new pg.Client({
    ...{ host, port: Number(port), user, database: "postgres" },
    // The driver refuses an empty one by itself.
    password: password || " ",
    connectionTimeoutMillis: SUBPROCESS_TIMEOUT_MS,
  })
  client.on("error", () => {})
  try {
    await client.connect()
    return true
  } catch (error) {
    // A container's port answers before the server behind it does.
    if ((error as NodeJS.ErrnoException).code === "ECONNRESET") noteSocketFailure(error as Error)
    if (isDatabaseLost(error)) throw error
    return false
  } finally {
    void client.end()
  }
}

/** Throws while the server is still starting. */
export async function detectPasswordlessAdminMode(osKind: OsKind, location: PgLocation) {
  if (location.dockerContainer) return null
  // The bundled server has no other way in, and `sudo` would reach an older server of the machine.
  if (location.isBundled) return "socket"
  await letsIn(location.port, "")
  for (const mode of PASSWORDLESS_MODES[osKind] ?? []) {
    if (await probeAdminConnection({ osKind, location, mode, adminPassword: null })) return mode
  }
  return null
}

/** Throws while the server is still starting. */
export async function tryAdminWithPassword(
  osKind: OsKind,
  location: PgLocation,
  adminPassword: string,
  inContainer: boolean,
) {
  const mode = inContainer ? "docker" : "password"
  const works = (await selectAsAdmin({ osKind, location, mode, adminPassword }, "SELECT 1")) === "1"
  return works || letsIn(location.port, adminPassword)
}
