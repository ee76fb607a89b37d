/*
 * Drives the inventory pages by keyboard, scanner and mouse, then compares the rows, forms and
 * database with expected figures. The tests run in order on one database and one page, so a test
 * starts from the products, prices and stock left before it. Stock is stored in the smallest unit,
 * here single eggs, and shown divided by the packaging, while presentations and combos take cost
 * and stock from their base. Some tests write to the database directly, as a change made elsewhere
 * while the page is open. The helpers wait for dialogs to open or close before the next step.
 */
import { sql } from "kysely"
import type { HTTPRequest, KeyInput, Page } from "puppeteer-core"
import { beforeAll, expect, test } from "vitest"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  choose,
  dismissMessageBox,
  fill,
  focusedName,
  pressEnter,
  scan,
  tabTo,
  textsOf,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { recordToasts } from "../../support/drivers/notices.ts"
import { line } from "../../support/fixtures/purchases.ts"
import { addProduct } from "../../support/fixtures/shop.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"

// One story: an owner's first evening with the catalogue.
useTestDatabase()
const shop = useApplication()

const EGG_CODE = "7702004001234"
let page: Page

beforeAll(async () => {
  page = await shop.goTo("/dashboard/inventory")
})

/** Name, packaging, stock, cost and price of every row. */
const rows = () =>
  page.$$eval("tr[aria-rowindex]", (rows) =>
    rows.map(({ cells }) =>
      [cells[1]!.querySelector(".cut")!, cells[2]!, cells[5]!, cells[6]!, cells[7]!]
        .map((cell) => cell.textContent.replace(/\s/g, " "))
        .join(" | "),
    ),
  )

/**
 * The default for `on` is taken at each call, after beforeAll has set the page. What comes back is
 * the text as displayed, mask included, such as "$ 7.500".
 */
const typedIn = (name: string, on = page) => on.$eval(`input[name="${name}"]`, (field) => field.value)
/**
 * Polls, because a dialog may still be opening or closing when the step before returns. A small
 * dialog on top of a form counts as 2.
 */
const dialogsOpen = (count: number) =>
  expect.poll(() => page.$$eval(".dialog", (all) => all.length)).toBe(count)
/**
 * Reads the stored row behind the page, where 5 trays of 30 are a stock of 150. It rejects when no
 * product has the code.
 */
const egg = () =>
  getDataSource()
    .selectFrom("products")
    .selectAll()
    .where("bar_code", "=", EGG_CODE)
    .executeTakeFirstOrThrow()

/**
 * The label of the row's checkbox must match whole, so "Huevo AA" does not also hit a copy with a
 * longer name. The second locator asks for the open menu, as one that is closing may still be in
 * the page.
 */
async function rowAction(name: string, action: string) {
  await page.locator(`tr:has([aria-label="Seleccionar ${name}"]) [aria-label="Opciones"]`).click()
  await page.locator(`[role="menu"][data-state="open"] ::-p-text(${action})`).click()
}

async function edit(name: string) {
  await rowAction(name, "Editar")
  await page.waitForSelector(".product-form form")
}

/**
 * Enter is pressed in the name field so that it submits the form and does not act on a button or
 * picker. A refused save leaves the dialog open and fails here.
 */
async function save(on = page) {
  await tabTo(on, "Nombre")
  await pressEnter(on)
  await dialogsOpen(0)
}

/**
 * Answers the box first and then checks the text it had. A box that follows needs a call of its
 * own.
 */
const agreeTo = async (text: string) => expect(await dismissMessageBox(page)).toContain(text)

/**
 * Searches the picker for a text that no option has, so that it offers to make a new one. Enter
 * must then close only the upper dialog and give the focus back to the picker, with the form still
 * open beneath.
 */
async function createFromPicker(picker: string, fields: Record<string, string>) {
  await choose(page, picker, "lo que no existe")
  await dialogsOpen(2)
  for (const [label, text] of Object.entries(fields)) await fill(page, label, text)
  await pressEnter(page)
  await dialogsOpen(1)
  await expect.poll(() => focusedName(page)).toContain(picker)
}

