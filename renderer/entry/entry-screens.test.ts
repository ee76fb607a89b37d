import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest"
import type { AppMode } from "../../common/machine/app-mode.ts"
import type { ConnectionTestResult } from "../../common/machine/connection.ts"
import { BOOT_STEPS, passwordHint, silentServerHint } from "../../main/shell/boot/boot-texts.ts"
import { findBarriers } from "../../tests/support/drivers/accessibility.ts"
import {
  activate,
  fill,
  focusedName,
  pressEnter,
  tabTo,
  textOf,
  waitForText,
} from "../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../tests/support/drivers/screen.ts"

const done = () => ({ success: true })
const freshMachine = () => ({
  mode: "server" as AppMode | null,
  accounts: [] as string[],
  cloudUrl: "https://nube.example",
  initApp: undefined as object | undefined,
  connectionTests: [] as PromiseWithResolvers<ConnectionTestResult>[],
})
let machine = freshMachine()
let screen: Awaited<ReturnType<typeof openScreen>>
let page: (typeof screen)["page"]

beforeAll(async () => {
  screen = await openScreen("/setup", {
    channels: {
      "config:get-mode": () => machine.mode,
      "config:get-cloud-api-url": () => machine.cloudUrl,
      "config:get-lan-ip": () => ({ ip: "192.168.0.7", port: 3800, url: "http://192.168.0.7:3800" }),
      "config:discover-servers": () => [
        { name: "CAJA-1", host: "10.0.0.5", port: 3800, url: "http://10.0.0.5:3800" },
      ],
      "config:test-connection": () => {
        machine.connectionTests.push(Promise.withResolvers())
        return machine.connectionTests.at(-1)!.promise
      },
      "config:apply-client-mode": done,
      "config:may-change-mode": () => machine.mode !== "server",
      "config:back-to-mode-select": done,
      "auth:init-app": () => machine.initApp,
      "auth:get-remembered-accounts": () => machine.accounts,
      "auth:forget-account": (account) => {
        machine.accounts = machine.accounts.filter((known) => known !== account)
      },
      "auth:set-token": done,
      "auth:remember-account": done,
      "auth:open-dashboard": done,
      "offline:create-owner": () => ({ success: false, message: "Este correo ya está registrado" }),
      "boot:start": done,
      "boot:retry": done,
      "boot:use-bundled": done,
      "boot:submit-credentials": done,
      "boot:quit-app": done,
    },
  })
  page = screen.page
})
afterAll(() => screen[Symbol.asyncDispose]())
beforeEach(() => {
  machine = freshMachine()
})

/** Shows a screen anew, in what its window leaves below the title bar. */
async function show(route: string, text: string, width = 470, height = 635) {
  const go = (hash: string) => page.evaluate((to) => window.location.assign(`#${to}`), hash)
  await go("/reset-password")
  await waitForText(page, "Crea tu contraseña nueva")
  await go("/cloud-auth")
  await waitForText(page, "Conectar a la nube")
  await page.setViewport({ width, height })
  screen.asked.length = 0
  await go(route)
  await waitForText(page, text)
}

const sent = (what: string) =>
  screen.asked.filter((call) => call.what === what).map(({ values }) => values[0])
const waitForSent = (what: string, values: unknown[]) => expect.poll(() => sent(what)).toEqual(values)
const waitForFocus = (name: string) => expect.poll(() => focusedName(page)).toBe(name)
const canSubmit = () => page.$eval("[type=submit]", (button) => !button.matches(":disabled"))
const expectUsable = async (name: string) => expect(await findBarriers(page, name)).toEqual([])
const refuse = (status: number, body: object) => () => {
  throw new Refusal(status, body)
}

async function fillOwner() {
  await fill(page, "Nombre del negocio", " El Laurel ")
  await page.keyboard.press("Tab")
  await fill(page, "Nombre", "Ana ")
  await fill(page, "Apellido", "Ruiz")
  await fill(page, "Correo electrónico", "ana@ellaurel.example")
  await fill(page, "Contraseña", " Laurel.ok")
  await fill(page, "Confirmar contraseña", " Laurel.ok")
  await pressEnter(page)
  return {
    company_name: "El Laurel",
    name: "Ana",
    lastname: "Ruiz",
    email: "ana@ellaurel.example",
    password: " Laurel.ok",
  }
}

