import { afterEach, beforeAll, expect, test } from "vitest"
import { businessToday } from "../../../common/business-day.ts"
import type { Comanda } from "../../../common/sales/restaurant.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import { activate, dismissMessageBox, tabTo, textOf, waitForText } from "../../support/drivers/keyboard.ts"
import { addProduct, cart, item } from "../../support/fixtures/shop.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import restaurant from "../../support/stand-ins/cloud/features/restaurant.ts"
import tillRules from "../../support/stand-ins/cloud/features/till-rules.ts"
import { paperOf, startPrinter } from "../../support/stand-ins/printer.ts"

// An evening in a restaurant, from the keyboard of its till to the kitchen and back.

useTestDatabase()
const SOUP = "7701001000011"
let soup = 0
beforeAll(async () => {
  soup = await addProduct({ name: "Ajiaco", bar_code: SOUP, show_in_pos: true }, 24_000)
})

const cloud = await startCloud({ posMode: "restaurant" })
// With turns on, a printed slip carries its turn, which the first test expects to be 1.
cloud.feature(tillRules).turns.enabled = true
const { addSalon, addTable } = cloud.feature(restaurant)
const terrace = addSalon("Terraza")
const [first] = ["Mesa 1", "Mesa 2"].map((name) => addTable({ name, seats: 4 }, terrace))
// It belongs to no room, so it is reached by an entry of its own, one ArrowRight away from "Mesa
// de un salón".
addTable({ name: "Barra", seats: 1 })
const ask = callerAt(cloud, "owner")
const board = () => ask<Comanda[]>(`GET /comandas?date=${businessToday()}`)

const restaurantTill = useApplication({ cloud })
afterEach(async () => expect(await auditBooks()).toEqual({}))

async function openTill() {
  const page = await restaurantTill.window("/pos-restaurant")
  const cashier = cashierAt(page)
  await cashier.startAgain()
  return { page, cashier }
}

test("an order with a note goes to a table, prints with its turn, and frees the table when it is charged", async () => {
  const printer = await startPrinter()
  await restaurantTill.ask("thermal-printer:set-config", printer.config)
  // With the menu on screen, the back end knows too how the business sells.
  await waitForText(await restaurantTill.window("/dashboard"), "Abrir P.O.S")
  await restaurantTill.ask("pos:open-window", {})
  const { page, cashier } = await openTill()
  // With an empty cart there is nothing to send.
  await cashier.press("F6")
  await cashier.scan(SOUP)
  await cashier.press("F8")
  await tabTo(page, "Nota")
  await cashier.press("Enter")
  await cashier.type("Sin alcaparras")
  await cashier.press("F6")
  await cashier.isAt("Mesa de un salón")
  // Without a table yet, nothing is saved.
  await cashier.press("F4", "Enter")
  await cashier.isAt("Terraza")
  await cashier.press("Enter")
  await cashier.isAt("Mesa 1")
  await cashier.press("ArrowRight", "Enter")
  await cashier.seesIn(".after .btn", ["Imprimir Pedido"])
  await cashier.press("Enter")
  expect(paperOf(await printer.nextJob()).join()).toContain("PEDIDO")
  // The rows are joined by commas, and an empty row adds one more, hence the ,+ between TURNO and
  // its number. The slip with the table comes second, so the jobs have to be taken in this order.
  expect(paperOf(await printer.nextJob()).join()).toMatch(/TURNO,+1,.*Mesa: Mesa 2/)
  await restaurantTill.ask("comandas:open-window")
  const kitchen = await restaurantTill.window("/comandas")
  await waitForText(kitchen, "Terraza · Mesa 2")
  await waitForText(kitchen, "Sin alcaparras")

  await cashier.scan(SOUP)
  // Walks from the cart to the floor of the room and leaves it open. It needs something in the
  // cart, as F6 has nothing to send otherwise; the soup scanned just before serves both calls.
  const showsTerrace = async (...tables: string[]) => {
    await cashier.press("F6")
    await cashier.isAt("Mesa de un salón")
    await cashier.press("Enter")
    await cashier.isAt("Terraza")
    await cashier.press("Enter")
    await cashier.seesIn(".tables > button", tables)
  }
  await showsTerrace("Mesa 1 4 sillas", "Mesa 2 4 sillas Ocupada")
  await cashier.press("Escape")
  await cashier.isReady()

  await cashier.press("F2")
  await cashier.sees("Terraza · Mesa 2")
  await activate(page, "Cobrar")
  await cashier.sees("Procesar Pago")
  await cashier.type("24000")
  await cashier.press("Enter")
  await cashier.dismiss("Pago procesado exitosamente")
  await expect.poll(() => textOf(kitchen)).not.toContain("Mesa 2")
  await showsTerrace("Mesa 1 4 sillas", "Mesa 2 4 sillas")

  // Another waiter is quicker: the table is taken under this one's hands.
  await cashier.isAt("Mesa 1")
  // Goes straight to the service, so the till has to hear of it from there, while its floor is
  // open and Mesa 1 has the focus.
  const { invoice_id } = await ask<{ invoice_id: number }>("POST /sales", {
    ...cart([item(soup)]),
    ...{ table_id: first!.id, salon_id: terrace.id },
  })
  await cashier.seesIn(".tables > button", ["Mesa 1 4 sillas Ocupada", "Mesa 2 4 sillas"])
  // Enter on a table that has just been taken must send nothing, and the focus stays where it was.
  await cashier.press("Enter")
  await cashier.isAt("Mesa 1")
  // Frees Mesa 1 again, which the fourth test needs.
  await ask(`POST /sales/${invoice_id}/void`, {})
})

