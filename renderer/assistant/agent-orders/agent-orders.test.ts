import type { Page } from "puppeteer-core"
import { beforeEach, expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { findBarriers } from "../../../tests/support/drivers/accessibility.ts"
import {
  activate,
  fill,
  fillDay,
  focusedName,
  pressEnter,
  tabTo,
  textOf,
  tryAgain,
  waitForText,
} from "../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"
import agentOrders from "../../../tests/support/stand-ins/cloud/features/agent-orders.ts"
import salesBot from "../../../tests/support/stand-ins/cloud/features/sales-bot.ts"

useTestDatabase()
const cloud = await startCloud()
// Without the sales bot feature the inbox would not be granted, and the tests would meet the "not
// available" state.
cloud.feature(salesBot).isEnabled = true
const { orders, add, place, amend } = cloud.feature(agentOrders)
beforeEach(() => void orders.splice(0))

const RICE = { product_id: 3, name: "ARROZ BLANCO", quantity: 2, unit_price: 4600 }
/**
 * The newest order comes first in the array: after addMany(3), orders[0] is "Cliente 3" with
 * P-1003 and orders.at(-1) is "Cliente 1" with P-1001.
 */
const addMany = (count: number) => {
  for (let number = 1; number <= count; number++) add([RICE], { customer_name: `Cliente ${number}` })
}
const INBOX = "/dashboard/reports/agent"

/**
 * A row's label is "customer, total, reference", so the part before the first comma is the
 * customer.
 */
const rowsOf = (page: Page) =>
  page.$$eval(".agent-orders .opens", (rows) => rows.map(({ ariaLabel }) => ariaLabel!.split(",")[0]))
/**
 * Joining the labels lets one comparison also prove that no second detail is on the page.
 */
const shownOrder = (page: Page) =>
  page.$$eval(".agent-order", (orders) => orders.map(({ ariaLabel }) => ariaLabel).join())
/**
 * Polls, because the detail changes only after a read or a render has finished.
 */
const isShown = (page: Page, reference: string) =>
  expect.poll(() => shownOrder(page)).toBe(`Pedido ${reference}`)
const asked = (path: string) => cloud.heard.filter(({ what }) => what === path)
/**
 * The query of the most recent list request, or undefined if there was none.
 */
const lastAsked = () => asked("GET /sales-agent-orders").at(-1)?.query

test("taking the only order of the last page leads back to the one before it", async () => {
  // One more than a page holds: at 25 a page, the second has a single order.
  addMany(26)
  await using screen = await openScreen(INBOX, { cloud })
  const { page } = screen
  await waitForText(page, "Página 1 de 2 · 26 pedidos")
  await isShown(page, "P-1026")
  // The keyboard goes from row to row, and stops at the ends.
  await tabTo(page, "Cliente 26")
  // From row 26, ArrowUp stays put, two ArrowDowns lead to 25 and 24, and the last ArrowUp returns
  // to 25.
  for (const key of ["ArrowUp", "ArrowDown", "ArrowDown", "ArrowUp"] as const) await page.keyboard.press(key)
  await isShown(page, "P-1025")
  expect(await focusedName(page)).toContain("Cliente 25")

  await activate(page, "Página siguiente")
  await isShown(page, "P-1001")
  // This leaves 25 pending orders, so page 2 no longer exists. The inbox has to fall back to page
  // 1 without showing an empty page as "all caught up".
  await activate(page, "Marcar como tomado")
  await isShown(page, "P-1026")
  expect(await textOf(page)).not.toMatch(/Página|Todo al día/)
  // The pressed button went away with its order, so focus has to arrive at the newly selected row.
  await expect.poll(() => focusedName(page)).toContain("Cliente 26")
  expect(orders.at(-1)).toMatchObject({ status: "taken", status_note: null })
})

test("an order is dismissed with its reason, which a failure leaves as it was", async () => {
  addMany(2)
  await using screen = await openScreen(INBOX, { cloud })
  const { page } = screen
  await isShown(page, "P-1002")
  await activate(page, "Descartar")
  await expect.poll(() => focusedName(page)).toContain("¿Por qué lo descartas?")
  // The trailing space is deliberate: the stored note is expected without it.
  await page.keyboard.type("Pedido duplicado ")
  // Escape closes the form and gives focus back to its button. Enter then opens it again, and the
  // reason is not typed a second time: the note stored at the end proves that it was kept.
  await page.keyboard.press("Escape")
  await expect.poll(() => focusedName(page)).toBe("Descartar")
  await page.keyboard.press("Enter")
  // The returned function ends the refusal.
  const mend = cloud.refuse("PATCH /sales-agent-orders/:id/status", 500, { success: false })
  await activate(page, "Descartar pedido")
  await waitForText(page, "No se pudo actualizar el pedido. Inténtalo de nuevo.")
  mend()

  // Nor does a list that can't be read again.
  await tabTo(page, "Actualizar")
  const mendList = cloud.refuse("GET /sales-agent-orders", 500, "Sin respaldo")
  await activate(page, "Actualizar")
  await waitForText(page, "No pudimos cargar los pedidos del agente. Sin respaldo")
  await isShown(page, "P-1002")
  await tryAgain(page, mendList)
  await page.waitForSelector("text/No pudimos cargar", { hidden: true })
  expect(await findBarriers(page, "dismissal")).toEqual([])
  await activate(page, "Descartar pedido")
  await isShown(page, "P-1001")
  // Newest first, so index 0 is P-1002, the order that was on screen.
  expect(orders[0]).toMatchObject({ status: "dismissed", status_note: "Pedido duplicado" })

  await activate(page, "Descartar")
  await page.keyboard.type("  ")
  await activate(page, "Descartar pedido")
  await waitForText(page, "Todo al día")
  // A reason of spaces alone counts as none, and the body then carries no note.
  expect(asked("PATCH /sales-agent-orders/1/status").at(-1)?.body).toEqual({ status: "dismissed" })
})

test("the filters ask for what they say, and for no half of it", async () => {
  addMany(3)
  // Marks P-1003 as taken, which leaves P-1002 as the first pending order.
  orders[0]!.status = "taken"
  await using screen = await openScreen(INBOX, { cloud })
  const { page } = screen
  await isShown(page, "P-1002")
  // An exact match, so a stray from, to or search would fail it.
  expect(lastAsked()).toEqual({ status: "pending", page: "1", limit: "25" })

  await tabTo(page, "Por tomar")
  // An arrow key moves the segmented control on to the taken orders.
  await page.keyboard.press("ArrowRight")
  await isShown(page, "P-1003")
  await fillDay(page, "Desde", "2020-01-01")
  await fillDay(page, "Hasta", "2020-01-31")
  await waitForText(page, "Ningún pedido coincide")
  await waitForText(page, "1 – 31 de enero de 2020")
  expect(lastAsked()).toMatchObject({ status: "taken", from: "2020-01-01", to: "2020-01-31" })
  // The two dates are filled one after the other, so there is a moment with only one set. No
  // request may carry one without the other.
  expect(
    asked("GET /sales-agent-orders").filter(({ query }) => Boolean(query.from) !== Boolean(query.to)),
  ).toEqual([])

  await page.click("text/Por tomar · 2")
  await isShown(page, "P-1002")
  await fill(page, "Buscar por cliente", " cliente 1 ")
  await isShown(page, "P-1001")
  // The dates filled in under the other status are not sent with the pending one, and the search
  // goes out without its outer spaces.
  expect(lastAsked()).toEqual({ status: "pending", search: "cliente 1", page: "1", limit: "25" })
})

test("an order that arrives is lit, and a click on its notice shows it", async () => {
  addMany(1)
  const notices: unknown[] = []
  await using screen = await openScreen(INBOX, {
    cloud,
    channels: { "notifications:show": (notice) => ({ shown: notices.push(notice) > 0 }) },
  })
  const { page } = screen
  await isShown(page, "P-1001")
  // The order must not be placed before the screen is connected, or its arrival could go unheard.
  await expect.poll(cloud.connected).toBe(1)
  const { id } = await place([RICE])
  await page.waitForSelector(".lit")
  expect(await rowsOf(page)).toEqual(["Lucía Gómez", "Cliente 1"])
  // The arrival heads the list but doesn't take the selection from the order being read.
  expect(await shownOrder(page)).toBe("Pedido P-1001")
  await page.waitForSelector(".lit", { hidden: true })
  expect(notices).toMatchObject([{ title: "Nuevo pedido del agente", route: `${INBOX}?order=${id}` }])
  // Whoever looks at the list needs no other notice.
  expect(await page.$(".arrival")).toBeNull()

  await screen.tell("notifications:navigate", `${INBOX}?order=${id}`)
  await isShown(page, "P-1002")
  // The order's id is gone from the address once it has been followed.
  expect(page.url()).toMatch(/agent$/)
  // The inbox changes to all statuses, so the order can be found whatever became of it.
  await expect.poll(lastAsked).toMatchObject({ status: "all" })

  await amend(id, "cancelled", { status: "dismissed", cancelled_by_customer: true })
  await waitForText(page, "Cancelado por el cliente")
  await activate(page, "Devolver a por tomar")
  // Dismissing is offered for pending orders only, so finding this button proves that the return
  // went through.
  await activate(page, "Descartar")

  // One of which the open list has not heard: another customer's order must not come in its place.
  const unheard = add([RICE])
  await screen.tell("notifications:navigate", `${INBOX}?order=${unheard.id}`)
  await isShown(page, "P-1003")
})

test("a till opens once however often it is asked for; one that does not says why, unless that has been said", async () => {
  addMany(1)
  let message = "Llevar un pedido del agente al POS solo está disponible en el POS de tienda."
  // Holds back the till's answer, so the second press falls while the first opening is still
  // running.
  const answer = Promise.withResolvers<void>()
  await using screen = await openScreen(INBOX, {
    cloud,
    channels: { "pos:open-window": () => answer.promise.then(() => ({ success: false, message })) },
  })
  const { page } = screen
  await activate(page, "Llevar al POS")
  await pressEnter(page)
  answer.resolve()
  await page.waitForSelector(`.agent-order ::-p-text(${message})`)
  // The channel reads this variable when it answers, so the next attempt gets the new message.
  message = "Max windows reached"
  await activate(page, "Llevar al POS")
  // Waits until the focused tool is no longer busy, which means the second attempt has ended;
  // checking sooner would prove nothing about its message.
  await page.waitForSelector(".order-tools :focus:not([aria-busy])")
  // Three presses, two requests: the one made during the first opening was dropped.
  expect(screen.asked.filter(({ what }) => what === "pos:open-window")).toHaveLength(2)
  expect(await textOf(page)).not.toContain("Max windows")
})

test("whoever does not look after the orders is told so, and a local shop asks no cloud", async () => {
  await using seller = await openScreen(INBOX, { cloud, as: "vendedor" })
  await waitForText(seller.page, "Informe no disponible")
  await using local = await openScreen(INBOX)
  await waitForText(local.page, "Informe no disponible")
  // Without a cloud, neither the bot's access nor the agent's orders may be asked for.
  expect(local.asked.filter(({ what }) => /sales-(bot|agent)/.test(what))).toEqual([])

  // A failed access check is a different case from a refusal: the owner gets the error and a
  // retry, which leads into the inbox once the cloud answers.
  const mend = cloud.refuse("GET /sales-bot/access", 500, "Sin respaldo")
  await using owner = await openScreen(INBOX, { cloud })
  await waitForText(owner.page, "No pudimos cargar los pedidos del agente. Sin respaldo")
  await tryAgain(owner.page, mend)
  await waitForText(owner.page, "Todo al día")
})
