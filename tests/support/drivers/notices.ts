import type { Page } from "puppeteer-core"

/** From now on, what this window's timer does after `usual` ms it does after `lasts`. */
const retime = (page: Page, timer: "setTimeout" | "setInterval", usual: number, lasts: number) =>
  page.evaluate(
    (timer, usual, lasts) => {
      const start = window[timer] as typeof setTimeout
      Object.assign(window, {
        [timer]: (work: () => void, ms: number, ...given: unknown[]) =>
          start(work, ms === usual ? lasts : ms, ...given),
      })
    },
    timer,
    usual,
    lasts,
  )

/** How long, in ms, the next notice of an agent's order stays in this window, in place of its nine seconds. */
export const letNoticesStay = (page: Page, lasts: number) => retime(page, "setTimeout", 9000, lasts)

/** The seconds that a confirmation at the till counts down pass at once, so that it is seen to leave by itself. */
export const hastenCountdown = (page: Page) => retime(page, "setInterval", 1000, 5)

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
