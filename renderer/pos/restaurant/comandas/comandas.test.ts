import { setTimeout as wait } from "node:timers/promises"
import type { Page } from "puppeteer-core"
import { afterAll, beforeAll, expect, test } from "vitest"
import { businessToday, dayOf, daysBefore, startOfDay } from "../../../../common/business-day.ts"
import type { OrderItem } from "../../../../common/sales/orders.ts"
import { getDataSource } from "../../../../main/database/data-source.ts"
import { useTestDatabase } from "../../../../tests/support/database.ts"
import { findBarriers } from "../../../../tests/support/drivers/accessibility.ts"
import {
  activate,
  fillDay,
  focusedName,
  tabTo,
  textOf,
  tryAgain,
  waitForText,
} from "../../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../../tests/support/drivers/screen.ts"
import { addProduct, cart, item } from "../../../../tests/support/fixtures/shop.ts"
import { addShopPeople } from "../../../../tests/support/fixtures/shop-people.ts"
import { callerAt } from "../../../../tests/support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../../../tests/support/stand-ins/cloud/cloud.ts"
import restaurant from "../../../../tests/support/stand-ins/cloud/features/restaurant.ts"

useTestDatabase()
const cloud = await startCloud({ posMode: "restaurant" })
const owner = callerAt(cloud, "owner")

let screen: Awaited<ReturnType<typeof openScreen>>
let page: Page
let soup: number
/**
 * The open orders that the tests share. The first one placed has the table and the note; a test
 * that voids one must put another in its place.
 */
const ids: number[] = []

beforeAll(async () => {
  await addShopPeople()
  soup = await addProduct({ name: "Sopa del día" })
  const { addSalon, addTable } = cloud.feature(restaurant)
  const hall = addSalon("Terraza")
  const table = addTable({ name: "Mesa 1", seats: 4 }, hall)
  ids.push(await order({ note: "Sin cebolla" }, { table_id: table.id, salon_id: hall.id }))
  // The arguments are awaited one after the other, so the orders are created in a known sequence
  // and the board can list them oldest first.
  ids.push(await order(), await order())
  screen = await openScreen("/comandas", { cloud })
  page = screen.page
})
afterAll(() => screen[Symbol.asyncDispose]())

/**
 * Places an order of two soups and gives its id; line overrides fields of that one item, and table
 * those of the sale. The setup above may call it although it is declared later, because the hook
 * runs after the module has been evaluated.
 */
const order = async (line: object = {}, table: object = {}) => {
  const body = cart([{ ...item(soup, 2), ...line }], table)
  return (await owner<{ invoice_id: number }>("POST /sales", body)).invoice_id
}

/** What the board's first list shows of each order. */
const board = () =>
  page.$$eval(".board[aria-label^=Pedidos] > li", (rows) =>
    rows.map((row) => [".position", "strong"].map((part) => row.querySelector(part)!.textContent).join(" ")),
  )

/**
 * Every dish is the same product under another name, so the board can tell them apart only by what
 * the order line says.
 */
const dish = (name: string, quantity = 1) => ({ ...item(soup, quantity), name }) as OrderItem
const dishesOf = (list: string) =>
  page.$$eval(`.board[aria-label="${list}"] li li`, (lines) => lines.map(({ textContent }) => textContent))
const dishes = () => dishesOf("Pedidos en preparación")
/**
 * Hides the order at the top, whichever it is, by keyboard. It doesn't wait for the board to
 * change, so callers poll afterwards.
 */
const putAwayFirst = async () => {
  await page.focus(".board[aria-label^=Pedidos] > li > .btn")
  await page.keyboard.press("Enter")
}

test("the board shows each order with its table and notes, and a new one at once", async () => {
  await waitForText(page, "3 pedidos")
  await waitForText(page, "Terraza · Mesa 1")
  await waitForText(page, "2×Producto")
  await waitForText(page, "Sin cebolla")
  const before = await board()
  // The first character is the whole position only while there are fewer than ten orders.
  expect(before.map((row) => row[0])).toEqual(["1", "2", "3"])
  // Shortly after midnight an order that has waited for long is yesterday's, and not on this board.
  const longAgo = new Date(Date.now() - 25 * 60_000)
  // 25 minutes is past the 20 from which an order is urgent. In the first 25 minutes of a day this
  // is false, and the test then expects no late mark.
  const isLate = dayOf(longAgo) === businessToday()
  if (isLate)
    await getDataSource()
      .updateTable("sale_invoices")
      .set({ created_at: longAgo })
      .where("id", "=", ids[0]!)
      .execute()

  // The change must not be sent before the page listens, or the new order would show only with the
  // next periodic read.
  await expect.poll(cloud.connected).toBe(1)
  const added = await order()
  await waitForText(page, "4 pedidos")
  // Any minute from 20 to 29 will do, as the run itself takes time.
  if (isLate) await expect.poll(() => textOf(page)).toMatch(/hace 2\d min/)
  expect(await page.$$eval(".position.late", (marks) => marks.length)).toBe(isLate ? 1 : 0)
  expect(await findBarriers(page, "comandas")).toEqual([])
  // Leaves three orders for the tests that follow.
  await owner(`POST /sales/${added}/void`, {})
  await waitForText(page, "3 pedidos")
})

