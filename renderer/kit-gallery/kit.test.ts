/*
 * Tests the widgets of the kit as a user meets them, in a browser on the gallery page, plus the
 * paging arithmetic as a plain function. One page serves the whole run, so choices made by one
 * test are still there for the next, and a test that opens a dialog has to close it again. Many
 * tests are about timing: they press keys faster than a frame or a timer, where focus is most
 * easily lost. The last group types into the seven number fields and compares what they show with
 * what they report.
 */
import type { Page } from "puppeteer-core"
import { afterAll, beforeAll, describe, expect, test } from "vitest"
import { findBarriers } from "../../tests/support/drivers/accessibility.ts"
import { hurry } from "../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../tests/support/drivers/screen.ts"
import { draftSigns, readDraft } from "../shell/kit/fields/number-draft.ts"
import { paginate } from "../shell/kit/lists/pagination.ts"

// What screens rely on when they use a widget, tried on the page that shows them all.

let screen: Awaited<ReturnType<typeof openScreen>>
let page: Page
beforeAll(async () => {
  // The window is large, so that the gallery's three columns have room and toasts land where the
  // tests expect them.
  screen = await openScreen("/kit", { development: true, width: 1600, height: 2000 })
  page = screen.page
})
afterAll(() => screen[Symbol.asyncDispose]())

/**
 * Finds a control by accessible name and role, so a widget that loses either fails here too.
 */
const press = (name: string, role = "button") => page.locator(`aria/${name}[role="${role}"]`).click()
const texts = (selector: string) => page.$$eval(selector, (all) => all.map((one) => one.textContent))
const openDialogs = () => texts(".dialog h2")
const openDrawers = async () => (await page.$$(".drawer")).length

test("every widget has its name, its role and enough contrast", async () => {
  // The text shows that the page has been drawn; an empty page would have no barriers to find.
  await page.waitForSelector("text/Guardar")
  expect(await findBarriers(page, "kit")).toEqual([])
})

test("lists and menus work above a dialog, Escape closes the top layer, and a closed dialog forgets", async () => {
  await press("Diálogo")
  await page.locator('[placeholder="Nombre del producto"]').fill("Panela")
  await page.locator(".dialog [role=combobox]").click()
  await page.waitForSelector(".dialog [role=option]")
  // Typing filters the list to "Lácteos", and Enter takes that option.
  await page.keyboard.type("lác")
  await page.keyboard.press("Enter")
  await expect.poll(() => texts(".dialog [role=combobox]")).toEqual(["Lácteos"])

  await page.locator('.dialog [aria-label="Opciones"]').click()
  await press("Duplicar", "menuitem")
  await page.waitForSelector("[role=menuitem]", { hidden: true })

  await press("Archivar…")
  // The question stands over the form, and both are open. Each Escape below may take away just one
  // of them.
  await expect.poll(openDialogs).toEqual(["Editar producto", "Archivar producto"])
  await page.keyboard.press("Escape")
  await expect.poll(openDialogs).toEqual(["Editar producto"])
  await page.keyboard.press("Escape")
  await expect.poll(openDialogs).toEqual([])

  await press("Diálogo")
  const name = await page.waitForSelector('input[placeholder="Nombre del producto"]')
  // "Panela" was typed before the dialog closed, and must not come back with it.
  expect(await name!.evaluate((input) => input.value)).toBe("")
  await page.keyboard.press("Escape")
  await expect.poll(openDialogs).toEqual([])
})

