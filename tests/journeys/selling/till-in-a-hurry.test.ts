/*
 * Checks what becomes of scanned codes and of keys typed ahead while something else is open, at
 * the till and in the purchase editor. Most of it goes through strayScanner, which is bound to one
 * page, scans over whatever is open there and compares the fields, the keyboard and the dialogs
 * before and after. The tests share one application and one database, so their order matters: the
 * first expects no payment at all, and the hurried sale exactly one. The books are audited once,
 * after the last test.
 */
import { sql } from "kysely"
import type { Page } from "puppeteer-core"
import { afterAll, beforeAll, expect, test } from "vitest"
import { getDataSource } from "../../../main/database/data-source.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  dialogCloses,
  dismissMessageBox,
  hurry,
  scan,
  scanWhileTyping,
  selectAll,
  tabTo,
  typeAt,
} from "../../support/drivers/keyboard.ts"
import { holdCountdown, recordToasts } from "../../support/drivers/notices.ts"
import { addBank, addCustomer, addProduct } from "../../support/fixtures/shop.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"

// Goods are scanned, and keys pressed, without a look at the screen.

useTestDatabase()
const shop = useApplication()
const owner = callerAt(shop, "owner")
afterAll(async () => expect(await auditBooks()).toEqual({}))

/** As a shop prints it on its own labels. */
const BREAD = "10023"
const MILK = "7701001000011"
/** Goods that nobody has entered yet. */
const UNKNOWN = "7709998887776"
/** A label of the shop, which is scanned before its goods are entered. */
const LABEL = "2024000999"
/**
 * Compared in full, once for each stray scan, so it has to match the till's wording to the letter.
 */
const IGNORED = "Código ignorado: termina primero lo que tienes abierto."

beforeAll(async () => {
  const goods = { show_in_pos: true, is_purchasable: true }
  await addProduct({ ...goods, name: "Pan", bar_code: BREAD }, 3000)
  await addProduct({ ...goods, name: "Leche", bar_code: MILK }, 4000)
  await addCustomer({ name: "Rosalba Pineda" })
  await addBank(0, { available_in_pos: true })
  // The purchase editor has to list a supplier and a carrier, and these are entered through
  // requests made as the owner.
  await owner("POST /suppliers", { legal_name: "Granos del Norte" })
  await owner("POST /carriers", { name: "Rápido Sur" })
  await shop.ask("pos:open-window", {})
})

/** The till as it starts. */
async function startTill() {
  const page = await shop.window("/pos")
  const cashier = cashierAt(page)
  // The tests use the same window one after another, so whatever the test before left in it has to
  // go first.
  await cashier.startAgain()
  return { page, cashier }
}

/** What every field holds, and where the keyboard is. */
const lookAt = (page: Page) =>
  page.$$eval("input, textarea", (fields) =>
    fields.map((field) => `${field.value}${field === document.activeElement ? " ←" : ""}`),
  )

const OPEN = ".dialog[data-state=open]"

/** How long after the last typed key the scanner begins, in ms; at the end that key falls into the code. */
const PAUSES = [5, 20, 50, 95, -45]
/**
 * Two codes that have a product and two that have none. Over something open all four must have the
 * same effect: a message and nothing else.
 */
const CODES = [MILK, BREAD, UNKNOWN, LABEL]

/** What stands in the field that has the keyboard; nothing for one that takes no text. */
const focusedText = (page: Page) =>
  page.evaluate(() => {
    const field = document.activeElement as HTMLInputElement
    // A date input counts as taking no text, just like a button, so only the plain scans are tried
    // on it.
    return field.matches("textarea, input:not([type=date])") ? field.value : undefined
  })

