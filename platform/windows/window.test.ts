/*
 * Drives real windows made by createWindow and checks each from two sides: the state and events of
 * the AppWindow, and what its page sees when asked through pageOf. The pages are set up once and
 * shared by all tests, while the windows live for one test and are closed after it, because the
 * list of windows is shared by the whole module. What a page reports arrives after the call that
 * caused it, so such expectations poll, while those about state set within an awaited call do not.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest"
import { fillDay } from "../../tests/support/drivers/keyboard.ts"
import { pageOf, startTestWindows } from "../../tests/support/drivers/windows.ts"
import { blankPageAddress } from "./blank-page.ts"
import { PAGE_ORIGIN, setDarkMode } from "./browser.ts"
import {
  type AppWindow,
  createWindow,
  getFocusedWindow,
  getWindows,
  onWindowCreated,
  type WindowOptions,
} from "./window.ts"

let stop: () => Promise<void>
// Keys are the paths that open() takes. The script of "/" listens in the capture phase, so it
// notes a key before any handler on the input could stop it. "/early" notes the type of bridge
// while its own first script runs, which a later look could not prove.
beforeAll(async () => {
  stop = await startTestWindows({
    "/": `<title>Inicio</title><input autofocus>
      <script>window.keys = []; addEventListener("keydown", (event) => keys.push(event.key), true)</script>`,
    "/days": `<html lang="es-CO"><input type="date" autofocus aria-label="Desde">
      <input type="date" aria-label="Hasta">`,
    "/links": `<a id="new" target="_blank" href="/other">a</a><a id="site" href="https://example.com/b">b</a>
      <a id="own" href="#here">c</a>`,
    "/early": `<script>window.early = typeof bridge</script><iframe srcdoc="<p>frame</p>"></iframe>`,
  })
})
// getWindows leaves out hidden and unlisted windows, so a test that opens one must close it
// itself. A window that the test has closed already is no longer in the list.
afterEach(() => Promise.all(getWindows().map((window) => window.close())))
afterAll(() => stop())

/**
 * The options are spread last, so a test can replace even the address, as the one for an
 * unreachable page does.
 */
const open = (path: string, options: Partial<WindowOptions> = {}): AppWindow =>
  createWindow({ url: PAGE_ORIGIN + path, width: 800, height: 600, ...options })

test("a window opens at its size, lists itself while it lives, and tells of its end once", async () => {
  const created = vi.fn()
  // The constructor calls the hooks itself, so this must come before open(). A hook cannot be
  // taken back: this one also hears of the windows of later tests, and the count of one holds only
  // because it is checked here.
  onWindowCreated(created)
  const window = open("/", { position: { x: 30, y: 40 } })
  const closed = vi.fn()
  window.on("closed", closed)
  const page = await pageOf(window)
  expect(created).toHaveBeenCalledExactlyOnceWith(window)
  expect(await page.evaluate(() => [outerWidth, outerHeight, screenX, screenY])).toEqual([800, 600, 30, 40])
  expect(await page.title()).toBe("Inicio")
  expect(getWindows()).toEqual([window])
  // Both calls get the same promise from close(), so "closed" is told once.
  await window.close()
  await window.close()
  expect(getWindows()).toEqual([])
  expect(closed).toHaveBeenCalledOnce()
  // On a closed window both calls must resolve quietly: #use drops the failure of a command once
  // isDestroyed is set.
  await window.focus()
  await window.post("nobody hears this")
})

test("a window has its own title from the blank page on, and after a reload", async () => {
  // Put into markup unescaped, this would end the title element early and lose the rest.
  const title = "Caja </title> & más"
  const window = open("/", { title })
  const page = await pageOf(window)
  await page.reload()
  expect(await page.title()).toBe(title)

  // The mode is shared state. It is set back before the expectations, so that one that fails does
  // not leave later tests in the dark.
  setDarkMode(true)
  await page.goto(blankPageAddress("prueba", title))
  setDarkMode(false)
  expect(await page.title()).toBe(title)
  expect(await page.evaluate("getComputedStyle(document.documentElement).backgroundColor")).toBe(
    "rgb(17, 18, 24)",
  )
})

