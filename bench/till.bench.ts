import { spawn } from "node:child_process"
import { once } from "node:events"
import { mkdtempSync, rmSync, writeFileSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { setTimeout as wait } from "node:timers/promises"
import type { Browser, KeyInput, Page } from "puppeteer-core"
import { generateToken, getJwtSecret } from "../main/access/tokens.ts"
import { BrowserDoor } from "../tests/support/browser-door.ts"
import { findFreePort } from "../tests/support/local-server.ts"
import { withDatabase } from "./database.ts"
import { median, report } from "./report.ts"
import { fillShop, type Shop } from "./shop/fill-shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"

// What a cashier waits for in the real application: from a key going down to the frame that shows its result,
// beside a key that has nothing to show.

const { products, runs } = readSizeOptions({ products: 10_000, runs: 21 })
const SETTLING_MS = 130
const SCANNER_KEY_MS = 5
const TERMS = ["a", "le", "arroz", "500", "caf", "77", "pan"]

const folder = mkdtempSync(join(tmpdir(), "tendalix-till-"))
process.env.TENDALIX_DATA_FOLDER = folder

/** Stands before the page's own listeners, of which the scanner keeps its Enter from all later ones. */
const NOTE_KEYS = `addEventListener("keydown", (event) => { window.pressedAt = event.timeStamp; window.onPress?.() }, true)`

/** From the last key that `press` sends until a change within `selector` is drawn, by the page's own clock. */
async function timeKeys(page: Page, selector: string | null, press: () => Promise<void>): Promise<number> {
  const timing = await page.evaluateHandle((selector) => {
    const keys = window as unknown as { pressedAt: number; onPress?: () => void }
    const { promise, resolve } = Promise.withResolvers<number>()
    const watcher = new MutationObserver(() => drawn())
    const drawn = () => {
      watcher.disconnect()
      keys.onPress = undefined
      requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - keys.pressedAt)))
    }
    const changes = { subtree: true, childList: true, characterData: true }
    if (selector) watcher.observe(document.querySelector(selector)!, changes)
    else keys.onPress = drawn
    return { promise }
  }, selector)
  await press()
  return timing.evaluate(({ promise }) => promise)
}

/** At a scanner's own pace: it does not wait for the page, so whatever the page falls behind counts. */
async function scan(page: Page, code: string) {
  const presses: Promise<void>[] = []
  for (const key of [...code, "Enter"] as KeyInput[]) {
    presses.push(page.keyboard.down(key), page.keyboard.up(key))
    await wait(SCANNER_KEY_MS)
  }
  await Promise.all(presses)
}

async function windowOn(browser: Browser, route: string): Promise<Page> {
  return (await browser.waitForTarget((target) => target.url().includes(`#${route}`))).asPage()
}

async function openTill(browser: Browser): Promise<Page> {
  const dashboard = await windowOn(browser, "/dashboard")
  await dashboard.waitForSelector("#root > *")
  await dashboard.evaluate("api.pos.openWindow()")
  const page = await windowOn(browser, "/pos")
  await page.waitForSelector(".product-card")
  await page.emulateFocusedPage(true)
  await page.evaluateOnNewDocument(NOTE_KEYS)
  await page.reload({ waitUntil: "networkidle0" })
  return page
}

async function measure(page: Page, shop: Shop) {
  const codes = shop.products.flatMap(({ barCode }) => barCode ?? [])
  const { keyboard } = page
  const timeScan = (code: string) => timeKeys(page, ".till-sum", () => scan(page, code))
  const times = {
    bare: [] as number[],
    scan: [] as number[],
    search: [] as number[],
    quantity: [] as number[],
    afterSale: [] as number[],
  }

  for (let run = 0; run < runs; run++) {
    times.bare.push(await timeKeys(page, null, () => keyboard.press("Shift")))
    times.scan.push(await timeScan(codes.at(-1 - run)!))
    const term = TERMS[run % TERMS.length]!
    times.search.push((await timeKeys(page, ".product-grid", () => keyboard.type(term))) - SETTLING_MS)
    await timeKeys(page, ".product-grid", async () => {
      for (const _ of term) await keyboard.press("Backspace")
    })
  }
  for (let run = 0; run < runs; run++) {
    await page.focus(".cart-line input")
    times.quantity.push(await timeKeys(page, ".till-sum", () => keyboard.type(String(2 + (run % 7)))))
    await keyboard.press("Enter")
  }

  // A payment makes the till read its whole catalogue again, just when the next customer's goods are scanned.
  for (const [key, shown] of [
    ["F4", ".after"],
    ["Enter", ".checkout"],
    ["Enter", ".after"],
    ["Escape", ".till-find input:focus"],
  ]) {
    await keyboard.press(key as KeyInput)
    await page.waitForSelector(shown!)
  }
  for (const end = Date.now() + 3000; Date.now() < end; ) times.afterSale.push(await timeScan(codes[0]!))

  const against = (floor: number) => ({ floor, unit: "ms", atMost: 1 })
  report("a scan, beside a key that does nothing", {
    road: median(times.scan),
    floor: median(times.bare),
    unit: "ms",
  })
  report("a scan, against its goal", { road: median(times.scan), ...against(50) })
  report("results once the text has settled", { road: median(times.search), ...against(100) })
  report("a typed quantity", { road: median(times.quantity), ...against(50) })
  report("the slowest scan just after a payment", {
    road: Math.max(...times.afterSale),
    floor: 50,
    unit: "ms",
  })
}

await withDatabase(async (DATABASE_URL) => {
  const shop = await fillShop({ products, tickets: 0, today: 0 })
  const settings = {
    app_mode: "server",
    jwt_secret: Buffer.from(getJwtSecret()).toString("base64url"),
    access_token: await generateToken(shop.owner),
  }
  writeFileSync(join(folder, "settings.json"), JSON.stringify(settings))
  const door = new BrowserDoor(folder, { width: 1920, height: 1080 })
  const application = spawn("npm", ["start"], {
    cwd: join(import.meta.dirname, ".."),
    detached: true,
    stdio: "ignore",
    env: {
      ...process.env,
      DATABASE_URL,
      TENDALIX_EXTERNAL_DATABASE: "1",
      TENDALIX_BROWSER: door.executable,
      HTTP_SERVER_PORT: String(await findFreePort()),
      ENABLE_LAN_DISCOVERY: "false",
    },
  })
  const ended = once(application, "exit")
  try {
    let entering = door.enter()
    for (; !entering; entering = door.enter()) {
      if (application.exitCode !== null) throw new Error("The application ended before it had a window")
      await wait(20)
    }
    await measure(await openTill(await entering), shop)
  } finally {
    process.kill(-application.pid!, "SIGTERM")
    await ended
    while (door.isProfileInUse()) await wait(20)
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  }
})
