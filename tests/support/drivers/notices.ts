import type { Page } from "puppeteer-core"

/** How long, in ms, the next notice of an agent's order stays in this window, in place of its nine seconds. */
export const letNoticesStay = (page: Page, lasts: number) =>
  page.evaluate((lasts) => {
    const wait = window.setTimeout
    window.setTimeout = ((work: () => void, ms: number, ...given: unknown[]) =>
      wait(work, ms === 9000 ? lasts : ms, ...given)) as typeof wait
  }, lasts)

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
