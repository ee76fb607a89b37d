/*
 * Drives the way in and out of the application through its bridge channels, as a window would.
 * Behind the channels are a test database and a temporary settings folder, and pretend windows
 * record the routes that get opened. Each test starts without mode, token or users, then brings
 * about the state that it needs. The cases run from the first window through sessions and the
 * first owner to refused sign-ins and the profile that a till fetches from its server.
 */
import { mkdirSync, mkdtempSync, rmdirSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { sql } from "kysely"
import { beforeEach, describe, expect, onTestFinished, test, vi } from "vitest"
import type { AppMode } from "../../../common/machine/app-mode.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { getSetting } from "../../../platform/storage/settings-store.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { ask } from "../../../tests/support/drivers/bridge.ts"
import { startLanServer } from "../../../tests/support/stand-ins/lan-server.ts"
import {
  closeAll,
  onWindowCreated,
  openOn,
  openRoutes,
} from "../../../tests/support/stand-ins/pretend-windows.ts"
import { registerLocalAuthController } from "../../access/sign-in/local-auth.channels.ts"
import { getDataSource } from "../../database/data-source.ts"
import { clearCurrentUser, getCurrentUserOrNull } from "../../identity/acting-user.ts"
import { getToken, removeToken, setToken } from "../../identity/stored-session.ts"
import { generateToken } from "../../identity/tokens.ts"
import {
  clearAppMode,
  getAppMode,
  setAppMode,
  setServerUrl,
} from "../../service-access/machine/machine-settings.ts"
import { registerChildWindow } from "../windows/child-window-registry.ts"
import { registerAuthenticationController } from "./auth.channels.ts"

// Vitest lifts these mocks above the imports, so the factory has to import the pretend windows
// itself.
vi.mock(
  "../../../platform/windows/window.ts",
  () => import("../../../tests/support/stand-ins/pretend-windows.ts"),
)
vi.mock("./server-boot.ts", () => ({ bootServer: () => "ok" }))
vi.mock("./mode-services.ts", () => ({ runServicesOf() {} }))
vi.mock("../server/http-server.ts", () => ({ startHttpServer() {}, stopHttpServer() {} }))

useTestDatabase()
// One folder serves all tests here, which is why mode and token are cleared by hand before each.
vi.stubEnv("TENDALIX_DATA_FOLDER", mkdtempSync(join(tmpdir(), "tendalix-entry-")))

registerAuthenticationController()
registerLocalAuthController()

/**
 * The stray blanks and capitals are deliberate: later tests check where they are kept and where
 * they are removed.
 */
const OWNER = {
  name: " Ana",
  lastname: "Ruiz",
  email: " Ana@Tienda.co ",
  password: "café con leche",
  company_name: "La Tienda ",
}

// Without users the installation counts as unowned. The window on "/" gives each flow something to
// replace.
beforeEach(async () => {
  await closeAll()
  openOn("/")
  clearAppMode()
  removeToken()
  clearCurrentUser()
  await getDataSource().deleteFrom("users").execute()
})

describe("the first window", () => {
  test.each<[AppMode | "none", "owned" | "unowned", "valid" | "stale" | "no", string, string]>([
    ["none", "unowned", "no", "mode-select", "/mode-select"],
    ["none", "owned", "no", "login", "/login"],
    ["server", "unowned", "valid", "setup", "/setup"],
    ["server", "owned", "valid", "dashboard", "/dashboard"],
    ["server", "owned", "stale", "login", "/login"],
    ["server", "owned", "no", "login", "/login"],
    ["client", "unowned", "stale", "dashboard", "/dashboard"],
    ["client", "unowned", "no", "login", "/login"],
    ["cloud", "unowned", "stale", "dashboard", "/dashboard"],
    ["cloud", "unowned", "no", "cloud-auth", "/cloud-auth"],
  ])("with mode %s, %s, %s token: %s", async (mode, owned, token, redirect, route) => {
    if (owned === "owned") await ask("offline:create-owner", OWNER)
    // Creating an owner sets the server mode, so the mode of the row has to be set after it.
    if (mode === "none") clearAppMode()
    else setAppMode(mode)
    // "viejo" fails the check in server mode, but opens the dashboard in client and cloud mode,
    // where only the remote server can judge a token.
    if (token !== "no") setToken(token === "valid" ? await generateToken({ user_id: 5 }) : "viejo")

    expect(await ask("auth:init-app")).toEqual({ redirect })
    expect(openRoutes()).toEqual([route])
    // Only server mode reads the user out of the token, here user 5; the other modes go to work
    // without doing so.
    expect(getCurrentUserOrNull()?.user_id).toBe(
      redirect === "dashboard" && mode === "server" ? 5 : undefined,
    )
    if (mode === "server" && token === "stale") expect(getToken()).toBeNull()
    // An owner in the database brings a lost mode back as "server"; without one the choice stays
    // open.
    if (mode === "none") expect(getAppMode()).toBe(owned === "owned" ? "server" : null)
  })
})

describe("the session of this machine", () => {
  test("begins with a token and ends with the sign-out", async () => {
    await ask("offline:create-owner", OWNER)
    const token = await generateToken({ user_id: 5 })
    expect(await ask("auth:set-token", "")).toEqual({ success: false, message: "Token is required" })
    expect(await ask("auth:get-token")).toBeNull()

    expect(await ask("auth:set-token", token)).toEqual({ success: true })
    expect(await ask("auth:get-token")).toBe(token)
    expect(getCurrentUserOrNull()?.user_id).toBe(5)

    // The tills of one business are gone before a request can carry the token of the next.
    const tokensAtItsEnd: unknown[] = []
    registerChildWindow(openOn("/pos") as never).once("closed", () => tokensAtItsEnd.push(getToken()))
    // Both tokens name user 5, but only this one names company 2, so it counts as a change of
    // business.
    await ask("auth:set-token", await generateToken({ user_id: 5, company_id: 2 }))
    expect(tokensAtItsEnd).toEqual([token])

    const opened: string[] = []
    onWindowCreated(({ route }) => opened.push(route))
    const done = { success: true }
    // The second sign-out joins the one under way: both callers get their answer, but only one
    // login window is created.
    expect(await Promise.all([ask("auth:logout"), ask("auth:logout")])).toEqual([done, done])
    expect(opened).toEqual(["/login"])
    expect(getCurrentUserOrNull()).toBeNull()
    expect(getToken()).toBeNull()
    expect(openRoutes()).toEqual(["/login"])
  })

  test("ends and begins also where the disk is full", async () => {
    // Client mode doesn't check tokens locally, so plain words can serve as tokens.
    setAppMode("client")
    setToken("ended")
    // In the way of the settings' next draft.
    const obstacle = join(getDataFolder(), `settings.json.${process.pid}.tmp`)
    // A folder can't be written as a file, so saving the settings fails as it would on a full
    // disk.
    mkdirSync(obstacle)
    // The test removes the folder itself when all goes well, hence force.
    onTestFinished(() => rmSync(obstacle, { recursive: true, force: true }))
    await ask("auth:logout")
    expect(openRoutes()).toEqual(["/login"])
    expect(await ask("auth:init-app")).toEqual({ redirect: "login" })
    await ask("auth:set-token", "new")
    expect(await ask("auth:init-app")).toEqual({ redirect: "dashboard" })
    expect(getToken()).toBe("new")
    // The stored setting still has the old token, while getToken already answers with the new one.
    expect(getSetting("access_token")).toBe("ended")

    // With room again the next start is the same person's.
    rmdirSync(obstacle)
    // Nothing is awaited after the folder is gone, so the reads themselves must bring the waiting
    // token to disk.
    expect(getToken()).toBe("new")
    expect(getSetting("access_token")).toBe("new")
  })

  test("remembers who signed in here, the latest first", async () => {
    // The repeated account moves to the front and isn't listed twice.
    for (const account of ["ana@tienda.co", "caja1", "ana@tienda.co"])
      await ask("auth:remember-account", account)
    expect(await ask("auth:get-remembered-accounts")).toEqual(["ana@tienda.co", "caja1"])
    await ask("auth:forget-account", "ana@tienda.co")
    expect(await ask("auth:get-remembered-accounts")).toEqual(["caja1"])
  })
})

describe("the first owner", () => {
  test("gets a business, a token and the server mode", async () => {
    const reply = await ask("offline:create-owner", OWNER)
    // The reply repeats the owner as typed; the stored row is trimmed and its email put in lower
    // case.
    expect(reply).toMatchObject({
      success: true,
      payload: { user: { name: " Ana", lastname: "Ruiz", type: "owner", email: " Ana@Tienda.co " } },
    })
    expect(getAppMode()).toBe("server")
    const users = await getDataSource().selectFrom("users").selectAll().execute()
    expect(users).toMatchObject([{ name: "Ana", lastname: "Ruiz", email: "ana@tienda.co", type: "owner" }])
    expect(users[0]?.password).not.toContain(OWNER.password)
    const token = reply.success ? reply.payload.access_token : ""
    expect(await ask("offline:get-profile", token)).toMatchObject({
      success: true,
      payload: {
        company_profile: { primary: { name: "La Tienda" } },
        user_profile: { email: "ana@tienda.co" },
      },
    })
  })

  test("is the only one, however many setups run at once", async () => {
    const replies = await Promise.all(
      ["a@b.co", "c@d.co", "e@f.co"].map((email) => ask("offline:create-owner", { ...OWNER, email })),
    )
    expect(replies.filter(({ success }) => success)).toHaveLength(1)
    expect(replies).toContainEqual({
      success: false,
      error: "OWNER_EXISTS",
      message: "Este negocio ya tiene un propietario.",
    })
    // Any of the three may have won, so the email is read from the database.
    const [{ email } = { email: "" }] = await getDataSource().selectFrom("users").select("email").execute()
    // An owner exists as well, so this answer shows that the email is checked first, whatever its
    // blanks and capitals.
    expect(await ask("offline:create-owner", { ...OWNER, email: ` ${email.toUpperCase()}` })).toEqual({
      success: false,
      error: "EMAIL_EXISTS",
      message: "Este correo ya está registrado",
    })
  })
})

test("a full disk is named in Spanish, to the first owner as to whoever signs in", async () => {
  // The view below fails for each row it reads, so it needs at least one user.
  await ask("offline:create-owner", OWNER)
  const source = getDataSource()
  await sql`alter table users rename to full_disk`.execute(source)
  // The view has to go first, since it holds the name that the table takes back.
  onTestFinished(
    async () => void (await sql`drop view users; alter table full_disk rename to users`.execute(source)),
  )
  await sql`
    create function run_out() returns text language plpgsql as
      $$ begin raise disk_full using message = 'could not extend file: No space left on device'; end $$`.execute(
    source,
  )
  // Reading users now raises PostgreSQL's own disk_full error, without filling a disk.
  await sql`create view users as select *, run_out() from full_disk`.execute(source)

  const message = "El disco del servidor está lleno. Libera espacio y vuelve a intentarlo."
  // With a readable table the same email would be answered with EMAIL_EXISTS; here the query fails
  // before that.
  expect(await ask("offline:create-owner", OWNER)).toEqual({ success: false, error: "CREATE_ERROR", message })
  const { email: username, password } = OWNER
  expect(await ask("offline:login", { username, password })).toEqual({
    success: false,
    error: "LOGIN_ERROR",
    message,
  })
})

test("the older sign-in refuses in the words of the other, and as often", async () => {
  await ask("offline:create-owner", OWNER)
  const login = (username: string, password = OWNER.password) => ask("offline:login", { username, password })
  expect(await login(" ANA@tienda.co")).toMatchObject({ success: true, payload: { user: { type: "owner" } } })
  const refusal = { success: false, error: "LOGIN_REFUSED", message: "Credenciales inválidas" }
  // A wrong password and an unknown name get the same answer, so it doesn't tell which accounts
  // exist.
  expect([await login("ana@tienda.co", "otra"), await login("nadie")]).toEqual([refusal, refusal])
  // Three calls came before, and seven more make ten. The eleventh is refused although its
  // password is right.
  for (let attempt = 4; attempt <= 10; attempt++) await login("ana@tienda.co", "otra")
  expect(await login("ana@tienda.co")).toMatchObject({
    message: "Demasiados intentos. Espera un momento.",
  })
})

test.each([
  ["", "NO_TOKEN", "No se recibió token de autenticación"],
  ["viejo", "INVALID_TOKEN", "Token inválido o expirado"],
])("the token %o opens no profile", async (token, error, message) => {
  expect(await ask("offline:get-profile", token)).toEqual({ success: false, error, message })
})

test("a till asks its server for the profile, since only that one knows the token", async () => {
  const payload = { user_profile: { name: "Luis" } }
  const lan = await startLanServer(() => [200, { success: true, payload }])
  setAppMode("client")
  setServerUrl(lan.url)
  setToken("ajeno")
  expect(await ask("offline:get-profile", "ajeno")).toEqual({ success: true, payload })
  expect(lan.heard).toMatchObject([{ what: "GET /auth/profile", token: "ajeno" }])
  // The server's own words become the message, under the error code of this channel.
  lan.answer = () => [401, { success: false, error: "No autorizado" }]
  expect(await ask("offline:get-profile", "ajeno")).toEqual({
    success: false,
    error: "PROFILE_ERROR",
    message: "No autorizado",
  })
})
