/*
 * Drives the ticket viewer by keyboard against a running application: voiding a sale, collecting
 * an order, reversing a payment, paying off a credit, printing, and moving between dialog and
 * window. Tests prepare their sale through application requests, open the viewer, act on what it
 * shows, and then compare stock, payments and balances with the figures they started from. The
 * application and database are shared, so cash is measured against a reading taken before the
 * sale, while stock can be checked as an absolute number because each order brings its own
 * product. After each test the books must audit to an empty object.
 */
import type { Page } from "puppeteer-core"
import { afterEach, beforeAll, expect, test } from "vitest"
import type { PaymentProcessRequest } from "../../../common/sales/payments.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  dismissMessageBox,
  focusedName,
  tabTo,
  textOf,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { balanceOf } from "../../support/fixtures/money.ts"
import { addBank, addCustomer, addProduct, cart, item, stockOf } from "../../support/fixtures/shop.ts"
import { paperOf, startPrinter } from "../../support/stand-ins/printer.ts"

useTestDatabase()
let bankId: number
beforeAll(async () => {
  bankId = await addBank(0, { name: "Bancolombia", available_in_pos: true })
})
const shop = useApplication()

afterEach(async () => expect(await auditBooks()).toEqual({}))

/** Five coffees for $ 50.000, as an order. */
async function order() {
  // A fresh product for each order keeps stock figures independent between tests: five sold leave
  // 95, and a void brings back 100.
  const productId = await addProduct()
  const customer = { customer_id: await addCustomer(), customer_name: "Marta Gil" }
  // Returned along with the order, so that a test can later send the same product and customer
  // with another quantity. At 10.000 a piece and a cost of 7.000, five make 50.000 and three make
  // 30.000.
  const coffees = (quantity: number) =>
    cart([{ ...item(productId, quantity, 10_000, 7000), name: "Café molido", note: "Fino" }], customer)
  const { invoice_id } = await shop.ask("order:create", coffees(5))
  return { id: invoice_id!, productId, coffees }
}

/**
 * Without an argument the sale is paid in cash: 60.000 handed over less 10.000 change leaves
 * 50.000 in the register. An argument replaces that default as a whole, so a credit sale sends no
 * cash payment unless it names one.
 */
async function sell(
  payment: Partial<PaymentProcessRequest> = {
    payments: [{ payment_method: "CASH", amount_paid: 60_000, change_amount: 10_000 }],
  },
) {
  const sale = await order()
  expect(
    await shop.ask("payment:process", { invoice_id: sale.id, amount_due: 50_000, ...payment }),
  ).toMatchObject({ success: true })
  return sale
}

async function view(saleId: number) {
  await shop.ask("sale-ticket:open-window", { saleId })
  const page = await shop.window(`/sale-ticket-window?saleId=${saleId}`)
  // The ticket's heading must be on the page before keys are pressed, or they would reach a viewer
  // that has not drawn its buttons yet.
  await waitForText(page, "MERCADO EL LAUREL")
  return page
}

const cash = async () => (await shop.ask("cashRegister:getBalance")).balance

/**
 * Voided rows are included, and sorting by id gives them in the order they were recorded, which
 * the comparisons rely on.
 */
const paymentsOf = (id: number) =>
  getDataSource()
    .selectFrom("sale_payments")
    .select(["payment_method", "amount_due", "is_voided"])
    .where("invoice_id", "=", id)
    .orderBy("id")
    .execute()

