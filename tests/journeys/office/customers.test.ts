/*
 * Tells one story on one database: a first customer is created, edited, given an advance, sold to,
 * protected from duplication, archived among many others, exported and finally followed to her
 * debt. Most steps go through the page, while the sales and some changes are made directly in the
 * database or the sales modules, to see whether the page keeps up. Each test relies on what the
 * earlier ones stored, down to the amounts: the 50.000 of the advance and the 15.000 of credit
 * return in the last two.
 */
import { readFileSync } from "node:fs"
import { read, utils } from "@e965/xlsx"
import type { Page } from "puppeteer-core"
import { beforeAll, expect, test } from "vitest"
import { getDataSource } from "../../../main/database/data-source.ts"
import { setCurrentUser } from "../../../main/identity/acting-user.ts"
import { createOrder } from "../../../main/sales/tickets/orders.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import {
  activate,
  dialogCloses,
  fill,
  focusedName,
  pick,
  pressEnter,
  tabTo,
  textOf,
  textsOf,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { sell } from "../../support/fixtures/sales.ts"
import { addBank, addCustomer, addProduct, addUser, cart, item } from "../../support/fixtures/shop.ts"

// One story: a shop gets to know its customers.
useTestDatabase()
const shop = useApplication()

let page: Page
beforeAll(async () => {
  await addBank()
  page = await shop.goTo("/dashboard/customers")
})

/**
 * The default is looked up at each call, so these helpers can be declared before `beforeAll` has
 * set the page.
 */
const textsIn = (selector: string, on = page) => textsOf(on, selector)
const names = () => textsIn("tbody .cut.font-semibold")
const click = (label: string, on = page) => on.locator(`button::-p-text(${label})`).click()
/**
 * The first customer made has the lowest id, so this still finds her when many others have been
 * added.
 */
const rosalba = () =>
  getDataSource().selectFrom("customers").selectAll().orderBy("id").executeTakeFirstOrThrow()

/**
 * Asks for the menu that is open, so that one which is still closing cannot take the click.
 */
async function rowAction(name: string, action: string) {
  await page.locator(`[aria-label="Acciones de ${name}"]`).click()
  await page.locator(`[role="menu"][data-state="open"] ::-p-text(${action})`).click()
}

/**
 * Waits for the question first, so that a box still showing another one is not agreed to. The last
 * button is the one that confirms.
 */
async function agreeTo(question: string) {
  await waitForText(page, question)
  await page.locator('[role="alertdialog"] button:last-child').click()
}

