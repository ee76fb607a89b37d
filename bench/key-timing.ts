import type { Page } from "puppeteer-core"
import { withinAMinute } from "./within-a-minute.ts"

/** Stands before the page's own listeners, of which the scanner keeps its Enter from all later ones. */
export const NOTE_KEYS = `addEventListener("keydown", (event) => { window.pressedAt = event.timeStamp; window.onPress?.() }, true)`

/** From the last key that `press` sends until a change within `selector` is drawn, by the page's own clock. */
export async function timeKeys(
  page: Page,
  selector: string | null,
  press: () => Promise<void>,
): Promise<number> {
  const timing = await page.evaluateHandle((selector) => {
    const keys = window as unknown as { pressedAt: number; onPress?: () => void }
    const { promise, resolve } = Promise.withResolvers<number>()
    const watcher = new MutationObserver(() => drawn())
    const drawn = () => {
      watcher.disconnect()
      keys.onPress = undefined
      requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - keys.pressedAt)))
    }
    const changes = { subtree: true, childList: true, characterData: true }
    if (selector) watcher.observe(document.querySelector(selector)!, changes)
    else keys.onPress = drawn
    return { promise }
  }, selector)
  await press()
  return withinAMinute(
    selector ? `a change within "${selector}"` : "a key",
    timing.evaluate(({ promise }) => promise),
  )
}
