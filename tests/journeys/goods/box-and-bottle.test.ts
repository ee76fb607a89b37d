/*
 * Works the inventory screen to sell single bottles by the six-pack, in several ways, and ends
 * with a sale at the till. One page and one database serve all the tests, so each starts from the
 * stock, prices and presentations that the ones before have left, and their order matters. After a
 * change, `inventory` reads the rows as text, and the tests poll it until the list has caught up.
 */
import type { Page } from "puppeteer-core"
import { beforeAll, expect, test } from "vitest"
import { getDataSource } from "../../../main/database/data-source.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  dialogCloses,
  dismissMessageBox,
  focusedName,
  scan,
  textsOf,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { addProduct, stockOf } from "../../support/fixtures/shop.ts"

// A storekeeper has bottles that are sold one by one, and wants to sell them by the six-pack. She works by mouse.

useTestDatabase()
const shop = useApplication()
let page: Page
/**
 * Kept for the last test, which asks for the stock of the bottle itself.
 */
let galeras: number

beforeAll(async () => {
  galeras = await addProduct({ name: "Galeras", stock: 77, cost: 1909.74 }, 3000)
  await addProduct({ name: "Morasurco", stock: 12, cost: 500 }, 800)
  page = await shop.goTo("/dashboard/inventory")
  // Created past the screen, so the page has to be reloaded to offer it.
  await shop.ask("offline:create-packaging", { name: "Paquete x 6", value: 6 })
  await page.reload()
})

/** In the dialog on top, where one is open. */
async function click(text: string) {
  // Dialogs can lie on top of each other with the same words in them; the last open one is the
  // uppermost. With none open the whole page is searched.
  const top = (await page.$$(".dialog[data-state=open]")).at(-1) ?? page
  await (await top.waitForSelector(`::-p-text(${text})`))!.asLocator().click()
}

async function chooseSixPack(label: string) {
  // The list of choices is looked up in the whole page, not inside the dialog like the field that
  // opens it.
  await page.locator(`.dialog ::-p-aria([name="${label}"][role="combobox"])`).click()
  await page.locator(".combobox-list ::-p-text(Paquete x 6)").click()
}

async function write(label: string, text: string) {
  // Three clicks select what the field holds, so the typing replaces it instead of adding to it.
  await page.locator(`.dialog ::-p-aria(${label}[role="textbox"])`).click({ count: 3 })
  await page.keyboard.type(text)
}

/** Name, packaging, stock, cost and price of every row, and below them what the stock is worth. */
const inventory = async () => [
  ...(await page.$$eval("tr[aria-rowindex]", (rows) =>
    rows.map(({ cells }) =>
      [cells[1]!.querySelector(".cut")!, cells[2]!, cells[5]!, cells[6]!, cells[7]!]
        .map((cell) => cell.textContent.replace(/\s/g, " "))
        .join(" | "),
    ),
  )),
  ...(await textsOf(page, "dd.money")),
]

/**
 * 77 × 1.909,74 + 12 × 500 = 147.049,98 + 6.000. The six-pack's row adds nothing, since it counts
 * the same bottles once more.
 */
const WORTH = "$ 153.049,98 costo del stock disponible"

test("who gives the bottle a six-pack is asked, and led to sell the six-pack beside the bottle", async () => {
  await click("Galeras")
  await chooseSixPack("Empaque / Presentación")
  await write("Precio", "16500")
  await click("Guardar cambios")
  await waitForText(page, "Ahora: 77 sueltas a $\u00a03.000")
  await click("Nueva presentación")
  // 77 bottles make 12 packs of 6 and leave 5. A pack costs 6 × 1.909,74 = 11.458,44, and the
  // bottle keeps its own row with all 77.
  await waitForText(page, "y 5 que siguen sueltas")
  await click("Crear presentación")
  await dialogCloses(page)
  await expect
    .poll(inventory)
    .toEqual([
      "Morasurco | — | 12 | $ 500 | $ 800",
      "Galeras | — | 77 | $ 1.909,74 | $ 3.000",
      "Galeras Paquete x 6 | Paquete x 6 | 12 | $ 11.458,44 | $ 16.500",
      WORTH,
    ])
})

test("converting leads to a new presentation, which takes a product that is sold loose", async () => {
  await page.locator('tr:has([aria-label="Seleccionar Morasurco"]) [aria-label="Opciones"]').click()
  await page.locator('[role="menu"] ::-p-text(Convertir a Presentación)').click()
  // Converting would empty the product's own stock. The new presentation chosen next leaves it at
  // 12 and shows 12 / 6 = 2 packs, at 6 × 500 = 3.000 each.
  await waitForText(page, "el suyo (12) quedará en 0")
  await click("Nueva presentación")
  await chooseSixPack("Empaque")
  await write("Precio", "4500")
  await click("Crear presentación")
  await dialogCloses(page)
  await expect
    .poll(inventory)
    .toEqual(
      expect.arrayContaining([
        "Morasurco | — | 12 | $ 500 | $ 800",
        "Morasurco Paquete x 6 | Paquete x 6 | 2 | $ 3.000 | $ 4.500",
      ]),
    )
})

