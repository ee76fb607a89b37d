import { canBundlePostgres, isBundledInUse, startBundledPostgres } from "./bundled-postgres.ts"
import { findDockerPostgres } from "./docker-postgres.ts"
import { findNativePsql, hasNativeServer } from "./native-postgres.ts"
import { type OsKind, PG_DEFAULTS, type PgLocation } from "./postgres-location.ts"

type Progress = (message: string) => void

/** Trial runs and tests set this, so that they never come upon the real server of the machine. */
const searchesMachine = () => process.env.TENDALIX_FIND_POSTGRES !== "false"

async function findInstalled(osKind: OsKind, progress: Progress): Promise<PgLocation | null> {
  progress("Buscando psql nativo en el sistema...")
  const native = await findNativePsql(osKind)
  if (native && (await hasNativeServer(osKind))) {
    const { bin, versionMajor } = native
    return { psqlBin: bin, dockerContainer: null, versionMajor, port: PG_DEFAULTS.port }
  }
  progress("Buscando contenedor Docker con PostgreSQL...")
  const docker = await findDockerPostgres()
  if (!docker) return null
  const { container, versionMajor, hostPort } = docker
  return { psqlBin: null, dockerContainer: container, versionMajor, port: hostPort }
}

export function startBundled(progress: Progress): Promise<PgLocation> {
  progress("Iniciando el PostgreSQL incluido...")
  return startBundledPostgres()
}

/**
 * The server to prepare. It must be the one that holds the shop's data, so the bundled server comes last, and not at
 * all while an address names another, such as a container that is not up yet. Once the shop's data are in the bundled
 * server, they stay there, whatever is installed later.
 */
export async function findPostgres(osKind: OsKind, progress: Progress): Promise<PgLocation | null> {
  if (!(await isBundledInUse())) {
    const installed = searchesMachine() ? await findInstalled(osKind, progress) : null
    if (installed || process.env.DATABASE_URL || !canBundlePostgres(osKind)) return installed
  }
  return startBundled(progress)
}