test("a date field takes the day first, whatever languages the browser has", async () => {
  const page = await pageOf(open("/days"))
  // The value of a date field is written year-month-day, whatever order the field shows.
  const days = () => page.$$eval("input", (fields) => fields.map((field) => field.value))
  await page.focus("input")
  // 03 04 2025 is a real date in either order: day first gives 2025-04-03, month first would give
  // 2025-03-04.
  await page.keyboard.type("03042025")
  expect(await days()).toEqual(["2025-04-03", ""])

  await fillDay(page, "Desde", "2024-02-01")
  await fillDay(page, "Hasta", "2024-06-05")
  expect(await days()).toEqual(["2024-02-01", "2024-06-05"])
})

test("the window used last stands in front", async () => {
  const first = open("/")
  await pageOf(first)
  const second = open("/")
  await pageOf(second)
  // A new window goes to the front of the list at once, but counts as focused only when its page
  // has reported it.
  await expect.poll(getFocusedWindow).toBe(second)
  // show() sets the focus and the order before it resolves, so the next lines need no polling: the
  // list goes from second, first to first, second.
  await first.show()
  expect(getFocusedWindow()).toBe(first)
  expect(getWindows()).toEqual([first, second])
})

test("page and back end talk both ways; the bridge is there before the page's own scripts", async () => {
  // Quotes, a line separator, a backtick, a placeholder and a closing script tag each break a text
  // that is pasted into a script without escaping. The spaces matter too: the message is cut at
  // its first space, after the id, and the rest must stay whole.
  const text = `Ñandú "\u2028" \`\${x}\` </script>`
  const window = open("/early", {
    bridge: {
      script: "window.bridge = host; window.posts = []; host.receive((text) => posts.push(text))",
      async onMessage(asking, question) {
        // When this fails, the error goes to the page as the answer, so the test fails at the
        // evaluate that asked.
        expect(asking).toBe(window)
        if (question === "fail") throw new Error("Saldo insuficiente")
        return question + question
      },
    },
  })
  const page = await pageOf(window)
  expect(await page.evaluate("early")).toBe("object")
  expect(await page.evaluate(`bridge.ask(${JSON.stringify(text)})`)).toBe(text + text)
  expect(await page.evaluate('bridge.ask("fail").catch((error) => error.message)')).toBe("Saldo insuficiente")
  await window.post(text)
  expect(await page.evaluate("posts")).toEqual([text])
  // The frame shares the page's origin, so its globals can be read here. Neither it nor the page
  // may see the raw binding, and the frame gets no bridge.
  expect(
    await page.evaluate("typeof sendToShell + typeof frames[0].bridge + typeof frames[0].sendToShell"),
  ).toBe("undefinedundefinedundefined")
})

test("a swallowed key never reaches the page, and its listener hears of it", async () => {
  const window = open("/")
  const onPress = vi.fn()
  // Called before the page exists, so the rule goes in with the settings that the window starts
  // its page with. The next rule comes when the page is up and has to be sent to it.
  void window.swallowKey({ key: "f12" }, onPress)
  const page = await pageOf(window)
  await window.swallowKey({ key: "q", ctrl: true })
  await page.keyboard.press("F12")
  await page.keyboard.down("Control")
  await page.keyboard.press("q")
  await page.keyboard.up("Control")
  // The same key without Ctrl must pass, so "q" is noted once, from this press.
  await page.keyboard.press("q")
  expect(await page.evaluate("keys")).toEqual(["Control", "q"])
  expect(onPress).toHaveBeenCalledExactlyOnceWith({ repeat: false })
})

test("keys that open the browser's own windows do nothing; those that edit and type go on", async () => {
  const page = await pageOf(open("/"))
  // dispatchEvent returns false when a listener has called preventDefault, which works only on a
  // cancelable event. A made-up event has no default action in the browser, so nothing opens even
  // if the key is let through.
  const isKept = (press: KeyboardEventInit) =>
    page.evaluate(
      (press) => !dispatchEvent(new KeyboardEvent("keydown", { ...press, cancelable: true })),
      press,
    )
  const [ctrlKey, altKey, shiftKey] = [true, true, true]
  for (const press of [
    { ctrlKey, key: "t" },
    { ctrlKey, shiftKey, key: "Delete" },
    { shiftKey, key: "Escape" },
  ])
    expect(await isKept(press), press.key).toBe(true)
  // Windows reports AltGr as Ctrl with Alt, and AltGr with Q types @ on Latin American keyboards,
  // so that press must go on.
  for (const press of [
    { ctrlKey, key: "v" },
    { ctrlKey, shiftKey, key: "Z" },
    { ctrlKey, altKey, key: "q" },
  ])
    expect(await isKept(press), press.key).toBe(false)
})

