import type { Page } from "puppeteer-core"

/** How long, in ms, the next notice of an agent's order stays in this window, in place of its nine seconds. */
export const letNoticesStay = (page: Page, lasts: number) =>
  page.evaluate((lasts) => {
    const start = window.setTimeout as typeof setTimeout
    Object.assign(window, {
      setTimeout: (work: () => void, ms: number, ...given: unknown[]) =>
        start(work, ms === 9000 ? lasts : ms, ...given),
    })
  }, lasts)

/**
 * The seconds that the next confirmation at the till counts down stand still until `run`, and then pass at once;
 * `passed` says how many have.
 */
export async function holdCountdown(page: Page) {
  const clock = await page.evaluateHandle(() => {
    const clock = { runs: false, passed: 0 }
    const start = window.setInterval as typeof setTimeout
    const tick = (work: () => void) => {
      if (!clock.runs) return
      clock.passed++
      work()
    }
    Object.assign(window, {
      setInterval: (work: () => void, ms: number, ...given: unknown[]) =>
        ms === 1000 ? start(tick, 5, work) : start(work, ms, ...given),
    })
    return clock
  })
  return {
    run: () => clock.evaluate((clock) => void Object.assign(clock, { runs: true })),
    passed: () => clock.evaluate(({ passed }) => passed),
  }
}

/** Gives a reader for the texts of all toasts that this window shows from now on: each is gone in seconds. */
export async function recordToasts(page: Page): Promise<() => Promise<string[]>> {
  const texts = await page.evaluateHandle(() => {
    const shown: string[] = []
    new MutationObserver((changes) => {
      for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
        const toast =
          node instanceof Element && (node.matches(".toast") ? node : node.querySelector(".toast"))
        if (toast) shown.push(toast.textContent)
      }
    }).observe(document.body, { childList: true, subtree: true })
    return shown
  })
  return () => texts.jsonValue()
}
