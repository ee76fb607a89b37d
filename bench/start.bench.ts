import { spawn } from "node:child_process"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { setTimeout as wait } from "node:timers/promises"
import type { Browser } from "puppeteer-core"
import { hasDisplay, PAGE_ORIGIN } from "../platform/windows/browser.ts"
import { BrowserDoor } from "../tests/support/drivers/browser-door.ts"
import { median, report } from "./report.ts"
import { withRunningShop, withStarted } from "./running-shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"

// From asking for a window to something painted in it, beside a window that shows one word: the first window after
// `npm start`, and the till's after its button.

const { products, runs } = readSizeOptions({ products: 1000, runs: 7 })
/** Nobody opens a till while the last one is still closing. */
const SETTLING_MS = 1000
const TILL = `${PAGE_ORIGIN}/#/pos`
const WORD = "data:text/html,Tendalix"

const PAINTED_AT = `new Promise((resolve) => new PerformanceObserver((list) => {
  const [paint] = list.getEntriesByName("first-contentful-paint")
  if (paint) resolve(performance.timeOrigin + paint.startTime)
}).observe({ type: "paint", buffered: true }))`

const findWindow = (browser: Browser, address: string) =>
  browser.waitForTarget((target) => target.url().startsWith(address))

/** By the page's own clock, so that it does not matter how late it is asked. */
async function paintedAt(browser: Browser, address: string): Promise<number> {
  const target = await findWindow(browser, address)
  try {
    const session = await target.createCDPSession()
    const { result } = await session.send("Runtime.evaluate", { expression: PAINTED_AT, awaitPromise: true })
    return result.value
  } catch {
    // The window gave way to the next before it was asked: that one counts.
    return paintedAt(browser, address)
  }
}

const READY_AT = `new Promise((resolve) => {
  const look = () => document.querySelector(".till-find input") && resolve(Date.now())
  new MutationObserver(look).observe(document, { childList: true, subtree: true })
  look()
})`

/** Asked through a bare session: a driver's whole page takes its own time to attach. */
async function readyAt(browser: Browser, address: string): Promise<number> {
  const session = await (await findWindow(browser, address)).createCDPSession()
  const { result } = await session.send("Runtime.evaluate", { expression: READY_AT, awaitPromise: true })
  return result.value
}

const bareWindow = (door: BrowserDoor) => [
  ...[door.executable, `--user-data-dir=${door.profile}`, "--no-first-run", "--password-store=basic"],
  ...(process.getuid?.() === 0 ? ["--no-sandbox"] : []),
  ...(hasDisplay() ? [`--app=${WORD}`] : ["--headless", WORD]),
]

async function compare(
  name: string,
  road: () => Promise<number>,
  floor: () => Promise<number>,
  atMost?: number,
) {
  const times = { road: [] as number[], floor: [] as number[] }
  // The first round prepares the machine: it builds the screens, makes the browser's profile and fills its cache.
  for (let round = 0; round <= runs; round++) {
    times.road.push(await road())
    times.floor.push(await floor())
  }
  const [usual, bare] = [times.road, times.floor].map((taken) => median(taken.slice(1))) as [number, number]
  report(name, { road: usual, floor: bare, unit: "ms", atMost })
}

const folder = mkdtempSync(join(tmpdir(), "tendalix-start-"))
try {
  const door = new BrowserDoor(folder)
  const timeStart = (address: string, command: string[]) => async () => {
    const start = Date.now()
    const env = { TENDALIX_DATA_FOLDER: folder }
    return (await withStarted(door, command, env, (browser) => paintedAt(browser, address))) - start
  }
  const application = timeStart(`${PAGE_ORIGIN}/#`, ["npm", "start"])
  await compare("npm start to the first paint", application, timeStart(WORD, bareWindow(door)), 2)
} finally {
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
}

await withRunningShop(products, async ({ dashboard, door }) => {
  const browser = dashboard.browser()
  const session = await browser.target().createCDPSession()
  const timeWindow =
    (address: string, open: () => unknown, reach = paintedAt) =>
    async () => {
      await wait(SETTLING_MS)
      const start = Date.now()
      await open()
      const time = (await reach(browser, address)) - start
      await (await (await findWindow(browser, address)).asPage()).close()
      return time
    }
  const [executable, ...values] = bareWindow(door)
  const openTill = () => dashboard.evaluate("api.pos.openWindow()")
  const bare = timeWindow(WORD, () =>
    hasDisplay()
      ? spawn(executable!, values, { stdio: "ignore" })
      : session.send("Target.createTarget", { url: WORD, newWindow: true }),
  )
  await compare("asking for a till to its frame", timeWindow(TILL, openTill), bare)
  await compare("and to its search field, ready for a scan", timeWindow(TILL, openTill, readyAt), bare, 2.5)
})
