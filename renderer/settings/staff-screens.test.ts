import { expect, test } from "vitest"
import type { EmployeeRecord, ListedRole } from "../../common/access/staff.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { cashierAt } from "../../tests/support/drivers/cashier.ts"
import {
  activate,
  fill,
  pressEnter,
  tabTo,
  textOf,
  waitForText,
} from "../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../tests/support/drivers/screen.ts"
import { tokenOf } from "../../tests/support/fixtures/shop-people.ts"
import { callerAt } from "../../tests/support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../tests/support/stand-ins/cloud/cloud.ts"

useTestDatabase()
const cloud = await startCloud()
const owner = callerAt(cloud, "owner")
const find = async (name: string) =>
  (await owner<EmployeeRecord[]>("GET /employees")).find((employee) => employee.name === name)!
const roleNamed = async (name: string) =>
  (await owner<ListedRole[]>("GET /roles")).find((role) => role.name === name)!

const says = { "dialog:confirm": () => true, "dialog:alert": () => undefined }

test.each([
  { route: "/dashboard/roles", read: "GET /roles", isFact: "Sin roles configurados" },
  { route: "/dashboard/roles/1/edit", read: "GET /roles", isFact: "El rol no existe" },
  { route: "/dashboard/employees", read: "GET /employees", isFact: "No hay registros" },
  { route: "/dashboard/employees", read: "GET /roles", isFact: "Sin rol" },
  { route: "/dashboard/employees/1", read: "GET /employees", isFact: "El empleado no existe" },
  { route: "/dashboard/employees/1", read: "GET /roles", isFact: "Sin rol" },
  { route: "/dashboard/employees/1", read: "GET /employees/:id", isFact: "Nombre completo" },
] as const)("$route says that $read failed, and reads again when asked", async ({ route, read, isFact }) => {
  const allow = cloud.refuse(read, 500, "La base de datos no responde")
  await using screen = await openScreen(route, { cloud })
  await waitForText(screen.page, "La base de datos no responde")
  expect(await textOf(screen.page)).not.toContain(isFact)
  allow()
  await activate(screen.page, "Reintentar")
  await expect.poll(() => textOf(screen.page)).not.toContain("La base de datos no responde")
})

test("the list costs two requests, and finds people however their names are typed", async () => {
  await using screen = await openScreen("/dashboard/employees", { cloud })
  await waitForText(screen.page, "Julián Peña")
  const asked = screen.asked.filter(({ what }) => /employees|roles/.test(what)).map(({ what }) => what)
  expect(asked.sort()).toEqual(["GET /employees", "GET /roles"])
  await fill(screen.page, "Buscar empleado", "julian")
  await cashierAt(screen.page).seesIn("tbody td:first-child", ["Julián Peña"])
})

test("contact data and role are saved apart, and neither takes the other back", async () => {
  const { id } = await find("Camilo Soto")
  await using screen = await openScreen(`/dashboard/employees/${id}`, { cloud, channels: says })
  const { page } = screen
  await tabTo(page, "Nombre completo")
  const cajero = await roleNamed("Cajero")
  await owner(`PUT /employees/${id}`, { name: "Camilo Soto", phone: "300", role_id: cajero.id })
  await fill(page, "Teléfono", "311")
  await activate(page, "Guardar cambios")
  await expect.poll(() => find("Camilo Soto")).toMatchObject({ phone: "311", role_id: cajero.id })

  await owner(`PUT /employees/${id}`, { name: "Camilo Soto", phone: "322", address: "Calle 8" })
  await page.locator(".settings-nav ::-p-text(Acceso)").click()
  await activate(page, "Rol: Cajero")
  await page.waitForSelector(".role-list :focus")
  await page.keyboard.type("sin rol")
  await pressEnter(page)
  await expect
    .poll(() => find("Camilo Soto"))
    .toMatchObject({ phone: "322", address: "Calle 8", role_id: null })
})

