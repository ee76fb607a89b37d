/*
 * Runs a server, `shop`, and a client till, signed in as "cajero", that reaches it through a
 * network the tests can cut. The tests open an order in a till window, change or charge that order
 * through `shop.ask`, then carry on at the till and check messages, cart, cash and stock. All of
 * them share one database, so amounts are compared with a reading taken earlier in the same test.
 * The `beforeAll` hooks run in the order they are registered: the products exist before `shop`
 * starts, and `shop` runs before the till that needs it.
 */
import { randomUUID } from "node:crypto"
import { afterEach, beforeAll, beforeEach, expect, test } from "vitest"
import type { OrderItem } from "../../../common/sales/orders.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import { dismissMessageBox } from "../../support/drivers/keyboard.ts"
import { MY_REGISTER } from "../../support/fixtures/sales.ts"
import { addProduct, cart, item, stockOf } from "../../support/fixtures/shop.ts"
import { startBadNetwork } from "../../support/stand-ins/bad-network.ts"

// A cashier edits a ticket at her till while others change it at the shop's.

useTestDatabase()
const SODA_CODE = "7701001000011"
let lunch: number, soda: number
beforeAll(async () => {
  lunch = await addProduct({ name: "Almuerzo", stock: 1000, show_in_pos: true }, 5000)
  soda = await addProduct({ name: "Gaseosa", bar_code: SODA_CODE, stock: 1000, show_in_pos: true }, 2000)
})
const shop = useApplication()
/**
 * This runs while the file is still being loaded, before any `beforeAll`, when `shop.url` is still
 * empty. Hence a function, which can read the address later; the till gets one for the same
 * reason.
 */
const network = await startBadNetwork(() => shop.url)
const till = useApplication({ server: () => network.url, as: "cajero" })

// A cashier's day begins with a till that opens by itself.
beforeAll(() => till.window("/pos"))
// One till window at a time: what comes of a waiting edit is told to one of them alone.
beforeEach(async () => {
  // `routes()` gives a new array, so closing windows does not disturb the loop. The window that
  // the `beforeAll` above waited for is closed here too.
  for (const route of till.routes().filter((route) => route.startsWith("/pos"))) {
    await (await till.window(route)).close()
  }
})
afterEach(async () => expect(await auditBooks()).toEqual({}))

const lunches = (quantity: number) => ({ ...item(lunch, quantity, 5000), name: "Almuerzo" })
const sodas = (quantity: number) => ({ ...item(soda, quantity, 2000), name: "Gaseosa" })

async function order(...items: OrderItem[]) {
  const request = cart(items, { client_operation_id: randomUUID() })
  const { invoice_id: id } = await shop.ask("order:create", request)
  // The total is that of the request, so `charge` pays what the order was worth when it was made,
  // not what a later edit made of it.
  return { id: id!, total: request.total }
}

async function charge({ id, total }: { id: number; total: number }) {
  const payments = [{ payment_method: "CASH", amount_paid: total, change_amount: 0 } as const]
  const reply = await shop.ask("payment:process", { invoice_id: id, amount_due: total, payments })
  expect(reply).toMatchObject({ success: true })
}

const cashAtTheTill = async () => (await till.ask("cashRegister:getBalance")).balance

/**
 * Returns once the edit heading and the product cards are there and the cashier is ready, so a
 * test can scan at once. The ticket's id in the route picks this ticket's window. `reopen` only
 * clicks the button; the dialog that holds it must already be open.
 */
async function editAtTheTill(id: number) {
  await till.ask("pos:open-window", { editTicketId: id })
  const page = await till.window(`/pos?editTicket=${id}`)
  const cashier = cashierAt(page)
  await cashier.sees("Editando:")
  await page.waitForSelector(".product-card")
  await cashier.isReady()
  return { page, cashier, reopen: () => page.locator("::-p-aria(Abrir de nuevo)").click() }
}

test("goods added to an order that is charged meanwhile are paid for, not given away", async () => {
  const ticket = await order(lunches(1))
  const { page, cashier, reopen } = await editAtTheTill(ticket.id)
  await cashier.scan(SODA_CODE, SODA_CODE)
  await charge(ticket)
  // Read after the charge, so that its 5000 is no part of the difference checked at the end.
  const [cash, stock] = [await cashAtTheTill(), await stockOf(soda)]

  await cashier.press("F4")
  expect(await dismissMessageBox(page)).toContain("La venta ya fue cobrada: ábrela de nuevo para editarla.")
  await cashier.hasInCart("2 Gaseosa $ 4.000", "1 Almuerzo $ 5.000")
  expect(await stockOf(soda)).toBe(stock)

  // The refusal left the cart as it was. The second F4 leads to the offer to open the order again,
  // which drops the scanned sodas: they have to be scanned once more.
  await cashier.press("F4")
  await reopen()
  await cashier.hasInCart("1 Almuerzo $ 5.000")
  await cashier.scan(SODA_CODE, SODA_CODE)
  await cashier.press("F4")
  await cashier.isAt("Mi Caja")
  await cashier.press("Enter")
  await cashier.dismiss("Venta editada exitosamente. Nota débito")
  // The sale grew from 5000 to 9000, so 4000 comes in and two sodas go out. Had the first, refused
  // attempt left a trace, these sums would be off.
  expect([await cashAtTheTill(), await stockOf(soda)]).toEqual([cash + 4000, stock - 2])
})

