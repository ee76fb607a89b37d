import type { Page } from "puppeteer-core"
import { expect, test } from "vitest"
import { useTestDatabase } from "../../../../tests/support/database.ts"
import {
  activate,
  fill,
  focusedName,
  pressEnter,
  waitForText,
} from "../../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../../tests/support/drivers/screen.ts"
import { salePreview } from "../../../../tests/support/fixtures/assistant-cards.ts"
import { startCloud } from "../../../../tests/support/stand-ins/cloud/cloud.ts"
import assistant, { say, show } from "../../../../tests/support/stand-ins/cloud/features/assistant.ts"

useTestDatabase()
/**
 * One service for the whole file, so a test has to queue as many answers as it asks questions.
 */
const cloud = await startCloud()
const service = cloud.feature(assistant)
service.isEnabled = true
// The first test alone asks 51 questions, so the credits must not run out midway.
service.credits.remaining = 1000

const PIECES = 20

const ask = async (page: Page, question: string) => {
  await fill(page, "Mensaje para Ixel", question)
  await pressEnter(page)
}

/** Each piece comes once the last one is in sight: on a busy machine several would be drawn at once. */
function* inPieces(page: Page, name: string, begin: Promise<void>) {
  yield say(`Empieza ${name}:`)
  // Holds the pieces back until the profiler is counting, so the cost of sending the question
  // stays out of the sum.
  yield begin
  for (let piece = 0; piece < PIECES; piece++) {
    const text = `pieza ${piece} de ${name}`
    yield say(` ${text}`)
    yield page.waitForFunction((text) => document.body.textContent.includes(text), {}, text)
  }
  yield say(` y termina ${name}.`)
  // Keeps the answer open after its last piece, so the work of closing it isn't counted either.
  yield new Promise(() => {})
}

/** How many calls of the screens' functions an answer takes to grow: the same on any machine, busy or not. */
async function callsToGrow(page: Page, name: string): Promise<number> {
  const begin = Promise.withResolvers<void>()
  service.answers.push(inPieces(page, name, begin.promise))
  await ask(page, "¿Cómo vamos?")
  await waitForText(page, `Empieza ${name}:`)
  const session = await page.createCDPSession()
  await session.send("Profiler.enable")
  // Without callCount the profiler reports whether a function ran, not how many times.
  await session.send("Profiler.startPreciseCoverage", { callCount: true })
  // Must come after the coverage has started, or the first pieces would go uncounted.
  begin.resolve()
  await waitForText(page, `y termina ${name}.`)
  const { result } = await session.send("Profiler.takePreciseCoverage")
  await session.detach()
  // The answer never ends by itself, and the next question needs it out of the way.
  await page.click('[aria-label="Detener la respuesta"]')
  // Keeps the scripts served to the page and leaves out those that the test injects. The first
  // range of a function spans all of it, so its count is the number of calls.
  return result
    .filter(({ url }) => url.startsWith("http"))
    .flatMap(({ functions }) => functions.map(({ ranges }) => ranges[0]!.count))
    .reduce((sum, count) => sum + count, 0)
}

test("a piece of an answer costs a chat of 100 messages at most twice what it costs a new one", async () => {
  await using screen = await openScreen("/dashboard/ai", { cloud })
  const { page } = screen
  await waitForText(page, "Hola, Marcela")
  const inNewChat = await callsToGrow(page, "el chat nuevo")
  // The measured question and its answer make 2 messages, and these 49 rounds add 98, which gives
  // the 100 checked below.
  for (let asked = 1; asked < 50; asked++) {
    service.answers.push([say(`**Respuesta** ${asked}.`)])
    await ask(page, `Pregunta ${asked}`)
    // The footer appears once the answer has ended, so the next question is not sent while this
    // one still streams.
    await page.waitForSelector(`.answer:last-child footer ::-p-text(Copiar)`)
  }
  expect(await page.$$eval(".messages > *", (messages) => messages.length)).toBe(100)
  const inLongChat = await callsToGrow(page, "el chat largo")
  expect(inLongChat / inNewChat).toBeLessThan(2)
})

test("a question just sent is in view, and so is the preview that waits for a sí", async () => {
  await using screen = await openScreen("/dashboard/ai", { cloud })
  const { page } = screen
  await waitForText(page, "Hola, Marcela")
  const isInView = async (selector: string) =>
    (await page.waitForSelector(selector))!.isIntersectingViewport({ threshold: 0.9 })

  // One answer for each question below: a text long enough to scroll, a card without text, and one
  // that stays at the typing dots.
  service.answers.push([say("Una línea.\n\n".repeat(60))], [show(salePreview)], [new Promise(() => {})])
  await ask(page, "Cuéntame todo")
  await page.waitForSelector(".answer footer")
  // Scrolling up lets go of the end, as the button that leads back there shows. Sending must then
  // bring the end into view again.
  await page.$eval(".chat-body", (list) => list.scrollTo(0, 0))
  await page.waitForSelector(".to-end")
  await ask(page, "Véndele dos cafés a La Esperanza")
  await expect.poll(() => isInView(".action-card > footer")).toBe(true)
  // Neither the answer before it nor its own has a text.
  await page.waitForSelector('[aria-label="Enviar (Enter)"]')
  await ask(page, "Que sean tres")
  await expect.poll(() => isInView(".messages > :last-child .typing")).toBe(true)

  // Its button can hold the focus no longer.
  await activate(page, "Nueva conversación")
  await waitForText(page, "Hola, Marcela")
  expect(await focusedName(page)).toBe("Mensaje para Ixel")
})

test("a growing answer has one caret, at its end, and a wide table scrolls within it", async () => {
  await using screen = await openScreen("/dashboard/ai", { cloud })
  const { page } = screen
  await waitForText(page, "Hola, Marcela")
  // Header, separator and value rows of 14 columns each, wide enough to overflow the chat.
  const table = ["Una columna bien larga", "---", "valor"].map((cell) => `| ${`${cell} | `.repeat(14)}`)
  // Ends with a list inside a quote, so the caret has to find the last line through nested blocks,
  // past the earlier list, quote and table.
  const answer = ["- uno\n- dos", "> cita", table.join("\n"), "> - Esto es todo."].join("\n\n")
  service.answers.push([say(answer), new Promise(() => {})])
  await ask(page, "¿Cómo vamos?")
  await waitForText(page, "Esto es todo.")
  // The caret is drawn with ::after, so the parts whose ::after has content are those that show
  // one.
  const carets = await page.$$eval(".growing *", (parts) =>
    parts
      .filter((part) => getComputedStyle(part, "::after").content !== "none")
      .map((part) => part.textContent),
  )
  expect(carets).toEqual(["Esto es todo."])
  // The frame's content is wider than the frame itself, so the table scrolls there and doesn't
  // widen the page.
  const [inside, whole] = await page.$eval(".table-frame", (frame) => [frame.clientWidth, frame.scrollWidth])
  expect(whole).toBeGreaterThan(inside!)
})
