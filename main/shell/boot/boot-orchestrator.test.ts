import { spawn } from "node:child_process"
import { once } from "node:events"
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs"
import { type AddressInfo, connect, createServer, type Socket } from "node:net"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { pipeline } from "node:stream"
import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test, vi } from "vitest"
import type { BootEvent } from "../../../common/machine/boot.ts"
import { writePsqlLauncher } from "../../../platform/bundled-postgres/psql-launcher.ts"
import { type BundledServer, startServer } from "../../../platform/bundled-postgres/server.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { getSetting } from "../../../platform/storage/settings-store.ts"
import { runCommand } from "../../../platform/system/child-process.ts"
import { PATIENCE_MS } from "../../../tests/support/patience.ts"
import { writeProgram } from "../../../tests/support/stand-ins/programs.ts"
import { closeDataSource, getDataSource } from "../../database/data-source.ts"
import { loadSettingsFile } from "../settings-file.ts"
import { BootOrchestrator } from "./boot-orchestrator.ts"
import { stopBundledPostgres } from "./bundled-postgres.ts"
import { readEnvDatabaseUrl, writeEnvFile } from "./env-file.ts"

// The servers of the machine that runs the tests stay out of reach, and so does its keyring.
const native = vi.hoisted(() => ({ psql: null as string | null }))
vi.mock("./native-postgres.ts", () => ({
  findNativePsql: async () => native.psql && { bin: native.psql, versionMajor: 17 },
  hasNativeServer: async () => true,
}))
vi.mock("../../../platform/storage/secret-store.ts", () => ({
  openSecretStore: async () => ({
    encrypt: (text: string) => Buffer.from(text).reverse(),
    decrypt: (bytes: Uint8Array) => Buffer.from(bytes).reverse().toString(),
  }),
}))

const programs = mkdtempSync(join(tmpdir(), "tendalix-programs-"))
vi.stubEnv("PATH", `${programs}:${process.env.PATH}`)
// Each of the many processes that a first start takes would compile the same sources.
vi.stubEnv("NODE_COMPILE_CACHE", join(programs, "compiled"))
const setDocker = (script: string) => writeProgram(join(programs, "docker"), script)
afterEach(closeDataSource)
afterAll(() => rmSync(programs, { recursive: true }))

/** The tests of a block are one machine's story. */
function useMachine() {
  beforeAll(() => {
    const folder = mkdtempSync(join(tmpdir(), "tendalix d'Ana "))
    vi.stubEnv("TENDALIX_DATA_FOLDER", folder)
    return async () => {
      await stopBundledPostgres()
      rmSync(folder, { recursive: true })
    }
  })
}

/** What a server answers whom it doesn't let in, with the code of its reason. */
function refusalOf(code: string) {
  const reason = `SFATAL\0C${code}\0M-\0\0`
  return `E\0\0\0${String.fromCharCode(reason.length + 4)}${reason}`
}

/** Each look at this clock finds a minute gone: nobody waits that long here. */
function useFastClock() {
  let now = 0
  return vi.spyOn(performance, "now").mockImplementation(() => (now += 60_000))
}

const INCLUDED = Symbol("presses «Usar el PostgreSQL incluido»")

/** A start of the application, whose user gives these answers and cancels at any further question. */
async function boot(...answers: (string | [string, string] | typeof INCLUDED)[]) {
  delete process.env.DATABASE_URL
  loadSettingsFile(getDataFolder())
  const events: BootEvent[] = []
  const orchestrator = new BootOrchestrator((event) => {
    events.push(event)
    if (event.kind !== "credentials-required") return
    const answer = answers.shift()
    if (answer === INCLUDED) return void orchestrator.useBundled()
    const [password, confirmPassword] = [answer].flat()
    if (password === undefined) orchestrator.cancel()
    else orchestrator.submitCredentials({ reason: event.request.reason, password, confirmPassword })
  })
  await Promise.all([orchestrator.start(), orchestrator.start()])
  return {
    events,
    retry: () => orchestrator.retry(),
    useBundled: () => orchestrator.useBundled(),
    last: () => events.at(-1),
    said: () => events.flatMap((event) => ("message" in event ? event.message : [])),
  }
}