test("a base is made by keyboard and scanner, with its packaging and category made on the spot", async () => {
  await waitForText(page, "Aún no tienes productos")
  await activate(page, "Nuevo producto")
  await expect.poll(() => focusedName(page)).toBe("Nombre del producto")
  await page.keyboard.type("Huevo AA")
  await tabTo(page, "Código de barras")
  await scan(page, EGG_CODE)
  expect(await typedIn("bar_code")).toBe(EGG_CODE)
  // The scan must fill the field without submitting the form, which has no price yet and would be
  // refused.
  expect(await page.$$('[role="alert"]')).toEqual([])

  await fill(page, "Stock disponible", "5")
  await createFromPicker("Empaque / Presentación", { Nombre: "Cubeta", Valor: "30" })
  await createFromPicker("Categoría", { Nombre: "Frescos" })
  // 5 trays of 30 are 150 eggs, the figure that is stored as the stock.
  await waitForText(page, "≈ 150 en unidad mínima")

  await tabTo(page, "Costo unitario")
  await page.keyboard.type("15.000")
  // The missing price is refused and the focus moves to that field, so the next keys can be typed
  // without a Tab.
  await pressEnter(page)
  await waitForText(page, "El precio debe ser mayor que 0")
  await expect.poll(() => focusedName(page)).toBe("Precio")
  await page.keyboard.type("12000")
  // The margin is a share of the price, not of the cost: (12.000 - 15.000) / 12.000 = -25%.
  await waitForText(page, "-25%")
  await fill(page, "Precio", "18000")
  await save()

  await expect.poll(rows).toEqual(["Huevo AA | Cubeta | 5 | $ 15.000 | $ 18.000"])
  expect(await egg()).toMatchObject({ stock: 150, category_id: expect.any(Number) })
  // Once the form closes, the focus is back on the button that opened it.
  await expect.poll(() => focusedName(page)).toBe("Nuevo producto")
})

test("a point groups thousands before three digits, and is the decimal mark anywhere else", async () => {
  await activate(page, "Nuevo producto")
  const press = async (...keys: KeyInput[]) => {
    for (const key of keys) await page.keyboard.press(key)
  }
  const shown = () => page.evaluate(() => (document.activeElement as HTMLInputElement).value)
  // Leaves the field and comes back before reading, so the result is the number as the field
  // understood it and not the raw keys.
  const settled = async (label: string, keys: string) => {
    await fill(page, label, "")
    await page.keyboard.type(keys)
    await press("Tab")
    await tabTo(page, label)
    return shown()
  }
  // A group of thousands cannot begin with a lone zero, so "0.250" is a quarter, while "1.500" is
  // fifteen hundred. In "3705.50" only two digits follow the point, which makes it a decimal mark.
  expect(await settled("Stock disponible", "0.250")).toBe("0,25")
  expect(await settled("Stock disponible", "1.500")).toBe("1.500")
  expect(await settled("Costo unitario", "3705.50")).toBe("$ 3.705,5")
  expect(await settled("Costo unitario", "3.000")).toBe("$ 3.000")

  // The points that the field puts in are none of that.
  await press("End", "Backspace")
  // "$ 3.000" loses its last digit and is grouped again as 300. Read by the rule for typed points,
  // the remaining "3.00" would have become 3.
  expect(await shown()).toBe("$ 300")
  // The caret goes to just after the 3 of "$ 300". The letter is dropped and the digits go in
  // there, giving 3, 125, 00; the caret must keep its place among the digits although a point
  // appears.
  await press("ArrowLeft", "ArrowLeft", "1", "x", "2", "5")
  expect(await shown()).toBe("$ 312.500")
  // From behind the 5 of "$ 312.500" two steps left end before the point. Delete there takes the
  // next digit, the 5, since removing the point alone would change nothing.
  await press("ArrowLeft", "ArrowLeft", "Delete")
  expect(await shown()).toBe("$ 31.200")
  await press("Escape")
  await page.waitForSelector(".dialog", { hidden: true })
})

