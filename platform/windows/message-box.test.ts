/*
 * Plays out message boxes in test windows with key presses and clicks, and checks the index that
 * `showMessageBox` resolves to. A test opens a page through `openTill`, asks without awaiting,
 * waits until the box stands, acts on it and only then awaits the answer. What the page below
 * noted (its `keys`, focus or title) shows whether something leaked past the box. The windows
 * share one set of test pages and are closed after each test.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest"
import { scan } from "../../tests/support/drivers/keyboard.ts"
import { pageOf, startTestWindows } from "../../tests/support/drivers/windows.ts"
import { getBrowser, PAGE_ORIGIN } from "./browser.ts"
import { showMessageBox } from "./message-box.ts"
import { createWindow, getWindows } from "./window.ts"

let stop: () => Promise<void>
beforeAll(async () => {
  // The page notes keys while capturing on `window`, where the page agent listens too. The agent
  // was there first, so its `stopImmediatePropagation` is what keeps this list empty while a box
  // stands.
  stop = await startTestWindows({
    "/": `<title>Caja</title><input id="search" autofocus>
      <script>window.keys = []; addEventListener("keydown", (event) => keys.push(event.key), true)</script>`,
  })
})
// A box still unanswered at this point settles with its `cancelId`, because its window closes.
afterEach(() => Promise.all(getWindows().map((window) => window.close())))
afterAll(() => stop())

/**
 * `boxShown` looks for a `div` directly under `html`: focus inside the closed shadow root shows
 * from outside as focus on its host.
 */
async function openTill() {
  const window = createWindow({ url: `${PAGE_ORIGIN}/`, width: 800, height: 600 })
  const page = await pageOf(window)
  // A box gives the keyboard back to what had it: a page that has only just loaded hasn't taken it yet.
  await page.waitForFunction(() => document.activeElement?.id === "search")
  /** A box takes the focus from the page when it stands. */
  const boxShown = () => page.waitForFunction(() => document.activeElement?.matches("html > div"))
  return { window, page, boxShown }
}

/**
 * With neither `defaultId` nor `cancelId` given, the default is 0 ("Sí") and cancelling gives the
 * last index, 2 ("No").
 */
const question = { message: "¿Anular la venta?", buttons: ["Sí", "Tal vez", "No"] }

// Buttons are prepended, so the row reads No, Tal vez, Sí, and the focus starts on Sí at position
// 2. ArrowLeft goes to position 1, which is choice 1; Tab goes to 3 % 3 = 0, which is No, choice
// 2.
test.each([
  { keys: ["Enter"], choice: 0 },
  { keys: ["Escape"], choice: 2 },
  { keys: ["ArrowLeft", "Enter"], choice: 1 },
  { keys: ["Tab", "Enter"], choice: 2 },
  { keys: ["ArrowRight", "Space"], choice: 2 },
  { keys: ["Enter"], choice: 1, options: { defaultId: 1 } },
  { keys: ["Escape"], choice: 0, options: { cancelId: 0 } },
] as const)("$keys chooses button $choice", async ({ keys, choice, ...rest }) => {
  const { window, page, boxShown } = await openTill()
  const answer = showMessageBox({ ...question, ...("options" in rest ? rest.options : {}) }, window)
  await boxShown()
  for (const key of keys) await page.keyboard.press(key)
  expect(await answer).toBe(choice)
  expect(await page.evaluate("keys")).toEqual([])
  expect(await page.evaluate(() => document.activeElement?.id)).toBe("search")
})

test("over a dark page the button that Enter would press keeps its ring", async () => {
  const { window, page } = await openTill()
  await page.addStyleTag({ content: ".dark { --ring: 229 92% 76% }" })
  // Must come before the question: `drawBox` reads this class once, when it draws.
  await page.evaluate(() => document.documentElement.classList.add("dark"))
  void showMessageBox(question, window)
  const button = await page.waitForSelector('::-p-aria([name="Sí"][role="button"])')
  // This is the box's own dark `--ring`, hsl(229 92% 76%). The page's variable of that name holds
  // bare numbers, which would make the outline invalid.
  expect(await button!.evaluate((button) => getComputedStyle(button).outline)).toBe(
    "rgb(137, 158, 250) solid 2px",
  )
})