test("a void asks first, then gives back the stock and the cash", async () => {
  // Read before the sale, so that equality after the void proves that the 50.000 came in and went
  // out again.
  const before = await cash()
  const { id, productId } = await sell()
  const page = await view(id)
  expect(await findBarriers(page, "viewer-sale")).toEqual([])

  await activate(page, "Anular")
  await page.keyboard.press("Escape")
  // Escape must bring the focus back to the button that asked the question. The stock still at 95
  // then shows that nothing was voided.
  await expect.poll(() => focusedName(page)).toBe("Anular")
  expect(await stockOf(productId)).toBe(95)

  await activate(page, "Anular")
  // The question names the sale by its number, not by the id the test holds, so the number is
  // looked up first.
  const { sale_number } = await getDataSource()
    .selectFrom("sale_invoices")
    .select("sale_number")
    .where("id", "=", id)
    .executeTakeFirstOrThrow()
  await waitForText(page, `¿Estás seguro de anular la venta ${sale_number}?`)
  expect(await findBarriers(page, "viewer-void-question")).toEqual([])
  await activate(page, "Sí, anular")
  // The text is compared exactly, including the no-break space between the sign and the amount,
  // which is why it is written as an escape.
  expect(await dismissMessageBox(page)).toBe(
    "Anulación Exitosa: Venta anulada exitosamente. Se generó nota crédito. Devuelve $\u00a050.000 en efectivo de tu caja.",
  )
  await waitForText(page, "Venta anulada")
  expect([await stockOf(productId), await cash()]).toEqual([100, before])
  expect(await findBarriers(page, "viewer-voided")).toEqual([])

  // The button is still there on a voided sale. A second attempt has to be refused, and the
  // question stays open behind the message.
  await activate(page, "Anular")
  await activate(page, "Sí, anular")
  expect(await dismissMessageBox(page)).toBe("Error al Anular: Esta venta ya fue anulada anteriormente")
  await waitForText(page, "Confirmar anulación")
})

test("an order is collected from its window, which then shows the sale", async () => {
  const { id, productId } = await order()
  const page = await view(id)
  expect(await findBarriers(page, "viewer-order")).toEqual([])
  await activate(page, "Cobrar pedido")
  await cashierAt(page).seesCheckout()
  // Enter alone accepts the amount the checkout proposes, so it must have appeared before the key
  // is pressed. The single payment of 50.000 confirms the proposal.
  await page.keyboard.press("Enter")
  await waitForText(page, "TICKET DE VENTA")
  expect([await stockOf(productId), await paymentsOf(id)]).toMatchObject([95, [{ amount_due: 50_000 }]])
})

test("a reversed payment leaves the register and is owed again, until it is collected", async () => {
  const before = await cash()
  const { id } = await sell()
  const page = await view(id)
  await activate(page, "Abonos y movimientos")
  await activate(page, "Eliminar pago")
  // Shift is held around one Tab to step the focus back, and must be released again, or the Tabs
  // that follow would also run backwards.
  await page.keyboard.down("Shift")
  await page.keyboard.press("Tab")
  await page.keyboard.up("Shift")
  await activate(page, "Confirmar eliminación del pago")
  await waitForText(page, "Reversado")
  // The reversal takes the 50.000 out of the register, and the same amount is owed again.
  expect(await cash()).toBe(before)
  expect(await textOf(page)).toContain("Por cobrar")
  expect(await findBarriers(page, "viewer-reversed")).toEqual([])

  await activate(page, "Abonar")
  await tabTo(page, "Monto a cobrar")
  expect(await textOf(page)).toMatch(/Ticket VEN-/)
  // No amount is typed: the field already proposes the full 50.000 that is owed.
  await page.keyboard.press("Enter")
  expect(await dismissMessageBox(page)).toBe(
    "Pago Registrado: Saldo cobrado. La venta queda totalmente pagada.",
  )
  await waitForText(page, "Pagada")
  expect(await cash()).toBe(before + 50_000)
  // The reversed payment stays on record as voided and the new one is added after it, so there are
  // two rows but only one counts.
  expect(await paymentsOf(id)).toMatchObject([{ is_voided: true }, { is_voided: false, amount_due: 50_000 }])
})