test("an address for a window of its own, or of another site, is handed over and opens nothing", async () => {
  const addresses: string[] = []
  // Without this handler the addresses would go to openAddress, outside the test.
  const window = open("/links", { onOpenAddress: (url) => addresses.push(url) })
  const page = await pageOf(window)
  // The third link only changes the hash, so it stays in the page and is missing from the
  // addresses below.
  for (const id of ["new", "site", "own"]) await page.click(`#${id}`)
  expect(await page.evaluate('open("/third")')).toBeNull()
  await expect
    .poll(() => addresses)
    .toEqual([`${PAGE_ORIGIN}/other`, "https://example.com/b", `${PAGE_ORIGIN}/third`])
  expect(page.url()).toBe(`${PAGE_ORIGIN}/links#here`)
  expect(getWindows()).toHaveLength(1)
})

test("a size below the smallest one is put back", async () => {
  const window = open("/", { minWidth: 700, minHeight: 500 })
  const page = await pageOf(window)
  // Each side is held by itself: 600 is raised to 700, while 550 is above 500 and stays. The
  // correction follows the page's report of the resize, so it comes after this call.
  await window.setBounds({ width: 600, height: 550 })
  await expect.poll(() => page.evaluate(() => [outerWidth, outerHeight])).toEqual([700, 550])
})

test("a page that cannot be reached is reported, and the window still closes", async () => {
  // Browsers refuse port 9 by themselves, so the failure needs no network and has a fixed code.
  const window = open("/", { url: "http://127.0.0.1:9/" })
  const failure = await new Promise((resolve) => window.once("load-failed", resolve))
  expect(failure).toEqual({ code: "net::ERR_UNSAFE_PORT", url: "http://127.0.0.1:9/" })
  await window.close()
})

test("a window and its frame stay on the screen, whatever its smallest size", async () => {
  const page = await pageOf(open("/", { width: 5000, height: 5000, minWidth: 4000, minHeight: 4000 }))
  // The work area starts 40 below the top and is 52 less high, which leaves 52 - 40 = 12 at the
  // bottom of a screen without a task bar.
  const room = () => page.evaluate(() => [screen.width - outerWidth, screen.height - outerHeight - screenY])
  await expect.poll(room).toEqual([0, 12])
})

test("a page cannot go back to before its start, tells where it is, and closes its own window", async () => {
  const window = open("/")
  const page = await pageOf(window)
  // The blank page that the window stood on leaves the history only after "loaded", by a command
  // that nobody awaits.
  await page.waitForFunction("history.length === 1")
  await page.evaluate("location.hash = '#/next'")
  await expect.poll(() => window.url).toBe(`${PAGE_ORIGIN}/#/next`)
  // The timer lets evaluate get its answer before the page goes.
  await page.evaluate("setTimeout(() => window.close())")
  await expect.poll(() => window.isDestroyed).toBe(true)
})

test("a window tells what its page complains of, and that it has died", async () => {
  const window = open("/")
  const [said, crashed] = [vi.fn(), vi.fn()]
  window.on("console", said).on("crashed", crashed)
  const page = await pageOf(window)
  // The error is thrown from a timer because one thrown in the script itself would go to the
  // caller of evaluate and not count as uncaught.
  await page.evaluate("console.warn('poco papel', 3); setTimeout(() => { throw new Error('sin papel') })")
  // The text of an error carries its stack, so only the first line is compared.
  await expect
    .poll(() => said.mock.calls.map(([{ level, text }]) => `${level} ${text.split("\n")[0]}`))
    .toEqual(["warning poco papel 3", "error Error: sin papel"])
  page.on("error", () => {})
  // The page dies of this command and may never answer it, so it is neither awaited nor allowed to
  // fail the test.
  void (await page.createCDPSession()).send("Page.crash").catch(() => {})
  await expect.poll(() => crashed).toHaveBeenCalledOnce()
})