/** Gives what scans over something open, where nothing may change and the person has to be told. */
async function strayScanner(page: Page) {
  const toasts = await recordToasts(page)
  // A scan might open or close a dialog and leave the fields alike, so the open dialogs are
  // counted too.
  const look = async () => ({ fields: await lookAt(page), dialogs: (await page.$$(OPEN)).length })
  // Counted over all places, since the recorded messages pile up. A text field takes 4 + 5 = 9
  // scans and a button 4, so after one of each 13 messages are expected.
  let scans = 0
  return async (place: string) => {
    const before = await look()
    for (const code of CODES) {
      await scan(page, code)
      expect(await look(), `${code} over ${place}`).toEqual(before)
      scans++
    }
    const text = await focusedText(page)
    // Only a field that takes text gets this round. Five pauses meet four codes, so the index
    // wraps around, and the negative pause at the end uses the first code again.
    for (const [index, pause] of text === undefined ? [] : PAUSES.entries()) {
      // Selected first, so that "12" replaces what the field holds and is all that may be left in
      // it.
      await selectAll(page)
      await scanWhileTyping(page, "12", CODES[index % CODES.length]!, pause)
      // The field may format its number, so everything but digits is dropped before comparing. A
      // single digit of the code that stays behind still fails the check.
      expect((await focusedText(page))?.replace(/\D/g, ""), `${pause} ms after 12 in ${place}`).toBe("12")
      expect(await page.$$(OPEN)).toHaveLength(before.dialogs)
      scans++
    }
    if (text !== undefined) {
      // Puts back the text that stood there, or empties the field if there was none, so that the
      // form goes on as if nobody had scanned.
      await selectAll(page)
      await (text ? page.keyboard.sendCharacter(text) : page.keyboard.press("Backspace"))
    }
    // The whole list is compared. A missing message fails, and so does any other one shown since
    // the recording began, such as a complaint about a scan beside the cart.
    await expect.poll(toasts).toEqual(Array(scans).fill(IGNORED))
  }
}

test("at the till a code sells its product, or nothing", async () => {
  const { page, cashier } = await startTill()
  const scanOver = await strayScanner(page)
  // All that is scanned over a confirmation can take a busy machine longer than that stays.
  await holdCountdown(page)

  // Beside the cart it is the next product.
  await cashier.scan(BREAD)
  // F8 marks a line of the cart and Tab goes into its quantity. A code scanned there has to add
  // the milk and must not become the quantity.
  await cashier.press("F8", "Tab")
  await cashier.isAt("Cantidad")
  await cashier.scan(MILK)
  await cashier.hasInCart("1 Leche $ 4.000", "1 Pan $ 3.000")
  await tabTo(page, "Nota")
  await cashier.press("Enter")
  await cashier.isAt("Nota de Leche")
  await cashier.type("Fría")
  await cashier.press("End")
  // Scanned in the middle of a note: the bread is counted a second time, and the note keeps "Fría"
  // without the digits. The scan from the search for tickets makes it the third, 3 × 3.000 =
  // 9.000.
  await cashier.scan(BREAD)
  await cashier.isReady()
  await cashier.seesIn(".cart-line .memo", ["Fría"])
  await cashier.press("F2")
  await cashier.isAt("Buscar ticket")
  await cashier.scan(BREAD)
  await cashier.hasInCart("1 Leche $ 4.000", "3 Pan $ 9.000")

  await cashier.pick("leche")
  await cashier.isAt("Cantidad")
  await scanOver("the quantity to sell")
  await cashier.press("Tab")
  await scanOver("the price")
  await cashier.press("Escape")
  await cashier.isReady()
  // The open product was given up, and none of the codes scanned over it may have reached the
  // cart.
  await cashier.hasInCart("1 Leche $ 4.000", "3 Pan $ 9.000")
  await page.click('[title="Ver información de Leche"]')
  await cashier.sees("Este producto no tiene descripción.")
  await scanOver("a product")
  await cashier.press("Escape")
  await cashier.isReady()

  await cashier.press("Control")
  await cashier.isAt("Buscar clientes")
  await scanOver("the customers")
  // The form for a new customer opens from within the list, which is why two Escapes are needed
  // after it to get back to the cart.
  await cashier.hold("Control", "c")
  for (const field of ["Nombre", "Teléfono", "Dirección"]) {
    await cashier.isAt(field)
    await scanOver(field)
    await cashier.press("Tab")
  }
  await cashier.press("Escape", "Escape")
  await cashier.isReady()
  await cashier.chooseCustomer("rosal")
  await cashier.press("F3")
  await cashier.isAt("Buscar producto en el historial")
  await scanOver("the history")
  await cashier.press("Escape")
  await cashier.isReady()
  await cashier.hold("Control", "g")
  for (const field of ["Monto del gasto", "Descripción"]) {
    await tabTo(page, field)
    await scanOver(field)
  }
  await cashier.press("Escape")
  await cashier.isReady()

  await cashier.press("F4")
  await cashier.sees("Cobrar Pedido")
  await scanOver("the confirmation")
  await cashier.press("F9")
  await cashier.isAt("Nota del pedido")
  await scanOver("the order's note")
  await cashier.press("Escape")
  await cashier.isReady()
  // The order saved with F4 is taken up again from the list of tickets, which leads to the
  // checkout without another sale.
  await cashier.press("F2")
  await activate(page, "Cobrar")
  await cashier.isAt("Monto a pagar")
  await scanOver("the money received")
  await cashier.press("Tab")
  await scanOver("the bank")
  await cashier.press("Tab")
  await cashier.isAt("Fecha de Vencimiento")
  await scanOver("the last day of a credit")
  await cashier.press("Tab")
  await cashier.isAt("Monto a pagar")
  // $ 5.000 is less than the 4.000 + 9.000 = 13.000 of the order, so Enter does not finish the
  // payment but goes on to the bank.
  await cashier.type("5000")
  await cashier.press("Enter")
  await cashier.isAt("Banco de destino")
  await cashier.press("Tab")
  await scanOver("a part of the money")
  await cashier.press("Escape", "Escape")
  await page.waitForSelector(".dialog", { hidden: true })

  // The database itself is asked, since the screen would not show a row stored by mistake. The
  // codes went over the forms of a customer, an expense and a payment, and the one customer found
  // is from the setup.
  const { rows } = await sql<object>`
    select (select count(*) from customers) as customers, (select count(*) from expenses) as expenses,
      (select count(*) from sale_payments) as payments`.execute(getDataSource())
  expect(rows).toEqual([{ customers: 1, expenses: 0, payments: 0 }])
})

