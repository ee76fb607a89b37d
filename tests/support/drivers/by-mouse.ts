import { setTimeout as wait } from "node:timers/promises"
import type { ElementHandle, Page } from "puppeteer-core"
import { expect } from "vitest"
import type { Application } from "./application.ts"
import { waitForText } from "./keyboard.ts"

// Somebody who works by mouse, and finds each thing by what stands on it.

/** What looks as if it could be clicked. */
const CONTROLS = "button, a, label, tbody tr, [role=option], [role^=menuitem], [role=listitem]"

export async function find(
  page: Page,
  name: string,
  controls = CONTROLS,
): Promise<ElementHandle<HTMLElement>> {
  await page.bringToFront()
  const found = await page
    .waitForFunction(
      (controls, name) => {
        const nameOf = (control: HTMLElement) =>
          // biome-ignore lint/performance/useDomNodeTextContent: textContent would join a name and its remark
          (control.ariaLabel ?? control.innerText).replace(/\s+/g, " ").trim()
        const isInReach = (control: HTMLElement) => {
          const { x, y, width, height } = control.getBoundingClientRect()
          const onTop = document.elementFromPoint(x + width / 2, y + height / 2)
          return !control.matches(":disabled, [inert] *") && width > 0 && (!onTop || control.contains(onTop))
        }
        const named = [...document.querySelectorAll<HTMLElement>(controls)].filter(
          (control) => nameOf(control).includes(name) && isInReach(control),
        )
        return named.find((control) => nameOf(control) === name) ?? named[0]
      },
      { polling: 50 },
      controls,
      name,
    )
    .catch((cause) => {
      throw new Error(`Nothing to click says "${name}"`, { cause })
    })
  return found as ElementHandle<HTMLElement>
}

/** Once it stands still: a dialog is still moving when its first words can be read. */
export const click = async (page: Page, name: string) => (await find(page, name)).asLocator().click()

/** Types into the field that has this name above it, or in it. */
export async function write(page: Page, name: string, text: string): Promise<void> {
  const named = await find(page, name, "label, input")
  const field = await named.evaluateHandle((named) => (named as HTMLLabelElement).control ?? named)
  await (field as ElementHandle<HTMLElement>).asLocator().click()
  await page.keyboard.type(text)
}

/** What the screen says in place of the pattern's group. */
export async function read(page: Page, pattern: RegExp): Promise<string> {
  // biome-ignore lint/performance/useDomNodeTextContent: only what is drawn can be read
  const find = async () => pattern.exec(await page.evaluate(() => document.body.innerText))?.[1]
  await expect.poll(find, { message: `the screen says ${pattern}` }).toBeTruthy()
  return (await find())!
}

/** A question that has just come up takes no answer from whoever can't have read it. */
export async function readQuestion(page: Page, question: string): Promise<void> {
  await waitForText(page, question)
  await wait(500)
}

/** An empty list says which button makes its first entry. */
export const makeFirst = async (page: Page) => click(page, await read(page, /con el botón "(.+?)"/))

/** Takes the way through the menu that the screen names: "Tesorería → Bancos". */
export const followIn =
  (shop: Application) =>
  async (page: Page, way = /(\p{Lu}\p{L}+ → \p{Lu}\p{L}+)/u): Promise<Page> => {
    const [group, entry] = (await read(page, way)).split(" → ")
    const dashboard = await shop.window("/dashboard")
    if (!(await dashboard.$(`.rail-row[aria-expanded=true]::-p-text(${group})`)))
      await click(dashboard, group!)
    if (entry) await click(dashboard, entry)
    return dashboard
  }

export const answer = async (page: Page, button: "OK" | "Sí") =>
  (await page.waitForSelector(`::-p-aria(${button}[role="button"])`))!.click()