test("a key held since before the question answers nothing", async () => {
  const { window, page, boxShown } = await openTill()
  await page.keyboard.down("Enter")
  const answer = showMessageBox(question, window)
  await boxShown()
  // A second `down` with no `up` between them arrives as a repeat, which `onKey` cancels before
  // the button can act on it.
  await page.keyboard.down("Enter")
  await page.keyboard.up("Enter")
  await page.keyboard.press("Escape")
  expect(await answer).toBe(2)
})

test("the second half of a double press answers nothing", async () => {
  const { window, page, boxShown } = await openTill()
  // The key carries its own time, so that a slow machine does not make two presses of it.
  const session = await page.createCDPSession()
  // `pressedAt` takes this time, a minute ahead, so `focusDefault` keeps waiting and the next
  // Enter finds the focus on the dialog, not on a button. Escape still works, as it needs no
  // button.
  const press = { key: "Enter", windowsVirtualKeyCode: 13, timestamp: Date.now() / 1000 + 60 }
  await session.send("Input.dispatchKeyEvent", { ...press, type: "keyDown", text: "\r" })
  await session.send("Input.dispatchKeyEvent", { ...press, type: "keyUp" })
  const answer = showMessageBox(question, window)
  await boxShown()
  await page.keyboard.press("Enter")
  await page.keyboard.press("Escape")
  expect(await answer).toBe(2)
})

test("two quick taps on a button press nothing that lies below, and the next tap does", async () => {
  const { window, page, boxShown } = await openTill()
  await page.evaluate(() => {
    // Covers the whole viewport, so that a click falling through the box adds a "+" to the title
    // wherever it lands.
    document.body.insertAdjacentHTML("beforeend", '<button style="position: fixed; inset: 0">Jabón</button>')
    document.body.lastElementChild!.addEventListener("click", () => (document.title += "+"))
  })
  const answer = showMessageBox(question, window)
  await boxShown()
  const button = await page.waitForSelector('::-p-aria([name="Sí"][role="button"])')
  const { x, y } = await button!.clickablePoint()
  // The first click answers and removes the box; the second carries `detail` 2 and is dropped by
  // `dropSecondClick`. The single click further down has `detail` 1, which ends that watch and
  // goes through.
  await page.mouse.click(x, y, { count: 2 })
  expect(await answer).toBe(0)
  expect(await page.title()).toBe("Caja")
  await page.mouse.click(x, y)
  expect(await page.title()).toBe("Caja+")
})

test("a code scanned while it stands answers nothing, and the person is told", async () => {
  const { window, page, boxShown } = await openTill()
  const answer = showMessageBox(question, window)
  await boxShown()
  await scan(page, "7701234567890")
  const box = await page.waitForSelector('::-p-aria([role="alertdialog"])')
  expect(await box!.evaluate((box) => box.querySelector("[role=alert]")?.textContent)).toBe(
    "Código ignorado: termina primero lo que tienes abierto.",
  )
  await page.keyboard.press("Escape")
  expect(await answer).toBe(2)
})

test("several boxes wait side by side; a reload keeps them and closing the window cancels them", async () => {
  const { window, page, boxShown } = await openTill()
  const other = await openTill()
  const lower = showMessageBox(question, window)
  await boxShown()
  const upper = showMessageBox({ ...question, defaultId: 1 }, window)
  const elsewhere = showMessageBox({ message: "Listo" }, other.window)
  await other.boxShown()
  await other.page.keyboard.press("Enter")
  expect(await elsewhere).toBe(0)
  // `boxShown` can't tell the upper box from the lower, so the children of `html` are counted:
  // head, body and two hosts.
  await expect.poll(() => page.evaluate(() => document.documentElement.children.length)).toBe(4)
  await page.keyboard.press("Enter")
  expect(await upper).toBe(1)
  await window.reload()
  await pageOf(window)
  // Passes only once the lower box has been drawn anew in the reloaded document.
  await boxShown()
  await window.close()
  expect(await lower).toBe(2)
})

test("a box without a window gets one that counts as none", async () => {
  const answer = showMessageBox({ type: "error", title: "Error", message: "Sin conexión" })
  // `createWindow` has already been called by now, before the first `await` in `showMessageBox`;
  // `listed: false` keeps its window out of this list.
  expect(getWindows()).toEqual([])
  const { browser } = await getBrowser()
  const target = await browser.waitForTarget((candidate) => candidate.url().includes("/ventana/aviso"))
  const page = (await target.page())!
  await page.waitForFunction(() => document.activeElement !== document.body)
  // Enter presses a button on the way down. No release follows, since the answer closes this
  // window.
  await page.keyboard.down("Enter")
  expect(await answer).toBe(0)
})
