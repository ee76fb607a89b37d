import { setTimeout as wait } from "node:timers/promises"
import type { KeyInput, Page } from "puppeteer-core"
import { NOTE_KEYS, timeKeys } from "./key-timing.ts"
import { median, report } from "./report.ts"
import { windowOn, withRunningShop } from "./running-shop.ts"
import type { Shop } from "./shop/shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"

// What a cashier waits for in the real application: from a key going down to the frame that shows its result,
// beside a key that has nothing to show.

const { products, runs } = readSizeOptions({ products: 10_000, runs: 21 })
const SETTLING_MS = 130
const SCANNER_KEY_MS = 5
const TERMS = ["a", "le", "arroz", "500", "caf", "77", "pan"]

/** At a scanner's own pace: it does not wait for the page, so whatever the page falls behind counts. */
async function scan(page: Page, code: string) {
  const presses: Promise<void>[] = []
  for (const key of [...code, "Enter"] as KeyInput[]) {
    presses.push(page.keyboard.down(key), page.keyboard.up(key))
    await wait(SCANNER_KEY_MS)
  }
  await Promise.all(presses)
}

/** What a window looks for each minute is no part of a payment. */
const LOOK_NEVER = `{
  const { setInterval } = window
  window.setInterval = (work, delay, ...values) => (delay === 50_000 ? 0 : setInterval(work, delay, ...values))
}`

/** Counts the bytes that the windows read from now on, as they are once unpacked. */
async function countReads(pages: Page[]) {
  let bytes = 0
  for (const page of pages) {
    const session = await page.createCDPSession()
    await session.send("Network.enable")
    session.on("Network.dataReceived", ({ dataLength }) => {
      bytes += dataLength
    })
  }
  return () => bytes
}

async function openTill(dashboard: Page): Promise<Page> {
  await dashboard.evaluate("api.pos.openWindow()")
  const page = await windowOn(dashboard.browser(), "/pos")
  await page.waitForSelector(".product-card")
  await page.emulateFocusedPage(true)
  for (const script of [NOTE_KEYS, LOOK_NEVER]) await page.evaluateOnNewDocument(script)
  await page.reload({ waitUntil: "networkidle0" })
  return page
}

async function measure(page: Page, dashboard: Page, shop: Shop) {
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
    await page.$eval(".cart-line input", (field) => field.select())
    times.quantity.push(await timeKeys(page, ".till-sum", () => keyboard.type(String(2 + (run % 7)))))
    await keyboard.press("Enter")
  }

  // A payment makes every window read again what it may have changed, just when the next customer's goods are scanned.
  let readBytes = () => 0
  for (const [key, shown] of [
    ["F4", ".after"],
    ["Enter", ".checkout"],
    ["Enter", ".after"],
    ["Escape", ".till-find input:focus"],
  ]) {
    if (shown === ".after" && key === "Enter") readBytes = await countReads([page, dashboard])
    await keyboard.press(key as KeyInput)
    await page.waitForSelector(shown!)
  }
  for (const end = Date.now() + 3000; Date.now() < end; ) times.afterSale.push(await timeScan(codes[0]!))

  const paymentBytes = readBytes()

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
  report("what a payment reads, against its goal", {
    road: paymentBytes / 1000,
    // 100 KB with 5,000 products.
    floor: products / 50,
    unit: "KB",
    atMost: 1,
  })
}

await withRunningShop(products, async ({ shop, dashboard }) =>
  measure(await openTill(dashboard), dashboard, shop),
)