test("a presentation and a combo take their cost and stock from the base", async () => {
  await activate(page, "Nueva presentación")
  await choose(page, "Producto base", "huevo")
  await tabTo(page, "Empaque fijo")
  // The switch and the picker both have names that begin with "Empaque", so the focus is moved
  // past the switch before the picker is looked for.
  await page.keyboard.press("Tab")
  await createFromPicker("Empaque", { Nombre: "Docena", Valor: "12" })
  // 150 eggs make 12 dozen and leave 6 over.
  await waitForText(page, "merma 6")
  expect(await typedIn("name")).toBe("Huevo AA")
  await fill(page, "Nombre", "Huevo x 12")
  await fill(page, "Margen", "20")
  // A dozen costs 15.000 / 30 × 12 = 6.000. With a margin of 20% of the price, that is 6.000 / 0,8
  // = 7.500.
  expect(await typedIn("prices.0.sale_price")).toBe("$ 7.500")
  await save()

  await activate(page, "Nuevo combo")
  await choose(page, "Producto", "huevo")
  await fill(page, "Cantidad", "4")
  // This name is already taken, so the save below is refused and the dialog can be checked with
  // its error showing. The combo's 4 eggs cost 2.000, which makes 1.600 a margin of -25%.
  await fill(page, "Nombre", "Huevo AA")
  await fill(page, "Precio", "1600")
  expect(await typedIn("prices.0.margin")).toBe("-25%")
  await fill(page, "Precio", "3000")
  await pressEnter(page)
  await waitForText(page, "Ya existe un producto con este nombre.")
  expect(await findBarriers(page, "combo-refused")).toEqual([])
  await fill(page, "Nombre", "Tortilla")
  await save()

  // The three rows share the same 150 eggs. For the combo 150 / 4 = 37,5 shows as 37, since half a
  // combo cannot be sold, and the dozen shows 12 without its 6 left over.
  await expect
    .poll(rows)
    .toEqual([
      "Tortilla | — | 37 | $ 2.000 | $ 3.000",
      "Huevo AA | Cubeta | 5 | $ 15.000 | $ 18.000",
      "Huevo x 12 | Docena | 12 | $ 6.000 | $ 7.500",
    ])
  expect(await findBarriers(page, "inventory")).toEqual([])
})

test("a scan replaces the search, wherever the keyboard is", async () => {
  await fill(page, "Buscar producto", "tortilla")
  await expect.poll(rows).toHaveLength(1)
  await tabTo(page, "Nuevo producto")
  await scan(page, EGG_CODE)
  await expect.poll(rows).toEqual([expect.stringContaining("Huevo AA")])
  // The scanned code stays selected in the search field, so the single Backspace below clears it
  // whole and the three rows return.
  expect(await page.evaluate(() => getSelection()!.toString())).toBe(EGG_CODE)
  await dialogsOpen(0)
  await page.keyboard.press("Backspace")
  await expect.poll(rows).toHaveLength(3)
})

test("the figures are the whole shop's, whatever is searched and filtered", async () => {
  const figures = () => textsOf(page, '[aria-label="Resumen del inventario"] dd')
  // The value is 5 trays at 15.000. The dozen and the combo draw on the same eggs, so their stock
  // adds nothing to it.
  const ofTheShop = [
    "2 referencias en inventario",
    "$ 75.000 costo del stock disponible",
    "0 con stock agotado",
  ]
  expect(await figures()).toEqual(ofTheShop)
  await fill(page, "Buscar producto", "tortilla")
  await expect.poll(rows).toHaveLength(1)
  expect(await figures()).toEqual(ofTheShop)
  await fill(page, "Buscar producto", "")
  await activate(page, "Filtros")
  await page.locator('::-p-aria([name="Agotados"][role="radio"])').click()
  await expect.poll(rows).toEqual([])
  expect(await figures()).toEqual(ofTheShop)
  await activate(page, "Restablecer todo")
  await page.keyboard.press("Escape")
  await expect.poll(rows).toHaveLength(3)
})