test.each([
  [{ redirect: "setup" }, "Configuración Inicial"],
  [undefined, "Bienvenido"],
])("the start window asks once and follows %j", async (answer, text) => {
  machine.initApp = answer
  await show("/", text)
  expect(sent("auth:init-app")).toHaveLength(1)
})

describe("sign-in", () => {
  test("stores the token, then the account, then opens the dashboard", async () => {
    screen.answers["POST /auth/user"] = { access_token: "abc" }
    await show("/login", "Inicia sesión para continuar")
    expect(await textOf(page)).not.toMatch(/Olvidaste|Crear cuenta|Cambiar modo|cuenta recordada/)
    await pressEnter(page)
    await waitForText(page, "Escribe tu contraseña")
    await expectUsable("login-empty")

    await fill(page, "Usuario", " ana ")
    await fill(page, "Contraseña", "clave")
    await pressEnter(page)
    await waitForSent("auth:open-dashboard", [undefined])
    expect(screen.asked.slice(-4)).toEqual([
      { what: "POST /auth/user", values: [{ username: " ana ", password: "clave" }] },
      { what: "auth:set-token", values: ["abc"] },
      { what: "auth:remember-account", values: ["ana"] },
      { what: "auth:open-dashboard", values: [] },
    ])
    await waitForText(page, "Ingresando...")
  })

  test("remembered accounts are picked and forgotten, and the password stays", async () => {
    Object.assign(machine, { mode: "client", accounts: ["marcela.rios@ellaurel.example", "julian", "diana"] })
    screen.answers["POST /auth/user"] = refuse(401, { error: "Credenciales inválidas" })
    await show("/login", "Bienvenido de nuevo")
    await waitForFocus("Contraseña")
    await page.keyboard.type("clave")
    await activate(page, "marcela.rios")
    await waitForText(page, "julian")
    await page.keyboard.press("ArrowDown")
    await expectUsable("login-accounts")
    await pressEnter(page)
    await waitForFocus("Contraseña")
    await pressEnter(page)
    await waitForText(page, "Ocurrió un error al iniciar sesión")
    await expectUsable("login-refused")

    await activate(page, "julian")
    await activate(page, "Olvidar esta cuenta: julian")
    await waitForText(page, "Cuentamarcela")
    await page.keyboard.press("Escape")
    await activate(page, "Usar otra cuenta")
    await waitForFocus("Usuario")
    expect(await textOf(page)).not.toContain("Ocurrió")
    await page.keyboard.type("otro")
    await activate(page, "Usar una cuenta recordada")
    await waitForFocus("Contraseña")
    await pressEnter(page)
    await waitForSent("POST /auth/user", [
      { username: "julian", password: "clave" },
      { username: "marcela.rios@ellaurel.example", password: "clave" },
    ])
    await waitForText(page, "Ocurrió un error al iniciar sesión")
    await activate(page, "Cambiar modo de operación")
    await waitForSent("config:back-to-mode-select", [undefined])
  })

  test("a cloud till recovers a password; a refusal signs nobody out", async () => {
    Object.assign(machine, { mode: "cloud", accounts: ["julian"] })
    screen.answers["POST /auth/forgot-password"] = refuse(401, { error: "Correo desconocido" })
    await show("/login", "Bienvenido de nuevo")
    await waitForText(page, "¿No tienes cuenta?")
    await expectUsable("login-cloud")
    await activate(page, "¿Olvidaste tu contraseña?")
    await waitForFocus("Correo electrónico")
    expect(await canSubmit()).toBe(false)
    await page.keyboard.press("End")
    await page.keyboard.type("@ellaurel.example\n")
    await waitForText(page, "Correo desconocido")
    await expectUsable("recovery")

    screen.answers["POST /auth/forgot-password"] = {}
    await pressEnter(page)
    await waitForText(page, "Enviamos un enlace a julian@ellaurel.example. Ábrelo")
    await expectUsable("recovery-sent")
    await activate(page, "Volver a iniciar sesión")
    await waitForText(page, "Bienvenido de nuevo")
    expect(sent("auth:logout")).toEqual([])
  })
})

