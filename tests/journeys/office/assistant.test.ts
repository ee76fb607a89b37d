import { join } from "node:path"
import { expect, test } from "vitest"
import type { TicketHeading } from "../../../common/sales/ticket-view.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import {
  activate,
  fill,
  focusedName,
  pressEnter,
  textOf,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { addCustomer } from "../../support/fixtures/shop.ts"
import { PASSWORD, USERNAMES } from "../../support/fixtures/shop-people.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import { CUT } from "../../support/stand-ins/cloud/event-stream.ts"
import assistant, { say } from "../../support/stand-ins/cloud/features/assistant.ts"

// The owner asks about the business in plain words, and has an order made.

useTestDatabase()
const cloud = await startCloud()
const service = cloud.feature(assistant)
service.isEnabled = true
const shop = useApplication({ cloud })
const owner = callerAt(cloud, "owner")

/** As the slowest of networks brings it: each letter by itself. */
const byLetters = (text: string) => [...`event: delta\ndata: ${JSON.stringify({ text })}\n\n`]

/**
 * Markup that would change the page's title if it ran, a link with a script for its target beside
 * an ordinary one, and thousands of nested quotes and unclosed bold marks to strain the renderer.
 */
const HOSTILE = `<img src=x onerror="document.title='tomado'"> <script>document.title = "tomado"</script>
[Ver factura](javascript:document.title='tomado') y [tu tienda](https://ellaurel.example)

${">".repeat(3000)} ${"**".repeat(3000)}`

test("an answer that breaks off keeps what had arrived, and its question is asked again with its file", async () => {
  const page = await shop.window("/dashboard")
  await activate(page, "Abrir el asistente Ixel")
  await waitForText(page, "Hola, Marcela")
  const photo = join(shop.folder, "factura.png") as `${string}.png`
  await page.screenshot({ path: photo, clip: { x: 0, y: 0, width: 300, height: 200 } })
  await (await page.waitForSelector('input[type="file"]'))!.uploadFile(photo)
  await page.waitForSelector('[aria-label="Adjunto factura.png"].done img')

  // Holds the stream open after the last letter. Without it the connection could break before the
  // page had shown the partial text that the test wants to see kept.
  const cut = Promise.withResolvers<void>()
  service.answers.push([...byLetters("Son **$ 12"), cut.promise, CUT], [say(HOSTILE)])
  await expect.poll(() => focusedName(page)).toBe("Mensaje para Ixel")
  await page.keyboard.type("¿Cuánto vale")
  // Shift+Enter breaks the line within the message and the plain Enter below sends it, hence the
  // `\n` in the question expected later.
  await page.keyboard.down("Shift")
  await page.keyboard.press("Enter")
  await page.keyboard.up("Shift")
  await page.keyboard.type("esta factura?")
  await pressEnter(page)
  await waitForText(page, "Son **$ 12")
  cut.resolve()
  await waitForText(page, "Se perdió la conexión mientras se generaba la respuesta.")
  expect(await textOf(page)).toContain("Son **$ 12")

  await activate(page, "Reintentar")
  await waitForText(page, "Ver factura")
  expect(await focusedName(page)).toBe("Mensaje para Ixel")
  const attachment_ids = service.attachments.map(({ id }) => id)
  const question = { role: "user", content: "¿Cuánto vale\nesta factura?", attachment_ids }
  // Two requests with one and the same question: the retry sends neither the broken answer nor a
  // second copy of the question, and the attachment keeps its id.
  expect(service.asked).toEqual([[question], [question]])
  // One link is left of the two, as the one with the script has not become an anchor. `href` reads
  // back as a normalised URL, hence the slash at the end.
  expect(await page.$$eval(".answer a", (links) => links.map((link) => link.href))).toEqual([
    "https://ellaurel.example/",
  ])
  expect(await page.$(".answer img, .answer script")).toBeNull()
  expect(await page.title()).not.toBe("tomado")
})

test("an order is previewed, made at a word, and opens from its card", async () => {
  await addCustomer()
  const prices = [{ sale_price: 2000, profit: 1000, margin: 50 }]
  await owner("POST /inventory", { name: "Café", cost: 1000, stock: 9, product_type: "SIMPLE", prices })
  const page = await shop.window("/dashboard/ai")
  const ask = async (question: string) => {
    await fill(page, "Mensaje para Ixel", question)
    // The second question follows soon after the first, so each waits until the button can send
    // again.
    await page.waitForSelector('[aria-label="Enviar (Enter)"]:enabled')
    await pressEnter(page)
  }
  await ask("Véndele dos cafés a Marta")
  await page.waitForSelector(".action-card ::-p-text(Por confirmar)")
  // The card is a preview: until the owner agrees, the cloud holds no sale.
  expect(await owner("GET /sales")).toEqual([])

  await ask("sí")
  await page.waitForSelector(".action-card ::-p-text(Confirmada)")
  await waitForText(page, "por cobrar en Tickets del POS")
  const [sale] = await owner<TicketHeading[]>("GET /sales")
  // Two coffees at 2000 make 4000.
  expect(sale).toMatchObject({ total: 4000, customerName: "Marta Gil" })
  await page.waitForSelector('[aria-label="Enviar (Enter)"]')
  expect(await findBarriers(page, "assistant-order")).toEqual([])

  await activate(page, sale!.ticketNumber)
  await page.waitForSelector(".viewer-dialog ::-p-text(Marta Gil)")
  await page.keyboard.press("Escape")
  await page.waitForSelector(".dialog", { hidden: true })
})

test("the conversation outlives the window's page, and is nobody else's", async () => {
  const page = await shop.window("/dashboard/ai")
  // Marks where the requests so far end, so that just those after the reload are searched for a
  // new greeting.
  const before = cloud.heard.length
  await page.reload()
  await waitForText(page, "Pedido")
  await page.waitForSelector(".action-card ::-p-text(Confirmada)")
  // One question from the first test, whose retry added none to the page, and two from the second.
  expect(await page.$$eval(".question", (questions) => questions.length)).toBe(3)
  expect(cloud.heard.slice(before).map(({ what }) => what)).not.toContain("GET /ai/greeting")

  await activate(page, "Marcela")
  await activate(page, "Cerrar sesión")
  const entry = await shop.window("/login")
  await fill(entry, "Usuario", USERNAMES.administrador)
  await fill(entry, "Contraseña", PASSWORD)
  await pressEnter(entry)
  // Another user signs in to the same application, so whatever the first one's conversation had
  // left on this machine would show up here.
  const next = await shop.goTo("/dashboard/ai")
  await waitForText(next, "Hola, Diana")
  expect(await textOf(next)).not.toContain("Marta")
})