test("a form shows what is stored now, and does not undo what is sold or bought while it is open", async () => {
  const db = getDataSource()
  const { id } = await egg()
  // Written behind the list's back: the row on the page still has 18.000, and the form must show
  // the stored 19.000.
  await db.updateTable("product_prices").set({ sale_price: 19_000 }).where("product_id", "=", id).execute()
  await edit("Huevo AA")
  expect(await typedIn("prices.0.sale_price")).toBe("$ 19.000")
  const stored = await egg()
  // Stands for sales and a purchase made while the form is open. The form was filled with a stock
  // of 5 trays and a cost of 15.000, so saving those untouched fields would undo both. The dozen's
  // cost is written by hand as well: 12.000 / 30 × 12 = 4.800.
  await db.updateTable("products").set({ stock: 90, cost: 12_000 }).where("id", "=", id).execute()
  await db.updateTable("products").set({ cost: 4800 }).where("parent_id", "=", id).execute()
  await fill(page, "Código SKU", "HUE")
  await save()
  expect(await egg()).toMatchObject({
    sku_code: "HUE",
    stock: 90,
    cost: 12_000,
    packaging_id: stored.packaging_id,
  })

  await edit("Huevo AA")
  await choose(page, "Empaque / Presentación", "docena")
  // The 90 eggs stay the same and are only counted in dozens: 90 / 12 = 7,5. The base shows the
  // fraction, unlike a presentation.
  expect(await typedIn("stock")).toBe("7,5")
  await page.keyboard.press("Escape")
  await dialogsOpen(0)
})

test("a price that follows its cost says so, for the price that a stored product has", async () => {
  const fixBy = (mode: string) =>
    page.locator(`[aria-label="Fijar los precios por"] ::-p-text(${mode})`).click()
  const notes = () => textsOf(page, ".price-card .hint")
  await edit("Huevo AA")
  await fixBy("Margen")
  // Switching to a fixed margin moves no price, so there is nothing to tell. A changed cost does
  // bring the note, which stays when the cost is emptied and goes once a margin is typed by hand.
  expect(await notes()).toEqual([])
  await fill(page, "Costo unitario", "13000")
  await expect.poll(notes).toHaveLength(1)
  await fill(page, "Costo unitario", "")
  expect(await notes()).toHaveLength(1)
  // The switch has the same name.
  await page.focus('[name="prices.0.margin"]')
  await fill(page, "Margen", "20")
  await expect.poll(notes).toEqual([])
  await fixBy("Precio")
  await page.keyboard.press("Escape")
  await dialogsOpen(0)

  const setCost = (cost: number) =>
    getDataSource().updateTable("products").set({ cost }).where("bar_code", "=", EGG_CODE).execute()
  // With a stored cost of 0, a price typed by hand and then a switch to margin must bring no note.
  await setCost(0)
  await edit("Huevo AA")
  await page.focus('[name="prices.0.sale_price"]')
  await page.keyboard.type("9")
  await fixBy("Margen")
  await page.waitForSelector('[name="prices.0.margin"]')
  expect(await notes()).toEqual([])
  await fixBy("Precio")
  await page.keyboard.press("Escape")
  await dialogsOpen(0)
  // The tests below count on this cost, for instance in the dozen's 4.800 and its margin of 36%.
  await setCost(12_000)
})

test("the second half of a double click neither closes the form that the first opened nor changes it", async () => {
  await page.click("tr[aria-rowindex='3'] .cut")
  const forSale = await page.waitForSelector("label::-p-text(Disponible para venta)")
  const { x, y } = await forSale!.clickablePoint()
  // The events are sent over the DevTools protocol so that each arrives as the second click of a
  // pair, with no first click of its own. One lands outside the form and the other on the label of
  // a checkbox.
  const session = await page.createCDPSession()
  for (const place of [
    { x: 5, y: 5 },
    { x, y },
  ]) {
    for (const type of ["mousePressed", "mouseReleased"] as const) {
      await session.send("Input.dispatchMouseEvent", { ...place, type, button: "left", clickCount: 2 })
    }
  }
  await session.detach()
  expect(await page.$$('.dialog[data-state="open"] [name="show_in_pos"]:checked')).toHaveLength(1)
  // The same spot closes the dialog on an ordinary click, so above it was the click count that
  // kept the form open and not the place.
  await page.mouse.click(5, 5)
  await dialogsOpen(0)
})

