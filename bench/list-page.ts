/*
 * Measures a list page of the dashboard in a real browser: how long its first rows take beside a
 * bare fetch of the same reply, then how long a sort and a search key take against a goal of 100
 * ms. The openings come first, and the key timings go on with the page that the last of them left
 * open.
 */
import type { Page } from "puppeteer-core"
import { NOTE_KEYS, timeKeys } from "./key-timing.ts"
import { median, report } from "./report.ts"
import { withinAMinute } from "./within-a-minute.ts"

interface ListPage {
  /** "customers" */
  name: string
  /** Of the page below "/dashboard/", and of the request that it makes. */
  route: string
  runs: number
  /** Matches few rows or many, but changes their number. */
  search: string
}

/**
 * Reloads on the categories page first, so that the list is opened by a page that holds none of
 * its rows from the run before.
 */
async function timeOpening(page: Page, route: string) {
  await page.evaluate(() => window.location.assign("#/dashboard/categories"))
  await page.reload({ waitUntil: "networkidle0" })
  const opening = page.evaluate(async (route) => {
    const frame = () => new Promise(requestAnimationFrame)
    const opened = performance.now()
    window.location.assign(`#/dashboard/${route}`)
    while (!document.querySelector(".data-table tbody tr[aria-selected]")) await frame()
    await frame()
    const road = performance.now() - opened

    // Takes the address of the latest request that ends in the route. The lookbehind passes over
    // an address such as /pos-data/customers when the route is "customers".
    const { name } = performance
      .getEntriesByType("resource")
      .findLast(({ name }) => new RegExp(`(?<!data)/${route}$`).test(name))!
    const headers = { authorization: `Bearer ${await window.api!.auth.getToken()}` }
    const asked = performance.now()
    await (await fetch(name, { headers, cache: "no-store" })).json()
    return { road, floor: performance.now() - asked }
  }, route)
  return withinAMinute(`the first rows of ${route}`, opening)
}

/** The first rows beside the bare fetch and parse of their reply, and what a sort and a key in the search take. */
export async function measureListPage(page: Page, { name, route, runs, search }: ListPage) {
  await page.emulateFocusedPage(true)
  // Takes effect only in documents loaded later. The reload in timeOpening brings it in, so at
  // least one opening must come before the keys are timed.
  await page.evaluateOnNewDocument(NOTE_KEYS)
  const openings: { road: number; floor: number }[] = []
  for (let run = 0; run < runs; run++) openings.push(await timeOpening(page, route))
  report(`first rows of ${name}`, {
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
    const type = () => page.keyboard.type(search)
    const erase = () => page.keyboard.press("Backspace")
    // Typing and then erasing leaves the field as it was for the next run, and gives two samples a
    // run: 9 runs make 18.
    for (const press of [type, erase]) times.search.push(await timeKeys(page, ".list-head", press))
  }
  const goal = { floor: 100, unit: "ms", atMost: 1 }
  report("a sort by the first column, against its goal", { road: median(times.sort), ...goal })
  report("a key in the search, against its goal", { road: median(times.search), ...goal })
}
