import { setTimeout } from "node:timers/promises"
import type { KeyInput, Page } from "puppeteer-core"
import { expect } from "vitest"
import { DOUBLE_PRESS_MS } from "../../../renderer/shell/kit/layers/stray-clicks.ts"
import { focusedName, scan, textsOf, waitForText } from "./keyboard.ts"

/** Somebody at the till who never touches the mouse, and looks at the screen only where a reply is awaited. */
export function cashierAt(page: Page) {
  const read = (selector: string) => textsOf(page, selector)

  const cashier = {
    /** The texts of whatever matches, as they are on screen. */
    read,
    sees: (text: string) => waitForText(page, text.replaceAll("$ ", "$\u00a0")),
    seesIn: (selector: string, texts: unknown[]) => expect.poll(() => read(selector)).toEqual(texts),
    isAt: (control: string) => expect.poll(() => focusedName(page)).toContain(control),
    isReady: () => cashier.isAt("Buscar producto"),
    type: (text: string) => page.keyboard.type(text),
    /** Loads the till anew, as it is when it opens. */
    async startAgain() {
      await page.reload()
      await page.waitForSelector(".product-card")
      await page.waitForSelector(".who")
      await cashier.isReady()
    },
    async press(...keys: KeyInput[]) {
      for (const key of keys) await page.keyboard.press(key)
    },
    async hold(modifier: KeyInput, key: KeyInput) {
      await page.keyboard.down(modifier)
      await page.keyboard.press(key)
      await page.keyboard.up(modifier)
    },
    async scan(...codes: string[]) {
      for (const code of codes) await scan(page, code)
    },
    /** Opens the configurator on the first product that matches. */
    async pick(text: string) {
      await cashier.type(text)
      await cashier.press("ArrowDown", "Enter")
    },
    async chooseCustomer(text: string) {
      await cashier.press("Control")
      await cashier.type(text)
      await page.waitForSelector(".picker-row")
      await cashier.press("Enter")
    },
    /** Looks at the checkout: an Enter that came sooner would accept nothing. */
    async seesCheckout() {
      await page.waitForSelector(".checkout")
      await setTimeout(DOUBLE_PRESS_MS)
    },
    /** Saves the cart and opens its checkout. */
    async goToCheckout() {
      await cashier.press("F4")
      await cashier.sees("Cobrar Pedido")
      await cashier.press("Enter")
      await cashier.seesCheckout()
    },
    /** Chooses what a confirmation offers, once it takes the key: not at once after a payment. */
    async choose(...keys: KeyInput[]) {
      await page.waitForSelector(".after [aria-current=true]")
      await cashier.press(...keys, "Enter")
    },
    /** Waits for a confirmation, and closes it. */
    async dismiss(message: string) {
      await cashier.sees(message)
      await cashier.press("Escape")
      await cashier.isReady()
    },
    /** Each line of the cart from the top: "2 Arroz $ 9.200". */
    lines: () =>
      page.$$eval(".cart-line", (lines) =>
        lines.map((line) =>
          [
            line.querySelector<HTMLInputElement>(".stepper input")!.value,
            line.querySelector("strong")!.textContent,
            line.querySelector("b")!.textContent,
          ]
            .join(" ")
            .replace(/\s/g, " "),
        ),
      ),
    hasInCart: (...lines: string[]) => expect.poll(cashier.lines).toEqual(lines),
  }
  return cashier
}

export type Cashier = ReturnType<typeof cashierAt>