test("a presentation keeps its cost after its packaging is archived", async () => {
  await shop.goTo("/dashboard/packaging")
  await activate(page, "Docena")
  await waitForText(page, "Presentación de Huevo AA")
  // 90 / 12 = 7,5, of which 7 whole dozens can be sold.
  await waitForText(page, "7 disp.")
  expect(await findBarriers(page, "packagings")).toEqual([])
  await activate(page, "Editar empaque")
  await fill(page, "Valor", "12,345")
  await pressEnter(page)
  await waitForText(page, "El valor admite hasta 2 decimales.")
  await page.keyboard.press("Escape")
  await dialogsOpen(0)
  await activate(page, "Archivar empaque")
  await agreeTo("¿Archivar empaque?")
  await expect.poll(() => page.$$(".grouping-card, .related-products")).toHaveLength(1)

  await shop.goTo("/dashboard/inventory")
  await edit("Huevo x 12")
  // (7.500 - 4.800) / 7.500 = 36%. The cost still rests on 12 eggs, although the packaging is no
  // longer on offer.
  await expect.poll(() => typedIn("prices.0.margin")).toBe("36%")
  await save()
  await expect.poll(rows).toContain("Huevo x 12 | Docena | 7 | $ 4.800 | $ 7.500")
})

test("a presentation with a false cost and category gets its base's when it is saved again", async () => {
  const db = getDataSource()
  await db
    .updateTable("products")
    .set({ cost: 48, category_id: null })
    .where("name", "=", "Huevo x 12")
    .execute()
  await page.reload()
  await expect.poll(rows).toContain("Huevo x 12 | Docena | 7 | $ 48 | $ 7.500")
  // Nothing is changed in the form. The save alone must work out the cost from the base again and
  // take over its category.
  await edit("Huevo x 12")
  await save()
  await expect.poll(rows).toContain("Huevo x 12 | Docena | 7 | $ 4.800 | $ 7.500")
  const { category_id } = await egg()
  const inIt = db.selectFrom("products").select("name").where("category_id", "=", category_id)
  expect(await inIt.execute()).toContainEqual({ name: "Huevo x 12" })
})

test("products are duplicated, converted, hidden and archived; a refusal says why", async () => {
  await rowAction("Huevo AA", "Duplicar item")
  await agreeTo("¿Deseas duplicar")
  await agreeTo("a partir del original")
  // The application names the copy, so its name is read from the first row.
  const [copy] = (await rows())[0]!.split(" | ") as [string]

  // Gives the copy a stock of its own, so that the conversion has something to set to 0 and says
  // so.
  await getDataSource().updateTable("products").set({ stock: 60 }).where("name", "=", copy).execute()
  await rowAction(copy, "Convertir a Presentación")
  await choose(page, "Producto base", "huevo")
  await tabTo(page, "Empaque fijo")
  await page.keyboard.press("ArrowRight")
  await expect.poll(() => textsOf(page, ".notice.due")).toEqual([expect.stringMatching(/quedará en 0\.$/)])
  // Half an egg per unit gives 90 / 0,5 = 180 in stock and 400 × 0,5 = 200 in cost. The copy's 60
  // are not added, and its price of 19.000 stays.
  await fill(page, "Cantidad por unidad", "0,5")
  await save()
  await expect.poll(rows).toContain(`${copy} | Variable x0,5 | 180 | $ 200 | $ 19.000`)

  await page.click('[aria-label="Seleccionar Huevo AA"]')
  await activate(page, "Archivar seleccionados")
  await agreeTo("¿Deseas archivar 1 producto?")
  // A second box refuses what the first one asked about, because the Tortilla combo is made of
  // these eggs.
  await agreeTo("Quítalo de la receta primero")
  await activate(page, "Cancelar selección")
  await expect.poll(() => focusedName(page)).toBe("Seleccionar Huevo AA")
  await page.click(`[aria-label="Seleccionar ${copy}"]`)
  await tabTo(page, "Visible en POS")
  await page.keyboard.press("Space")
  await activate(page, "Aplicar")
  await page.waitForSelector('[aria-label="Oculto en POS"]')
  // The toolbar goes away with the selection, so the focus that was in it must land on the row's
  // checkbox and not be lost.
  expect(await page.$('[role="toolbar"]')).toBeNull()
  expect(await focusedName(page)).toBe(`Seleccionar ${copy}`)

  await rowAction(copy, "Archivar")
  await agreeTo("¿Deseas archivar el producto")
  await expect.poll(rows).toHaveLength(3)
  await activate(page, "Filtros")
  await page.locator('::-p-aria([name="Archivados"][role="radio"])').click()
  await expect.poll(rows).toEqual([expect.stringContaining(copy)])
  await waitForText(page, "1 de 4 productos")
  expect(await findBarriers(page, "filters")).toEqual([])
})

