import type { Page } from "puppeteer-core"
import { getDataSource } from "../main/database/data-source.ts"
import { NOTE_KEYS, timeKeys } from "./key-timing.ts"
import { median, report } from "./report.ts"
import { withRunningShop } from "./running-shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"

// The customers page of a very large shop: its first rows beside the bare fetch and parse of their reply, and
// what a key in the search or on a column's head takes.

const { customers, runs } = readSizeOptions({ customers: 20_000, runs: 9 })
const ROWS = ".data-table tbody"

async function timeOpening(page: Page) {
  await page.evaluate(() => window.location.assign("#/dashboard/categories"))
  await page.reload({ waitUntil: "networkidle0" })
  return page.evaluate(async (rows) => {
    const frame = () => new Promise(requestAnimationFrame)
    const opened = performance.now()
    window.location.assign("#/dashboard/customers")
    while (!document.querySelector(`${rows} tr[aria-selected]`)) await frame()
    await frame()
    const road = performance.now() - opened

    const { name } = performance
      .getEntriesByType("resource")
      .findLast(({ name }) => /(?<!data)\/customers$/.test(name))!
    const headers = { authorization: `Bearer ${await window.api!.auth.getToken()}` }
    const asked = performance.now()
    await (await fetch(name, { headers, cache: "no-store" })).json()
    return { road, floor: performance.now() - asked }
  }, ROWS)
}

async function measure(page: Page) {
  await getDataSource()
    .updateTable("customers")
    .set({ advance_balance: 1500.5 })
    .where("person_type", "=", "COMPANY")
    .execute()
  await page.emulateFocusedPage(true)
  await page.evaluateOnNewDocument(NOTE_KEYS)
  const openings: { road: number; floor: number }[] = []
  for (let run = 0; run < runs; run++) openings.push(await timeOpening(page))
  report(`first rows of ${customers} customers`, {
    road: median(openings.map(({ road }) => road)),
    floor: median(openings.map(({ floor }) => floor)),
    unit: "ms",
    atMost: 2,
  })

  const times = { sort: [] as number[], search: [] as number[] }
  for (let run = 0; run < runs; run++) {
    await page.focus("th button")
    times.sort.push(await timeKeys(page, ".data-table thead", () => page.keyboard.press("Enter")))
    await page.focus(".search input")
    for (const key of ["e", "Backspace"] as const)
      times.search.push(await timeKeys(page, ".list-head", () => page.keyboard.press(key)))
  }
  report("a sort by name, against its goal", { road: median(times.sort), floor: 100, unit: "ms", atMost: 1 })
  report("a key in the search, against its goal", {
    road: median(times.search),
    floor: 100,
    unit: "ms",
    atMost: 1,
  })
}

await withRunningShop(50, ({ dashboard }) => measure(dashboard), { customers })
