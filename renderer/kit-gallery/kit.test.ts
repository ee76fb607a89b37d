import type { Page } from "puppeteer-core"
import { afterAll, beforeAll, expect, test } from "vitest"
import { findBarriers } from "../../tests/support/drivers/accessibility.ts"
import { openScreen } from "../../tests/support/drivers/screen.ts"
import { paginate } from "../shell/kit/lists/pagination.ts"

// What screens rely on when they use a widget, tried on the page that shows them all.

let screen: Awaited<ReturnType<typeof openScreen>>
let page: Page
beforeAll(async () => {
  screen = await openScreen("/kit", { development: true, width: 1600, height: 2000 })
  page = screen.page
})
afterAll(() => screen[Symbol.asyncDispose]())

const press = (name: string, role = "button") => page.locator(`aria/${name}[role="${role}"]`).click()
const texts = (selector: string) => page.$$eval(selector, (all) => all.map((one) => one.textContent))
const openDialogs = () => texts(".dialog h2")

test("every widget has its name, its role and enough contrast", async () => {
  await page.waitForSelector("text/Guardar")
  expect(await findBarriers(page, "kit")).toEqual([])
})

test("lists and menus work above a dialog, Escape closes the top layer, and a closed dialog forgets", async () => {
  await press("Diálogo")
  await page.locator('[placeholder="Nombre del producto"]').fill("Panela")
  await page.locator(".dialog [role=combobox]").click()
  await page.waitForSelector(".dialog [role=option]")
  await page.keyboard.type("lác")
  await page.keyboard.press("Enter")
  await expect.poll(() => texts(".dialog [role=combobox]")).toEqual(["Lácteos"])

  await page.locator('.dialog [aria-label="Opciones"]').click()
  await press("Duplicar", "menuitem")
  await page.waitForSelector("[role=menuitem]", { hidden: true })

  await press("Archivar…")
  await expect.poll(openDialogs).toEqual(["Editar producto", "Archivar producto"])
  await page.keyboard.press("Escape")
  await expect.poll(openDialogs).toEqual(["Editar producto"])
  await page.keyboard.press("Escape")
  await expect.poll(openDialogs).toEqual([])

  await press("Diálogo")
  const name = await page.waitForSelector('input[placeholder="Nombre del producto"]')
  expect(await name!.evaluate((input) => input.value)).toBe("")
  await page.keyboard.press("Escape")
  await expect.poll(openDialogs).toEqual([])
})

test("an arrow or a typed name has moved before the next key comes, however soon that is", async () => {
  /** What is focused once the key is down and up, before any timer. */
  const focusedAfter = (key: string) =>
    page.evaluate((key) => {
      for (const type of ["keydown", "keyup"]) {
        const event = new KeyboardEvent(type, { key, bubbles: true, cancelable: true })
        document.activeElement!.dispatchEvent(event)
      }
      return document.activeElement!.textContent
    }, key)

  const chosen = () => texts('[aria-label="Periodo"] [aria-checked=true]')
  const [before] = await chosen()
  await page.focus('[aria-label="Periodo"] [aria-checked=true]')
  const neighbour = await focusedAfter("ArrowLeft")
  expect(neighbour).not.toBe(before)
  await expect.poll(chosen).toEqual([neighbour])
  await page.keyboard.press("ArrowRight")
  await expect.poll(chosen).toEqual([before])

  await press("Empaque", "combobox")
  await page.waitForSelector("[role=option]:focus")
  expect(await focusedAfter("ArrowDown")).toBe("Caja x 12")
  expect(await focusedAfter("ArrowUp")).toBe("Unidad")
  for (const letter of "CAJA X") expect(await focusedAfter(letter)).toBe("Caja x 12")
  await page.keyboard.press("Enter")
  await page.waitForSelector("[role=option]", { hidden: true })
  expect(await texts(".input[role=combobox]")).toContain("Caja x 12")
})

/** Clicks a button, and presses Escape the moment that what it opens is in the page: before any frame or timer. */
async function openAndEscape(button: string) {
  await (await page.waitForSelector(button))!.evaluate(async (opener) => {
    const layers = () => document.querySelectorAll(".dialog, .floating").length
    const before = layers()
    await new Promise<void>((opened) => {
      new MutationObserver(() => layers() > before && opened()).observe(document.body, {
        childList: true,
        subtree: true,
      })
      ;(opener as HTMLElement).click()
    })
    const key = new KeyboardEvent("keydown", { key: "Escape", bubbles: true, cancelable: true })
    document.activeElement!.dispatchEvent(key)
  })
}