test("who really counts the product by the pack gets its cost and a price to match, and the stock is worth the same", async () => {
  // The last entry is the worth of the stock, which has to come out unchanged at the end.
  const before = (await inventory()).at(-1)
  await click("Morasurco")
  await chooseSixPack("Empaque / Presentación")
  await click("Guardar cambios")
  // Warns of what the packaging alone would do: 12 × 500 = 6.000 would become 2 × 500 = 1.000.
  // Counting by the pack takes the stock to 2 and the cost to 3.000, which is 6.000 again.
  await waitForText(page, "Tu inventario pasa de $\u00a06.000 a $\u00a01.000")
  await click("Solo por Paquete x 6")
  await write("Precio por Paquete x 6", "4600")
  // A large list takes its time to come again: the new price is seen before.
  await page.evaluate(() => {
    // From here on a request for the list never settles, so the new price can't come from
    // reloading it. The address of a single product has an id after "/inventory", doesn't match,
    // and goes through. The reload below removes this again.
    const send = window.fetch
    window.fetch = (address, options) =>
      /\/inventory(\?|$)/.test(String(address)) ? new Promise(() => {}) : send(address, options)
  })
  await click("Guardar")
  await dialogCloses(page)
  await expect
    .poll(inventory)
    .toEqual(expect.arrayContaining(["Morasurco | Paquete x 6 | 2 | $ 3.000 | $ 4.600", before]))

  // Another size of the packaging would change what the stock is worth: she is told, and leaves it.
  await page.reload()
  await shop.goTo("/dashboard/packaging")
  await page.locator(".grouping-card").hover()
  await page.locator('[aria-label="Editar empaque"]').click()
  await write("Valor", "12")
  await click("Guardar")
  const question = await page.waitForSelector('::-p-aria([role="alertdialog"])')
  expect(await question!.evaluate((box) => box.textContent)).toContain(
    "Abre después cada presentación y guárdala, para que su costo se calcule de nuevo.",
  )
  // Escape turns the change down, so the packaging stays at 6, which the tests after this one
  // count on.
  await page.keyboard.press("Escape")
  await page.waitForSelector('::-p-aria([role="alertdialog"])', { hidden: true })
})

test("a presentation that has kept a false cost gets its base's when it is saved again", async () => {
  const pack = "Galeras Paquete x 6"
  // Written straight to the database, past the form that would have worked out the cost, hence the
  // reload before the row is opened.
  await getDataSource().updateTable("products").set({ cost: 17.99 }).where("name", "=", pack).execute()
  await shop.goTo("/dashboard/inventory")
  await page.reload()
  await click(pack)
  // The form already shows the cost from the bottle, 6 × 1.909,74, before anything is saved.
  await waitForText(page, "11.458,44")
  await click("Guardar cambios")
  await dialogCloses(page)
  await expect
    .poll(inventory)
    .toEqual(expect.arrayContaining([`${pack} | Paquete x 6 | 12 | $ 11.458,44 | $ 16.500`]))
})

test("a price that was typed below the cost is asked about once, and not when it was there before", async () => {
  await click("Galeras")
  await write("Precio", "320")
  await click("Guardar cambios")
  await page.waitForSelector('::-p-aria([role="alertdialog"])')
  // Escape leaves the form open and unsaved, so the same price is asked about again at the next
  // try.
  await page.keyboard.press("Escape")
  await page.waitForSelector('::-p-aria([role="alertdialog"])', { hidden: true })
  await click("Guardar cambios")
  expect(await dismissMessageBox(page)).toContain(
    "El precio, $\u00a0320, es menor que el costo, $\u00a01.909,74.",
  )
  await dialogCloses(page)
  await expect.poll(inventory).toEqual(expect.arrayContaining(["Galeras | — | 77 | $ 1.909,74 | $ 320"]))

  await click("Galeras")
  // The price of 320 is still below the cost, but it was there when the form opened. Saving from
  // another field must therefore close the dialog without a question.
  await write("Stock disponible", "77")
  await click("Guardar cambios")
  await dialogCloses(page)
})

/** The product's form waits a while for its data, as on a slow machine. */
const slowDown = () =>
  page.evaluate(() => {
    // Holds back just the data of a single product, by 400 ms. It wraps whatever `fetch` is there,
    // so a second call without a reload in between adds another 400 ms.
    const send = window.fetch
    window.fetch = async (address, options) => {
      if (/\/inventory\/\d+$/.test(String(address))) await new Promise((done) => setTimeout(done, 400))
      return send(address, options)
    }
  })