test("what another till added to an order is not removed unseen", async () => {
  const { id } = await order(lunches(1))
  const { cashier, reopen } = await editAtTheTill(id)
  // The till still shows one lunch. Saving its cart as it stands would replace the shop's soda
  // without the cashier having seen it.
  await shop.ask("ticket:edit", id, cart([lunches(1), sodas(1)]))
  await cashier.scan(SODA_CODE, SODA_CODE, SODA_CODE)
  await cashier.press("F4")
  await reopen()
  await cashier.hasInCart("1 Gaseosa $ 2.000", "1 Almuerzo $ 5.000")
  await cashier.scan(SODA_CODE)
  await cashier.press("F4")
  await cashier.dismiss("Pedido actualizado exitosamente")
  // One lunch and two sodas, the shop's and the one scanned after reopening: 5000 + 2 × 2000. The
  // three scanned before are gone.
  expect((await shop.ask("ticket:get", id)).ticket).toMatchObject({ total: 9000 })
})

test("a register gets what the edit's dialog named, or nothing", async () => {
  const ticket = await order(lunches(3))
  await charge(ticket)
  const { page, cashier, reopen } = await editAtTheTill(ticket.id)
  const cash = await cashAtTheTill()
  await cashier.scan(SODA_CODE)
  await cashier.press("F4")
  await cashier.isAt("Mi Caja")
  await cashier.seesIn(".choices legend", ["Cobro Adicional (Nota Débito) $ 2.000"])
  // The dialog named 2000, from 15000 to 17000. With the sale now down to 5000, the same cart
  // would be 12000 more, an amount the cashier has not been shown.
  await shop.ask("ticket:edit", ticket.id, { ...cart([lunches(1)]), credit_correction_source: MY_REGISTER })
  await cashier.press("Enter")
  expect(await dismissMessageBox(page)).toContain("La venta cambió mientras la editabas")
  // The reading is from before the shop's edit, so neither that edit nor the refused one has moved
  // this till's cash.
  expect(await cashAtTheTill()).toBe(cash)

  // Nor does the next dialog ask for the goods that came back.
  await cashier.hasInCart("1 Gaseosa $ 2.000", "3 Almuerzo $ 15.000")
  await cashier.press("F4")
  await reopen()
  await cashier.hasInCart("1 Almuerzo $ 5.000")
})

test("an edit that waited for the connection is refused once its order was charged", async () => {
  const ticket = await order(lunches(1))
  const { page, cashier } = await editAtTheTill(ticket.id)
  await cashier.scan(SODA_CODE)
  // Must come before F4, so that the edit is kept at the till. `shop.ask` does not pass through
  // this network, so the charge below still arrives first.
  network.state = "down"
  await cashier.press("F4")
  await cashier.dismiss("Edición registrada. Se sincronizará al recuperar la conexión.")
  await charge(ticket)
  const stock = await stockOf(soda)
  // Nobody presses a key from here on: the waiting edit goes out by itself, and its refusal has to
  // appear in the window that is still open.
  network.state = "sound"
  expect(await dismissMessageBox(page)).toContain("La venta ya fue cobrada")
  expect(await stockOf(soda)).toBe(stock)
})

test("an order that was changed or charged elsewhere says so at its open checkout", async () => {
  await till.ask("pos:open-window", {})
  const page = await till.window("/pos")
  const cashier = cashierAt(page)
  await page.waitForSelector(".who")
  await page.waitForSelector(".product-card")
  const openCheckout = async () => {
    await cashier.scan(SODA_CODE)
    await cashier.goToCheckout()
    await cashier.isAt("Monto a pagar")
    // The id is taken from the till's last ticket, so no other order may be made between the
    // checkout and this question.
    const { ticket } = await till.ask("ticket:last")
    return ticket!.id
  }
  const cash = await cashAtTheTill()
  const changed = await openCheckout()
  await shop.ask("ticket:edit", changed, cart([sodas(2)]))
  await cashier.press("Enter")
  // `\s` also matches a no-break space between the sign and the amount.
  expect(await dismissMessageBox(page)).toMatch(/El pedido cambió: ahora son \$\s4\.000/)
  await cashier.seesIn(".to-pay b", ["$ 4.000"])
  // No longer "Procesando…": the button takes no press before.
  await cashier.sees("Procesar Pago")
  // What the customer then gives is typed over the new total, not behind it.
  await cashier.type("5000")
  await cashier.seesIn(".checkout .change-out", ["$ 1.000"])
  await cashier.press("Enter")
  await cashier.dismiss("Pago procesado exitosamente")
  // Of the 5000 given, 1000 goes back as change, so the register gains 4000. Polled, since the
  // balance may follow the message.
  await expect.poll(cashAtTheTill).toBe(cash + 4000)

  // The argument is evaluated first, so the checkout is already open when the shop charges its one
  // soda of 2000.
  await charge({ id: await openCheckout(), total: 2000 })
  await cashier.press("Enter")
  expect(await dismissMessageBox(page)).toContain("El pedido ya fue cobrado por Marcela Ríos.")
  await cashier.isReady()
  expect(await cashier.read(".dialog")).toEqual([])
})
