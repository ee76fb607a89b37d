import { randomUUID } from "node:crypto"
import { expect, test } from "vitest"
import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { REGISTER_CHANGED } from "../../../common/treasury/cash-close.ts"
import { signIn } from "../../../main/access/sign-in/sign-in.ts"
import { listEmployees } from "../../../main/access/staff/employee-records.ts"
import { deleteRole } from "../../../main/access/staff/roles.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  dialogCloses,
  dismissMessageBox,
  fill,
  focusedName,
  pressEnter,
  tabTo,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { addProduct, cart, item } from "../../support/fixtures/shop.ts"

// An owner takes Lucía on, and looks after her register while she sells at a till of her own.

useTestDatabase()
const shop = useApplication()
const till = useApplication({ server: shop, as: "nobody" })

const PASSWORD = "clave-de-lucia"
const lucia = async () =>
  (await listEmployees(true)).find(({ name }) => name === "Lucía Paz") as EmployeeRecord

test("an employee with a new role signs in and sees just what the role grants", async () => {
  const page = await shop.goTo("/dashboard/roles")
  await activate(page, "Nuevo rol")
  await activate(page, "Crear rol")
  await waitForText(page, "El nombre del rol es requerido")
  await fill(page, "Nombre del rol", " Caja rápida ")
  for (const permission of ["Abrir P.O.S", "Cobrar, anular y ver las ventas de todos", "Clientes"]) {
    await tabTo(page, permission)
    await page.keyboard.press("Space")
  }
  await waitForText(page, "3 de 25 permisos asignados")
  expect(await findBarriers(page, "role-editor")).toEqual([])
  await activate(page, "Crear rol")
  await waitForText(page, "Caja rápida")
  expect(await findBarriers(page, "roles")).toEqual([])

  await shop.goTo("/dashboard/employees")
  await activate(page, "Nuevo Empleado")
  await fill(page, "Nombre completo", "Lucía Paz")
  await tabTo(page, "Acceso al sistema")
  await page.keyboard.press("Space")
  await fill(page, "Usuario", "lucia")
  await fill(page, "Contraseña", "corta   ")
  await activate(page, "Rol: Sin rol")
  await page.waitForSelector(".role-list")
  await page.keyboard.type("caja r")
  await pressEnter(page)
  await page.waitForSelector(".role-list", { hidden: true })
  await activate(page, "Crear")
  await waitForText(page, "La contraseña debe tener al menos 8 caracteres")
  await cashierAt(page).isAt("Contraseña")
  expect(await findBarriers(page, "employee-form")).toEqual([])
  await fill(page, "Contraseña", PASSWORD)
  await pressEnter(page)
  await dialogCloses(page)
  await waitForText(page, "Lucía Paz")
  expect(await findBarriers(page, "employees")).toEqual([])

  const login = await till.window("/login")
  await fill(login, "Usuario", "lucia")
  await fill(login, "Contraseña", PASSWORD)
  await pressEnter(login)
  const hers = await till.window("/dashboard")
  await hers.waitForSelector("nav a, nav button")
  const offered = () => hers.$$eval("nav :is(a, button)", (all) => all.map((each) => each.textContent.trim()))
  await expect.poll(offered).toEqual(["", "Abrir P.O.S", "Terceros", "Clientes", "LPLucía PazColaborador"])
})