test("when a table is archived under the waiter's hands, Enter chooses no other, and the arrows go on", async () => {
  const window = addTable({ name: "Ventana", seats: 2 })
  const { cashier } = await openTill()
  await cashier.scan(SOUP)
  await cashier.press("F6")
  await cashier.isAt("Mesa de un salón")
  await cashier.press("ArrowRight", "Enter")
  await cashier.isAt("Barra")
  await cashier.seesIn(".tables > button", ["Barra 1 sillas", "Ventana 2 sillas"])
  await cashier.press("ArrowRight")
  await cashier.isAt("Ventana")
  await ask(`PUT /restaurant-tables/${window.id}/archive`, {})
  // The wait matters: an Enter pressed before the table vanishes could still choose it.
  await cashier.seesIn(".tables > button", ["Barra 1 sillas"])
  await cashier.press("Enter")
  // The button that had the focus is gone, and Enter must not fall to Barra in its place. An arrow
  // then brings the focus back into the list.
  await cashier.seesIn(".tables > button:focus", [])
  await cashier.press("ArrowDown")
  await cashier.isAt("Barra")
  expect(await board()).toEqual([])
})

test("a second waiter's round doesn't wipe out the first one's", async () => {
  const juice = await addProduct({ name: "Jugo de lulo", show_in_pos: true }, 8000)
  const [soups, juices] = [{ ...item(soup, 2, 24_000), note: "Sin alcaparras" }, item(juice, 2, 8000)]
  const { invoice_id } = await ask<{ invoice_id: number }>("POST /sales", cart([soups]))
  await restaurantTill.ask("pos:open-window", { editTicketId: invoice_id })
  const page = await restaurantTill.window(`/pos-restaurant?editTicket=${invoice_id}`)
  const cashier = cashierAt(page)
  const ordered = `2 Producto ${soup} $ 48.000`
  await cashier.hasInCart(ordered)
  await cashier.isReady()
  // The first waiter's round comes while the second one has the order open.
  await ask(`PUT /sales/${invoice_id}`, cart([soups, juices]))
  await cashier.scan(SOUP)
  await cashier.hasInCart(`3 Producto ${soup} $ 72.000`)
  // The till still holds the order as it was before the juices came, so saving its cart would wipe
  // them out. The save is refused, and the cart keeps its third soup after the message is closed.
  await cashier.press("F4")
  expect(await dismissMessageBox(page)).toMatch(/^El ticket cambió: El pedido cambió en otra caja/)
  await cashier.hasInCart(`3 Producto ${soup} $ 72.000`)
  expect((await board())[0]!.lines).toMatchObject([{ quantity: 2 }, { quantity: 2 }])

  // The same save brings the same message, and this time Tab leads to its other button, which
  // loads the order as it stands now. The third soup goes with the old cart, so it is scanned
  // again below.
  await cashier.press("F4")
  await page.waitForSelector('::-p-aria([role="alertdialog"])')
  await page.keyboard.press("Tab")
  await page.keyboard.press("Enter")
  await cashier.hasInCart(ordered, `2 Producto ${juice} $ 16.000`)
  await cashier.scan(SOUP)
  await cashier.press("F4")
  // In the till's words, or in the service's, which may come at once.
  await cashier.sees("exitosamente")
  const dishes = async () => (await board())[0]!.lines.map(({ quantity, note }) => [quantity, note])
  // One more of a dish joins its line, which keeps its note.
  await expect.poll(dishes).toEqual([
    [3, "Sin alcaparras"],
    [2, null],
  ])
  await page.close()
  await ask(`POST /sales/${invoice_id}/void`, {})
})

