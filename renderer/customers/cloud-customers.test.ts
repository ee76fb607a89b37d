import type { Page } from "puppeteer-core"
import { afterAll, beforeAll, expect, test } from "vitest"
import { setCurrentUser } from "../../main/identity/acting-user.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { findBarriers } from "../../tests/support/drivers/accessibility.ts"
import {
  activate,
  choose,
  fill,
  pick,
  pressEnter,
  textOf,
  waitForText,
} from "../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../tests/support/drivers/screen.ts"
import { sell } from "../../tests/support/fixtures/sales.ts"
import { addCustomer, addProduct, addUser, item } from "../../tests/support/fixtures/shop.ts"
import { startCloud } from "../../tests/support/stand-ins/cloud/cloud.ts"

// What only the cloud service keeps of a customer, and what a cashier sees when it does not answer.

useTestDatabase()
const cloud = await startCloud({ electronicBilling: true })

let screen: Awaited<ReturnType<typeof openScreen>>
let page: Page
beforeAll(async () => {
  screen = await openScreen("/dashboard/customers", { cloud, as: "cajero" })
  page = screen.page
})
afterAll(() => screen[Symbol.asyncDispose]())

const sent = (what: RegExp) =>
  cloud.heard.filter((request) => what.test(request.what)).map(({ body }) => body)
const dialogsOpen = (count: number) => expect.poll(async () => (await page.$$(".dialog")).length).toBe(count)
const click = (label: string) => page.locator(`button::-p-text(${label})`).click()
const openRow = () => page.locator("tbody .cut.font-semibold").click()

test("a new company gets the NIT with its check digit, and a category made on the spot", async () => {
  await activate(page, "Nuevo cliente")
  await waitForText(page, "Cédula de ciudadanía")
  await click("Negocio / Empresa")
  await fill(page, "Nombre de la empresa", "Granos del Sur")
  await pressEnter(page)
  await waitForText(page, "El NIT es requerido para empresas")
  await page.locator('input[name="doc_number"]').fill("800.197.268")
  await expect.poll(() => page.$eval('input[name="dv"]', ({ value }) => value)).toBe("4")

  await choose(page, "Categoría", "nueva")
  await dialogsOpen(2)
  await fill(page, "Nombre", "Mayorista")
  await pressEnter(page)
  await dialogsOpen(1)
  expect(sent(/POST \/customers$/)).toEqual([])

  await choose(page, "Régimen", "No responsable")
  await activate(page, "Municipio")
  await page.waitForSelector('[role="option"]')
  const search = cloud.hold("GET /fe/catalogs/municipalities")
  await page.locator(".combobox-list input:focus").fill("santander")
  await search.arrived
  // Too early: what is listed was found for the text before.
  await pressEnter(page)
  search.release()
  await page.waitForSelector('[role="option"]:not([aria-disabled="true"]) ::-p-text(Santander)')
  await pressEnter(page)
  await page.waitForSelector(".combobox-list", { hidden: true })
  expect(await findBarriers(page, "customer-form")).toEqual([])
  await click("Crear cliente")
  await dialogsOpen(0)
  expect(sent(/POST \/customers$/)).toMatchObject([
    {
      person_type: "COMPANY",
      category_id: 1,
      type_document_identification_id: 6,
      dv: "4",
      type_regime_id: 2,
      type_liability_id: null,
      municipality_id: 910,
    },
  ])
  await page.waitForSelector("tbody ::-p-text(Mayorista)")
})

test("an edit names the stored municipality, keeps a stored kind of document, and stays until it is answered", async () => {
  await openRow()
  await waitForText(page, "Rionegro, Santander")
  await click("Persona Natural")
  const { arrived, release } = cloud.hold("PUT /customers/:id")
  await click("Guardar cambios")
  await arrived
  await page.keyboard.press("Escape")
  await pressEnter(page)
  expect(await page.$('.dialog[data-state="open"]')).not.toBeNull()
  release()
  await dialogsOpen(0)
  expect(sent(/PUT \/customers/)).toMatchObject([
    { person_type: "INDIVIDUAL", type_document_identification_id: 6, dv: "4", municipality_id: 910 },
  ])
})

test("a read that fails says so and can be tried again", async () => {
  const allowRecord = cloud.refuse("GET /customers/:id", 500)
  await openRow()
  await waitForText(page, "El cliente no existe o no se pudo cargar.")
  allowRecord()
  await click("Reintentar")
  await click("Cancelar")
  await dialogsOpen(0)

  await addCustomer({ name: "Marta Gil" })
  const allowList = cloud.refuse("GET /customers", 500)
  await page.reload()
  await waitForText(page, "No se pudo cargar la lista de clientes.")
  expect(await textOf(page)).not.toMatch(/Aún no tienes|Anticipos a favor/)
  allowList()
  await click("Reintentar")
  await waitForText(page, "Marta Gil")
})

test("a category narrows the list", async () => {
  await choose(page, "Filtrar por categoría", "Mayorista")
  await waitForText(page, "Mostrando 1–1 de 1")
  expect(await textOf(page)).not.toContain("Marta Gil")
})

test("an advance whose reply is lost shows in the list, so that nobody takes it twice", async () => {
  cloud.around("POST /customers/:id/advances", async (_, next) => {
    await next()
    throw new Refusal(504, "Tiempo agotado")
  })
  await page.locator('[aria-label="Acciones de Granos del Sur"]').click()
  await page.locator('[role="menu"] ::-p-text(Registrar anticipo)').click()
  await fill(page, "Monto del anticipo", "50.000")
  await pick(page, "Destino del dinero", "Mi caja")
  await fill(page, "Descripción", "Pedido de enero")
  await click("Registrar anticipo")
  await waitForText(page, "Tiempo agotado")
  await page.waitForSelector("tbody ::-p-text(50.000)")
  await click("Cancelar")
  await dialogsOpen(0)
})

test("a history that cannot be read is not an empty one, and a cashier sees no profit in it", async () => {
  const customer_id = await addCustomer()
  setCurrentUser(await addUser())
  await sell([item(await addProduct(), 7)], { customer_id })
  const allow = cloud.refuse("GET /customers/:id/sales-history", 500)
  await page.evaluate((route) => location.assign(route), `#/customer-sales-history?customerId=${customer_id}`)
  await waitForText(page, "No se pudo cargar el historial.")
  expect(await textOf(page)).not.toContain("No se encontraron compras")
  allow()
  await click("Reintentar")
  await waitForText(page, "PAGADO")

  await page.locator(".recharts-line-dot:last-child").hover()
  await page.waitForSelector(".chart-tip ::-p-text(7.000)")
  expect(await textOf(page)).not.toMatch(/Ganancia|Margen|2\.800/)
})