test("a short password is refused under its field, and a refused switch goes back and says why", async () => {
  const { id } = await find("Julián Peña")
  await using screen = await openScreen(`/dashboard/employees/${id}`, { cloud, channels: says })
  const { page } = screen
  const { sees, seesIn } = cashierAt(page)
  await page.locator(".settings-nav ::-p-text(Acceso)").click()
  await fill(page, "Contraseña", "corta")
  await pressEnter(page)
  await seesIn(".field .error", ["La contraseña debe tener al menos 8 caracteres"])
  await fill(page, "Contraseña", "")
  await pressEnter(page)
  const sent = () =>
    screen.asked.filter(({ what }) => what.endsWith("/credentials")).map(({ values }) => values)
  await expect.poll(sent).toEqual([[{ username: "cajero" }]])

  await page.locator(".settings-nav ::-p-text(P.O.S)").click()
  const isOn = (name: string) =>
    page.$eval(`[role=switch][aria-label="${name}"]`, (control) => (control as HTMLInputElement).checked)
  const allow = cloud.refuse("PUT /employees/:id/profit-visibility", 500, "No se guardó")
  await tabTo(page, "Ver ganancias")
  await page.keyboard.press("Space")
  await sees("No se guardó")
  await expect.poll(() => isOn("Ver ganancias")).toBe(false)
  allow()
  await tabTo(page, "Ver ganancias")
  await page.keyboard.press("Space")
  const all = { can_view_profit: true, can_view_product_margin: true, can_view_product_profit: true }
  await expect.poll(() => find("Julián Peña")).toMatchObject(all)
})

test("charging orders is a switch of its own, unless the role already allows it", async () => {
  // Until he first signs in he has no account that could hold it.
  await tokenOf("vendedor")
  const { id: camilo } = await find("Camilo Soto")
  await owner(`PUT /employees/${camilo}`, { name: "Camilo Soto", role_id: null })
  const { id: diana } = await find("Diana Mora")
  await using screen = await openScreen(`/dashboard/employees/${camilo}`, { cloud, channels: says })
  const { page } = screen
  const { sees } = cashierAt(page)
  const press = async () => {
    await tabTo(page, "Cobrar pedidos")
    await page.keyboard.press("Space")
  }
  await page.locator(".settings-nav ::-p-text(P.O.S)").click()
  const allow = cloud.refuse("PUT /employees/:id/charge-permission", 500, "No se guardó")
  await sees("En Productos y Comparativa ve ganancias siempre")
  await press()
  await sees("No se guardó")
  await sees("Toma pedidos, y otra persona los cobra.")
  allow()
  await press()
  await expect.poll(() => find("Camilo Soto")).toMatchObject({ can_charge_orders: true })
  await sees("Puede cobrar los pedidos pendientes.")

  await page.evaluate((hash) => location.assign(hash), `#/dashboard/employees/${diana}`)
  await sees("Diana Mora")
  await page.locator(".settings-nav ::-p-text(P.O.S)").click()
  await sees("Su rol ya lo permite.")
  await sees("En Inicio, Productos, Comparativa, Resumen y Cajeros ve ganancias siempre")
  await page.waitForSelector('[aria-label="Cobrar pedidos"]:checked:disabled')
})

