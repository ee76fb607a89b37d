import { setTimeout } from "node:timers/promises"
import type { KeyInput, Page } from "puppeteer-core"
import { expect } from "vitest"
import { PATIENCE_MS } from "../patience.ts"

/** What a person would call the control that has the focus: its label, or the words on it. */
export const focusedName = (page: Page) =>
  page.evaluate(() => {
    const control = document.activeElement as HTMLInputElement
    // These hold the controls, and their words.
    if (control.matches("body, [role=dialog], [role=alertdialog], [role=menu], [role=listbox]")) return ""
    return (control.ariaLabel ?? control.labels?.[0]?.textContent ?? control.textContent).trim()
  })

/** Presses Tab until the control whose name holds the text has the focus; fails where the keyboard can't get there. */
export async function tabTo(page: Page, name: string): Promise<void> {
  await expect.poll(() => page.evaluate(() => document.body.innerHTML)).toContain(name)
  // Tab passes over a control that still waits for its entries, and comes round to it again.
  for (const end = Date.now() + PATIENCE_MS; Date.now() < end; ) {
    if ((await focusedName(page)).includes(name)) return
    await page.keyboard.press("Tab")
  }
  throw new Error(`Tab does not reach "${name}"`)
}

/** A key that may close the window before it is up again. */
export const pressLast = (page: Page, key: "Enter" | "Escape") =>
  page.keyboard.press(key).catch((error: Error) => {
    if (!/closed|detached/i.test(error.message)) throw error
  })

export const pressEnter = (page: Page) => pressLast(page, "Enter")

export async function activate(page: Page, name: string): Promise<void> {
  await tabTo(page, name)
  // A button that is busy keeps the focus, but takes no key.
  await page.waitForFunction(() => !document.activeElement?.matches(".btn[aria-disabled=true]"))
  await pressEnter(page)
}

/**
 * Presses "Reintentar" of a read that failed, and lets it succeed only then: on its way round the page Tab leaves the
 * window, which reads again by itself when it has the focus back, and takes the notice away.
 */
export async function tryAgain(page: Page, mend: () => void): Promise<void> {
  await tabTo(page, "Reintentar")
  mend()
  await pressEnter(page)
}

/** Quick hands: a key every 30 ms, without a look at the screen. */
export async function hurry(page: Page, ...keys: string[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key as KeyInput, { delay: 15 }).then(() => setTimeout(15))
}

/** What the field holds, for the next key to replace. */
export const selectAll = (page: Page) =>
  page.evaluate(() => (document.activeElement as HTMLInputElement).select())

/** Replaces what the field holds. */
export async function fill(page: Page, label: string, text: string): Promise<void> {
  await tabTo(page, label)
  await selectAll(page)
  await page.keyboard.press("Backspace")
  if (text) await page.keyboard.sendCharacter(text)
}

/** Types a day, given as "2025-03-10", into a date field, day first as a Colombian does. */
export async function fillDay(page: Page, label: string, text: string): Promise<void> {
  await tabTo(page, label)
  const [year, month, day] = text.split("-")
  // The field may have had the focus already, on a later part.
  for (const key of ["ArrowLeft", "ArrowLeft"] as const) await page.keyboard.press(key)
  await page.keyboard.type(`${day}${month}${year}`)
}

/** Picks the first match of a search in a list with a search field; without a match, its entry that creates. */
export async function choose(page: Page, label: string, search: string): Promise<void> {
  await tabTo(page, label)
  // After a choice Enter goes on with the form.
  await page.keyboard.press("Space")
  await page.waitForSelector(".combobox-list input:focus")
  await page.keyboard.type(search)
  await page.waitForSelector(".combobox-list [data-highlighted]")
  await pressEnter(page)
  await page.waitForSelector(".combobox-list", { hidden: true })
}

/** Picks the entry with this text in a plain list. */
export async function pick(page: Page, label: string, entry: string): Promise<void> {
  await activate(page, label)
  await page.waitForSelector(".select-list :focus, .select-list:focus")
  await (await page.waitForSelector(
    `.select-list [role=option]::-p-text(${JSON.stringify(entry)})`,
  ))!.evaluate((text) => text.closest<HTMLElement>("[role=option]")!.focus())
  await pressEnter(page)
  await page.waitForSelector(".select-list", { hidden: true })
  await expect.poll(() => focusedName(page)).toContain(label)
}