/**
 * Columns count from 1 here, while `inventory` counts cells from 0: 2 is the name, 6 the stock and
 * 8 the price.
 */
const cellOf = (name: string, column: number) =>
  page.locator(`tr:has([aria-label="Seleccionar ${name}"]) td:nth-child(${column})`)

test("who presses a price in the list and types on changes that price, however slowly the form opens", async () => {
  await page.reload()
  await cellOf("Galeras", 8).click()
  await expect.poll(() => focusedName(page)).toBe("Precio")
  await page.keyboard.press("Escape")
  await dialogCloses(page)

  await slowDown()
  await cellOf("Galeras", 8).click()
  await page.waitForSelector(".awaited")
  // Typed before the field exists, and the rest once it has the focus. The price becomes 3.200
  // only if both halves arrive, in order, and replace the old 320.
  await page.keyboard.type("32")
  await expect.poll(() => focusedName(page)).toBe("Precio")
  await page.keyboard.type("00")
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  await expect.poll(inventory).toEqual(expect.arrayContaining(["Galeras | — | 77 | $ 1.909,74 | $ 3.200"]))

  await cellOf("Galeras", 6).click()
  await expect.poll(() => focusedName(page)).toBe("Stock disponible")
  await page.keyboard.press("Enter")
  await dialogCloses(page)

  // Pressed where the price will be.
  await cellOf("Galeras", 2).click()
  await expect.poll(() => focusedName(page)).toBe("Nombre del producto")
  // The form is opened once just to measure where the price field lies, so that the next time the
  // spot can be clicked while the form is still waiting.
  const price = (await (await page.$('[name="prices.0.sale_price"]'))!.boundingBox())!
  await page.keyboard.press("Escape")
  await dialogCloses(page)
  await cellOf("Galeras", 2).click()
  await page.waitForSelector(".awaited")
  await page.mouse.click(price.x + 20, price.y + 10)
  await page.keyboard.type("3000")
  await expect.poll(() => focusedName(page)).toBe("Precio")
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  await expect.poll(inventory).toEqual(expect.arrayContaining(["Galeras | — | 77 | $ 1.909,74 | $ 3.000"]))

  // The second click of a double click must not take the focus away from the price.
  await cellOf("Galeras", 8).click({ count: 2 })
  await expect.poll(() => focusedName(page)).toBe("Precio")
  await page.keyboard.press("Escape")
  await dialogCloses(page)

  // Goods are scanned meanwhile: neither a code nor the end of one becomes the price.
  await slowDown()
  const shownPrice = () =>
    page.$eval('[name="prices.0.sale_price"]', (field) => (field as HTMLInputElement).value)
  await cellOf("Galeras", 8).click()
  await page.waitForSelector(".awaited")
  await scan(page, "1001")
  await expect.poll(() => focusedName(page)).toBe("Precio")
  expect(await shownPrice()).toBe("$ 3.000")
  await page.keyboard.press("Escape")
  await dialogCloses(page)
  await cellOf("Galeras", 8).click()
  await page.waitForSelector(".awaited")
  // The first part of a code comes while the form waits and the rest after it has opened, so
  // neither half may be taken for a price.
  await page.keyboard.type("77012345")
  await page.waitForSelector(".awaited", { hidden: true })
  await scan(page, "67890")
  expect(await shownPrice()).toBe("$ 3.000")
  await page.keyboard.press("Escape")
  await dialogCloses(page)

  // Meant for no field: none gets it.
  await cellOf("Galeras", 2).click()
  await page.waitForSelector(".awaited")
  await page.keyboard.type("99")
  await page.waitForSelector(".awaited", { hidden: true })
  await page.keyboard.type("99")
  expect(await page.$eval('[name="name"]', (field) => (field as HTMLInputElement).value)).toBe("Galeras")
  await page.keyboard.press("Escape")
  await dialogCloses(page)
})

test("a sold six-pack takes six bottles", async () => {
  // Asks for the till's window first; the next line takes hold of its page.
  await shop.ask("pos:open-window", {})
  const cashier = cashierAt(await shop.window("/pos"))
  await cashier.isReady()
  await cashier.pick("galeras paquete")
  await cashier.press("Enter")
  await cashier.hasInCart("1 Galeras Paquete x 6 $ 16.500")
  await cashier.goToCheckout()
  await cashier.isAt("Monto a pagar")
  await cashier.press("Enter")
  // The stock belongs to the bottle, so one pack sold takes it from 77 to 71.
  await expect.poll(() => stockOf(galeras)).toBe(71)
})
