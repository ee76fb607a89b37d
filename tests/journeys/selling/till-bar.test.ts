/*
 * Checks the bar above the till with the mouse: recording an expense, the warning about uncharged
 * orders at closing, and the change kept in the drawer. The tests share one page and one drawer
 * and must run in order, because each starts from the sum the one before has left. A cash sale
 * puts 80.000 in the drawer at the start, the expense takes it to 77.000, and the last test finds
 * its button by that very figure.
 */
import type { Page } from "puppeteer-core"
import { beforeAll, expect, test } from "vitest"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { click, read, write } from "../../support/drivers/by-mouse.ts"
import { type Cashier, cashierAt } from "../../support/drivers/cashier.ts"
import { dialogCloses, fill } from "../../support/drivers/keyboard.ts"
import { addCustomer, addProduct, cart, item } from "../../support/fixtures/shop.ts"

// What the bar above the till tells a cashier in a hurry, without being in her way.

useTestDatabase()
const shop = useApplication()
let page: Page
let cashier: Cashier
let productId: number

beforeAll(async () => {
  productId = await addProduct({ show_in_pos: true, stock: 100, name: "Leche" }, 4000)
  // Twenty at 4.000 make 80.000, paid exactly. Being paid, this order is not among those reported
  // as uncharged later.
  const { invoice_id } = await shop.ask("order:create", cart([item(productId, 20, 4000)]))
  const payments = [{ payment_method: "CASH" as const, amount_paid: 80_000, change_amount: 0 }]
  await shop.ask("payment:process", { invoice_id: invoice_id!, amount_due: 80_000, payments })
  await shop.ask("pos:open-window", {})
  page = await shop.window("/pos")
  cashier = cashierAt(page)
})

test("an expense is answered where nothing is pressed, and the closing is in reach at once", async () => {
  await click(page, "Gasto")
  await write(page, "Monto del gasto", "3000")
  await write(page, "Descripción del gasto", "Hielo")
  await click(page, "Registrar gasto")
  await cashier.seesIn(".till-nav .answer", ["Gasto registrado: $ 3.000 · Hielo"])
  await cashier.seesIn(".till-nav .cash", ["$ 77.000"])
  await click(page, "Cierre de Caja")
  await cashier.sees("Para entregar")
  // No order is waiting to be charged yet, so the closing shows no notice. The next test creates
  // two.
  expect(await cashier.read(".dialog .notice")).toEqual([])
  await click(page, "Cancelar")
  await dialogCloses(page)
})

test("who closes the drawer hears of the orders that nobody charged, and finds them", async () => {
  const customer_name = "Rosalba Pineda"
  const customer = { customer_id: await addCustomer({ name: customer_name }), customer_name }
  // One order has a customer and the other has none. Together they come to 8.000 and 4.000, the
  // 12.000 in the notice, which names the first by its customer and the second by its ticket
  // number.
  await shop.ask("order:create", { ...cart([item(productId, 2, 4000)]), ...customer })
  const { ticket_number } = await shop.ask("order:create", cart([item(productId, 1, 4000)]))
  await click(page, "Cierre de Caja")
  const order = await read(page, /2 pedidos sin cobrar: \$\s12\.000\s+(PED\S+), Rosalba Pineda/)
  expect(order).toBe(ticket_number)
  await click(page, "Ver en Tickets")
  await dialogCloses(page)
  await cashier.seesIn(".ticket-row button", ["Cobrar", "Cobrar"])
})

test("the drawer's sum says how much change it keeps, and asks whether the books know of new change", async () => {
  await click(page, "$ 77.000")
  await cashier.sees("¿Cuánto sencillo hay en el cajón?")
  await click(page, "Registrar sencillo")
  // New change is added to the drawer's sum: 77.000 and 500.000 make 577.000.
  await write(page, "¿Cuánto sencillo hay en el cajón?", "500000")
  await click(page, "Guardar")
  await cashier.seesIn(".till-nav .cash", ["$ 577.000"])

  // A zero too many must not stay in the books.
  await click(page, "Cambiar")
  await fill(page, "¿Cuánto sencillo hay en el cajón?", "50000")
  await cashier.sees("¿Dónde están los $ 450.000 que quitas?")
  // Going from 500.000 to 50.000 removes 450.000. Answered as money that does not exist, it is
  // taken off the sum, and 577.000 becomes 127.000.
  await click(page, "No existe")
  await click(page, "Guardar")
  await cashier.seesIn(".till-nav .cash", ["$ 127.000"])

  await click(page, "Cambiar")
  await fill(page, "¿Cuánto sencillo hay en el cajón?", "60000")
  await cashier.sees("¿Ya habías registrado este dinero?")
  // The 10.000 more is said to be in this register's books already, so only the share kept as
  // change rises to 60.000 and the sum stays at 127.000.
  await click(page, "Sí, en esta caja")
  await click(page, "Guardar")
  await cashier.sees("Sencillo que se queda en el cajón: $ 60.000")
  await cashier.seesIn(".till-nav .cash", ["$ 127.000"])
  // Audited once, after the last booking, so the check covers the expense, the orders and the
  // changes to the drawer together.
  expect(await auditBooks()).toEqual({})
})