test("a form moves to a window of its own and back, and the list hears of a save there", async () => {
  await activate(page, "Restablecer todo")
  await page.keyboard.press("Escape")
  await edit("Huevo AA")
  await page.click('[aria-label="Ventana"]')
  await dialogsOpen(0)
  const first = await shop.window("/product-form-window")
  await first.waitForSelector("form")
  // The click closes the window it is made in. Putting it off with a timeout lets $eval return
  // before its page is gone.
  await first.$eval('[aria-label="Modal"]', (tab) => void setTimeout(() => (tab as HTMLElement).click()))
  await expect.poll(shop.routes).toEqual(["/dashboard/inventory"])
  await page.waitForSelector(".product-form form")
  expect(await typedIn("name")).toBe("Huevo AA")

  await page.click('[aria-label="Ventana"]')
  const second = await shop.window("/product-form-window")
  await fill(second, "Stock disponible", "10")
  expect(await findBarriers(second, "product-window")).toEqual([])
  await pressEnter(second)
  await expect.poll(shop.routes).toEqual(["/dashboard/inventory"])
  // The save took place in the other window, and this list must show it without a reload.
  await expect.poll(rows).toContain("Huevo AA | Cubeta | 10 | $ 12.000 | $ 19.000")
})

test("a question reaches the window that asks, though the one with the focus has just closed", async () => {
  await rowAction("Tortilla", "Archivar")
  await page.waitForSelector('::-p-aria([role="alertdialog"])')
  await page.keyboard.press("Escape")
  await page.waitForSelector('::-p-aria([role="alertdialog"])', { hidden: true })
  expect(await rows()).toHaveLength(3)
})

test("an open till sells one of each at the newest price, and the list and the matrix show it", async () => {
  await shop.ask("pos:open-window", {})
  const till = await shop.window("/pos")
  const cashier = cashierAt(till)
  await cashier.sees("Tortilla")
  // The till stays open behind while the price changes, so it has to learn of 3.500 without being
  // opened again.
  await page.bringToFront()
  await edit("Tortilla")
  await fill(page, "Precio", "3500")
  await save()

  await till.bringToFront()
  await cashier.sees("$ 3.500")
  for (const name of ["huevo aa", "huevo x 12", "tortilla"]) {
    await cashier.isReady()
    await cashier.pick(name)
    await cashier.press("Enter")
  }
  // The cart lists the latest pick first, the reverse of the loop's order.
  await cashier.hasInCart("1 Tortilla $ 3.500", "1 Huevo x 12 $ 7.500", "1 Huevo AA $ 19.000")
  await cashier.goToCheckout()
  await cashier.isAt("Monto a pagar")
  await cashier.press("Enter")
  // 10 trays are 300 eggs, less one tray, one dozen and the 4 of a combo: 254 remain.
  await expect.poll(async () => (await egg()).stock).toBe(300 - 30 - 12 - 4)

  // Without a display no window loses the focus, so none gets it back.
  await page.bringToFront()
  await page.evaluate(() => dispatchEvent(new Event("focus")))
  // The 254 eggs are 63 combos of 4, 21 whole dozens, and 254 / 30 = 8,467 trays.
  await expect
    .poll(rows)
    .toEqual([
      "Tortilla | — | 63 | $ 1.600 | $ 3.500",
      "Huevo AA | Cubeta | 8,467 | $ 12.000 | $ 19.000",
      "Huevo x 12 | Docena | 21 | $ 4.800 | $ 7.500",
    ])
  await page.click("::-p-text(Matriz de análisis de productos)")
  await expect.poll(() => page.$$(".recharts-scatter-symbol")).toHaveLength(3)
  expect(await findBarriers(page, "matrix")).toEqual([])
})

