/*
 * Checks how a PostgreSQL server is found and how its administrator is reached, without touching a
 * real one. Small shell scripts named psql, postgres, docker or sudo are written into a fresh data
 * folder, which is also the whole search path, so the code under test runs them as it would the
 * real programs. What the scripts print or store then shows which command was chosen, with which
 * arguments and which password.
 */
import { once } from "node:events"
import { readFileSync } from "node:fs"
import { createServer } from "node:net"
import { join } from "node:path"
import { beforeEach, expect, test, vi } from "vitest"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { writeProgram } from "../../../tests/support/stand-ins/programs.ts"
import { type AdminContext, adminExec, detectPasswordlessAdminMode } from "./admin-access.ts"
import { findDockerPostgres } from "./docker-postgres.ts"
import { expandGlob, findNativePsql, hasNativeServer } from "./native-postgres.ts"
import { parseMajorVersion } from "./psql-version.ts"
import { ensureAppUser, userExists } from "./role-and-database.ts"

useFreshDataFolder()
// The search path holds nothing but what a test puts there.
beforeEach(() => void vi.stubEnv("PATH", getDataFolder()))
const at = (name: string) => join(getDataFolder(), name)
const program = (name: string, script: string) => writeProgram(at(name), script)
const psql = (name: string, version: string) => program(name, `echo 'psql (PostgreSQL) ${version}'`)

test.each([
  ["psql (PostgreSQL) 16.4 (Debian 16.4-1)\n", 16],
  ["psql (PostgreSQL) 17beta1", 17],
  ["psql 16", null],
  ["psql (PostgreSQL) v16", null],
])("%j is version %s", (output, version) => expect(parseMajorVersion(output)).toBe(version))

// At first the psql on the path is 15.8, below the lowest supported version 16, so 16.1 wins. The
// missing file is filtered out, and the one that exits with 1 has no version.
test("the newest native psql wins, and of equals the one on the search path", async () => {
  // This system has no usual places, so only the bare name is tried, and the search path is still
  // empty.
  expect(await findNativePsql("unsupported")).toBeNull()
  psql("psql", "15.8")
  const sixteen = psql("pg-16/psql", "16.1")
  const candidates = ["psql", at("missing"), program("pg-broken/psql", "exit 1"), sixteen]
  expect(await findNativePsql("linux", candidates)).toEqual({ bin: sixteen, versionMajor: 16 })
  // Only major versions are compared: 16.0 ties with 16.1, and the earlier candidate stays.
  psql("psql", "16.0")
  expect(await findNativePsql("linux", candidates)).toEqual({ bin: "psql", versionMajor: 16 })

  expect(expandGlob(at("pg-*"))).toEqual([at("pg-16"), at("pg-broken")])
  expect(expandGlob(at("missing/pg-*"))).toEqual([])
})

test("a client alone is no server", async () => {
  // The listener drops each connection at once, which is enough: the check needs a connection, not
  // an answer in the PostgreSQL protocol. Port 0 lets the system choose a free one.
  const listener = createServer((socket) => socket.destroy()).listen(0, "127.0.0.1")
  await once(listener, "listening")
  vi.stubEnv("PGPORT", String((listener.address() as { port: number }).port))
  const candidates = [psql("pg/psql", "17.0")]
  expect(await hasNativeServer("linux", candidates)).toBe(true)
  listener.close()
  // With no listener to be found on this port, the decision falls to a postgres program beside
  // psql, which does not exist until a few lines below.
  vi.stubEnv("PGPORT", "1")
  expect(await hasNativeServer("linux", candidates)).toBe(false)
  psql("pg/postgres", "17.0")
  expect(await hasNativeServer("linux", candidates)).toBe(true)
})

