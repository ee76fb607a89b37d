import { spawn } from "node:child_process"
import { setTimeout as wait } from "node:timers/promises"
import type { Browser } from "puppeteer-core"
import { hasDisplay, PAGE_ORIGIN } from "../platform/windows/browser.ts"
import type { BrowserDoor } from "../tests/support/drivers/browser-door.ts"
import { median, report } from "./report.ts"
import { type Machine, withRunningShop, withShopAtRest, withStarted } from "./running-shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"

// What a shop waits for in the morning, from `npm start` on, and a cashier for a further till: each beside a bare
// window of the browser, which shows one word.

const { products, tickets, runs } = readSizeOptions({ products: 1000, tickets: 3000, runs: 7 })
/** Nobody opens a till while the last one is still closing. */
const SETTLING_MS = 1000
const DASHBOARD = `${PAGE_ORIGIN}/#/dashboard`
const TILL = `${PAGE_ORIGIN}/#/pos`
const WORD = "data:text/html,Tendalix"

const PAINTED_AT = `new Promise((resolve) => new PerformanceObserver((list) => {
  const [paint] = list.getEntriesByName("first-contentful-paint")
  if (paint) resolve(performance.timeOrigin + paint.startTime)
}).observe({ type: "paint", buffered: true }))`

const appears = (selector: string) => `new Promise((resolve) => {
  const look = () => document.querySelector(${JSON.stringify(selector)}) && resolve(Date.now())
  new MutationObserver(look).observe(document, { childList: true, subtree: true })
  look()
})`
const READY_FOR_SCAN = appears(".till-find input")
const TODAYS_FIGURES = appears("[aria-label='Ventas del día'] .line")

const findWindow = (browser: Browser, address: string) =>
  browser.waitForTarget((target) => target.url().startsWith(address))

/**
 * By the page's own clock, so that it does not matter how late it is asked; through a bare session, since a driver's
 * whole page takes its own time to attach.
 */
async function timeOfEvent(browser: Browser, address: string, expression = PAINTED_AT): Promise<number> {
  const target = await findWindow(browser, address)
  try {
    const session = await target.createCDPSession()
    const { result } = await session.send("Runtime.evaluate", { expression, awaitPromise: true })
    return result.value
  } catch {
    // The window gave way to the next before it was asked: that one counts.
    return timeOfEvent(browser, address, expression)
  }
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

/** From the command to the event in the window on that address. */
function compareMorning(
  name: string,
  { door, env }: Machine,
  address: string,
  event: string,
  atMost?: number,
) {
  const timeStart =
    (command: string[], ...awaited: [address: string, event: string]) =>
    async () => {
      const start = Date.now()
      return (await withStarted(door, command, env, (browser) => timeOfEvent(browser, ...awaited))) - start
    }
  const road = timeStart(["npm", "start"], address, event)
  return compare(name, road, timeStart(bareWindow(door), WORD, PAINTED_AT), atMost)
}

await withShopAtRest({ products, tickets }, async ({ server, till }) => {
  await compareMorning("npm start to the first paint", server, `${PAGE_ORIGIN}/#`, PAINTED_AT)
  await compareMorning("and to the day's figures", server, DASHBOARD, TODAYS_FIGURES, 3.5)
  await withStarted(server.door, ["npm", "start"], server.env, async (browser) => {
    await timeOfEvent(browser, DASHBOARD, TODAYS_FIGURES)
    await compareMorning("npm start at a till, ready for a scan", till, TILL, READY_FOR_SCAN, 3.5)
  })
})

await withRunningShop(products, async ({ dashboard, door }) => {
  const browser = dashboard.browser()
  const session = await browser.target().createCDPSession()
  const timeWindow =
    (address: string, open: () => unknown, event = PAINTED_AT) =>
    async () => {
      await wait(SETTLING_MS)
      const start = Date.now()
      await open()
      const time = (await timeOfEvent(browser, address, event)) - start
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
  const toSearchField = timeWindow(TILL, openTill, READY_FOR_SCAN)
  await compare("and to its search field, ready for a scan", toSearchField, bare, 2.5)
})
