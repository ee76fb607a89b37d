import type { Page } from "puppeteer-core"
import { median, report } from "./report.ts"
import { withRunningShop } from "./running-shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"
import { withinAMinute } from "./within-a-minute.ts"

// From the press on a tab of the settings to its first drawn heading, beside the way to a page with next to nothing.

const { runs } = readSizeOptions({ runs: 9 })

/** Goes to another tab, or to another page where `to` is a route, until a new heading is drawn. */
const timeChange = (page: Page, to: string, heading: string) =>
  withinAMinute(
    `the heading of ${to}`,
    page.evaluate(
      async (to, heading) => {
        const frame = () => new Promise(requestAnimationFrame)
        const tab = document.querySelector(`.settings-nav [title="${to}"]`)
        const before = document.querySelector(heading)
        await frame()
        const start = performance.now()
        if (tab) tab.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }))
        else window.location.assign(`#${to}`)
        for (let now = before; !now || now === before; now = document.querySelector(heading)) await frame()
        await frame()
        return performance.now() - start
      },
      to,
      heading,
    ),
  )

await withRunningShop(50, async ({ dashboard: page }) => {
  const openSettings = async () => {
    await page.evaluate(() => window.location.assign("#/dashboard/settings"))
    await page.waitForSelector(".settings-tab h3")
  }
  await openSettings()
  const [first, ...others] = await page.$$eval(".settings-nav button", (tabs) =>
    tabs.map(({ title }) => title),
  )
  const times = new Map([...others, first!].map((tab) => [tab, [] as number[]]))
  const floor: number[] = []
  for (let run = 0; run <= runs; run++) {
    for (const [tab, taken] of times) {
      const time = await timeChange(page, tab, ".settings-tab :is(h2, h3)")
      // The first time also loads its code.
      if (run > 0) taken.push(time)
      await page.waitForNetworkIdle({ idleTime: 50 })
    }
    const time = await timeChange(page, "/dashboard/categories", "main h1")
    if (run > 0) floor.push(time)
    await openSettings()
  }
  for (const [tab, taken] of times)
    report(`to "${tab}"`, { road: median(taken), floor: median(floor), unit: "ms", atMost: 2 })
})