test("the first owner's form keeps what was typed when it is refused", async () => {
  await show("/setup", "Configuración Inicial", 560, 700)
  await expectUsable("setup")
  await pressEnter(page)
  await waitForText(page, "Confirme la contraseña")
  await expectUsable("setup-invalid")
  const owner = await fillOwner()
  await waitForText(page, "Este correo ya está registrado")
  expect(sent("offline:create-owner")).toEqual([owner])

  await page.keyboard.type("x")
  await waitForText(page, "Las contraseñas no coinciden")
  expect(await textOf(page)).toContain("ya está registrado")
  await fill(page, "Correo electrónico", "otra@ellaurel.example")
  expect(await textOf(page)).not.toContain("ya está registrado")
})

test("a cloud account is made, and its confirmation counts down to the entry", async () => {
  machine.mode = "cloud"
  screen.answers["POST /auth/register"] = { email: "ana.ruiz@ellaurel.example" }
  await show("/cloud-auth", "Cambiar modo de operación")
  await expectUsable("cloud-auth")
  await activate(page, "Crear cuenta nueva")
  await waitForText(page, "Crear cuenta en la nube")
  await expectUsable("cloud-setup")

  await page.evaluate(`
    window.realInterval = setInterval
    window.setInterval = (run, ms) => { if (ms === 1000) window.tick = run; return 0 }`)
  const owner = await fillOwner()
  await waitForText(page, "correo a ana.ruiz@ellaurel.example. Ábrelo y pulsa Activar mi cuenta para poder")
  await page.waitForFunction("window.tick")
  await page.evaluate("window.setInterval = realInterval; for (let i = 0; i < 6; i++) tick()")
  expect(sent("POST /auth/register")).toEqual([owner])
  await waitForText(page, "Te llevamos al inicio de sesión en 9 s")
  await expectUsable("cloud-registered")
  await page.evaluate("for (let i = 0; i < 9; i++) tick()")
  await waitForText(page, "Conectar a la nube")
})

test("a password is reset with the token of its link", async () => {
  screen.answers["POST /auth/reset-password"] = refuse(401, { message: "El enlace venció" })
  await show("/reset-password?token=+", "Este enlace no trae el código")
  await show("/reset-password?token=+a%2Fb", "Mínimo 8 caracteres")
  await page.keyboard.type("Laurel\n")
  await waitForText(page, "Confirme la contraseña")
  await expectUsable("reset")
  await page.keyboard.type(" 26")
  await page.click('[aria-label="Mostrar contraseña"]')
  expect(await page.$$("[type=password]")).toEqual([])
  await fill(page, "Confirmar contraseña", "Laurel 26")
  await pressEnter(page)
  await waitForText(page, "El enlace venció")
  expect(sent("POST /auth/reset-password")).toEqual([{ token: "a/b", password: "Laurel 26" }])

  screen.answers["POST /auth/reset-password"] = {}
  await activate(page, "Cambiar mi contraseña")
  await waitForText(page, "Contraseña actualizada")
  await expectUsable("reset-done")
  await activate(page, "Ir a iniciar sesión")
  await waitForText(page, "Bienvenido")
})

describe("mode selection", () => {
  const answerTest = async (index: number, result: ConnectionTestResult) => {
    await expect.poll(() => machine.connectionTests[index]).toBeDefined()
    machine.connectionTests[index]!.resolve(result)
  }

  test("a client goes on only with the very address that answered", async () => {
    await show("/mode-select", "Configurar modo de operación", 560, 700)
    expect(await canSubmit()).toBe(false)
    await tabTo(page, "Servidor")
    await page.keyboard.press("Space")
    await waitForText(page, "http://192.168.0.7:3800")
    await expectUsable("mode-server")
    await page.keyboard.press("ArrowDown")

    await fill(page, "URL del servidor", "http://10.0.0.9:380")
    await page.keyboard.type("\n0\n")
    await answerTest(1, { success: false, error: "HTTP 500" })
    await answerTest(0, { success: true, latencyMs: 1 })
    await waitForText(page, "HTTP 500")
    await activate(page, "Buscar en red")
    await waitForText(page, "CAJA-1")
    expect(await canSubmit()).toBe(false)
    await expectUsable("mode-client")

    await activate(page, "CAJA-1")
    await answerTest(2, { success: true, latencyMs: 12 })
    await waitForText(page, "Conectado (12ms)")
    await activate(page, "Continuar")
    await waitForSent("config:apply-client-mode", ["http://10.0.0.5:3800"])
  })

  test("a build without a cloud service says so instead of leading there", async () => {
    machine.cloudUrl = ""
    await show("/mode-select", "Configurar modo de operación", 560, 700)
    await tabTo(page, "Servidor")
    await page.keyboard.press("ArrowUp")
    await waitForText(page, "no tiene un servicio en la nube")
    expect(await canSubmit()).toBe(false)
    await expectUsable("mode-cloud")
  })
})