test("her register is adjusted and closed by what it holds at that moment, not by what the screen remembers", async () => {
  const rice = await addProduct({ name: "Arroz", stock: 100 })
  const sell = async (price: number) => {
    const lines = cart([item(rice, 1, price)], { client_operation_id: randomUUID() })
    const { invoice_id } = await till.ask("order:create", lines)
    const payments = [{ payment_method: "CASH" as const, amount_paid: price, change_amount: 0 }]
    const client_operation_id = randomUUID()
    const paid = { invoice_id: invoice_id!, amount_due: price, payments, client_operation_id }
    expect(await till.ask("payment:process", paid)).toMatchObject({ success: true })
  }
  await sell(50_000)
  const { id } = await lucia()
  const page = await shop.goTo(`/dashboard/employees/${id}`)
  const owner = cashierAt(page)
  for (const tab of ["Acceso", "Historial de caja", "P.O.S"]) {
    await page.locator(`.settings-nav ::-p-text(${tab})`).click()
    await page.waitForNetworkIdle({ idleTime: 100 })
    expect(await findBarriers(page, `employee-${tab}`), tab).toEqual([])
  }

  await fill(page, "Base de caja", "20000")
  await pressEnter(page)
  expect(await dismissMessageBox(page)).toBe("Base actualizada: Base de caja actualizada correctamente")

  await fill(page, "Saldo final deseado", "70000")
  await owner.sees("Ingreso de $ 20.000")
  await sell(30_000)
  await pressEnter(page)
  expect((await dismissMessageBox(page)).replaceAll("\u00a0", " ")).toBe(
    "Confirmar ajuste: Vas a ajustar el saldo de la caja de Lucía Paz de $ 80.000 a $ 70.000. ¿Continuar?",
  )
  expect(await dismissMessageBox(page)).toBe("Ajuste registrado: Saldo ajustado correctamente")
  await owner.sees("Saldo en caja$ 70.000")

  await activate(page, "Saldo en caja")
  await owner.sees("Cierre de Caja — Lucía Paz")
  await expect.poll(() => focusedName(page)).toBe("Destino de la transferencia")
  await tabTo(page, "Conciliar caja")
  await page.keyboard.press("Space")
  await tabTo(page, "Destino de la transferencia")
  await page.keyboard.type("Marcela")
  await fill(page, "Efectivo real contado", "70000")
  await sell(5000)
  await activate(page, "Confirmar cierre")
  expect(await dismissMessageBox(page)).toContain("Confirmar cierre de caja")
  expect(await dismissMessageBox(page)).toBe(`Error: ${REGISTER_CHANGED}`)
  await owner.sees("Faltante de $ 5.000")
  await fill(page, "Efectivo real contado", "75000")
  await activate(page, "Confirmar cierre")
  expect(await dismissMessageBox(page)).not.toContain("conciliar")
  expect(await dismissMessageBox(page)).toContain("Cierre exitoso")
  await dialogCloses(page)
  await owner.sees("Saldo en caja$ 20.000")
  expect(await lucia()).toMatchObject({ cash_balance: 20_000, base_amount: 20_000 })
  expect(await auditBooks()).toEqual({})
})

test("her sign-in is withdrawn and given back, and she leaves and returns, with the register that she had", async () => {
  const { id } = await lucia()
  const page = await shop.goTo(`/dashboard/employees/${id}`)
  const { sees } = cashierAt(page)
  const mayEnter = () =>
    signIn({ username: "lucia", password: PASSWORD }).then(
      () => true,
      () => false,
    )
  const turnSignIn = async () => {
    await tabTo(page, "Inicio de sesión")
    await page.keyboard.press("Space")
    const told = [await dismissMessageBox(page), await dismissMessageBox(page)]
    return told.map((text) => text.replaceAll("\u00a0", " "))
  }
  await page.locator(".settings-nav ::-p-text(Acceso)").click()
  expect(await turnSignIn()).toEqual([
    "Confirmar acción: ¿Desea inhabilitar el inicio de sesión para Lucía Paz? Su caja tiene $ 20.000: muévelos antes con «Cerrar caja».",
    "Cambios guardados: Inicio de sesión inhabilitado correctamente",
  ])
  await sees("Habilita el acceso al sistema para poder asignar un rol.")
  await sees("Su caja conserva $ 20.000: habilita el acceso para cerrarla.")
  await page.waitForSelector(".settings-nav button:disabled ::-p-text(P.O.S)")
  expect(await mayEnter()).toBe(false)
  expect((await turnSignIn())[1]).toBe("Cambios guardados: Inicio de sesión habilitado correctamente")
  expect(await mayEnter()).toBe(true)

  await activate(page, "Archivar")
  expect(await dismissMessageBox(page)).toMatch(/^Archivar empleado: ¿Archivar a Lucía Paz\?.*\$\s20\.000/)
  expect(await dismissMessageBox(page)).toBe("Empleado archivado: Empleado archivado correctamente")
  await sees("Empleado archivado · solo lectura")
  await sees("Su caja conserva $ 20.000: restáuralo para cerrarla.")
  await page.waitForSelector(".settings-form > fieldset:disabled")
  expect(await mayEnter()).toBe(false)

  await deleteRole((await lucia()).role_id!)
  await activate(page, "Restaurar")
  expect(await dismissMessageBox(page)).toContain(
    "¿Restaurar a Lucía Paz? Volverá sin rol: podrá cambiar productos",
  )
  expect(await dismissMessageBox(page)).toBe("Empleado restaurado: Empleado restaurado correctamente")
  await sees("Saldo en caja$ 20.000")
  expect(await mayEnter()).toBe(true)
})