test("in the purchase editor a code finds its product, or does nothing", async () => {
  await activate(await shop.window("/dashboard"), "Ingresar compra")
  const page = await shop.window("/purchase")
  const clerk = cashierAt(page)
  const scanOver = await strayScanner(page)
  const finds = (...names: string[]) => clerk.seesIn(".product-row strong", names)
  await clerk.seesIn(".picker-row strong", ["Granos del Norte"])
  await scanOver("the suppliers")
  // After all those scans Enter still takes the supplier that the list showed before them.
  await clerk.press("Enter")
  await clerk.isReady()
  await finds("Leche", "Pan")

  await clerk.scan(BREAD)
  await finds("Pan")
  // In this editor a code goes into the product search, and the second has to replace the first:
  // joined together they would find nothing.
  await clerk.scan(MILK)
  await finds("Leche")
  await clerk.press("ArrowDown", "Enter")
  for (const field of ["Cantidad", "Costo", "IVA personalizado"]) {
    await tabTo(page, field)
    await scanOver(field)
  }
  await clerk.press("Escape")
  await clerk.isReady()
  await activate(page, "Nuevo producto")
  for (const field of ["Nombre del producto", "Costo unitario"]) {
    await tabTo(page, field)
    await scanOver(field)
  }
  await clerk.press("Escape")
  await activate(page, "Añadir transportista")
  await activate(page, "Selecciona transportista")
  await clerk.sees("Rápido Sur")
  await scanOver("the carriers")
  await clerk.press("Enter")
  for (const field of ["Costo flete", "kilos"]) {
    await tabTo(page, field)
    await scanOver(field)
  }
  await clerk.press("Escape")
  await dialogCloses(page)

  await activate(page, "Añadir número de factura")
  // While an invoice number is being entered, the code itself decides where it goes. One that has
  // a product goes to the search, and the document stays a "Remisión" with nothing added to it.
  // The unknown code scanned further down becomes the invoice number.
  await clerk.scan(BREAD)
  await finds("Pan")
  await clerk.isReady()
  await clerk.sees("Remisión")
  await clerk.seesIn(".cart-line", [])
  await activate(page, "Añadir número de factura")
  await scan(page, UNKNOWN)
  await clerk.sees(`Factura N° ${UNKNOWN}`)
})

