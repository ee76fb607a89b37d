/*
 * Works the till by touch, with repeated, misplaced and simultaneous taps and with scans that
 * arrive in the middle of typing. A hand taps through lists of selectors in order, the cashier
 * types and reads, and the database shows what was really booked. Page and database are shared by
 * the tests, so what earlier ones recorded is still there later, while the cashier starts again
 * before each test and the books are audited after it.
 */
import { setTimeout as wait } from "node:timers/promises"
import type { Page } from "puppeteer-core"
import { afterEach, beforeAll, beforeEach, expect, test } from "vitest"
import { getDataSource } from "../../../main/database/data-source.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { type Cashier, cashierAt } from "../../support/drivers/cashier.ts"
import { touch } from "../../support/drivers/hand.ts"
import { dismissMessageBox, scan, scanWhileTyping } from "../../support/drivers/keyboard.ts"
import { addBank, addCustomer, addProduct, cart, item } from "../../support/fixtures/shop.ts"

// A morning at a touch screen, with a new cashier: she taps again what is chosen already, misses by a little, turns away.
// What she typed or chose stays until it is used.

useTestDatabase()
const shop = useApplication()

let page: Page
let cashier: Cashier
let hand: Awaited<ReturnType<typeof touch>>
const ids = { milk: 0, rosalba: 0 }
const SODA = "7701000001488"

beforeAll(async () => {
  const sold = { show_in_pos: true, stock: 100 }
  ids.milk = await addProduct({ ...sold, name: "Leche" }, 4000)
  await addProduct({ ...sold, name: "Gaseosa", bar_code: SODA }, 3000)
  await addProduct({ ...sold, name: "Papa por kilo" }, 2400)
  ids.rosalba = await addCustomer({ name: "Rosalba Pineda" })
  // With two banks on offer, a transfer has to name its bank, so the tests pick one from the list.
  for (const name of ["Banco Andino", "Pago Móvil"]) await addBank(0, { name, available_in_pos: true })
  await shop.ask("pos:open-window", {})
  page = await shop.window("/pos")
  cashier = cashierAt(page)
  hand = await touch(page)
})
beforeEach(() => cashier.startAgain())
afterEach(async () => expect(await auditBooks()).toEqual({}))

/**
 * Matches by the text shown, while the two helpers below need the exact label or title.
 */
const button = (name: string) => `button::-p-text(${name})`
const named = (name: string) => `[aria-label="${name}"]`
const card = (product: string) => `.product-card h3[title="${product}"]`
const payments = () =>
  getDataSource().selectFrom("sale_payments").select(["amount_paid", "change_amount"]).execute()

test("each product that was touched is sold, and the money received stays as it was typed", async () => {
  // Touching the second product while the first is still being configured keeps the first: one
  // milk goes into the cart although its own button was never pressed. The plus then counts for
  // the soda alone.
  await hand.tap(card("Leche"), card("Gaseosa"), named("Más"), button("Agregar"))
  await cashier.hasInCart("2 Gaseosa $ 6.000", "1 Leche $ 4.000")
  await hand.tap(button("Registrar"), button("Cobrar Pedido"))
  await cashier.isAt("Monto a pagar")
  await cashier.type("50000")
  // Cash is chosen already. Tapping it again must leave the typed 50.000 alone, and with 10.000 to
  // pay the change is 40.000.
  await hand.tap(button("Efectivo"))
  await cashier.seesIn(".change-out", ["$ 40.000"])
  // Whoever then types another amount begins anew.
  await cashier.type("20000")
  await hand.tap(button("Efectivo"), button("Procesar Pago"))
  await cashier.seesIn(".after .change-out", ["$ 10.000"])
  // Compares the whole table, which works because no sale was paid before this one. The 50.000
  // typed first has left no trace.
  await expect.poll(payments).toEqual([{ amount_paid: 20_000, change_amount: 10_000 }])
})

test("goods are weighed for an amount, and the field says what the line gets", async () => {
  await hand.tap(card("Papa por kilo"), "strong::-p-text(Cálculo por monto)")
  await cashier.isAt("Monto Total")
  await cashier.type("10000")
  await hand.tap(named("Más"))
  // 10.000 at 2.400 a kilo is 4,1666, rounded to 4,167. The tap on the plus has not added a whole
  // kilo to it.
  expect(await page.$eval(".configurator .stepper input", (field) => field.value)).toBe("4,167")
  await hand.tap(button("Agregar"))
  await cashier.hasInCart("4,167 Papa por kilo $ 10.000")

  // Whoever looks at the line again doesn't charge the cents by which its quantity was rounded.
  await hand.tap(card("Papa por kilo"), card("Leche"), button("Agregar"))
  // 4,167 at 2.400 would come to 10.000,8. The line keeps the amount it was weighed for, also
  // after being opened and left again.
  await cashier.hasInCart("1 Leche $ 4.000", "4,167 Papa por kilo $ 10.000")
  // Nor does who names another amount.
  await hand.tap(card("Papa por kilo"), "strong::-p-text(Cálculo por monto)")
  await cashier.isAt("Monto Total")
  await cashier.type("1000")
  await hand.tap(button("Actualizar"))
  // 1.000 at 2.400 a kilo gives 0,417, and again the named amount counts, not the 1.000,8 the
  // rounded quantity would yield.
  await cashier.hasInCart("1 Leche $ 4.000", "0,417 Papa por kilo $ 1.000")
})

