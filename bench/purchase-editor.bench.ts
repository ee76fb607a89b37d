/*
 * Opens the purchase editor of a running shop and drives it by keyboard. It times a key in the
 * product search and then the Enter that completes each of forty lines, so the later lines are
 * timed on an invoice that has already grown.
 */
import type { Page } from "puppeteer-core"
import { getDataSource } from "../main/database/data-source.ts"
import { NOTE_KEYS, timeKeys } from "./key-timing.ts"
import { median, report } from "./report.ts"
import { windowOn, withRunningShop } from "./running-shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"

// What somebody who enters an invoice of forty lines waits for, from a key going down to the frame that shows its result.

const { products, runs } = readSizeOptions({ products: 10_000, runs: 21 })
/** Each finds other products than the one before. */
const TERMS = ["b", "c", "d", "f", "g", "l", "m", "p"] as const
const LINES = 40

/**
 * Loads the window twice, because the key listener enters only documents made after it is
 * registered. The Enter then chooses from the picker, and the product rows show that the editor is
 * ready.
 */
async function openEditor(dashboard: Page): Promise<Page> {
  await dashboard.evaluate("api.purchase.openWindow()")
  const page = await windowOn(dashboard.browser(), "/purchase")
  await page.waitForSelector(".picker-row")
  await page.emulateFocusedPage(true)
  await page.evaluateOnNewDocument(NOTE_KEYS)
  await page.reload({ waitUntil: "networkidle0" })
  await page.waitForSelector(".picker-row")
  await page.keyboard.press("Enter")
  await page.waitForSelector(".product-row")
  return page
}

async function measure(page: Page) {
  const { keyboard } = page
  const times = { search: [] as number[], line: [] as number[] }
  for (let run = 0; run < runs; run++) {
    // Selecting the old text lets the next key replace it; otherwise the terms would add up to
    // "bcd" and soon find nothing.
    await page.$eval(".till-find input", (field) => field.select())
    // With eight terms the ninth run starts again at "b".
    const key = TERMS[run % TERMS.length]!
    times.search.push(await timeKeys(page, ".till-find", () => keyboard.press(key)))
  }
  for (let line = 0; line < LINES; line++) {
    await keyboard.press("ArrowDown")
    await keyboard.press("Enter")
    await page.waitForSelector(".purchase-line .stepper input:focus")
    times.line.push(await timeKeys(page, ".till-sum", () => keyboard.press("Enter")))
    // The next ArrowDown must reach the search field, so the loop waits until the focus is back
    // there.
    await page.waitForSelector(".till-find input:focus")
  }
  report("results after a key, against their goal", {
    road: median(times.search),
    floor: 100,
    unit: "ms",
    atMost: 1,
  })
  // Has no bound, so it is printed but cannot fail the run.
  report("a configured line, beside the same", { road: median(times.line), floor: 100, unit: "ms" })
}

await withRunningShop(products, async ({ dashboard }) => {
  await getDataSource().insertInto("suppliers").values({ legal_name: "Granos del Sur" }).execute()
  await measure(await openEditor(dashboard))
})