test.each([
  ["a dialog", "aria/Archivar…"],
  ["a list", ".dialog [role=combobox]"],
  ["a menu", '.dialog [aria-label="Opciones"]'],
])("an Escape in the first instant of %s closes that, and not the dialog under it", async (_, button) => {
  await press("Diálogo")
  await page.locator('[placeholder="Nombre del producto"]').fill("Panela")
  await openAndEscape(button)
  await expect.poll(async () => (await page.$$(".dialog, .floating")).length).toBeLessThan(2)
  expect(await texts('.dialog[data-state="open"] h2')).toEqual(["Editar producto"])
  await page.keyboard.press("Escape")
  await expect.poll(openDialogs).toEqual([])
})

test("a click puts a toast away, and leaves the dialog under it and its keyboard as they were", async () => {
  await press("Diálogo")
  await page.locator('[placeholder="Nombre del producto"]').click()
  // Under the pointer a toast stays for good, so only the click can end it.
  await page.mouse.move(1400, 26)
  await page.$eval("button::-p-text(Aviso)", (button) => button.click())
  await page.locator(".toast").click()
  await page.waitForSelector(".toast", { hidden: true })
  await page.waitForSelector('.dialog[data-state="open"] [placeholder="Nombre del producto"]:focus')
  await page.keyboard.press("Escape")
  await expect.poll(openDialogs).toEqual([])
})

test("a toast that is leaving takes no click from what lies under it or below it", async () => {
  const catchesClicks = await page.$eval("button::-p-text(Aviso)", (button) => {
    button.click()
    return new Promise((answer) => {
      const observer = new MutationObserver(() => {
        const leaving = document.querySelector('[data-removed="true"]')
        if (!leaving) return document.querySelector<HTMLElement>(".toast")?.click()
        observer.disconnect()
        const { x, width, bottom } = leaving.getBoundingClientRect()
        const column = Array.from({ length: bottom + 40 }, (_, y) =>
          document.elementFromPoint(x + width / 2, y),
        )
        answer(column.some((element) => leaving.contains(element)))
      })
      observer.observe(document.body, { subtree: true, attributeFilter: ["data-mounted", "data-removed"] })
    })
  })
  expect(catchesClicks).toBe(false)
})

test("a table pages by ten, sorts in three steps, and selects without opening", async () => {
  const balances = () => texts(".data-table tbody tr[aria-selected] td:last-child")
  const given = await balances()
  expect(given).toHaveLength(10)

  for (const row of [3, 1]) await page.click(`.data-table tbody tr:nth-child(${row}) input`)
  await page.waitForSelector("text/Elegidos: 3, 1 · Abierto: ninguno")

  const sortByBalance = () => page.click(".data-table th:last-child button")
  await sortByBalance()
  await expect.poll(async () => (await balances())[1]).toBe("$\u00a00")
  await sortByBalance()
  await expect.poll(async () => (await balances())[0]).toBe("$\u00a0128.000")
  await sortByBalance()
  await expect.poll(balances).toEqual(given)
})

test("an emptied number reports nothing, and a range that is no preset marks no segment", async () => {
  const price = page.locator('aria/Precio de venta[role="textbox"]')
  await price.click({ count: 3 })
  await page.keyboard.type("1234,5")
  await page.waitForSelector("text/Reporta 1234.5")
  await price.click({ count: 3 })
  await page.keyboard.press("Backspace")
  await page.waitForSelector("text/Sin precio")

  const marked = () => texts('[aria-label="Periodo"] [aria-checked="true"]')
  expect(await marked()).toHaveLength(1)
  await press("Quitar rango de fechas")
  await expect.poll(marked).toEqual([])
})

test.each([
  [0, 0, 25, { pageIndex: 0, pageCount: 1, first: 0, last: 0 }],
  [73, 5, 25, { pageIndex: 2, pageCount: 3, first: 51, last: 73 }],
  [5, 1, 0, { first: 2, last: 2 }],
  [5, 1, 2.7, { first: 3, last: 4 }],
])("of %i rows, page %i by %d is %j", (length, index, size, shown) => {
  expect(paginate(Array.from({ length }), index, size)).toMatchObject(shown)
})