test("hidden orders leave their numbers to the others, and stay hidden when the board is opened again", async () => {
  const [first, second, third] = await board()
  // A row reads like "2 Name", so slice(2) drops the position and the space and leaves the name
  // used in the button's label.
  await tabTo(page, `Ocultar ${second!.slice(2)}`)
  // Held down a little too long.
  for (const _repeat of [1, 2]) await page.keyboard.down("Enter")
  await page.keyboard.up("Enter")
  await waitForText(page, "2 pedidos")
  // Positions are counted anew: the third order now stands as number 2.
  expect(await board()).toEqual([first, third!.replace("3", "2")])
  // The focused button went away with its row, so focus has to land on the order that took its
  // place.
  expect(await focusedName(page)).toBe(`Ocultar ${third!.slice(2)}`)

  await page.reload()
  await activate(page, "1 oculta")
  await waitForText(page, "Ocultas (1)")
  await activate(page, "Colapsar todo")
  await waitForText(page, "Expandir todo")
  // No sooner than a cook who has looked at the board.
  await wait(600)
  // The second click of a double click falls where the third order has moved up. It must not hide
  // that one, or the next step would not find its button.
  await page.click(`[aria-label="Ocultar ${first!.slice(2)}"]`, { count: 2 })
  await activate(page, `Ocultar ${third!.slice(2)}`)
  await waitForText(page, "Todas las comandas están ocultas")
  expect(await textOf(page)).toContain("0 pedidos")
  await activate(page, "Restaurar todas")
  await expect.poll(board).toEqual([first, second, third])
})

test("an order that moves up under the cook's finger is not put away", async () => {
  const [, second, third] = await board()
  await page.evaluate(() => {
    const list = document.querySelector(".board")!
    // The observer calls this right after the list has changed, so the click reaches an order that
    // has only just moved up. Disconnecting first makes it press once, and a detail of 1 marks a
    // mouse click, where a keyboard press has 0.
    const pressFirst = (_: unknown, watch: MutationObserver) => {
      watch.disconnect()
      const press = new MouseEvent("click", { bubbles: true, detail: 1 })
      list.querySelector("li > .btn")!.dispatchEvent(press)
    }
    new MutationObserver(pressFirst).observe(list, { childList: true })
  })
  // Voiding the first order is what moves the others up and sets off the waiting click.
  await owner(`POST /sales/${ids[0]}/void`, {})
  await expect.poll(board).toEqual([second!.replace("2", "1"), third!.replace("3", "2")])
  expect(await textOf(page)).not.toContain("oculta")
  // Brings the count back to three. The new order is the newest, although it takes the first place
  // in ids.
  ids[0] = await order()
  await waitForText(page, "3 pedidos")
})

test("another day has its own orders, and a failed read never passes for an empty day", async () => {
  const yesterday = daysBefore(businessToday(), 1)
  await fillDay(page, "Filtrar comandas por día", yesterday)
  await waitForText(page, "Sin pedidos pendientes este día")
  await waitForText(page, "Ayer")
  await activate(page, "Ir a hoy")
  await waitForText(page, "3 pedidos")

  // Emptied, the field means today.
  await fillDay(page, "Filtrar comandas por día", yesterday)
  await waitForText(page, "Ayer")
  // Goes from the year leftwards and empties each part of the date.
  for (const _part of ["year", "month", "day"]) {
    await page.keyboard.press("Backspace")
    await page.keyboard.press("ArrowLeft")
  }
  await page.evaluate(() => (document.activeElement as HTMLElement).blur())
  await waitForText(page, "3 pedidos")

  const answerAgain = cloud.refuse("GET /comandas", 500)
  await activate(page, "Actualizar")
  await waitForText(page, "No se pudieron cargar las comandas")
  // The orders read earlier must be gone too, not just covered by the message.
  expect(await board()).toEqual([])
  await tryAgain(page, answerAgain)
  await expect.poll(board).toHaveLength(3)
})

test("a dish that the kitchen put away, taken off its order and ordered anew, is cooked again", async () => {
  for (const id of ids) await owner(`POST /sales/${id}/void`, {})
  const [soupOfDay, juice] = [dish("Ajiaco"), dish("Jugo")]
  const { invoice_id } = await owner<{ invoice_id: number }>("POST /sales", cart([soupOfDay, juice, juice]))
  await page.reload()
  await expect.poll(dishes).toEqual(["1×Ajiaco", "1×Jugo", "1×Jugo"])
  // Puts away the whole card: the soup and both juices.
  await putAwayFirst()
  await activate(page, "1 oculta")
  expect(await dishes()).toEqual([])
  // The juices leave the order while it is hidden; the soup stays put away.
  await owner(`PUT /sales/${invoice_id}`, cart([soupOfDay]))
  await expect.poll(() => dishesOf("Comandas ocultas")).toEqual(["1×Ajiaco"])
  // One juice comes back. Two were put away before, but they were taken off since, so this one
  // counts as new and must show.
  await owner(`PUT /sales/${invoice_id}`, cart([soupOfDay, juice]))
  await expect.poll(dishes).toEqual(["1×Jugo"])
  await owner(`POST /sales/${invoice_id}/void`, {})
})

