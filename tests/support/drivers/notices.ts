import type { Page } from "puppeteer-core"

/** How long, in ms, the next notice of an agent's order stays in this window, in place of its nine seconds. */
export const letNoticesStay = (page: Page, lasts: number) =>
  page.evaluate((lasts) => {
    const wait = window.setTimeout
    window.setTimeout = ((work: () => void, ms: number, ...given: unknown[]) =>
      wait(work, ms === 9000 ? lasts : ms, ...given)) as typeof wait
  }, lasts)