test("the boot screen asks, fails, retries and acknowledges the end once", async () => {
  await show("/boot", "Iniciando secuencia de arranque…", 720, 485)
  await waitForSent("boot:start", [undefined])
  await screen.tell("boot:event", { kind: "ready", steps: [...BOOT_STEPS] })
  await screen.tell("boot:event", { kind: "step-success", stepId: "detect-os", message: "Linux" })
  await screen.tell("boot:event", { kind: "step-start", stepId: "detect-postgres" })

  const canUseBundled = true
  const hint = `Contraseña del admin 'postgres' de PostgreSQL${passwordHint("linux")}`
  const question = { kind: "credentials-required", request: { reason: "admin-password", hint } } as const
  await screen.tell("boot:event", { ...question, request: { ...question.request, canUseBundled } })
  await waitForFocus("Contraseña")
  await expectUsable("boot-admin")
  await activate(page, "Usar el PostgreSQL incluido")
  await waitForSent("boot:use-bundled", [undefined])
  await screen.tell("boot:event", question)
  await waitForFocus("Contraseña")
  expect(await textOf(page)).not.toContain("Usar el PostgreSQL incluido")
  await page.keyboard.type("pg\n")
  await screen.tell("boot:event", { kind: "credentials-required", request: { reason: "new-app-password" } })
  await waitForText(page, "Crea la contraseña del usuario tendalix")
  await page.keyboard.type("abc\n")
  await waitForText(page, "Mínimo 4 caracteres.")
  await page.keyboard.type("d\n")
  await waitForText(page, "Las contraseñas no coinciden.")
  await fill(page, "Confirmar contraseña", "abcd")
  await pressEnter(page)
  await waitForSent("boot:submit-credentials", [
    { reason: "admin-password", password: "pg" },
    { reason: "new-app-password", password: "abcd", confirmPassword: "abcd" },
  ])

  const failure = {
    kind: "step-error",
    stepId: "open-datasource",
    message: "No se pudo conectar con la configuración existente; se solicitará nueva contraseña.",
    hint: "connect ECONNREFUSED 127.0.0.1:5432",
  } as const
  const silent = {
    message: "PostgreSQL está instalado pero no responde en el puerto 5432.",
    hint: silentServerHint("linux"),
  }
  await screen.tell("boot:event", { ...failure, ...silent, retryable: true, canUseBundled })
  await expectUsable("boot-silent")
  await activate(page, "Usar el PostgreSQL incluido")
  await waitForSent("boot:use-bundled", [undefined, undefined])
  await screen.tell("boot:event", { ...failure, retryable: true })
  await waitForFocus("Reintentar")
  await expectUsable("boot-error")
  await pressEnter(page)
  await waitForSent("boot:retry", [undefined])
  expect(await textOf(page)).not.toMatch(/✗|ECONNREFUSED/)
  await screen.tell("boot:event", { ...failure, retryable: false })
  await activate(page, "Cerrar")
  await waitForSent("boot:quit-app", [undefined])
  expect(await textOf(page)).not.toContain("Reintentar")

  await screen.tell("boot:event", { kind: "complete" })
  await waitForText(page, "Todo listo")
  await expectUsable("boot-complete")
  expect(sent("boot:complete-ack")).toHaveLength(1)
})