test("an order whose reply is lost waits with its table, and arrives once", async () => {
  const { cashier } = await openTill()
  let isCut = true
  // The service saves the order first and goes away before its answer, so the till can't know that
  // it arrived. The flag lets this happen once, and later orders pass as usual.
  cloud.around("POST /sales", async (_request, next) => {
    const order = await next()
    if (isCut) await cloud.goAway()
    isCut = false
    return order
  })
  await cashier.scan(SOUP)
  await cashier.press("F6")
  await cashier.isAt("Mesa de un salón")
  await cashier.press("ArrowRight", "Enter")
  await cashier.isAt("Barra")
  await cashier.press("Enter")
  await cashier.sees("Se sincronizará al recuperar la conexión.")
  await cashier.seesIn(".after .btn", [])
  await cashier.dismiss("Se sincronizará al recuperar la conexión.")

  // Nobody else is sent to that table meanwhile, and the floor is still there to be chosen from.
  await cashier.scan(SOUP)
  await cashier.press("F6")
  // Barra is the one table left without a room, and the waiting order holds it, so that entry
  // counts as full while the rooms can still be chosen.
  await cashier.seesIn(".destinations > *", [
    expect.stringContaining("Mesa de un salón"),
    expect.stringContaining("Todas están ocupadas"),
  ])
  await cashier.press("Enter")
  await cashier.isAt("Terraza")
  await cashier.press("Enter")
  await cashier.isAt("Mesa 1")
  await cashier.press("Enter")
  await cashier.dismiss("Se sincronizará al recuperar la conexión.")
  await cashier.press("F2")
  await cashier.sees("Terraza · Mesa 1")

  await cloud.comeBack()
  await expect.poll(async () => (await restaurantTill.ask("outbox:flush")).pending).toBe(0)
  // The service had Barra's order before its reply was lost, and the till kept it to send again.
  // One Barra on the board shows that it wasn't doubled.
  expect(await board()).toMatchObject([
    { tableName: "Barra", salonName: null },
    { tableName: "Mesa 1", salonName: "Terraza" },
  ])
})

test("the last table is taken by an order that waits, also while the service still answers reads", async () => {
  const { cashier } = await openTill()
  // Sending an order fails while reads go on, so the floor comes from a service that knows nothing
  // of the order that waits.
  cloud.refuse("POST /sales", 503, {})
  await cashier.scan(SOUP)
  await cashier.press("F6")
  await cashier.isAt("Mesa de un salón")
  await cashier.press("Enter")
  await cashier.isAt("Terraza")
  await cashier.press("Enter")
  // The test before still holds Barra and Mesa 1, and Ventana is archived, so Mesa 2 is the last
  // one free.
  await cashier.isAt("Mesa 2")
  await cashier.press("Enter")
  await cashier.dismiss("Se sincronizará al recuperar la conexión.")
  await cashier.scan(SOUP)
  await cashier.press("F6")
  // For the service Mesa 2 is still free, so the till has to count its own waiting order against
  // it.
  await cashier.sees("No hay salones ni mesas libres.")
})
