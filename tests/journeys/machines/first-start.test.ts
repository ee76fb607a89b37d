import { readFileSync, statSync } from "node:fs"
import { join } from "node:path"
import type { KeyInput } from "puppeteer-core"
import { expect, test, vi } from "vitest"
import { closeDataSource } from "../../../main/database/data-source.ts"
import { readEnvDatabaseUrl } from "../../../main/shell/boot/env-file.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { becomeServer, chooseMode, registerOwner } from "../../support/drivers/first-start.ts"
import {
  activate,
  fill,
  focusedName,
  pressEnter,
  tabTo,
  textOf,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { stockOf } from "../../support/fixtures/shop.ts"
import { addShopStaff, PASSWORD } from "../../support/fixtures/shop-people.ts"

// One story, from a machine that knows nothing, and never with the mouse.
const shop = useApplication({ boot: true, mode: null })

const OWNER_PASSWORD = "Laurel-2026"

async function signOut(name: string) {
  const dashboard = await shop.window("/dashboard")
  await activate(dashboard, name)
  await waitForText(dashboard, "Cerrar sesión")
  while ((await focusedName(dashboard)) !== "Cerrar sesión") await dashboard.keyboard.press("ArrowUp")
  await pressEnter(dashboard)
  await expect.poll(shop.routes).toEqual(["/login"])
  return shop.window("/login")
}

test("a new machine becomes a server without a question", async () => {
  await becomeServer(shop)
  expect(statSync(join(shop.folder, ".env")).mode & 0o777).toBe(0o600)
  const { password } = new URL(readEnvDatabaseUrl(shop.folder)!)
  expect(password.length).toBeGreaterThan(30)
  expect(shop.log + readFileSync(join(shop.folder, "postgresql/server.log"))).not.toContain(password)
})

test("who chose the wrong role for this machine goes back from the first owner's form", async () => {
  await activate(await shop.window("/setup"), "Cambiar modo de operación")
  await becomeServer(shop)
})

test("the first owner is signed in at once, and again after signing out", async () => {
  await registerOwner(shop, {
    ...{ business: " El Laurel ", name: "Marcela", lastname: "Ríos" },
    ...{ email: "Marcela@ElLaurel.example", password: OWNER_PASSWORD },
  })

  // Whoever only tried this role finds the way out, also without the password; a stray press leads back to the same shop.
  await activate(await signOut("Marcela Ríos"), "Cambiar modo de operación")
  await activate(await chooseMode(shop, "Servidor"), "Continuar")
  // Her address is offered as she typed it: with a slip in it, nobody would find the way in again.
  const login = await shop.window("/login")
  await waitForText(login, "CuentaMarcela@ElLaurel.example")
  await fill(login, "Contraseña", "otra")
  await pressEnter(login)
  await waitForText(login, "Credenciales inválidas")
  // The wrong password stands selected: typing replaces it.
  await login.keyboard.type(OWNER_PASSWORD)
  await pressEnter(login)
  await waitForText(await shop.window("/dashboard"), "Marcela Ríos")
})

test("the new owner enters a product and sells it", async () => {
  const dashboard = await shop.goTo("/dashboard/inventory")
  await activate(dashboard, "Nuevo producto")
  await fill(dashboard, "Nombre del producto", "Panela")
  await fill(dashboard, "Stock disponible", "10")
  await fill(dashboard, "Costo unitario", "2000")
  await tabTo(dashboard, "Agregar")
  await fill(dashboard, "Precio", "3200")
  await pressEnter(dashboard)
  await dashboard.waitForSelector(".dialog", { hidden: true })
  await activate(dashboard, "Abrir P.O.S")

  const till = await shop.window("/pos")
  const press = async (keys: KeyInput[], then: string) => {
    for (const key of keys) await till.keyboard.press(key)
    await waitForText(till, then)
  }
  await waitForText(till, "Stock: 10")
  await fill(till, "Buscar producto", "pan")
  await press(["ArrowDown", "Enter"], "Cantidad")
  await press(["Enter", "F4"], "Cobrar Pedido")
  await press(["Enter"], "Efectivo")
  await till.keyboard.type("5000")
  await press(["Enter"], "Pago procesado exitosamente")
  await press(["Escape"], "Stock: 9")

  // The till shows a payment as done before the database has it.
  vi.stubEnv("DATABASE_URL", readEnvDatabaseUrl(shop.folder)!)
  await expect.poll(() => stockOf(1)).toBe(9)
  await closeDataSource()
})

test("a database that was killed is started again by the next request", async () => {
  const pidFile = join(shop.folder, "postgresql/data/postmaster.pid")
  const readPid = () => Number.parseInt(readFileSync(pidFile, "utf8"), 10)
  const killed = readPid()
  process.kill(killed, "SIGKILL")
  // Its workers take a moment to notice, and until then no new server starts.
  await expect
    .poll(async () => {
      const items = await shop.ask("offline:get-items").catch(() => [])
      return items.length === 1 && readPid() !== killed
    })
    .toBe(true)
})

test("after a power cut it starts without a question, and a reset link outlives the windows that pass", async () => {
  await shop.kill()
  await shop.start(["tendalix://reset-password?token=abc"])
  const reset = await shop.window("/reset-password?token=abc")
  await activate(reset, "Cancelar y volver")
  await waitForText(reset, "CuentaMarcela@ElLaurel.example")

  await addShopStaff()
  await closeDataSource()
})

test.each([
  { username: "administrador", name: "Diana Mora", shown: ["Catálogos"], hidden: [] },
  {
    username: "cajero",
    name: "Julián Peña",
    shown: ["Catálogos"],
    hidden: ["Inicio", "Empleados", "Tesorería"],
  },
  {
    username: "vendedor",
    name: "Camilo Soto",
    shown: [],
    hidden: ["Inicio", "Catálogos", "Terceros", "Gastos", "Tesorería"],
  },
])("$username signs in and sees what the role allows", async ({ username, name, shown, hidden }) => {
  const login = await shop.window("/login")
  expect(await textOf(login)).not.toContain("Cambiar modo de operación")
  await activate(login, "Usar otra cuenta")
  await fill(login, "Usuario", username)
  await fill(login, "Contraseña", PASSWORD)
  await pressEnter(login)

  const dashboard = await shop.window("/dashboard")
  await waitForText(dashboard, name)
  const rail = await dashboard.$eval("nav", ({ textContent }) => textContent)
  expect([...shown, ...hidden].filter((entry) => rail.includes(entry))).toEqual(shown)
  // Every factory role sells: the till opens by itself, with the shop's products.
  await waitForText(await shop.window("/pos"), "Stock: 9")
  await signOut(name)
})

test("the database stops with the application", async () => {
  await shop.quit()
  expect(() => statSync(join(shop.folder, "postgresql/data/postmaster.pid"))).toThrow("ENOENT")
})
