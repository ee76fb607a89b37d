import { setTimeout as pause } from "node:timers/promises"
import type { Page } from "puppeteer-core"
import { expect, test } from "vitest"
import { useTestDatabase } from "../../../../tests/support/database.ts"
import { fill, pressEnter, waitForText } from "../../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../../tests/support/drivers/screen.ts"
import { startCloud } from "../../../../tests/support/stand-ins/cloud/cloud.ts"
import assistant, { say } from "../../../../tests/support/stand-ins/cloud/features/assistant.ts"

useTestDatabase()
const cloud = await startCloud()
const service = cloud.feature(assistant)
service.isEnabled = true
service.credits.remaining = 1000

const PIECES = 20

const ask = async (page: Page, question: string) => {
  await fill(page, "Mensaje para Ixel", question)
  await pressEnter(page)
}

/** Each piece comes in a frame of its own. */
function* inPieces(name: string, begin: Promise<void>) {
  yield say(`Empieza ${name}:`)
  yield begin
  for (let piece = 0; piece < PIECES; piece++) {
    yield pause(50)
    yield say(` ${piece}`)
  }
  yield say(` y termina ${name}.`)
  yield new Promise(() => {})
}

/** How many calls of the screens' functions an answer takes to grow: the same on any machine, busy or not. */
async function callsToGrow(page: Page, name: string): Promise<number> {
  const begin = Promise.withResolvers<void>()
  service.answers.push(inPieces(name, begin.promise))
  await ask(page, "¿Cómo vamos?")
  await waitForText(page, `Empieza ${name}:`)
  const session = await page.createCDPSession()
  await session.send("Profiler.enable")
  await session.send("Profiler.startPreciseCoverage", { callCount: true })
  begin.resolve()
  await waitForText(page, `y termina ${name}.`)
  const { result } = await session.send("Profiler.takePreciseCoverage")
  await session.detach()
  await page.click('[aria-label="Detener la respuesta"]')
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
  for (let asked = 1; asked < 50; asked++) {
    service.answers.push([say(`**Respuesta** ${asked}.`)])
    await ask(page, `Pregunta ${asked}`)
    await page.waitForSelector(`.answer:last-child footer ::-p-text(Copiar)`)
  }
  expect(await page.$$eval(".messages > *", (messages) => messages.length)).toBe(100)
  const inLongChat = await callsToGrow(page, "el chat largo")
  expect(inLongChat / inNewChat).toBeLessThan(2)
})