test("a sale is typed and paid a key every 30 ms", async () => {
  const { page, cashier } = await startTill()
  // F4 follows the 2 without an Enter, so the milk that is still being configured has to go into
  // the order: 12 × 3.000 + 2 × 4.000 = 44.000. Paid with 50.000, that leaves 6.000 in change.
  await hurry(
    page,
    ..."pan",
    "ArrowDown",
    "Enter",
    ..."12",
    "Enter",
    ..."leche",
    "ArrowDown",
    "Enter",
    "2",
    "F4",
  )
  await cashier.sees("Cobrar Pedido")
  await hurry(page, "Enter", ..."50000", "Enter")
  await cashier.dismiss("Pago procesado exitosamente")
  // trim_scale drops trailing zeros, so the texts compare alike however many decimals are stored.
  // There is no condition, so a payment made by an earlier test would show up as a second row.
  const payments = sql<object>`
    select trim_scale(total)::text as total, trim_scale(change_amount)::text as change
    from sale_payments join sale_invoices t on t.id = invoice_id`
  // The till shows a payment as done before the database has it.
  await expect
    .poll(async () => (await payments.execute(getDataSource())).rows)
    .toEqual([{ total: "44000", change: "6000" }])
})

test("whoever types the next sale over a dialog answers nothing with it", async () => {
  const { page, cashier } = await startTill()
  await holdCountdown(page)
  const toasts = await recordToasts(page)
  const payments = () => getDataSource().selectFrom("sale_payments").select("amount_paid").execute()
  // The hurried sale has left a payment, so later counts are compared with this list and not with
  // an empty one.
  const before = await payments()
  // Each run brings the refusal twice, not once per key. Three runs make six, and the milk scanned
  // in openCheckout adds one IGNORED before the second run and one before the third: the eight
  // messages expected at the end.
  const typeNextSale = () => typeAt(page, 140, ..."leche", "ArrowDown", "Enter", "2", "Enter")
  const refusal = "Termina primero lo que tienes abierto."

  const openCheckout = async () => {
    await cashier.scan(BREAD)
    await cashier.press("F4")
    await cashier.sees("Cobrar Pedido")
    // After a code, or nothing, Enter goes on to the money.
    await cashier.scan(MILK)
    await cashier.press("Enter")
    await cashier.isAt("Monto a pagar")
  }
  await cashier.scan(BREAD)
  await cashier.press("F4")
  await cashier.sees("Cobrar Pedido")
  await typeNextSale()
  // All three answers are still offered, so neither Enter of the typed sale has pressed one.
  await cashier.seesIn(".after .btn", ["Cobrar Pedido", "Imprimir Pedido", "Agregar nota F9"])
  await cashier.press("Escape")
  await cashier.isReady()

  await openCheckout()
  await typeNextSale()
  await cashier.isAt("Monto a pagar")
  await cashier.press("Escape")
  await cashier.isReady()
  // Both Enters came while the amount had the keyboard, yet no payment may have been stored.
  expect(await payments()).toEqual(before)

  await openCheckout()
  // The second press of the last key neither prints nor hides the change.
  await typeAt(page, 200, ..."5000", "Enter", "Enter")
  // $ 5.000 for one bread at $ 3.000. The change has to stay readable until the cashier dismisses
  // it, through the typed sale as well.
  await cashier.seesIn(".after .change-out", ["$ 2.000"])
  await typeNextSale()
  await cashier.seesIn(".after .change-out", ["$ 2.000"])
  await cashier.dismiss("Pago procesado exitosamente")
  await expect.poll(payments).toHaveLength(before.length + 1)
  // The browser draws them when it is done with the keys.
  await expect.poll(toasts).toEqual([refusal, refusal, IGNORED, refusal, refusal, IGNORED, refusal, refusal])
})

test("a confirmation waits under a message, and has the keyboard after it", async () => {
  const { page, cashier } = await startTill()
  const countdown = await holdCountdown(page)
  await cashier.scan(BREAD)
  await cashier.press("F4")
  await cashier.sees("Cobrar Pedido")
  await cashier.press("F12")
  await page.waitForSelector('::-p-aria([role="alertdialog"])')
  // The confirmation's time runs on while the message lies over it. Waiting until more than 30 has
  // passed matters: a check made right away would find the confirmation in any case.
  await countdown.run()
  await expect.poll(countdown.passed).toBeGreaterThan(30)
  expect(await page.$(".after")).not.toBeNull()
  expect(await dismissMessageBox(page)).toContain("impresora")
  // With the message answered, the till gets ready again without a further key.
  await cashier.isReady()
})