test("a credit is paid off by an instalment by transfer and one in cash", async () => {
  const before = await cash()
  // The whole 50.000 goes on credit, so the register gains nothing at this point. The due date
  // lies far enough ahead that the credit is not overdue.
  const { id } = await sell({ is_credit: true, credit_amount: 50_000, due_date: "2999-05-30" })
  const page = await view(id)

  await activate(page, "Abonar")
  await tabTo(page, "Monto del abono")
  // The comma is the decimal mark, so this is one hundredth more than the debt of 50.000. The
  // Enter after it must not record anything, which the two payments found at the end confirm.
  await page.keyboard.type("50000,01")
  await waitForText(page, "Excede el saldo")
  await page.keyboard.press("Enter")
  expect(await findBarriers(page, "viewer-instalment")).toEqual([])
  await page.keyboard.press("Tab")
  await page.keyboard.press("Tab")
  // After the two Tabs the typing lands in the amount field again and replaces the refused figure.
  // The dot separates thousands, so this reads as 20000.5, the amount booked below.
  await page.keyboard.type("20.000,5")
  // The way comes after the amount, which stays.
  await page.keyboard.press("Tab")
  await activate(page, "Banco")
  // Choosing the bank moves the focus to the list of banks, and picking one returns it to the
  // amount, where Enter submits the instalment.
  await expect.poll(() => focusedName(page)).toBe("Bancolombia")
  await page.keyboard.press("Enter")
  await expect.poll(() => focusedName(page)).toBe("Monto del abono")
  await page.keyboard.press("Enter")
  expect(await dismissMessageBox(page)).toMatch(/^Abono Registrado: Abono registrado/)
  await waitForText(page, "Parcial")
  expect(await findBarriers(page, "viewer-credit")).toEqual([])

  await activate(page, "Abonar")
  await tabTo(page, "Monto del abono")
  // The field proposes what is left, 50.000 less 20.000,5, which is 29.999,5. With no other way
  // chosen it is paid in cash.
  await page.keyboard.press("Enter")
  expect(await dismissMessageBox(page)).toMatch(/^Abono Registrado: Crédito pagado completamente/)
  await waitForText(page, "Pagada")

  expect(await paymentsOf(id)).toMatchObject([
    { payment_method: "TRANSFER", amount_due: 20_000.5 },
    { payment_method: "CASH", amount_due: 29_999.5 },
  ])
  // Each part goes to its own place: the register gains only the cash, and the bank, opened with 0
  // and used by no other sale here, holds exactly the transfer.
  expect([await cash(), await balanceOf("banks", bankId)]).toEqual([before + 29_999.5, 20_000.5])
  expect(await textOf(page)).not.toContain("Abonar")
})

test("a ticket prints as it stands, with its notes when asked, or up to one of its adjustments", async () => {
  const { id, coffees } = await sell()
  await shop.ask("ticket:updateNote", id, "Timbrar dos veces")
  const source = { type: "cash_register", id: 0, name: "Caja de Marcela" } as const
  // The first edit lowers the sale from five to three, 50.000 to 30.000, and the next raises it to
  // four, 40.000. Each leaves an adjustment document that the viewer can open or print up to.
  await shop.ask("ticket:edit", id, { ...coffees(3), credit_correction_source: source })
  await shop.ask("ticket:edit", id, { ...coffees(4), debit_correction_source: source })
  const page = await view(id)
  // Keeps only the digits, so "$ 40.000" is compared as "40000", whatever kind of space stands in
  // it.
  const shownTotal = () => page.$eval(".ticket-total b", (total) => total.textContent.replace(/\D/g, ""))
  await expect.poll(shownTotal).toBe("40000")

  await activate(page, "Imprimir factura")
  expect(await dismissMessageBox(page)).toMatch(/^Error de Impresión: Configurá la impresora térmica/)

  const printer = await startPrinter()
  await shop.ask("thermal-printer:set-config", printer.config)
  // Takes one job from the printer, so it has to be called once for each print, in the same order.
  const printed = async () => paperOf(await printer.nextJob()).join("\n")
  await activate(page, "Imprimir factura")
  // The thanks follow the total directly, which shows that the note is left out until it is asked
  // for.
  expect(await printed()).toMatch(/Café molido +4 +\$ 10\.000 +\$ 40\.000\n-+\nTOTAL: +\$ 40\.000\n\nGracias/)

  await tabTo(page, "Incluir notas al imprimir")
  await page.keyboard.press("Space")
  await activate(page, "Documentos relacionados")
  await activate(page, "Imprimir consolidado hasta este documento")
  // Printed as of the first adjustment, when three coffees made 30.000, while the viewer goes on
  // showing the current 40.000.
  expect(await printed()).toMatch(/TOTAL: +\$ 30\.000\n\nGracias por su compra\n\nNota: Timbrar dos veces/)
  expect(await shownTotal()).toBe("40000")

  await activate(page, "Nota débito")
  await waitForText(page, "TICKET DE AJUSTE")
  // The debit note shows only its own difference, one coffee of 10.000. With a cost of 7.000 the
  // margin is 3.000 of 10.000, or 30 %.
  expect([await shownTotal(), await textOf(page)]).toEqual(["10000", expect.stringContaining("Margen30.0%")])
  expect(await findBarriers(page, "viewer-documents")).toEqual([])
})

