import { readFileSync } from "node:fs"
import { join } from "node:path"
import type { Page } from "puppeteer-core"
import { expect, test, vi } from "vitest"
import { closeDataSource } from "../../../main/database/data-source.ts"
import { readEnvDatabaseUrl } from "../../../main/shell/boot/env-file.ts"
import { auditBooks } from "../../support/books.ts"
import { Application, useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  becomeServer,
  chooseMode,
  type Owner,
  registerOwner,
  signIn,
} from "../../support/drivers/first-start.ts"
import {
  activate,
  dialogCloses,
  dismissMessageBox,
  fill,
  pick,
  pressEnter,
  tabTo,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { saveFilesAs, startDesktopSession } from "../../support/stand-ins/desktop-session.ts"
import { paperOf, startPrinter } from "../../support/stand-ins/printer.ts"

// A shop opens for the first time, on two machines that know nothing, and closes its books in the evening.
// Everything is done on the screens; the database is only read, to check the books.

const MARCELA: Owner = {
  ...{ business: "El Laurel", name: "Marcela", lastname: "Ríos" },
  ...{ email: "marcela@laurel.example", password: "Laurel-2026" },
}
const LUCIA = { username: "lucia", password: "clave-de-lucia" }
const PAID = "Pago procesado exitosamente"

const desktop = await startDesktopSession()
const env = { DBUS_SESSION_BUS_ADDRESS: process.env.DBUS_SESSION_BUS_ADDRESS! }
const shop = useApplication({ boot: true, mode: null, env })
const till = useApplication({ boot: true, mode: null })

const openTab = async (page: Page, name: string) => {
  await page.locator(`.settings-nav ::-p-text(${name})`).click()
  await page.waitForSelector(".settings-tab :is(h2, h3)")
}

test("the owner sets the shop up: a printer, a bank, goods, a supplier and an employee", async () => {
  await becomeServer(shop)
  const page = await registerOwner(shop, MARCELA)
  const owner = cashierAt(page)

  const printer = await startPrinter()
  await shop.goTo("/dashboard/settings")
  await openTab(page, "Impresora")
  await tabTo(page, "USB / Sistema")
  await page.keyboard.press("ArrowDown")
  await fill(page, "IP de la impresora", "127.0.0.1")
  await fill(page, "Puerto", String(printer.config.port))
  await activate(page, "Probar impresión")
  expect(paperOf(await printer.nextJob())[0]).toBe("PRUEBA DE IMPRESION")
  await activate(page, "Guardar")
  await owner.sees("Impresora guardada")

  await shop.goTo("/dashboard/banks")
  await activate(page, "Registrar primera cuenta")
  await fill(page, "Entidad bancaria", "Bancolombia")
  await fill(page, "Número de cuenta", "0012345678")
  await fill(page, "Saldo inicial", "1.000.000")
  await page.click("text/Habilitar como método")
  await activate(page, "Registrar cuenta")
  await dialogCloses(page)

  await shop.goTo("/dashboard/inventory")
  await activate(page, "Nuevo producto")
  await fill(page, "Nombre del producto", "Panela")
  await fill(page, "Costo unitario", "1.800")
  for (const use of ["Disponible para compra", "Disponible para venta"]) {
    await tabTo(page, use)
    await page.keyboard.press("Space")
  }
  await tabTo(page, "Agregar")
  await fill(page, "Precio", "3.200")
  await pressEnter(page)
  await dialogCloses(page)

  await shop.goTo("/dashboard/suppliers")
  await activate(page, "Nuevo proveedor")
  await fill(page, "Razón social", "Trapiche La Unión")
  await pressEnter(page)
  await dialogCloses(page)

  await shop.goTo("/dashboard/employees")
  await activate(page, "Nuevo Empleado")
  await fill(page, "Nombre completo", "Lucía Paz")
  await tabTo(page, "Acceso al sistema")
  await page.keyboard.press("Space")
  await fill(page, "Usuario", LUCIA.username)
  await fill(page, "Contraseña", LUCIA.password)
  await activate(page, "Rol: Sin rol")
  await page.waitForSelector(".role-list")
  await page.keyboard.type("cajero")
  await pressEnter(page)
  await page.waitForSelector(".role-list", { hidden: true })
  await activate(page, "Crear")
  await dialogCloses(page)
  await owner.sees("Lucía Paz")
})

test("a purchase is received and paid, and the goods are on the second machine's till", async () => {
  await activate(await shop.window("/dashboard"), "Ingresar compra")
  const page = await shop.window("/purchase")
  const owner = cashierAt(page)
  await owner.seesIn(".picker-row strong", ["Trapiche La Unión"])
  await owner.press("Enter")
  await owner.isReady()
  await owner.type("panela")
  await owner.sees("Costo: $ 1.800")
  await owner.press("ArrowDown", "Enter")
  await owner.isAt("Cantidad")
  await owner.type("100")
  await owner.press("Tab")
  await owner.type("2.000")
  await owner.press("Enter")
  await owner.seesIn(".till-sum .total b", ["$ 200.000"])
  await owner.press("F4")
  await owner.isAt("Confirmar y guardar")
  await owner.press("Enter")
  await page.waitForSelector(".viewer-dialog .money-card")
  await owner.press("Tab")
  await activate(page, "Marcar como recibido")
  await fill(page, "Persona que recibe", "Marcela")
  await owner.press("Enter")
  await dismissMessageBox(page)
  await page.waitForSelector(".dialog:not(.viewer-dialog)", { hidden: true })
  await activate(page, "Abonar")
  await pick(page, "Pagar desde", "Bancolombia")
  await fill(page, "Monto del abono", "200.000")
  await owner.press("Enter")
  await dismissMessageBox(page)

  const modes = await chooseMode(till, "Cliente")
  await fill(modes, "URL del servidor", shop.url)
  await pressEnter(modes)
  await waitForText(modes, "Conectado (")
  await activate(modes, "Continuar")
  await signIn(till, LUCIA.username, LUCIA.password)
  await cashierAt(await till.window("/pos")).sees("Stock: 100")
})

test("the cashier sells, mends a sale, takes an instalment, pays for brooms and hands over her cash", async () => {
  const page = await till.window("/pos")
  const cashier = cashierAt(page)
  const sell = async (units: number) => {
    await cashier.pick("panela")
    await cashier.type(String(units))
    await cashier.press("Tab", "Enter")
    await cashier.hasInCart(`${units} Panela $ ${(units * 3200).toLocaleString("es-CO")}`)
  }
  const openLastTicket = async (action: string) => {
    await cashier.press("F2")
    // The till shows a payment as done before it is stored, and until then this opens an order.
    await expect.poll(async () => (await cashier.read(".ticket-row strong"))[0]).toMatch(/^VEN-/)
    await cashier.press("Enter")
    await cashier.sees(action)
    await cashier.press("Tab")
    await activate(page, action)
  }
  await cashier.isReady()
  await sell(10)
  await cashier.goToCheckout()
  await cashier.type("40000")
  await cashier.press("Enter")
  await cashier.dismiss(PAID)

  await openLastTicket("Editar")
  await cashier.sees("Editando: VEN-")
  await cashier.isReady()
  await cashier.press("F8", "Enter")
  await cashier.isAt("Cantidad")
  await cashier.type("8")
  await cashier.press("Enter", "F4")
  await cashier.isAt("Mi Caja")
  await cashier.press("Enter")
  await cashier.dismiss("Venta editada exitosamente. Nota crédito")

  await sell(5)
  await cashier.goToCheckout()
  await cashier.press("Tab", "Enter")
  await cashier.sees("Selecciona el banco")
  await cashier.press("ArrowDown")
  await cashier.isAt("Bancolombia")
  await cashier.press("Enter")
  await cashier.isAt("Monto a pagar")
  await cashier.press("Enter")
  await cashier.dismiss(PAID)

  await sell(20)
  await cashier.hold("Control", "c")
  await cashier.type("Hernán Mejía")
  await cashier.press("Enter")
  await cashier.isReady()
  await cashier.goToCheckout()
  await cashier.press("Tab", "Tab", "Enter")
  await cashier.dismiss("queda debiendo")
  await openLastTicket("Abonar")
  await cashier.isAt("Monto del abono")
  await cashier.type("14000")
  await cashier.press("Enter")
  expect(await dismissMessageBox(page)).toMatch(/^Abono Registrado/)
  // Escape would close what is still closing, and leave the ticket open.
  await page.waitForSelector(".dialog:not(.viewer-dialog)", { hidden: true })
  await cashier.press("Escape")
  await dialogCloses(page)

  await cashier.hold("Control", "g")
  await cashier.sees("Disponible: $ 39.600")
  await cashier.type("5000")
  await cashier.press("Tab")
  await cashier.type("Escobas")
  await activate(page, "Registrar gasto")
  await cashier.isReady()

  await page.click("text/Cierre de Caja")
  await tabTo(page, "Destino de la transferencia")
  await cashier.type("Marcela")
  await activate(page, "Confirmar cierre")
  expect(await dismissMessageBox(page)).toMatch(/Vas a transferir \$\s34\.600 a Marcela/)
  expect(await dismissMessageBox(page)).toContain("Cierre exitoso")
  await cashier.isReady()
})

/** The closure of today, as the page shows it. */
async function readClosure(machine: Application) {
  const page = await machine.goTo("/dashboard/reports/daily-closure")
  await page.waitForSelector(".closure-section dl > div")
  return cashierAt(page).read(".closure-section dl > div")
}

test("the closure agrees with the books on screen, on paper, and in a shop made from the backup", async () => {
  const closure = await readClosure(shop)
  expect(closure).toEqual([
    "Venta en efectivo $ 25.600",
    "Recaudo de créditos del día $ 14.000",
    "Recaudo de créditos de días anteriores $ 0",
    "Total efectivo recaudado $ 39.600",
    "Venta por consignación $ 16.000",
    "Consignación — Bancolombia $ 16.000",
    "Total consignaciones recaudado $ 16.000",
    "Total recogido en el día $ 55.600",
    "Venta del día en efectivo $ 25.600",
    "Venta del día en consignación $ 16.000",
    "Total venta de contado Ganancia $ 15.600 · 37.5% $ 41.600",
    "Venta a crédito del día Crédito Ganancia $ 24.000 · 37.5% $ 64.000",
    "Total venta del día $ 105.600",
    "Rentabilidad 37.5% $ 39.600",
    "Abonos a compras $ 200.000",
    "Gastos variables $ 5.000",
    "Total salidas de dinero $ 205.000",
    "Ganancia (venta del día) $ 39.600",
    "Gastos variables −$ 5.000",
    "Ganancia de crédito sin cobrar −$ 24.000",
    "Ganancia real $ 10.600",
  ])

  const page = await shop.window("/dashboard")
  const printer = await startPrinter()
  await shop.ask("thermal-printer:set-config", printer.config)
  await activate(page, "Imprimir")
  expect(paperOf(await printer.nextJob()).join("\n")).toMatch(/TOTAL RECAUDADO +\$ 55\.600/)

  vi.stubEnv("DATABASE_URL", readEnvDatabaseUrl(shop.folder)!)
  expect(await auditBooks()).toEqual({})
  await closeDataSource()

  const file = join(shop.folder, "copia.zip")
  await saveFilesAs(desktop, file)
  await shop.goTo("/dashboard/settings")
  await openTab(page, "Respaldos")
  await activate(page, "Crear respaldo")
  await cashierAt(page).sees("Respaldo creado correctamente")

  await using other = new Application({ boot: true, mode: null })
  await other.start()
  await becomeServer(other)
  await registerOwner(other, { ...MARCELA, business: "Provisional", email: "otra@laurel.example" })
  const restored = await fetch(`${other.url}/backup/restore`, {
    method: "POST",
    headers: {
      authorization: `Bearer ${await other.ask("auth:get-token")}`,
      "content-type": "application/zip",
    },
    body: readFileSync(file),
  })
  expect(restored.status).toBe(200)
  await activate(await other.window("/login"), "Usar otra cuenta")
  await signIn(other, MARCELA.email, MARCELA.password)
  expect(await readClosure(other)).toEqual(closure)
})