test("what was typed stays when the money comes another way", async () => {
  const amountIn = (dialog: string) => page.$eval(`${dialog} .amount-field input`, (field) => field.value)
  await hand.tap(card("Leche"), button("Agregar"), button("Registrar"), button("Cobrar Pedido"))
  await cashier.isAt("Monto a pagar")
  await cashier.type("5000")
  await hand.tap(button("Transferencia"), ".checkout button.input", "[role=option]::-p-text(Pago Móvil)")
  // Nobody gives change for a transfer.
  expect(await amountIn(".checkout")).toBe("4.000")
  await cashier.isAt("Monto a pagar")
  await cashier.type("1500")
  await hand.tap(button("Efectivo"))
  // 1.500 is less than the 4.000 due, so it stays as typed, and processing it leads on to the
  // split payment, with 2.500 left to cover.
  expect(await amountIn(".checkout")).toBe("1.500")
  await hand.tap(button("Procesar Pago"))

  await hand.tap(".split button.input", "[role=option]::-p-text(Pago Móvil)")
  await cashier.isAt("Monto")
  await cashier.type("1000")
  await hand.tap(button("Agregar"), ".tenders li:last-child button")
  // A part that was taken away proposes nothing for the next one.
  await expect.poll(() => amountIn(".split")).toBe("2.500")
  await hand.tap(".split button.input", "[role=option]::-p-text(Pago Móvil)")
  await cashier.isAt("Monto")
  await cashier.type("3000")
  await hand.tap(button("Agregar"), button("Finalizar venta"), ".after .close")
  // 3.000 was typed but only 2.500 was open, and a transfer is booked for no more than that. The
  // table also holds the first test's payment, so only the last two rows are compared.
  await expect
    .poll(async () => (await payments()).slice(-2).map((payment) => payment.amount_paid))
    .toEqual([1500, 2500])
})

test("a code that is scanned in the middle of something is sold, or refused, whole", async () => {
  await hand.tap(card("Leche"))
  await cashier.isAt("Cantidad")
  // The code goes neither into the quantity field nor into the cart: the three scans that follow
  // make exactly three sodas.
  await scan(page, SODA)
  expect(await page.$eval(".configurator .stepper input", (field) => field.value)).toBe("1")
  await hand.tap(button("Agregar"), "[role=tab]::-p-text(Tickets)")
  for (const _ of [1, 2, 3]) await scan(page, SODA)
  await cashier.hasInCart("3 Gaseosa $ 9.000", "1 Leche $ 4.000")
  await hand.tap(button("Registrar"), button("Cobrar Pedido"))
  await cashier.isAt("Monto a pagar")
  await scan(page, SODA)
  // Gives a late change of the field time to show before the amount is read.
  await wait(500)
  const amount = () => page.$eval(".checkout .amount-field input", (field) => field.value)
  expect(await amount()).toBe("13.000")
  // The scan arrives while a number is half typed. "5.0" and the "00" after it must still join to
  // 5.000, with no digit of the code between them.
  await scanWhileTyping(page, "5.0", SODA, 300)
  await cashier.type("00")
  expect(await amount()).toBe("5.000")
  await hand.tap(button("Cancelar"))
})

test("a part of a debt is paid as it was typed", async () => {
  // Prepared by requests instead of taps: ten at 4.000 bought wholly on credit leave a debt of
  // 40.000, which the customer's view then shows.
  const bought = cart([item(ids.milk, 10, 4000)], { customer_id: ids.rosalba })
  const { invoice_id } = await shop.ask("order:create", bought)
  const onCredit = { payments: [], is_credit: true, credit_amount: 40_000 }
  await shop.ask("payment:process", { invoice_id: invoice_id!, amount_due: 40_000, ...onCredit })

  await hand.tap(
    named("Seleccionar cliente"),
    ".picker-row",
    button("Debe"),
    ".credit-entry",
    button("Abonar"),
  )
  await cashier.isAt("Monto del abono")
  await cashier.type("10000")
  await hand.tap(".installment .pay-way", ".installment .btn.success")
  expect(await dismissMessageBox(page)).toContain("Abono Registrado")
  // The ticket viewer lies over the customer's view, so it is closed first.
  await hand.tap(`.viewer ${named("Cerrar")}`, `.customer-view ${named("Cerrar")}`)
  // The credit is found by its total, which no other sale here has. Paying 10.000 leaves 30.000.
  const owed = getDataSource().selectFrom("sale_credits").select("balance").where("total_amount", "=", 40_000)
  expect(await owed.execute()).toEqual([{ balance: 30_000 }])
})

