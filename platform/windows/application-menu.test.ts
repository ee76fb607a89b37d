/*
 * Taps Alt in a window of a running browser and checks what the keys after it do to the menu and
 * to the page's input. The tests share one page and one `leave` mock, so order counts: the second
 * expects the "a" typed in the first.
 */
import type { KeyInput, Page } from "puppeteer-core"
import { afterAll, beforeAll, expect, test, vi } from "vitest"
import { pageOf, startTestWindows } from "../../tests/support/drivers/windows.ts"
import { setApplicationMenu } from "./application-menu.ts"
import { PAGE_ORIGIN } from "./browser.ts"
import { createWindow } from "./window.ts"

const leave = vi.fn()
let stop: () => Promise<void>
let page: Page
beforeAll(async () => {
  stop = await startTestWindows({ "/": "<input autofocus>" })
  setApplicationMenu([
    { label: "Edición", items: [{ label: "Seleccionar todo", click: (window) => window.edit("selectAll") }] },
    { label: "Archivo", items: [{ label: "Salir", click: leave }] },
  ])
  page = await pageOf(createWindow({ url: `${PAGE_ORIGIN}/`, width: 800, height: 600 }))
  await page.focus("input")
})
afterAll(() => stop())

/**
 * The menu's host is a `div` appended straight to the root element, beside the body; its closed
 * shadow root hides everything further in.
 */
const MENU = "html > div"
const field = () => page.$eval("input", (input) => [input.value, input.selectionEnd! - input.selectionStart!])

async function inMenu(...keys: KeyInput[]) {
  await page.keyboard.press("Alt")
  await page.waitForSelector(MENU)
  for (const key of keys) await page.keyboard.press(key)
  expect(await page.$(MENU)).toBeNull()
}

test("who brushes Alt loses no letter and chooses nothing", async () => {
  await inMenu("a")
  await inMenu("Enter")
  // The arrows have marked "Salir" by now, so Escape must close the menu without choosing it.
  await inMenu("ArrowDown", "ArrowRight", "Escape")
  await inMenu("Alt")
  expect(await field()).toEqual(["a", 0])
  expect(leave).not.toHaveBeenCalled()
})

test("its items are reached by the arrows and act on the field in use", async () => {
  await inMenu("ArrowDown", "Enter")
  await expect.poll(field).toEqual(["a", 1])
  // ArrowDown marks the first item; ArrowLeft from menu 0 wraps round, (0 - 1 + 2) % 2 = 1, to
  // "Archivo".
  await inMenu("ArrowDown", "ArrowLeft", "Enter")
  await expect.poll(() => leave).toHaveBeenCalledOnce()
})