test("over midnight each dish stands on the board until it is put away", async () => {
  // A negative count goes forward, so this is the day after today.
  const tomorrow = daysBefore(businessToday(), -1)
  const midnight = startOfDay(tomorrow).getTime()
  const minutes = (count: number) => midnight + count * 60_000
  /** The board reads in a moment what it would read in half a minute, and its clock is put on by hand. */
  await page.evaluateOnNewDocument((start) => {
    const startClock = window.setInterval
    // The 30-second read and clock tick come every 300 ms.
    const hurried = (work: TimerHandler, ms = 0) => startClock(work, ms / 100)
    // Read through Temporal because Date is replaced below. The script runs anew in each document,
    // so every reload sets the clock back to 20 minutes before midnight.
    const { epochMilliseconds } = Temporal.Now.instant()
    const clock = { ahead: start - epochMilliseconds }
    const now = () => Temporal.Now.instant().epochMilliseconds + clock.ahead
    class MovedDate extends Date {
      /**
       * Only a Date made without an argument is moved; a given moment is kept as it is.
       */
      constructor(moment: string | number = now()) {
        super(moment)
      }
      static override now = now
    }
    Object.assign(window, { setInterval: hurried, Date: MovedDate, clock })
  }, minutes(-20))
  const passTime = (count: number) =>
    page.evaluate((ms) => {
      const { clock } = window as unknown as { clock: { ahead: number } }
      clock.ahead += ms
    }, count * 60_000)
  // Writes the creation time straight into the database after the sale is placed, so an order can
  // be dated before or after the coming midnight.
  const orderAt = async (moment: number, ...dishes: OrderItem[]) => {
    const { invoice_id } = await owner<{ invoice_id: number }>("POST /sales", cart(dishes))
    const created_at = new Date(moment)
    await getDataSource()
      .updateTable("sale_invoices")
      .set({ created_at })
      .where("id", "=", invoice_id)
      .execute()
    return invoice_id
  }

  const sits = await orderAt(minutes(-60), dish("Ajiaco", 2))
  const late = await orderAt(minutes(-30), dish("Bandeja"))
  await page.reload()
  await expect.poll(dishes).toEqual(["2×Ajiaco", "1×Bandeja"])
  await putAwayFirst()
  await expect.poll(dishes).toEqual(["1×Bandeja"])

  // Somebody looks at the day before, and leaves it at that.
  await fillDay(page, "Filtrar comandas por día", daysBefore(tomorrow, 2))
  await waitForText(page, "Ir a hoy")
  await page.evaluate(() => (document.activeElement as HTMLElement).blur())

  // The first table orders another round, and a third one has just come in.
  await passTime(30)
  await orderAt(minutes(5), dish("Changua"))
  await owner(`PUT /sales/${sits}`, cart([dish("Ajiaco", 3), dish("Jugo", 2)]))
  // Two of the three Ajiaco were put away, so one is left to cook, with the two Jugo. This round
  // stands last, though its order is the oldest.
  await expect.poll(dishes).toEqual(["1×Bandeja", "1×Changua", "1×Ajiaco", "2×Jugo"])
  expect(await textOf(page)).toMatch(/Hoy.*ahora/)
  await page.reload()
  // The reload has put the clock back before midnight, so it must cross it again.
  await passTime(30)
  await expect.poll(dishes).toHaveLength(4)
  // Three cards hold the four dishes: the added round leaves as one.
  for (const left of [["1×Changua", "1×Ajiaco", "2×Jugo"], ["1×Ajiaco", "2×Jugo"], []]) {
    await putAwayFirst()
    await expect.poll(dishes).toEqual(left)
  }
  await activate(page, "3 ocultas")
  await activate(page, "Restaurar todas")
  // With nothing put away any more, the first table's order is whole again, 3 Ajiaco in one line,
  // and returns to its place as the oldest.
  await expect.poll(dishes).toEqual(["3×Ajiaco", "2×Jugo", "1×Bandeja", "1×Changua"])

  // The till's list lets go of last night's orders at the same time.
  await owner(`POST /sales/${late}/void`, {})
  // It is about 11:40 now. The first order, from 23:00, is more than twelve and a half hours old
  // and drops off, while Changua belongs to the new day.
  await passTime(11.5 * 60)
  await expect.poll(dishes).toEqual(["1×Changua"])
})
