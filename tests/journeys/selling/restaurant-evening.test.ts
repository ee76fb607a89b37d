import { setTimeout as wait } from "node:timers/promises"
import type { Page } from "puppeteer-core"
import { beforeAll, expect, test } from "vitest"
import { getDataSource } from "../../../main/database/data-source.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { type Cashier, cashierAt } from "../../support/drivers/cashier.ts"
import { touch } from "../../support/drivers/hand.ts"
import { addProduct, stockOf } from "../../support/fixtures/shop.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import restaurant from "../../support/stand-ins/cloud/features/restaurant.ts"

// An evening in a restaurant by taps: the waitress goes by what the screen says, and the cook by his board.

useTestDatabase()
const cloud = await startCloud({ posMode: "restaurant" })
const { addSalon, addTable } = cloud.feature(restaurant)
const [hall, terrace] = [addSalon("Salón"), addSalon("Terraza")]
for (const name of ["Mesa 1", "Mesa 2"]) addTable({ name, seats: 4 }, hall)
addTable({ name: "Mesa 5", seats: 4 }, terrace)
const place = useApplication({ cloud })

type Hand = Awaited<ReturnType<typeof touch>>
let cashier: Cashier
let waitress: Hand
let kitchen: Page
let cook: Hand
const ids = { beans: 0, arepa: 0 }

beforeAll(async () => {
  const sold = { show_in_pos: true, stock: 100 }
  ids.beans = await addProduct({ ...sold, name: "Fríjol" }, 12_000)
  ids.arepa = await addProduct({ ...sold, name: "Arepa" }, 3000)
  await place.window("/dashboard").then((page) => page.waitForSelector("button::-p-text(Abrir P.O.S)"))
  await place.ask("pos:open-window", {})
  const till = await place.window("/pos-restaurant")
  cashier = cashierAt(till)
  waitress = await touch(till)
  await place.ask("comandas:open-window")
  kitchen = await place.window("/comandas")
  cook = await touch(kitchen)
})

/**
 * Puppeteer's text selector matches a part of the text, so a name may be just the start of what
 * the button says.
 */
const button = (name: string) => `button::-p-text(${name})`
const named = (name: string) => `[aria-label="${name}"]`
const dish = (name: string) => `[title="Ver información de ${name}"]`
const CLOSE = ".after .close"

/** Each order on the cook's board: where it goes, and what he has to make. */
const board = () =>
  kitchen.$$eval(".board[aria-label^=Pedidos] > li", (orders) =>
    orders.map((order) =>
      [...order.querySelectorAll(".name .pill, li li")].map(({ textContent }) => textContent),
    ),
  )
const cooksAll = async () => {
  // Counts the orders once and takes off the first one each turn. An order that arrives meanwhile
  // would keep the count from falling to what the poll expects.
  for (let left = (await board()).length; left > 0; left--) {
    // The board takes no tap from a cook who hasn't seen yet what stands there now.
    await wait(600)
    await cook.tap(".board[aria-label^=Pedidos] > li > .btn")
    await expect.poll(async () => (await board()).length).toBe(left - 1)
  }
}

test("each dish is cooked once, as it was ordered, wherever its table sits and whenever it is paid", async () => {
  await cashier.startAgain()
  // The till and the board hear of each other's work.
  await expect.poll(cloud.connected).toBe(3)
  // One tap on Más makes 2 of the first dish. Its note is opened before the arepa is added, and so
  // stays with the beans.
  await waitress.tap(dish("Fríjol"), named("Más"), button("Agregar"), named("Nota"))
  await cashier.type("uno sin cebolla")
  await waitress.tap(dish("Arepa"), button("Agregar"))
  await waitress.tap(button("Enviar a"), button("Mesa de un salón"), button("Salón"), button("Mesa 1"), CLOSE)
  // The note follows the dish without a space, because textContent runs the two together.
  await expect.poll(board).toEqual([["Salón · Mesa 1", "2×Fríjoluno sin cebolla", "1×Arepa"]])
  await cooksAll()

  // The second round, typed before she thinks of the table's order.
  await waitress.tap(dish("Fríjol"), button("Agregar"), dish("Arepa"), named("Más"), button("Agregar"))
  await waitress.tap(button("Enviar a"), button("Mesa de un salón"), button("Salón"), button("Mesa 1"))
  // The new cart joins the order that the table already has. The board then shows the second round
  // alone, since the first one was marked as cooked.
  await waitress.tap("::-p-aria(Agregar al pedido)", CLOSE)
  await expect.poll(board).toEqual([["Salón · Mesa 1", "2×Arepa", "1×Fríjol"]])

  // They go outside, and want one more.
  await waitress.tap("[role=tab]::-p-text(Tickets)", "::-p-text(Salón · Mesa 1)", button("Editar"))
  await cashier.sees("Editando: PED-")
  await waitress.tap(dish("Arepa"))
  await cashier.sees("Ya lleva 3: esto se suma")
  await waitress.tap(button("Agregar"))
  // The beans stay on two lines, as one of them carries a note, while the arepas add up: 1 and 2
  // from the rounds and 1 now. 24000 + 12000 + 12000 is the 48000 paid later.
  await cashier.hasInCart("2 Fríjol $ 24.000", "1 Fríjol $ 12.000", "4 Arepa $ 12.000")
  await waitress.tap(button("Enviar a"))
  await cashier.sees("Cambiar de mesa")
  await waitress.tap(button("Mesa de un salón"), button("Terraza"), button("Mesa 5"), CLOSE)
  // What is still to be cooked moves with the table, and the late arepa stands apart as new.
  await expect.poll(board).toEqual([["Terraza · Mesa 5", "1×Fríjol", "2×Arepa", "1×Arepa nuevo"]])

  // A take-away is paid first.
  const pay = async (amount: string) => {
    await cashier.isAt("Monto a pagar")
    await cashier.type(amount)
    await waitress.tap(button("Procesar Pago"), CLOSE)
  }
  await waitress.tap("[role=tab]::-p-text(Carrito)", dish("Arepa"), button("Agregar"))
  await waitress.tap(button("Registrar"), button("Cobrar Pedido"))
  await pay("3000")
  await expect.poll(board).toEqual([
    ["Terraza · Mesa 5", "1×Fríjol", "2×Arepa", "1×Arepa nuevo"],
    ["Pagado", "1×Arepa"],
  ])
  await cooksAll()
  await waitress.tap("[role=tab]::-p-text(Tickets)", button("Cobrar"))
  await pay("48000")
  // The table pays after its dishes were cooked, and the payment must not bring them back to the
  // board.
  expect(await board()).toEqual([])

  // Beans are 100 − 2 − 1, and arepas 100 − 1 − 2 − 1 − 1, the last for the take-away. Neither the
  // edit nor the change of table may take the same dish from stock twice.
  expect([await stockOf(ids.beans), await stockOf(ids.arepa)]).toEqual([97, 95])
  const paid = getDataSource().selectFrom("sale_payments").select("amount_due").orderBy("id")
  expect(await paid.execute()).toEqual([{ amount_due: 3000 }, { amount_due: 48_000 }])
  expect(await auditBooks()).toEqual({})
})