test("an arrow or a typed name has moved before the next key comes, however soon that is", async () => {
  /** What is focused once the key is down and up, before any timer. */
  const focusedAfter = (key: string) =>
    page.evaluate((key) => {
      // Both events are sent within one call in the page, so no timer can run between them. The
      // active element is looked up for each event, so the keyup goes to wherever the keydown has
      // moved the focus.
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
  // In this control the choice follows the focus. The arrow back restores the first choice for the
  // tests that come later.
  await expect.poll(chosen).toEqual([neighbour])
  await page.keyboard.press("ArrowRight")
  await expect.poll(chosen).toEqual([before])

  await press("Empaque", "combobox")
  await page.waitForSelector("[role=option]:focus")
  expect(await focusedAfter("ArrowDown")).toBe("Caja x 12")
  expect(await focusedAfter("ArrowUp")).toBe("Unidad")
  // Every letter, the space included, extends the typed name. The case does not matter, and the
  // space must not choose the option or close the list.
  for (const letter of "CAJA X") expect(await focusedAfter(letter)).toBe("Caja x 12")
  await page.keyboard.press("Enter")
  await page.waitForSelector("[role=option]", { hidden: true })
  expect(await texts(".input[role=combobox]")).toContain("Caja x 12")
})

/** Clicks a button, and presses Escape the moment that what it opens is in the page: before any frame or timer. */
async function openAndEscape(button: string) {
  // All of this runs inside the page. The observer is set up before the click so that it cannot
  // miss the new layer, and it answers in a microtask, which is ahead of the next frame and of any
  // timer.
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
    // Sent to whatever has the focus at that instant, even if the new layer has not taken it yet.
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
  // At most the first dialog may be left. The next line makes sure that it is that one and that it
  // is still open.
  await expect.poll(async () => (await page.$$(".dialog, .floating")).length).toBeLessThan(2)
  expect(await texts('.dialog[data-state="open"] h2')).toEqual(["Editar producto"])
  await page.keyboard.press("Escape")
  await expect.poll(openDialogs).toEqual([])
})

test("what closes takes neither the next click nor the next key", async () => {
  await press("Diálogo")
  await page.waitForSelector(".dialog input:focus")
  // The menu button of the page itself, not the plain "Opciones" button among the fields, which
  // has no aria-haspopup. Its place is measured first, so that the click can follow the Escape at
  // once.
  const { x, y } = await (await page.$('[aria-label="Opciones"][aria-haspopup]'))!.clickablePoint()
  await page.keyboard.press("Escape")
  await page.mouse.click(x, y)
  // The menu opened, so the closing dialog did not swallow the click.
  await page.waitForSelector("[role=menuitem]:focus")
  await page.keyboard.press("Escape")

  await press("Diálogo")
  await page.focus(".dialog [role=combobox]")
  // Opens the list, takes an option, then tabs on twice, all without waiting for the list to be
  // gone. A key lost on the way would leave the focus somewhere else.
  await hurry(page, "Enter", "Enter", "Tab", "Tab")
  expect(await page.evaluate(() => document.activeElement!.textContent)).toBe("Archivar…")
  // Held, the key that opens the question does not answer it.
  for (let repeat = 0; repeat < 4; repeat++) await page.keyboard.down("Enter")
  await page.keyboard.up("Enter")
  // The first keydown opened the question. The repeats went to it but neither confirmed nor closed
  // it.
  await expect.poll(openDialogs).toEqual(["Editar producto", "Archivar producto"])
  await hurry(page, "Escape", "Escape")
  await expect.poll(openDialogs).toEqual([])
})

test("a click puts a toast away, and leaves the dialog under it and its keyboard as they were", async () => {
  await press("Diálogo")
  await page.locator('[placeholder="Nombre del producto"]').click()
  // Under the pointer a toast stays for good, so only the click can end it.
  await page.mouse.move(1400, 26)
  // Clicked from script, because the pointer must stay where the toast will appear and the dialog
  // covers the button.
  await page.$eval("button::-p-text(Aviso)", (button) => button.click())
  await page.locator(".toast").click()
  await page.waitForSelector(".toast", { hidden: true })
  // The click on the toast counted neither as a click outside the dialog nor as a move of the
  // focus.
  await page.waitForSelector('.dialog[data-state="open"] [placeholder="Nombre del producto"]:focus')
  await page.keyboard.press("Escape")
  await expect.poll(openDialogs).toEqual([])
})

test("a toast that goes calls nobody back who has tabbed past it", async () => {
  await press("Aviso")
  await page.waitForSelector(".toast")
  // They stand at the page's end, after its last control.
  await page.evaluate(() =>
    [...document.querySelectorAll<HTMLElement>("main :is(button, input):enabled")].at(-1)!.focus(),
  )
  // From the last control of the page, two tabs go into the toast and out again.
  await hurry(page, "Tab", "Tab")
  const search = await page.waitForSelector('[placeholder="Buscar por nombre o código"]')
  await search!.focus()
  await page.waitForSelector(".toast", { hidden: true })
  // When the toast ends by itself, it must not hand the focus back to where it was before the
  // toast.
  expect(await search!.evaluate((field) => field === document.activeElement)).toBe(true)
})

test("a toast that is leaving takes no click from what lies under it or below it", async () => {
  const catchesClicks = await page.$eval("button::-p-text(Aviso)", (button) => {
    button.click()
    return new Promise((answer) => {
      // Called twice for a purpose: first when the toast has mounted, which clicks it away, then
      // when it is marked as removed, which is the moment to measure.
      const observer = new MutationObserver(() => {
        const leaving = document.querySelector('[data-removed="true"]')
        if (!leaving) return document.querySelector<HTMLElement>(".toast")?.click()
        observer.disconnect()
        const { x, width, bottom } = leaving.getBoundingClientRect()
        // Probes the middle of the toast from the top of the window to 40 pixels below its lower
        // edge. With a bottom of 80 these are the points 0 to 119.
        const column = Array.from({ length: bottom + 40 }, (_, y) =>
          document.elementFromPoint(x + width / 2, y),
        )
        // An element contains itself, so a hit on the toast or on anything inside it counts. A
        // point without an element gives null, which is not contained.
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

  // Ticks the third row and then the first. The text lists them in that order and says that no row
  // was opened.
  for (const row of [3, 1]) await page.click(`.data-table tbody tr:nth-child(${row}) input`)
  await page.waitForSelector("text/Elegidos: 3, 1 · Abierto: ninguno")

  // The three clicks give ascending, descending and the order as given.
  const sortByBalance = () => page.click(".data-table th:last-child button")
  await sortByBalance()
  // The space after the sign is a non-breaking one, so a plain space would not match.
  await expect.poll(async () => (await balances())[1]).toBe("$\u00a00")
  await sortByBalance()
  await expect.poll(async () => (await balances())[0]).toBe("$\u00a0128.000")
  await sortByBalance()
  await expect.poll(balances).toEqual(given)
})

test("an emptied number reports nothing, and a range that is no preset marks no segment", async () => {
  const price = page.locator('aria/Precio de venta[role="textbox"]')
  // Three clicks select the whole content, so the typing replaces it.
  await price.click({ count: 3 })
  await page.keyboard.type("1234,5")
  // The comma is the decimal sign while typing; the reported number is a plain JavaScript one.
  await page.waitForSelector("text/Reporta 1234.5")
  await price.click({ count: 3 })
  await page.keyboard.press("Backspace")
  await page.waitForSelector("text/Sin precio")

  const marked = () => texts('[aria-label="Periodo"] [aria-checked="true"]')
  expect(await marked()).toHaveLength(1)
  // An empty range fits no preset, so the mark goes away. The focus moves to the first date field,
  // as the check below shows.
  await press("Quitar rango de fechas")
  await expect.poll(marked).toEqual([])
  expect(await page.$eval(".date-range input:focus", (field) => [field.ariaLabel, field.value])).toEqual([
    ...["Desde", ""],
  ])
})

test("what is chosen turns bold, and nothing beside it moves", async () => {
  // The left edges show a shift: if bold text made one choice wider, those after it would move.
  const places = (choices: string) =>
    page.$$eval(choices, (all) => all.map((one) => one.getBoundingClientRect().left))
  for (const choices of ['[aria-label="Periodo"] > button', ".tab-strip > button"]) {
    const before = await places(choices)
    for (const choice of await page.$$(choices)) {
      await choice.click()
      expect(await choice.evaluate((one) => getComputedStyle(one).fontWeight)).toBe("600")
      // Compared exactly, without tolerance, after each choice in turn.
      expect(await places(choices)).toEqual(before)
    }
  }
})

test("nobody loses the keyboard: not at the last page, in a bare panel, nor to a message box", async () => {
  // Names the focused element by its label or, without one, by its role.
  const focused = () => page.evaluate(() => document.activeElement!.ariaLabel ?? document.activeElement!.role)
  await page.focus('[placeholder="Buscar por nombre o código"]')
  await page.locator("[role=combobox][aria-autocomplete=none]:enabled").click()
  await page.locator(".select-list [role=option]").click()
  // The focus goes back to the select that was used, not to the search field that had it before.
  await page.waitForSelector("[role=combobox]:focus")

  await page.focus('[aria-label="Página siguiente"]')
  // Three presses where there are three pages: two of them move, and the third finds no further
  // page. The button must keep the focus nevertheless.
  await hurry(page, "Enter", "Enter", "Enter")
  await page.waitForSelector("text/Página 3 de 3")
  expect(await focused()).toBe("Página siguiente")
  await hurry(page, "Enter", "Tab")
  expect(await focused()).not.toBe("Página siguiente")

  await press("Panel lateral")
  // This panel holds nothing to focus, so it takes the focus itself and Escape still reaches it.
  await page.waitForSelector(".drawer:focus")
  await hurry(page, "Enter")
  expect(await openDrawers()).toBe(1)
  await hurry(page, "Escape")
  expect(await openDrawers()).toBe(0)

  await press("Diálogo")
  await page.focus(".dialog footer button:last-child")
  // What was pressed is switched off only under the box that answers.
  await page.$eval(".dialog footer button:last-child", (pressed) => {
    const box = document.createElement("dialog")
    document.documentElement.append(box)
    // A modal box takes the focus, and on closing the browser gives it back to the button. By then
    // that button is disabled and cannot hold it.
    box.showModal()
    ;(pressed as HTMLButtonElement).disabled = true
    box.close()
    box.remove()
  })
  await hurry(page, "Tab")
  // Tab must continue inside the dialog and not start again on the page behind it.
  expect(await page.evaluate(() => document.activeElement!.closest(".dialog") !== null)).toBe(true)
  await hurry(page, "Escape")
  expect(await openDialogs()).toEqual([])
})

test("a day counts as it is typed, also through the years 2, 20 and 202", async () => {
  // The fields hold ISO dates, whatever order the digits are typed in.
  const days = () => page.$$eval(".date-range input", (fields) => fields.map((field) => field.value))
  const type = async (label: string, ...keys: string[]) => {
    await page.focus(`.date-range [aria-label="${label}"]`)
    await hurry(page, ...keys)
  }
  // Day, month, then year; on the way to 2025 the year passes through 2, 20 and 202, none of which
  // may upset the field.
  await type("Desde", ..."01032025")
  await type("Hasta", ..."31122025")
  await page.waitForSelector("text/1 de marzo – 31 de diciembre de 2025")
  await hurry(page, "Tab")
  expect(await days()).toEqual(["2025-03-01", "2025-12-31"])
  // 1 and 5 make the day 15. The Backspace after them leaves no gap once the field has lost the
  // focus: month and year are as before.
  await type("Desde", "1", "5", "Backspace")
  await page.$eval('.date-range [aria-label="Desde"]', (field) => (field as HTMLElement).blur())
  expect(await days()).toEqual(["2025-03-15", "2025-12-31"])

  // Enter shows which day a short year or half a date stands for, before anything is sent with it.
  await type("Hasta", ..."300626", "Enter")
  // A year typed as 26 is read as 2026.
  expect(await days()).toEqual(["2025-03-15", "2026-06-30"])
  await type("Desde", ..."0104202", "Enter")
  // The day and month of "0104202" count, while its unfinished year ends up as 2025.
  expect(await days()).toEqual(["2025-04-01", "2026-06-30"])
})

// No rows still make one page, with first and last at 0. Page 5 of 73 rows is brought back to the
// last, index 2, which shows 2 * 25 + 1 = 51 to 73. A size of 0 acts as 1, and 2.7 as 2.
test.each([
  [0, 0, 25, { pageIndex: 0, pageCount: 1, first: 0, last: 0 }],
  [73, 5, 25, { pageIndex: 2, pageCount: 3, first: 51, last: 73 }],
  [5, 1, 0, { first: 2, last: 2 }],
  [5, 1, 2.7, { first: 3, last: 4 }],
])("of %i rows, page %i by %d is %j", (length, index, size, shown) => {
  expect(paginate(Array.from({ length }), index, size)).toMatchObject(shown)
})

describe("a typed number", () => {
  // In the order of the fields on the page, since a kind is found there by its place in this list.
  // Pago has to stay last, because its selector uses the length.
  const KINDS = ["Gasto", "Costo", "Interés", "Cuotas", "Cajas", "Kilos", "Pago"] as const
  type Kind = (typeof KINDS)[number]
  const PAYMENT = `[aria-label="Números"] .field:nth-child(${KINDS.length}) input` as const
  const payment = () => page.$eval(PAYMENT, (field: HTMLInputElement) => field.value)

  /**
   * What each field shows in the end, with points between thousands; fails where it ever shows another number than it
   * reports. The page presses the keys itself: a trip to it for each one takes minutes on a busy machine.
   */
  async function shownAfter(keys: Iterable<string>, kinds: readonly Kind[] = KINDS) {
    const typed = await page.$$eval(
      '[aria-label="Números"] .field',
      async (fields, keys, places) => {
        // These go through the browser's own editing commands, so the field gets real input events
        // and an undo history, which setting its value would not give.
        const commands: Record<string, string> = {
          ...{ All: "selectAll", Backspace: "delete", Delete: "forwardDelete", Undo: "undo", Redo: "redo" },
        }
        // Home is a step of -99, which the limit at 0 below turns into the start of the field.
        const moves: Record<string, number> = { Home: -99, ArrowLeft: -1, ArrowRight: 1 }
        const typeInto = async (field: HTMLInputElement, output: Element) => {
          const press = (key: string) => {
            const place = Math.max(0, field.selectionStart! + (moves[key] ?? 0))
            if (key in moves) field.setSelectionRange(place, place)
            else if (key in commands) document.execCommand(commands[key]!)
            else document.execCommand("insertText", false, key)
            // Read straight after the key, so a field that corrects itself only later is caught
            // showing a wrong number.
            return { shown: field.value, reported: output.textContent }
          }
          field.focus()
          // Selecting and deleting clears what an earlier test left. Those two states are cut off,
          // so that the result covers just the keys asked for.
          const states = ["All", "Backspace", ...keys].map(press).slice(2)
          field.blur()
          // It draws itself anew.
          await Promise.resolve()
          return [...states, { shown: field.value, reported: output.textContent }]
        }
        const results = []
        // One field after the other, because only one can have the focus.
        for (const place of places) {
          results.push(
            await typeInto(fields[place]!.querySelector("input")!, fields[place]!.querySelector("output")!),
          )
        }
        return results
      },
      [...keys],
      kinds.map((kind) => KINDS.indexOf(kind)),
    )
    // Reads each shown text back into a number and compares it with the report of the same moment.
    // An empty field has to report "Vacío".
    for (const { shown, reported } of typed.flat()) {
      expect(String(readDraft(draftSigns(shown)) ?? "Vacío"), shown).toBe(reported)
    }
    // Takes the state after leaving the field, without its currency or per cent sign, and puts
    // points where spaces part the thousands.
    const last = typed.map((states) =>
      states
        .at(-1)!
        .shown.replace(/^\$ | %$/g, "")
        .replaceAll(" ", "."),
    )
    return Object.fromEntries(kinds.map((kind, index) => [kind, last[index]]))
  }
  const inEach = (shown: string, kinds: readonly Kind[] = KINDS) =>
    Object.fromEntries(kinds.map((kind) => [kind, shown]))

  test.each<[keys: string, shown: string, others: Partial<Record<Kind, string>>]>([
    ["1500.50", "1.500,5", {}],
    ["1500,5", "1.500,5", {}],
    ["1.500", "1.500", { Kilos: "1,5" }],
    ["1.250.000", "1.250.000", { Kilos: "1,25" }],
    ["0.500", "0,5", {}],
    ["12,5", "12,5", {}],
    ["12,345", "12,345", { Gasto: "12,34", Costo: "12,34", Pago: "12.345" }],
    ["12a3", "123", {}],
  ])("of %s counts as the field shows it, after every key", async (keys, shown, others) => {
    // The exceptions overwrite the common result. "1.500" is fifteen hundred for money but 1,5 for
    // Kilos; "12,345" loses its third decimal in Gasto and Costo, while Pago reads its comma as a
    // thousands sign.
    expect(await shownAfter(keys)).toEqual({ ...inEach(shown), ...others })
  })

  test.each<[typed: string, then: string[], shown: string]>([
    ["1.500", ["ArrowLeft", "ArrowLeft", "7"], "15.700"],
    ["1500.50", ["ArrowLeft", "ArrowLeft", "ArrowLeft", "7"], "15.007,5"],
    ["500.000", ["Backspace"], "50.000"],
    ["5.09", ["Backspace", "0", "0"], "5.000"],
    ["5.000", ["0"], "50.000"],
    ["12500", ["Home", "2"], "212.500"],
    ["12500", ["ArrowLeft", "ArrowLeft", "ArrowLeft", "Backspace", "Backspace"], "1.500"],
    ["12500", ["Home", "ArrowRight", "ArrowRight", "ArrowRight", "Delete", "Delete"], "100"],
    ["2", ["Undo", "Redo", "Redo"], "2"],
  ])("of %s takes %j where the caret stands", async (typed, keys, shown) => {
    const money = ["Gasto", "Costo"] as const
    // In the first case two steps left of the end lie between the 5 and the zeros, so a 7 makes
    // 15.700. Regrouping the digits must not move the caret away from its neighbours.
    expect(await shownAfter([...typed, ...keys], money)).toEqual(inEach(shown, money))
  })

  test.each([
    ["$ 1.500.000,50 COP", "1.500.000,5"],
    ["1'500.000", "1.500.000"],
    ["33.333,3333", "33.333,33"],
    ["1/2", "7"],
    ["12500 300", "7"],
    ["1,500.50", "7"],
    ["2e5", "7"],
  ])("pasted as %s is %s", async (text, shown) => {
    const money = ["Gasto", "Costo", "Pago"] as const
    // The text goes in as one insertion over a marked 7. Where 7 is still there, the paste was
    // refused as a whole, as with "1/2"; extra decimals are cut instead.
    expect(await shownAfter(["7", "All", text], money)).toEqual(inEach(shown, money))
  })

  test.each<[text: string, keys: string[], shown: string]>([
    ["5,000", [..."5,000"], "5.000"],
    ["1,500,000", [..."1,500,000"], "1.500.000"],
    ["1.500,000", [..."1.500,000"], "1.500.000"],
    ["5,000 less a digit", [..."5,000", "Backspace"], "500"],
    ["12500 with a comma put in", [..."12500", "ArrowLeft", "ArrowLeft", "ArrowLeft", ","], "12.500"],
    ["a pasted 5,000", ["$ 5,000"], "5.000"],
    ["a pasted 1,500,000", ["1,500,000"], "1.500.000"],
    ["a pasted 1562,125", ["1562,125"], "1.562,13"],
    ["a pasted 12.345,678", ["12.345,678"], "12.345,68"],
  ])("of %s at the checkout has commas between its thousands", async (_, keys, shown) => {
    // A comma with three digits after it parts thousands here, but 1562,125 has four digits before
    // it, so it is read as a decimal and rounded to 1.562,13.
    expect(await shownAfter(keys, ["Pago"])).toEqual({ Pago: shown })
  })

  test.each([
    ["a letter", "a", KINDS],
    ["a minus", "-", KINDS.filter((kind) => kind !== "Interés")],
    ["no number", "1/2", KINDS],
    ["a number too large", "9999999999999999", KINDS],
  ])("that is marked stays so over %s, for the next key to replace", async (_, refused, kinds) => {
    // The refused key must leave both the 42 and its mark. The second run proves the mark: 3
    // replaces the 42 and is not added to it.
    expect(await shownAfter([..."42", "All", refused], kinds)).toEqual(inEach("42", kinds))
    expect(await shownAfter([..."42", "All", refused, "3"], kinds)).toEqual(inEach("3", kinds))
  })

  test("that is marked in part keeps that mark, too", async () => {
    await shownAfter("42500")
    await page.click(PAYMENT)
    // The click marks the whole number; End drops that mark, so that Shift and the arrows can mark
    // the last three digits.
    await page.keyboard.press("End")
    await page.keyboard.down("Shift")
    await hurry(page, "ArrowLeft", "ArrowLeft", "ArrowLeft")
    await page.keyboard.up("Shift")
    await page.keyboard.type("-700")
    // The minus was refused without losing the mark, so 700 took the place of 500.
    expect(await payment()).toBe("42.700")
  })

  test("is replaced after the first click, also where it was selected already; the second places the caret", async () => {
    await shownAfter("42000")
    // Selects by script first, to cover a field whose content is already marked when the click
    // comes.
    await page.$eval(PAYMENT, (field: HTMLInputElement) => {
      field.focus()
      field.select()
    })
    await page.click(PAYMENT)
    await page.keyboard.type("50000")
    expect(await payment()).toBe("50.000")
    // The field has the focus already, so this click sets the caret, near the left edge and so
    // before the 5. The 1 then makes 150.000.
    await page.click(PAYMENT, { offset: { x: 4, y: 4 } })
    await page.keyboard.type("1")
    expect(await payment()).toBe("150.000")
  })

  test("is replaced after a click on its label, too", async () => {
    await shownAfter("332000")
    // The label belongs to the same field; clicking it focuses the input without the pointer
    // touching it.
    await page.click(PAYMENT.replace("input", "label"))
    await page.keyboard.type("32000")
    expect(await payment()).toBe("32.000")
  })

  test("stays as typed where it is what the customer owes, which shows in whole pesos otherwise", async () => {
    await shownAfter("1")
    await page.click(PAYMENT)
    await page.keyboard.type("9999,60")
    // Read while the field still has the focus: neither rounded to whole pesos nor stripped of its
    // last zero.
    expect(await payment()).toBe("9.999,60")
  })
})