describe("with a server in a container", () => {
  const PASSWORD = "ﬁn d'año\u00a0$role$ \\ #%41@/:"
  let server: BundledServer
  let psql: string
  /** To how many more it says that it is still recovering. */
  let refusals = 0
  const door = createServer((socket) =>
    socket.once("data", (greeting) => {
      if (refusals-- > 0) return socket.end(refusalOf("57P03"))
      const inside = connect(server.port, "127.0.0.1")
      inside.write(greeting)
      return pipeline(socket, inside, socket, () => {})
    }),
  )
  let port: number
  const asAdministrator = (statement: string) => runCommand(psql, ["-d", "postgres", "-c", statement])

  useMachine()
  beforeAll(async () => {
    server = await startServer(mkdtempSync(join(tmpdir(), "tendalix-container-")), { temporary: true })
    psql = writePsqlLauncher(join(programs, "container"), server)
    await asAdministrator("create role postgres superuser login password 'admin'")
    await once(door.listen(0, "127.0.0.1"), "listening")
    port = (door.address() as AddressInfo).port
    setDocker(`case "$1 $2" in
      "ps --format") echo 'db|postgres:18' ;;
      "port db") echo 0.0.0.0:${port} ;;
      "exec db") exec ${psql} --version ;;
      "exec -i") shift 10; exec ${psql} -h 127.0.0.1 -p ${port} "$@" ;;
    esac`)
    return async () => {
      door.close()
      await server.stop()
    }
  })

  test("a cancel while a password is awaited ends the run without another event", async () => {
    const { events } = await boot()
    expect(events.slice(-2)).toMatchObject([
      { kind: "credentials-required", request: { reason: "admin-password" } },
      { kind: "aborted", reason: "cancelado por el usuario" },
    ])
  })

  test("three wrong administrator passwords end the run for good", async () => {
    const run = await boot("", "a", "b", "admin")
    await run.retry()
    expect(run.said().slice(-5)).toEqual([
      ...[1, 2, 3].map((attempt) => `Contraseña incorrecta (intento ${attempt}/3)`),
      ...Array(2).fill("Se agotaron los intentos de contraseña admin."),
    ])
    expect(run.last()).toMatchObject({
      stepId: "admin-connection",
      retryable: false,
      canUseBundled: true,
    })
  })

  test("any password becomes the role's, after the refusal of an empty and a mistyped one", async () => {
    const run = await boot("admin", "", ["uno", "otro"], [PASSWORD, PASSWORD])
    await run.retry()
    await run.retry()
    expect(run.said().slice(3)).toEqual([
      `Docker 'db' (postgres 18, puerto ${port})`,
      "Conexión admin OK (Docker 'db')",
      "La contraseña no puede estar vacía.",
      "Las contraseñas no coinciden.",
      "Usuario 'tendalix' creado",
      "Base de datos 'tendalix_prod' creada",
      `.env creado en ${getDataFolder()}/.env`,
      "Conexión a PostgreSQL establecida",
      expect.stringMatching(/^\d+ migración\(es\) aplicada\(s\)$/),
      "Datos esenciales verificados",
    ])
    expect(run.events.filter(({ kind }) => kind === "ready" || kind === "complete")).toHaveLength(2)
    expect(getSetting("pg_admin_password_encrypted")).toBe(btoa("nimda"))
    expect(existsSync(join(getDataFolder(), "postgresql"))).toBe(false)
  })

  test("the next start needs no administrator, asks for nothing and writes nothing", async () => {
    const run = await boot()
    expect(run.said().slice(4, -1)).toEqual([
      "No hace falta",
      "Usuario 'tendalix' ya existe; se reusa configuración",
      "Base de datos 'tendalix_prod' ya existía (datos preservados)",
      "Configuración existente reutilizada (no se sobrescribe .env)",
      "Conexión a PostgreSQL establecida",
      "Esquema al día",
    ])
    expect(existsSync(join(getDataFolder(), ".env.bak"))).toBe(false)
  })

  test("after a loss of the settings the administrator's password is still known", async () => {
    rmSync(join(getDataFolder(), ".env"))
    const run = await boot("nueva")
    expect(run.said()).toContain("Conexión admin OK (Docker 'db', credencial guardada)")
    expect(run.last()).toEqual({ kind: "complete" })
  })

  test("after a power cut it is waited for, and no password is called wrong meanwhile", async () => {
    refusals = 2
    door.close()
    setTimeout(() => door.listen(port, "127.0.0.1"), 500)
    const run = await boot()
    expect(run.said()).toContain("Esperando a que PostgreSQL inicie")
    expect(run.last()).toEqual({ kind: "complete" })

    rmSync(join(getDataFolder(), ".env"))
    refusals = 3
    expect((await boot("nueva")).said()).toContain("Conexión admin OK (Docker 'db', credencial guardada)")
  })

  test("passwords that were changed behind its back are asked for again", async () => {
    await asAdministrator("alter role postgres password 'new'; alter role tendalix password 'other'")
    const before = readEnvDatabaseUrl(getDataFolder())
    const run = await boot("new", "nueva")
    expect(run.said()).toContain("La contraseña guardada ya no es válida — ingresa la nueva.")
    expect(run.last()).toEqual({
      kind: "step-error",
      stepId: "open-datasource",
      message: "No se pudo conectar con la configuración existente; se solicitará nueva contraseña.",
      retryable: true,
      hint: expect.stringContaining("password authentication failed"),
    })
    await run.retry()
    expect(run.said()).toContain("Contraseña de 'tendalix' rotada")
    expect(run.last()).toEqual({ kind: "complete" })
    expect(readFileSync(join(getDataFolder(), ".env.bak"), "utf8")).toContain(before)
  })

  test("while the container is down, no empty shop takes its place", async () => {
    setDocker("exit 1")
    expect((await boot()).last()).toEqual({ kind: "complete" })
    await closeDataSource()
    writeEnvFile(getDataFolder(), "postgresql://tendalix:nueva@127.0.0.1:1/tendalix_prod")
    using _clock = useFastClock()
    expect((await boot()).last()).toMatchObject({
      message: expect.stringContaining("ECONNREFUSED"),
      retryable: true,
    })
    expect(existsSync(join(getDataFolder(), "postgresql"))).toBe(false)
  })
})