// In the first row v18 is left out for its image, and v17 comes before other17, which has the same
// version. In the third, closed18 is the newest but publishes no port, and the search does not
// fall back to v16.
test.each([
  ["v16|postgres:16 v17|PostGIS/postgis other17|timescale v18|mysql", "v17"],
  ["v15|postgres:15", null],
  ["v16|postgres closed18|postgres", null],
  ["", null],
])("of the containers %j, %s is found", async (containers, found) => {
  // The script has no case for "version", so it exits with 0 and the daemon counts as available.
  // The version comes from the digits that end the container's name: v17 answers 17.1. The bars
  // are escaped, or the shell would take them for pipes.
  program(
    "docker",
    `case $1 in
      ps) printf '%s\\n' ${containers.replaceAll("|", "\\|")} ;;
      exec) echo "psql (PostgreSQL) \${2##*[a-z]}.1" ;;
      port) [ $2 = closed18 ] || printf '0.0.0.0:5433\\n[::]:5434\\n' ;;
    esac`,
  )
  expect(await findDockerPostgres()).toEqual(
    found && { container: found, versionMajor: 17, hostPort: "5433" },
  )
})

const location = { psqlBin: "psql", dockerContainer: null, versionMajor: 16, port: 5544 }
/**
 * The password is set in every mode, so that a mode which should not pass it on would show it.
 */
const contextOf = (mode: AdminContext["mode"]): AdminContext => ({
  osKind: "linux",
  location: { ...location, dockerContainer: "db" },
  mode,
  adminPassword: "s3cret",
})

test.each([
  ["socket", "psql", ""],
  ["sudo", "sudo -u postgres psql", ""],
  ["password", "psql -h 127.0.0.1 -p 5544 -U postgres", "s3cret"],
  ["docker", "docker exec -i -e PGPASSWORD db psql -h localhost -p 5432 -U postgres", "s3cret"],
] as const)("in %s mode the password stays off the command line", async (mode, command, password) => {
  // Emptied first, so that a password in the output can only come from adminExec and not from the
  // surrounding environment.
  vi.stubEnv("PGPASSWORD", "")
  for (const name of ["psql", "sudo", "docker"]) program(name, `echo "${name} $* [$PGPASSWORD]"`)
  const { stdout } = await adminExec(contextOf(mode), "shop", ["-c", "x"], { captureStdout: true })
  expect(stdout).toBe(`${command} -d shop -v ON_ERROR_STOP=1 -c x [${password}]\n`)
})

test.each([
  ["linux", null, "sudo"],
  ["macos", null, null],
  ["windows", null, null],
  ["linux", "db", null],
] as const)(
  "on %s, container %s, a user without the rights falls to %s",
  async (osKind, dockerContainer, mode) => {
    // The psql script plays a user who connects but answers "off", while sudo answers "on". So
    // sudo is chosen on linux without a container, and null elsewhere.
    program("psql", "echo off")
    program("sudo", "echo on")
    expect(await detectPasswordlessAdminMode(osKind, { ...location, dockerContainer })).toBe(mode)
  },
)

// The script stores the statement it gets on standard input and repeats it in its error, as psql
// does under CONTEXT. The path to cat is absolute because the search path holds only the test's
// programs.
test("neither psql nor its error carries the new password", async () => {
  program(
    "psql",
    `statement=$(/bin/cat); echo "$statement" > '${at("statement")}'
    printf 'ERROR:  permission denied to create role\\nCONTEXT:  SQL statement "%s"' "$statement" >&2; exit 3`,
  )
  await expect(ensureAppUser(contextOf("socket"), "tendalix", "mi clave")).rejects.toThrow(
    /^ERROR: {2}permission denied to create role$/,
  )
  expect(readFileSync(at("statement"), "utf8")).not.toContain("mi clave")
  // The script still exits with 3 here: a query that fails counts as no such user, whereas an
  // invalid name is refused with an error.
  expect(await userExists(contextOf("socket"), "tendalix")).toBe(false)
  await expect(userExists(contextOf("socket"), "x'; drop role y; --")).rejects.toThrow(
    "Nombre de usuario no válido",
  )
})