test("a tap beside a dialog throws nothing away that was written in it", async () => {
  const beside = { x: 20, y: 400 }
  await hand.tap(button("Gasto"))
  await cashier.isAt("Monto del gasto")
  // With nothing typed, a tap outside closes the dialog. Once an amount is in it, the same tap
  // must leave it open, and the description can still be added.
  await hand.tapAt(beside)
  await cashier.isReady()
  await hand.tap(button("Gasto"))
  await cashier.isAt("Monto del gasto")
  await cashier.type("3000")
  await hand.tapAt(beside)
  await hand.tap("textarea")
  await cashier.type("Hielo")
  await hand.tap(button("Registrar gasto"))
  await cashier.isReady()
  const expenses = getDataSource().selectFrom("expenses").select(["amount", "description"])
  // Exactly one expense is found, so the dialog that was closed empty recorded nothing.
  expect(await expenses.execute()).toEqual([{ amount: 3000, description: "Hielo" }])
})

test("a finger that misses voids no order", async () => {
  await hand.tap(card("Leche"), button("Agregar"), button("Registrar"), ".after .close")
  await hand.tap("[role=tab]::-p-text(Tickets)", ".ticket-row")
  // Both places are measured beforehand, because the two taps have to land at the same moment.
  const places = [await hand.placeOf(button("Anular")), await hand.placeOf(button("Compartir"))]
  await hand.tapAtOnce(...places)
  const voided = () =>
    getDataSource().selectFrom("sale_invoices").select("id").where("is_deleted", "=", true).execute()
  // Who reads the question first can answer it.
  await page.waitForSelector(".void-question")
  await wait(500)
  await hand.tap(".void-question .btn.bordered")
  // The order's viewer is still there after the question was withdrawn, and nothing has been
  // voided.
  await hand.placeOf(button("Compartir"))
  expect(await voided()).toEqual([])
  await hand.tap(button("Anular"))
  await wait(500)
  await hand.tap(button("Sí, anular"))
  expect(await dismissMessageBox(page)).toContain("Anulación Exitosa")
  expect(await voided()).toHaveLength(1)
})

test("the search is emptied by a finger", async () => {
  await cashier.type("huebos")
  await cashier.sees("No se encontraron productos")
  await hand.tap(".till-find [aria-label='Limpiar búsqueda']")
  // The product is back in the list, so the search itself was emptied and not just its field.
  await hand.placeOf(card("Papa por kilo"))
  await cashier.isReady()
})

test("a weight is shown as it was weighed", async () => {
  await hand.tap(card("Papa por kilo"))
  await cashier.isAt("Cantidad")
  await cashier.type("1,563")
  await hand.tap(button("Agregar"))
  // The count on the product's card keeps all three decimals.
  await cashier.seesIn(".product-card .count", ["1,563"])
})

test("the correction of an order that was charged while it lay in the cart names no total to collect", async () => {
  const tickets = "[role=tab]::-p-text(Tickets)"
  await hand.tap(card("Leche"), button("Agregar"), button("Registrar"), ".after .close")
  // The order lies in the cart with one milk more while it is charged from the ticket list. Saving
  // the correction afterwards therefore changes a sale that is already paid.
  await hand.tap(tickets, ".ticket-row", button("Editar"), named("Más"))
  await hand.tap(tickets, ".ticket-row .btn::-p-text(Cobrar)")
  await cashier.isAt("Monto a pagar")
  await hand.tap(button("Procesar Pago"), ".after .close", "[role=tab]::-p-text(Carrito)")
  await hand.tap(button("Actualizar Pedido"), button("Confirmar y Guardar"))
  await cashier.seesIn(".after .btn.lg", ["Imprimir Factura"])
  // No amount to pay is shown, although the correction has just been saved.
  await cashier.seesIn(".after .to-pay", [])
  await hand.tap(".after .close")
})

test("no two fingers take the till away", async () => {
  await hand.pinch()
  // A scale of 1 means the page was not zoomed by the pinch.
  expect(await page.evaluate(() => visualViewport!.scale)).toBe(1)
})

test("the office's narrow menu opens at a tap", async () => {
  const office = await shop.window("/dashboard")
  // The office is a page of its own and needs its own hand, since the shared one belongs to the
  // till.
  const finger = await touch(office)
  // Collapsed, the menu opens its entries in a flyout, which a tap must bring up, as a finger
  // cannot hover.
  await finger.tap(named("Colapsar menú"), ".rail-row::-p-text(Catálogos)")
  await finger.tap(".rail-flyout a::-p-text(Productos)")
  await expect.poll(() => office.url()).toContain("/inventory")
})