describe("with a server of the machine's own that lets nobody in", () => {
  useMachine()
  const script = (text: string) => writeProgram(join(programs, "native/psql"), text)
  beforeAll(() => {
    writeProgram(join(programs, "sudo"), "exit 1")
    native.psql = script("exit 2")
    return () => {
      native.psql = null
      rmSync(join(programs, "sudo"))
    }
  })

  test("one that is off is not said to refuse a password", async () => {
    vi.stubEnv("PGPORT", "1")
    expect((await boot()).last()).toMatchObject({
      kind: "step-error",
      message: "PostgreSQL está instalado pero no responde en el puerto 1.",
      retryable: true,
      canUseBundled: true,
    })
  })

  test.each([
    [
      "that never stops recovering",
      refusalOf("57P03"),
      "PostgreSQL todavía está iniciando. Espera un momento",
    ],
    ["that hangs up on everybody", "", "PostgreSQL está instalado pero no responde en el puerto"],
  ])("one %s is not waited for without end, and asks for no password", async (_, answer, message) => {
    await using server = createServer((socket) => socket.once("data", () => socket.end(answer)))
    await once(server.listen(0, "127.0.0.1"), "listening")
    vi.stubEnv("PGPORT", String((server.address() as AddressInfo).port))
    using _clock = useFastClock()
    expect((await boot()).last()).toMatchObject({
      kind: "step-error",
      message: expect.stringContaining(message),
      retryable: true,
      canUseBundled: true,
    })
  })

  test("one that was waited for and asks for a password is no longer said to be starting", async () => {
    const refusals: string[] = []
    await using server = createServer((socket) =>
      socket.once("data", () => socket.end(refusalOf(refusals.shift() ?? "28P01"))),
    )
    await once(server.listen(0, "127.0.0.1"), "listening")
    const { port } = server.address() as AddressInfo
    vi.stubEnv("PGPORT", String(port))
    onTestFinished(() => rmSync(join(getDataFolder(), ".env")))
    // The second time the stored address is waited for, and then refused.
    for (const address of ["", `postgresql://tendalix:vieja@127.0.0.1:${port}/tendalix_prod`]) {
      writeEnvFile(getDataFolder(), address)
      refusals.push("57P03")
      const { events } = await boot()
      const question = events.findIndex(({ kind }) => kind === "credentials-required")
      expect(events.slice(question - 2, question)).toMatchObject([
        { message: "Esperando a que PostgreSQL inicie" },
        { message: "PostgreSQL ya inició" },
      ])
    }
  })

  test("a full disk is called by its name", async () => {
    script(`case "$*" in
      *is_superuser*) echo on ;;
      *pg_roles*) ;;
      *) echo 'ERROR:  could not extend file "base/5/1259": No space left on device' >&2; exit 1 ;;
    esac`)
    vi.spyOn(console, "error").mockImplementation(() => {})
    expect((await boot("clave")).last()).toMatchObject({
      message: "El disco está lleno: libera espacio y vuelve a intentarlo.",
      retryable: true,
    })
    script("exit 2")
  })

  test("the included server takes its place when somebody says so, and for good", async () => {
    const wrongPassword = refusalOf("28P01")
    const turnAway = (socket: Socket) => socket.once("data", () => socket.end(wrongPassword))
    await using server = createServer(turnAway).listen(0, "127.0.0.1")
    await once(server, "listening")
    vi.stubEnv("PGPORT", String((server.address() as AddressInfo).port))
    const run = await boot("adivinada", INCLUDED)
    expect(run.events).toContainEqual({
      kind: "credentials-required",
      request: {
        reason: "admin-password",
        hint: expect.stringContaining("sudo -u postgres psql -c '\\password'"),
        canUseBundled: true,
      },
    })
    expect(run.said()).toContain("Contraseña incorrecta (intento 1/3)")
    expect(run.last()).toEqual({ kind: "complete" })

    await closeDataSource()
    await stopBundledPostgres()
    const next = await boot()
    expect(next.said()).toContain("Esquema al día")
    // A shop is here now: nobody may leave it by a slip of the hand.
    await next.useBundled()
    expect(next.last()).toEqual({ kind: "complete" })
  })
})

