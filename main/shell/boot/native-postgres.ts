/*
 * Searches this machine for an installed psql and decides whether a server comes with it.
 * Candidates are the name on the search path and the usual places of each system; each is run for
 * its version, and the newest supported one is taken.
 */
import { existsSync, readdirSync } from "node:fs"
import path from "node:path"
import { answersOn, type OsKind, PG_DEFAULTS } from "./postgres-location.ts"
import { askCommand, findNewest, parseMajorVersion } from "./psql-version.ts"

/** The entries of a folder that begin with what stands before the last star. */
export function expandGlob(pattern: string): string[] {
  const star = pattern.lastIndexOf("*")
  if (star < 0) return existsSync(pattern) ? [pattern] : []
  // For "/usr/pgsql-*" the cut is at 4: the parent is "/usr" and names must begin with "pgsql-".
  // When the star follows the separator directly, every entry matches. Both separators count
  // because the Windows patterns use backslashes.
  const cut = Math.max(pattern.lastIndexOf("/", star), pattern.lastIndexOf("\\", star))
  if (cut < 0) return []
  const parent = pattern.slice(0, cut)
  try {
    return readdirSync(parent)
      .filter((name) => name.startsWith(pattern.slice(cut + 1, star)))
      .map((name) => path.join(parent, name))
  } catch {
    return []
  }
}

/** With a star: folders of installations. Without: a `psql` itself. */
const USUAL_PLACES: Record<OsKind, string[]> = {
  macos: [
    "/opt/homebrew/opt/postgresql@*",
    "/usr/local/opt/postgresql@*",
    "/opt/homebrew/bin/psql",
    "/usr/local/bin/psql",
    "/Applications/Postgres.app/Contents/Versions/*",
    "/Library/PostgreSQL/*",
  ],
  windows: ["C:\\Program Files\\PostgreSQL\\*", "C:\\Program Files (x86)\\PostgreSQL\\*"],
  linux: ["/usr/lib/postgresql/*", "/usr/pgsql-*", "/usr/local/pgsql/bin/psql", "/usr/bin/psql"],
  unsupported: [],
}

function nativePsqlCandidates(osKind: OsKind): string[] {
  const program = osKind === "windows" ? "psql.exe" : "psql"
  const expand = (place: string) =>
    place.includes("*") ? expandGlob(place).map((folder) => path.join(folder, "bin", program)) : place
  // The search path comes first, so its psql wins among equal major versions.
  return ["psql", ...USUAL_PLACES[osKind].flatMap(expand)]
}

const psqlMajorVersion = async (bin: string) => parseMajorVersion(await askCommand(bin, ["--version"]))

export async function findNativePsql(osKind: OsKind, candidates = nativePsqlCandidates(osKind)) {
  const best = await findNewest(
    candidates.filter((bin) => bin === "psql" || existsSync(bin)),
    psqlMajorVersion,
  )
  return best && { bin: best.name, versionMajor: best.versionMajor }
}

/** Systems offer the client alone, too. A server is there when its port answers or its program is installed. */
export async function hasNativeServer(osKind: OsKind, candidates = nativePsqlCandidates(osKind)) {
  if (await answersOn(PG_DEFAULTS.port)) return true
  // "bin/psql.exe" becomes "bin/postgres.exe". The server prints its version in the same form as
  // psql, so the same parser serves, and one below 16 does not count.
  const servers = candidates.map((bin) => bin.replace(/psql(\.exe)?$/, "postgres$1"))
  return (await findNewest(servers, psqlMajorVersion)) !== null
}