test("who manages the staff gives no role with keys that they lack", async () => {
  const { id } = await roleNamed("Vendedor")
  await owner(`PUT /roles/${id}`, {
    name: "Mesero",
    permissions: ["canAccessPOS", "canAccessSalesReport", "canAccessEmployees"],
  })
  const { id: superior } = await find("Diana Mora")
  const { id: camilo } = await find("Camilo Soto")
  await owner(`PUT /employees/${camilo}`, { name: "Camilo Soto", role_id: id })
  await using screen = await openScreen(`/dashboard/employees/${superior}`, { cloud, as: "vendedor" })
  const { page } = screen
  await page.locator(".settings-nav ::-p-text(Acceso)").click()
  await waitForText(page, "Solo puede cambiarlo quien tenga todos los permisos")
  await page.waitForSelector(".settings-card .role-choice:disabled")
  await page.waitForSelector(".settings-form > fieldset:disabled")
  await page.waitForSelector('[aria-label="Inicio de sesión"]:disabled')
  await page.waitForSelector(".account-header button:disabled ::-p-text(Archivar)")
  await page.evaluate((hash) => location.assign(hash), `#/dashboard/employees/${camilo}`)
  await waitForText(page, "Camilo Soto")
  await page.locator(".settings-nav ::-p-text(Acceso)").click()
  await waitForText(page, "pero no cobra.")
  expect(await textOf(page)).not.toContain("Para que cobre")
  await activate(page, "Rol: Mesero")
  await cashierAt(page).seesIn(".role-list [aria-disabled=true] .text", [
    "Sin rol Puede cambiar productos y precios, registrar gastos y ver la cartera · tiene permisos que te faltan",
    "Administrador 22 de 25 permisos · tiene permisos que te faltan",
    "Cajero 12 de 25 permisos · tiene permisos que te faltan",
  ])

  await page.keyboard.press("Escape")
  await page.locator(".settings-nav ::-p-text(P.O.S)").click()
  await waitForText(page, "Guardar base")
  expect(await textOf(page)).not.toContain("Ajustar saldo")

  // Whoever is new gets the seller's role where none is chosen.
  await page.evaluate((hash) => location.assign(hash), "#/dashboard/employees")
  await activate(page, "Nuevo Empleado")
  await tabTo(page, "Acceso al sistema")
  await page.keyboard.press("Space")
  await activate(page, "Rol: Sin rol")
  await cashierAt(page).seesIn(".role-list [aria-disabled=true] .text", [
    "Administrador 22 de 25 permisos · tiene permisos que te faltan",
    "Cajero 12 de 25 permisos · tiene permisos que te faltan",
  ])
})

test("who is to charge is sent neither to a role without the till nor to the administrator's", async () => {
  const { id, ...cajero } = await roleNamed("Cajero")
  await owner(`PUT /roles/${id}`, { ...cajero, permissions: ["canAccessPOS"] })
  await owner("POST /roles", { name: "Auditor", permissions: ["canViewAllSales"] })
  const { id: camilo } = await find("Camilo Soto")
  await owner(`PUT /employees/${camilo}`, { name: "Camilo Soto", role_id: id })
  await using screen = await openScreen(`/dashboard/employees/${camilo}`, { cloud })
  const { page } = screen
  await page.locator(".settings-nav ::-p-text(Acceso)").click()
  await waitForText(page, "pero no cobra.")
  expect(await textOf(page)).not.toContain("Para que cobre")
})

test("another person's name leads to a new employee; a completed one is the same person's", async () => {
  await tokenOf("cajero")
  const { id } = await find("Julián Peña")
  await using screen = await openScreen(`/dashboard/employees/${id}`, { cloud })
  const { page } = screen
  await fill(page, "Nombre completo", "Eva Gil")
  await waitForText(page, "este conserva las ventas y la caja de Julián Peña.")
  await fill(page, "Nombre completo", "julian peña Mora")
  await expect.poll(() => textOf(page)).not.toContain("¿Es otra persona?")
})

test("a role's deletion says what its holders may do afterwards; one that nobody edits leads back", async () => {
  const { id } = await owner<ListedRole>("POST /roles", { name: "Bodega", permissions: [] })
  await owner("POST /employees", { name: "Iván Rey", role_id: id })
  const questions: unknown[][] = []
  let sayYes = () => {}
  const confirm = (...asked: unknown[]) => {
    questions.push(asked)
    return new Promise((resolve) => (sayYes = () => resolve(true)))
  }
  await using screen = await openScreen(`/dashboard/roles/${id}/edit`, {
    cloud,
    channels: { "dialog:confirm": confirm },
  })
  const { page } = screen
  await activate(page, "Eliminar")
  await page.keyboard.press("Enter")
  await expect.poll(() => questions.length).toBeGreaterThan(0)
  sayYes()
  await expect.poll(() => page.url()).toMatch(/roles$/)
  expect(questions).toEqual([
    [expect.stringContaining("Podrán cambiar productos y precios"), "¿Eliminar rol?"],
  ])
  const administrador = await roleNamed("Administrador")
  await page.evaluate((hash) => location.assign(hash), `#/dashboard/roles/${administrador.id}/edit`)
  await expect.poll(() => page.url()).toMatch(/roles$/)
})