test("archiving names what was ticked before a search, and what goes with it; the till's prices are told", async () => {
  const owner = callerAt(shop, "owner")
  const rice = await addProduct({ name: "Arroz" }, 2500)
  await addProduct({ name: "Arroz x 2", parent_id: rice }, 4800)
  await addProduct({ name: "Panela" }, 3000)
  const { id: supplier_id } = await owner<{ id: number }>("POST /suppliers", { legal_name: "Molinos" })
  const buy = () => owner<PurchaseView>("POST /purchases", { supplier_id, lines: [line(rice, 10, 600)] })
  // Only the first purchase is received, so the second is the one still on its way when the rice
  // is archived.
  await owner(`PUT /purchases/${(await buy()).id}/receive`, { received_by: "Luis" })
  const { purchase_number } = await buy()
  await owner("POST /inventory/quick", { name: "Canela", cost: 900, packaging_id: null })
  await page.reload()

  const toasts = await recordToasts(page)
  await page.locator('[aria-label="Seleccionar Canela"]').click()
  await tabTo(page, "Visible en POS")
  await page.keyboard.press("Space")
  await activate(page, "Aplicar")
  await expect.poll(toasts).toEqual(["Se venden sin ganancia: Canela."])

  const withoutPurchases = (request: HTTPRequest) =>
    request.url().endsWith("/price-comparison") ? request.abort() : request.continue()
  // The listener is there before interception starts and goes after it ends, since an intercepted
  // request waits until a handler continues or aborts it.
  page.on("request", withoutPurchases)
  await page.setRequestInterception(true)
  await rowAction("Panela", "Archivar")
  await agreeTo("No se puede deshacer.\n\nNo se pudo ver si hay una compra en camino.")
  await page.waitForSelector('[aria-label="Seleccionar Panela"]', { hidden: true })
  await page.setRequestInterception(false)
  page.off("request", withoutPurchases)

  // Ticked before the search hides its row. The question must still name it, or it would be
  // archived unseen.
  await page.locator('[aria-label="Seleccionar Canela"]').click()
  await page.locator('input[placeholder^="Buscar por nombre"]').fill("arroz")
  await expect.poll(rows).toHaveLength(2)
  await page.click('[aria-label="Seleccionar Arroz"]')
  await activate(page, "Archivar seleccionados")
  await agreeTo(
    `Elegiste: Canela, Arroz.\n\nTampoco podrás vender su presentación ni lo que viene en camino (${purchase_number}).`,
  )
  // The search for "arroz" had two rows, and only one was ticked: the presentation went with its
  // base.
  await waitForText(page, "Ningún producto coincide")
})

test("of 10,000 products only those in view are drawn, and all can be reached", async () => {
  await sql`
    insert into products (name, hash, created_by)
    select 'Tornillo ' || n, n::text, 'Ana' from generate_series(1, 10000) n`.execute(getDataSource())
  await page.reload()
  // The 10.000 new ones and the three still active: the tray, the dozen and the combo.
  await waitForText(page, "10.003productos")
  await page.click('th [title="Ordenar por esta columna"]')
  await page.$eval("main", (main) => main.scrollTo(0, main.scrollHeight))
  // Numbers within names are sorted by value. In plain text order "Tornillo 9999" would come after
  // "Tornillo 10000".
  await expect.poll(async () => (await rows()).slice(-2).join()).toMatch(/^Tornillo 10000 .*,Tortilla /)
  expect((await rows()).length).toBeLessThan(50)
})
