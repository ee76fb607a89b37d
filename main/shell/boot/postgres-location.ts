import { once } from "node:events"
import { connect } from "node:net"

export type OsKind = "macos" | "windows" | "linux" | "unsupported"

const OS_KINDS: Partial<Record<NodeJS.Platform, OsKind>> = {
  darwin: "macos",
  win32: "windows",
  linux: "linux",
}

export const detectOs = (): OsKind => OS_KINDS[process.platform] ?? "unsupported"

export const PG_DEFAULTS = {
  host: "127.0.0.1",
  /** Read at each use: the settings files are loaded after this module. */
  get port() {
    return Number(process.env.PGPORT) || 5432
  },
  adminUser: "postgres",
  appUser: "tendalix",
  dbName: "tendalix_prod",
}

export const SUBPROCESS_TIMEOUT_MS = 15_000

/** Where PostgreSQL was found: behind a `psql` of this machine, or in a container. */
export interface PgLocation {
  psqlBin: string | null
  dockerContainer: string | null
  versionMajor: number
  port: number | string
  /** The server that comes with the application. */
  isBundled?: true
}

/** Whether anything listens on a port of this machine. */
export async function answersOn(port: number | string): Promise<boolean> {
  const socket = connect(Number(port), PG_DEFAULTS.host)
  try {
    await once(socket, "connect", { signal: AbortSignal.timeout(2000) })
    return true
  } catch {
    return false
  } finally {
    socket.destroy()
  }
}