test("a till shows a ticket in a dialog, hands it to a window for good, and takes it back", async () => {
  const { id, productId } = await sell()
  await shop.ask("pos:open-window", {})
  const till = await shop.window("/pos")
  const hasDialog = async () => (await till.$(".viewer-dialog")) !== null
  const ticketWindows = () => shop.routes().filter((route) => route.startsWith("/sale-ticket-window"))
  // Waits for the focus and for a row, since arrow keys pressed earlier would select nothing. Down
  // and up again leave the selection on the first row, which Enter opens.
  const openNewest = async () => {
    await expect.poll(() => focusedName(till)).toBe("Buscar ticket...")
    await till.waitForSelector(".ticket-row")
    await till.keyboard.press("ArrowDown")
    await till.keyboard.press("ArrowUp")
    await till.keyboard.press("Enter")
  }
  const chooseOtherMode = async (page: Page, current: string) => {
    await page.keyboard.press("Tab")
    await tabTo(page, current)
    // Switching from window to dialog closes the very page that receives the key, so the key press
    // may fail although the switch worked.
    await page.keyboard.press("ArrowLeft").catch(() => {})
  }

  await expect.poll(() => focusedName(till)).toBe("Buscar producto")
  await till.keyboard.press("F2")
  await openNewest()
  await expect.poll(hasDialog).toBe(true)
  expect(await findBarriers(till, "viewer-dialog")).toEqual([])
  await chooseOtherMode(till, "Modal")
  const first = await shop.window(`/sale-ticket-window?saleId=${id}`)
  await expect.poll(hasDialog).toBe(false)
  await activate(first, "Cerrar")
  await expect.poll(ticketWindows).toEqual([])

  await openNewest()
  const second = await shop.window(`/sale-ticket-window?saleId=${id}`)
  await waitForText(second, "MERCADO EL LAUREL")
  // The earlier choice is remembered: the ticket opens straight in one window, with no dialog
  // beside it.
  expect([ticketWindows().length, await hasDialog()]).toEqual([1, false])
  await chooseOtherMode(second, "Ventana")
  await expect.poll(ticketWindows).toEqual([])

  // Escape withdraws the question and leaves the viewer; a void closes it.
  await expect.poll(hasDialog).toBe(true)
  await till.keyboard.press("Tab")
  await activate(till, "Anular")
  await till.keyboard.press("Escape")
  await expect.poll(() => focusedName(till)).toBe("Anular")
  await activate(till, "Anular")
  await activate(till, "Sí, anular")
  await dismissMessageBox(till)
  await expect.poll(hasDialog).toBe(false)
  expect([await stockOf(productId), ticketWindows()]).toEqual([100, []])

  // Pressed twice, F2 ends at the ticket search again, where openNewest expects the focus.
  await till.keyboard.press("F2")
  await till.keyboard.press("F2")
  await openNewest()
  await expect.poll(hasDialog).toBe(true)
  await till.keyboard.press("Escape")
  await expect.poll(hasDialog).toBe(false)
  expect(ticketWindows()).toEqual([])
})
