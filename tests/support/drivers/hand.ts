import { setTimeout as wait } from "node:timers/promises"
import type { ElementHandle, Page, Protocol } from "puppeteer-core"

/** The middle of the element, once it stands still: a finger is no quicker than a dialog that opens. */
async function placeOf(element: ElementHandle) {
  await element.scrollIntoView()
  // On a busy machine a dialog stands where it begins for longer than one look takes.
  await element.evaluate((element) => {
    const moves = document.getAnimations().filter(({ effect }) => {
      const isEndless = effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY
      return !isEndless && (effect as KeyframeEffect).target?.contains(element)
    })
    return Promise.allSettled(moves.map(({ finished }) => finished)).then(() => {})
  })
  for (let before = ""; ; await wait(50)) {
    const { x, y, width, height } = (await element.boundingBox())!
    const place = JSON.stringify([x, y, width, height])
    if (place === before) return { x: x + width / 2, y: y + height / 2 }
    before = place
  }
}

/** Somebody without mouse and keyboard, at a window on a touch screen. What is typed comes from the system's keys. */
export async function touch(page: Page) {
  // Puppeteer's own way would load the window anew.
  const session = await page.createCDPSession()
  await session.send("Emulation.setTouchEmulationEnabled", { enabled: true })
  const find = async (what: string) => (await page.waitForSelector(what, { visible: true }))!
  const hand = {
    /** Where the thing is now, for a tap that comes too late. */
    placeOf: async (what: string) => placeOf(await find(what)),
    tapAt: ({ x, y }: { x: number; y: number }) => page.touchscreen.tap(x, y),
    /** Taps what a selector finds, one after the other, with the time that a hand takes from one to the next. */
    async tap(...things: string[]) {
      for (const thing of things) await hand.tapAt(await hand.placeOf(thing))
    },
    /** Taps so quickly that nothing can come between, however slow this machine is. */
    tapAtOnce: (...places: { x: number; y: number }[]) =>
      page.evaluate(async (places) => {
        const tap = { bubbles: true, cancelable: true, detail: 1 }
        for (const { x, y } of places) {
          document.elementFromPoint(x, y)!.dispatchEvent(new MouseEvent("click", tap))
          // What the tap has changed is drawn by then.
          await Promise.resolve()
        }
      }, places),
    /** Two fingers that part in the middle of the window. */
    async pinch() {
      const fingersAt = (apart: number) => [-1, 1].map((side, id) => ({ x: 680 + side * apart, y: 380, id }))
      const move = (
        type: "touchStart" | "touchMove" | "touchEnd",
        touchPoints: Protocol.Input.TouchPoint[],
      ) => session.send("Input.dispatchTouchEvent", { type, touchPoints })
      await move("touchStart", fingersAt(10))
      for (let apart = 20; apart <= 300; apart += 20) await move("touchMove", fingersAt(apart))
      await move("touchEnd", [])
    },
  }
  return hand
}