test("a customer is made by keyboard, and nothing of the cloud's is offered or asked for", async () => {
  await waitForText(page, "Aún no tienes clientes")
  await activate(page, "Nuevo cliente")
  await expect.poll(() => focusedName(page)).toBe("Nombre")
  // An unfinished address and no name: both errors have to appear together, not one after the
  // other.
  await fill(page, "Correo", "rosalba@")
  await pressEnter(page)
  await expect
    .poll(() => textsIn(".field .error"))
    .toEqual(["El nombre es requerido", "Correo electrónico inválido"])
  expect((await textsIn("main, .dialog")).join()).not.toMatch(/categoría|Facturación/i)

  await fill(page, "Nombre", "Rosalba Pineda")
  // The space at the end is meant to be there; the row below shows the address without it.
  await fill(page, "Correo", "rosalba@correo.co ")
  await fill(page, "Teléfono", "+57 300 123 4567")
  // Enter is sent twice in a row, and the table may still hold one customer.
  await page.keyboard.press("Enter")
  await page.keyboard.press("Enter")
  await expect
    .poll(() => textsIn("tbody tr"))
    .toEqual(["RP Rosalba Pineda Sin documento +57 300 123 4567 rosalba@correo.co — —"])
  // What the page leaves out has to be left out of the requests as well, so the application's log
  // is searched for them.
  expect(shop.log).not.toMatch(/customer-categories|\/fe\//)
})

test("an edit starts from what is stored now, not from the row on screen", async () => {
  await dialogCloses(page)
  // Changes the address behind the open page. Were the form filled from the row on screen, saving
  // another field would write the old, empty address back. No condition is needed while she is the
  // one customer.
  await getDataSource().updateTable("customers").set({ address: "Calle 10 # 4-20" }).execute()
  await page.locator("tbody .cut.font-semibold").click()
  await fill(page, "Documento de identidad", "43111222")
  await pressEnter(page)
  await waitForText(page, "Doc. 43111222")
  expect(await rosalba()).toMatchObject({ address: "Calle 10 # 4-20", phone: "+57 300 123 4567" })
  await dialogCloses(page)
})

test("an advance goes to the chosen bank once, however often it is sent", async () => {
  await rowAction("Rosalba Pineda", "Registrar anticipo")
  await expect.poll(() => focusedName(page)).toBe("Monto del anticipo")
  // The dot separates thousands here: the amount is stored as 50.000 whole pesos.
  await page.keyboard.type("50.000")
  await fill(page, "Descripción", " Mercado de enero ")
  // Sent without a destination, the form saves nothing and puts the focus on the field that is
  // missing.
  await activate(page, "Registrar anticipo")
  await expect.poll(() => focusedName(page)).toBe("Destino del dinero")
  await pick(page, "Destino del dinero", "Banco")
  await tabTo(page, "Monto del anticipo")
  // Two Enters in a row have to leave one advance. The comparison below also fails if there is a
  // second row.
  await page.keyboard.press("Enter")
  await page.keyboard.press("Enter")

  await expect
    .poll(() => textsIn(".stats > div:last-child"))
    .toEqual([expect.stringMatching(/\$ 50\.000 ?1 cliente$/)])
  expect(await getDataSource().selectFrom("customer_advances").selectAll().execute()).toMatchObject([
    { amount: 50_000, description: "Mercado de enero", destination_type: "bank" },
  ])
  expect(await auditBooks()).toEqual({})
  await dialogCloses(page)
})

test("her purchases open in a window: an order is pending, and thirty days are thirty", async () => {
  const { id: customer_id } = await rosalba()
  const [rice, salt] = [await addProduct(), await addProduct()]
  // The sales below are made outside the application's window, under this user.
  setCurrentUser(await addUser())
  // 15 units at 1000 make a credit of 15.000. The order after it is never paid, so it is listed as
  // pending with its 2000 but adds nothing to her debt.
  await sell([item(rice, 10), item(salt, 5)], { customer_id, credit: 15_000 })
  await createOrder(cart([item(rice, 2)], { customer_id }))

  await rowAction("Rosalba Pineda", "Historial de ventas")
  const history = await shop.window("/customer-sales-history")
  await waitForText(history, "Cliente: Rosalba Pineda")
  await expect
    .poll(() => textsIn("tbody tr", history))
    .toEqual([
      expect.stringContaining("Contado PENDIENTE $ 2.000 — $ 800 40.00%"),
      expect.stringContaining("Crédito PENDIENTE $ 15.000 $ 15.000 $ 6.000 40.00%"),
    ])
  // A dot for each of the thirty days, those without sales included.
  await expect.poll(async () => (await history.$$(".recharts-line-dot")).length).toBe(30)
  await waitForText(history, "15k")

  await fill(history, "Producto", `producto ${salt}`)
  // The filter chooses whole sales: the one with salt counts with its full 15.000 and both of its
  // lines, not just with the salt's 5000.
  await expect.poll(() => textsIn(".stat-card b", history)).toEqual(["1", "$ 15.000", "$ 6.000", "2"])
  await click("Limpiar filtros", history)
  // Sold while the window is open, so it appears after a refresh: 2000 + 15.000 + 1000 = 18.000 in
  // three sales with four lines.
  await sell([item(salt)], { customer_id })
  await click("Actualizar", history)
  await expect.poll(() => textsIn(".stat-card b", history)).toEqual(["3", "$ 18.000", "$ 7.200", "4"])
  expect(await findBarriers(history, "customer-sales-history")).toEqual([])
  await history.close()
})

test("who is written in a second time, or archived with a debt, is called by name", async () => {
  await activate(page, "Nuevo cliente")
  // Typed with dots, the number still matches the one stored without them.
  await fill(page, "Documento de identidad", "43.111.222")
  await expect.poll(() => textsIn(".field .error")).toEqual(["Ya lo tiene Rosalba Pineda."])
  await click("Cancelar")
  await dialogCloses(page)

  await rowAction("Rosalba Pineda", "Archivar")
  await expect
    .poll(() => textsIn('[role="alertdialog"] p'))
    .toEqual([
      "¿Archivar a Rosalba Pineda? Todavía debe $ 15.000. Dejará de aparecer en el listado por defecto.",
    ])
  // The archiving is called off, as the later tests need her among the active customers.
  await page.locator('[role="alertdialog"] button::-p-text(Cancelar)').click()
  await page.waitForSelector('[role="alertdialog"]', { hidden: true })
})

test("the list pages and sorts, and a batch archives also those whom the search hides", async () => {
  // With the first customer that makes 30, enough for a second page of five.
  for (let number = 1; number <= 29; number++)
    await addCustomer({ name: `Tienda ${number}`, doc_number: `T-${number}` })
  await page.reload()
  await click("Incluir archivados")
  await waitForText(page, "Mostrando 1–25 de 30")
  await page.locator('[aria-label="Página siguiente"]').click()
  await waitForText(page, "Página 2 de 2")
  await page.locator("th button::-p-text(Cliente)").click()
  // Sorting leads back to the first page. Numbers within names are compared as numbers, so 2
  // follows 1 and not 10.
  await expect
    .poll(async () => (await names()).slice(0, 3))
    .toEqual(["Rosalba Pineda", "Tienda 1", "Tienda 2"])
  await page.locator('[aria-label="Página siguiente"]').click()
  await expect.poll(names).toEqual([25, 26, 27, 28, 29].map((number) => `Tienda ${number}`))
  // Selects the rows of this page alone, numbers 25 to 29.
  await page.locator("thead input").click()
  expect(await findBarriers(page, "customers")).toEqual([])

  // The search goes back to the first 25 matches, so four of the five selected rows are no longer
  // on screen; the question below still has to speak of five.
  await page.locator(".search input").fill("TIENDA")
  await waitForText(page, "Mostrando 1–25 de 29")
  // A double click may open no more than one question.
  await page.locator("button::-p-text(Archivar seleccionados)").click({ count: 2 })
  await agreeTo("¿Archivar 5 clientes?")
  await waitForText(page, "5 clientes archivados")
  await page.locator(".search input").fill("tienda 29")
  // Until then its row still moves.
  await expect.poll(names).toEqual(["Tienda 29"])
  await rowAction("Tienda 29", "Desarchivar")
  await agreeTo("¿Desarchivar a Tienda 29?")
  await waitForText(page, "Cliente desarchivado")
  await click("Activos")
  await page.locator('[aria-label="Limpiar búsqueda"]').click()
  // Of 30 customers five were archived and one was brought back, which leaves 26.
  await waitForText(page, "Mostrando 1–25 de 26")
  expect(await textOf(page)).not.toContain("seleccionado")

  // Who is archived is looked for in vain, and written in again.
  await activate(page, "Nuevo cliente")
  // Neither the case of the letter nor the missing hyphen hides the match with `T-28`, and the
  // archived are compared too.
  await fill(page, "Documento de identidad", "t28")
  await expect.poll(() => textsIn(".field .error")).toEqual(["Ya lo tiene Tienda 28 (archivado)."])
  await click("Cancelar")
  await dialogCloses(page)
})

test("the export holds what the search leaves", async () => {
  await page.locator(".search input").fill("43111")
  await click("Exportar")
  await waitForText(page, "según el filtro de búsqueda actual")
  await page.locator(".dialog footer button:last-child").click()
  const [sheet] = Object.values(
    read(readFileSync(await shop.downloaded(/clientes_\d{8}_\d{4}\.xlsx$/))).Sheets,
  )
  // Raw numbers show that the advance is stored as a number, not as formatted text. Searching by
  // the start of her document leaves her as the one row.
  expect(utils.sheet_to_csv(sheet!, { rawNumbers: true }).split("\n")).toEqual([
    "Nombre,Tipo,Documento,Teléfono,Correo,Dirección,Anticipo,Puntos",
    "Rosalba Pineda,Persona natural,43111222,+57 300 123 4567,rosalba@correo.co,Calle 10 # 4-20,50000,0",
  ])
})

test("what she owes stands in the list, and leads to the sales that are still to be paid", async () => {
  await shop.goTo("/dashboard/customers")
  // The debt stands at its full 15.000: the advance of 50.000 is not set against it.
  await expect
    .poll(() => textsIn(".stats > div"))
    .toContainEqual(expect.stringMatching(/^Te deben ?\$ 15\.000 ?1 cliente$/))
  await page.locator("tbody a::-p-text(15.000)").click()
  await waitForText(page, "Reporte de cartera")
  // The link opens the report narrowed to what is owed, so the unpaid order of 2000 and the sale
  // paid at once are not in it.
  await expect.poll(() => textsIn("tbody tr")).toEqual([expect.stringMatching(/\$ 15\.000$/)])
  expect(await page.$(".dialog")).toBeNull()
})