export const dialogCloses = (page: Page) => page.waitForSelector(".dialog", { hidden: true })

interface Press {
  key: string
  at: number
  heldFor: number
}

/** Keys that write nothing are known to the browser by these. */
const CODES: Partial<Record<string, number>> = { Enter: 13, ArrowDown: 40 }

const eventsOf = (presses: Press[]) =>
  presses
    .flatMap(({ key, at, heldFor }) => [
      { key, at, type: "keyDown" as const, text: key.length === 1 ? key : key === "Enter" ? "\r" : "" },
      { key, at: at + heldFor, type: "keyUp" as const },
    ])
    .sort((one, other) => one.at - other.at)

/** Presses keys that carry times of their own, in ms: a busy machine neither slows nor hurries them. */
async function pressAt(page: Page, presses: Press[]): Promise<void> {
  const events = eventsOf(presses)
  // The last one now, so that no later key of a test seems to come before it.
  const start = Date.now() - events.at(-1)!.at
  const session = await page.createCDPSession()
  for (const { at, ...event } of events) {
    const timestamp = (start + at) / 1000
    await session.send("Input.dispatchKeyEvent", {
      ...event,
      timestamp,
      windowsVirtualKeyCode: CODES[event.key] ?? 0,
    })
  }
  await session.detach()
}

const burst = (code: string, start = 0, gap = 1): Press[] =>
  [...code, "Enter"].map((key, index) => ({ key, at: start + index * gap, heldFor: gap / 2 }))

/** A scanner's burst and its Enter. */
export const scan = (page: Page, code: string): Promise<void> => pressAt(page, burst(code))

const paced = (pace: number, keys: string[]): Press[] =>
  keys.map((key, index) => ({ key, at: index * pace, heldFor: 70 }))

/** Presses a key every `pace` ms. */
export const typeAt = (page: Page, pace: number, ...keys: string[]): Promise<void> =>
  pressAt(page, paced(pace, keys))

/** The same by the clock: the hand goes on, however many keys the window is behind. */
export async function typeAhead(page: Page, pace: number, ...keys: string[]): Promise<void> {
  const session = await page.createCDPSession()
  const start = performance.now()
  const taken: Promise<unknown>[] = []
  for (const { at, ...event } of eventsOf(paced(pace, keys))) {
    await setTimeout(Math.max(0, start + at - performance.now()))
    const windowsVirtualKeyCode = CODES[event.key] ?? 0
    taken.push(session.send("Input.dispatchKeyEvent", { ...event, windowsVirtualKeyCode }))
  }
  await Promise.all(taken)
  await session.detach()
}

/** Somebody types a key every 95 ms, and so long after the last one went down the scanner beside them begins. */
export function scanWhileTyping(page: Page, typed: string, code: string, pause: number): Promise<void> {
  const keys = [...typed].map((key, index) => ({ key, at: index * 95, heldFor: 70 }))
  return pressAt(page, [...keys, ...burst(code, keys.at(-1)!.at + pause, 8)])
}

export const textOf = (page: Page) => page.evaluate(() => document.body.textContent)

/** The text of each element that matches, as it is drawn: cells, and a label and its figure, stay apart. */
export const textsOf = (page: Page, selector: string): Promise<string[]> =>
  page.$$eval(selector, (found) =>
    // biome-ignore lint/performance/useDomNodeTextContent: textContent would join them
    found.map((each) => (each as HTMLElement).innerText.replace(/\s+/g, " ").trim()),
  )

export const waitForText = (page: Page, text: string) => expect.poll(() => textOf(page)).toContain(text)

/** Waits for the application's message box, answers it with Enter, and tells what it said: "Title: message". */
export async function dismissMessageBox(page: Page): Promise<string> {
  const box = await page.waitForSelector('::-p-aria([role="alertdialog"])')
  const text = await box!.evaluate((box) =>
    [...box.querySelectorAll("h2, p")].map((part) => part.textContent),
  )
  // A moment after the key that raised it, so that a double press answers nothing.
  await expect
    .poll(() => box!.evaluate((box) => (box.getRootNode() as Document).activeElement?.localName))
    .toBe("button")
  await pressEnter(page)
  return text.join(": ")
}
