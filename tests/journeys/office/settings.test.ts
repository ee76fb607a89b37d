import { readFileSync } from "node:fs"
import { join } from "node:path"
import type { Page } from "puppeteer-core"
import { beforeAll, expect, test } from "vitest"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import { activate, dismissMessageBox, fill, pressEnter, tabTo } from "../../support/drivers/keyboard.ts"
import { addProduct, cart, item } from "../../support/fixtures/shop.ts"
import { PASSWORD } from "../../support/fixtures/shop-people.ts"
import { saveFilesAs, startDesktopSession } from "../../support/stand-ins/desktop-session.ts"
import { paperOf, startPrinter } from "../../support/stand-ins/printer.ts"

// An owner sets the shop up, and sells.

useTestDatabase()
const desktop = await startDesktopSession()
const shop = useApplication({
  env: { DBUS_SESSION_BUS_ADDRESS: process.env.DBUS_SESSION_BUS_ADDRESS! },
})

/** Requests that the settings page made and that failed. */
const refused: string[] = []
let page: Page
beforeAll(async () => {
  page = await shop.goTo("/dashboard/settings")
  page.on("response", (response) => {
    if (response.status() >= 400) refused.push(`${response.status()} ${new URL(response.url()).pathname}`)
  })
})

const openTab = async (name: string) => {
  await page.locator(`.settings-nav ::-p-text(${name})`).click()
  await page.waitForSelector(".settings-tab :is(h2, h3)")
}
const openSubTab = (name: string) => page.locator(`.tab-strip ::-p-text(${name})`).click()
const sees = (text: string) => cashierAt(page).sees(text)

test("every tab opens with what the server answers, readable by everybody", async () => {
  await page.waitForSelector(".settings-tab h3")
  const tabs = await page.$$eval(".settings-nav button", (buttons) => buttons.map((button) => button.title))
  expect(tabs).toEqual(
    expect.arrayContaining([
      ...["Mi cuenta", "Mi Negocio", "Tema", "P.O.S", "Compras a proveedores", "Impresora", "Alertas"],
      "Respaldos",
    ]),
  )
  for (const tab of tabs) {
    await openTab(tab)
    await page.waitForNetworkIdle({ idleTime: 100 })
    expect(await findBarriers(page, `settings-${tab}`), tab).toEqual([])
  }
  for (const subTab of ["Información Administrativa", "Consecutivos"]) {
    await openTab("Mi Negocio")
    await openSubTab(subTab)
    await page.waitForNetworkIdle({ idleTime: 100 })
    expect(await findBarriers(page, `settings-${subTab}`), subTab).toEqual([])
  }
  expect(refused).toEqual([])
})