const INSTALLER = join(import.meta.dirname, "../../../installer/prepare-database.ts")

describe("with no server on the machine", () => {
  useMachine()

  test("the installer leaves an address that the application starts with", async () => {
    setDocker("exit 1")
    const env = { DATABASE_URL: "", TENDALIX_FIND_POSTGRES: "false" }
    const { stdout } = await runCommand(process.execPath, [INSTALLER], { env, timeoutMs: 50_000 })
    expect(stdout).not.toContain(new URL(readEnvDatabaseUrl(getDataFolder())!).password)
    expect(existsSync(join(getDataFolder(), "postgresql/data/postmaster.pid"))).toBe(false)
    expect((await boot()).said()).toContain("Esquema al día")
  })

  test("a server that was killed is started again for whoever asks next", async () => {
    await boot()
    const notes = join(getDataFolder(), "postgresql/data/postmaster.pid")
    const serverProcess = () => Number.parseInt(readFileSync(notes, "utf8"), 10)
    const killed = serverProcess()
    process.kill(killed, "SIGKILL")
    const readRoles = () => getDataSource().selectFrom("roles").select("id").execute()
    await vi.waitFor(async () => {
      await Promise.all([readRoles(), readRoles(), readRoles()])
      expect(serverProcess()).not.toBe(killed)
    }, PATIENCE_MS)

    await closeDataSource()
    await stopBundledPostgres()
    expect(existsSync(notes)).toBe(false)
  })

  test("the shop stays in it when a container appears and another program takes its port", async () => {
    await stopBundledPostgres()
    setDocker("[ $1 = ps ] && echo 'db|postgres' || echo 'psql (PostgreSQL) 19 :1'")
    const { port } = new URL(readEnvDatabaseUrl(getDataFolder())!)
    await using intruder = createServer().listen(Number(port), "127.0.0.1")
    await once(intruder, "listening")
    expect((await boot()).said()).toContain("Esquema al día")
    expect(readEnvDatabaseUrl(getDataFolder())).not.toContain(`:${port}/`)
  })

  test("lost settings are written again without a question", async () => {
    rmSync(join(getDataFolder(), ".env"))
    const run = await boot()
    expect(run.said()).toContain("Contraseña de 'tendalix' rotada")
    expect(run.last()).toEqual({ kind: "complete" })
  })

  test.each([
    ["aix", "Sistema operativo no soportado: aix"],
    ["win32", "PostgreSQL 16+ no encontrado (ni nativo ni en Docker)."],
  ] as const)("on %s the run ends for good", async (platform, message) => {
    setDocker("exit 1")
    await stopBundledPostgres()
    for (const left of [".env", "postgresql"])
      rmSync(join(getDataFolder(), left), { recursive: true, force: true })
    using _ = vi.spyOn(process, "platform", "get").mockReturnValue(platform)
    expect((await boot()).last()).toMatchObject({ message, retryable: false })
  })
})

describe("with a first start that is killed again and again", () => {
  useMachine()
  const inServer = (name: string) => join(getDataFolder(), "postgresql", name)
  const isDrafting = () =>
    existsSync(inServer("")) && readdirSync(inServer("")).some((name) => name.startsWith("data.new"))

  test.each([
    ["the server's data are half made", isDrafting],
    ["the server starts", () => existsSync(inServer("data/postmaster.pid"))],
    ["the role is there", (said: string) => said.includes("✓ Usuario de la aplicación")],
    ["the database is there", (said: string) => said.includes("✓ Base de datos")],
    ["the settings are there", () => existsSync(join(getDataFolder(), ".env"))],
    ["the tables are under way", (said: string) => said.includes("✓ Conexión")],
  ])("it goes on after an end when %s", async (_, isReached) => {
    const env: NodeJS.ProcessEnv = { ...process.env, TENDALIX_FIND_POSTGRES: "false" }
    delete env.DATABASE_URL
    const child = spawn(process.execPath, [INSTALLER], { env, stdio: ["ignore", "pipe", "inherit"] })
    let said = ""
    child.stdout.setEncoding("utf8").on("data", (text) => (said += text))
    await expect.poll(() => isReached(said), { interval: 1 }).toBe(true)
    expect(child.exitCode).toBeNull()
    child.kill("SIGKILL")
    await once(child, "exit")
  })

  test("the next start has a whole database, and nothing is left of the others", async () => {
    setDocker("exit 1")
    expect((await boot()).last()).toEqual({ kind: "complete" })
    expect(isDrafting()).toBe(false)
    await closeDataSource()
    await stopBundledPostgres()
    expect(existsSync(inServer("data/postmaster.pid"))).toBe(false)
  })
})