test("a prefix, a margin and the printer that the owner chooses hold for the next sale", async () => {
  const printer = await startPrinter()
  const configured = async () => (await shop.ask("thermal-printer:get-config")).payload
  await openTab("Impresora")
  await activate(page, "Guardar")
  await sees("Impresora guardada")
  const first = { mode: "usb", brand: "epson", printerName: null }
  expect(await configured()).toEqual(first)
  await tabTo(page, "USB / Sistema")
  await page.keyboard.press("ArrowDown")
  await fill(page, "IP de la impresora", "127.0.0.300")
  await fill(page, "Puerto", String(printer.config.port))
  await activate(page, "Probar impresión")
  await sees("Formato inválido. Ej: 192.168.0.100")
  await fill(page, "IP de la impresora", "127.000.000.001")
  await activate(page, "Probar impresión")
  await sees("Prueba enviada correctamente.")
  expect(paperOf(await printer.nextJob())[0]).toBe("PRUEBA DE IMPRESION")
  expect(await configured()).toEqual(first)
  await activate(page, "Guardar")
  await expect.poll(configured).toEqual(printer.config)

  await openTab("Mi Negocio")
  await openSubTab("Consecutivos")
  await activate(page, "Editar prefijo de Ventas")
  await fill(page, "Prefijo para Ventas", "ped-kvr")
  await pressEnter(page)
  expect(await dismissMessageBox(page)).toBe("Error: El prefijo PED-KVR ya está en uso por otro consecutivo.")
  await activate(page, "Editar prefijo de Ventas")
  await fill(page, "Prefijo para Ventas", "laurel")
  await pressEnter(page)
  expect(await dismissMessageBox(page)).toBe(
    "Consecutivo actualizado: El prefijo se actualizó correctamente.",
  )
  await sees("LAUREL-1")
  await cashierAt(page).isAt("Editar prefijo de Ventas")

  await openTab("P.O.S")
  await tabTo(page, "Activar validación de márgenes")
  await page.keyboard.press("Space")
  await fill(page, "Margen mínimo", "20")
  await fill(page, "Margen medio", "20")
  await pressEnter(page)
  await sees("Cada margen debe ser mayor que el anterior")
  await fill(page, "Margen medio", "30,5")
  await pressEnter(page)
  await sees("Configuración guardada correctamente")

  const sell = async (price: number) => {
    const product = await addProduct({ cost: 900 })
    const { invoice_id } = await shop.ask("order:create", cart([item(product, 1, price, 900)]))
    const payments = [{ payment_method: "CASH" as const, amount_paid: price, change_amount: 0 }]
    const reply = await shop.ask("payment:process", { invoice_id: invoice_id!, amount_due: price, payments })
    return { id: invoice_id!, ...reply }
  }
  expect(await sell(1000)).toMatchObject({ success: false, message: expect.stringContaining("(20%)") })
  const sale = await sell(2000)
  expect(sale.success).toBe(true)
  await shop.ask("ticket:print", sale.id, false, false)
  expect(paperOf(await printer.nextJob()).join("\n")).toContain("LAUREL-1")
})

test("a backup is saved where the owner says, and could be restored", async () => {
  const file = join(shop.folder, "copia.zip")
  await saveFilesAs(desktop, file)
  await openTab("Respaldos")
  await sees("Sin respaldos")
  await activate(page, "Crear respaldo")
  await sees("Respaldo creado correctamente")
  await sees("Marcela Ríos")
  const archive = readFileSync(file)
  const preview = await fetch(`${shop.url}/backup/restore/preview`, {
    method: "POST",
    headers: {
      authorization: `Bearer ${await shop.ask("auth:get-token")}`,
      "content-type": "application/zip",
    },
    body: archive,
  })
  expect(preview.status).toBe(200)
  await activate(page, "Descargar")
  await sees("Respaldo descargado correctamente")
  expect(readFileSync(file)).toEqual(archive)
})

test("the sign-in offers the owner's new address, a typing error included, in place of the old one", async () => {
  for (const account of ["Marcela@ElLaurel.example", "cajero"])
    await shop.ask("auth:remember-account", account)
  await openTab("Mi cuenta")
  await fill(page, "Correo electrónico", "Marcela@ElLaurle.example")
  await pressEnter(page)
  await sees("Perfil actualizado")
  expect(await shop.ask("auth:get-remembered-accounts")).toEqual(["marcela@ellaurle.example", "cajero"])
})

test("a new name shows everywhere at once, and a wrong password ends no session", async () => {
  await openTab("Mi cuenta")
  await fill(page, "Nombre", "Mariela")
  await pressEnter(page)
  await sees("Perfil actualizado")
  await cashierAt(page).isAt("Nombre")
  await expect
    .poll(() => cashierAt(page).read(".user b, .account-header h2"))
    .toEqual(["Mariela Ríos", "Mariela Ríos"])

  const change = async (current: string) => {
    await fill(page, "Contraseña actual", current)
    await fill(page, "Nueva contraseña", "otra-clave-segura")
    await fill(page, "Confirmar contraseña", "otra-clave-segura")
    await pressEnter(page)
  }
  await change("no-es-esta")
  await sees("La contraseña actual es incorrecta.")
  await change(PASSWORD)
  await sees("Contraseña actualizada")

  await activate(page, "Saldo en caja")
  await fill(page, "Saldo final deseado", "50000")
  await pressEnter(page)
  expect(await dismissMessageBox(page)).toContain("Ajuste registrado correctamente.")
  await sees("Saldo en caja$ 50.000")
})
