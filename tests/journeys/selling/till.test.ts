import { sql } from "kysely"
import type { Page } from "puppeteer-core"
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest"
import { businessToday } from "../../../common/business-day.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { setStrictInventoryEnabled } from "../../../main/database/shop/business-settings.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { type Cashier, cashierAt } from "../../support/drivers/cashier.ts"
import { activate, dismissMessageBox, tabTo } from "../../support/drivers/keyboard.ts"
import { balanceOf } from "../../support/fixtures/money.ts"
import { transfer } from "../../support/fixtures/sales.ts"
import { addBank, addCustomer, addProduct, cart, item, stockOf } from "../../support/fixtures/shop.ts"
import { PATIENCE_MS } from "../../support/patience.ts"
import { paperOf, startPrinter } from "../../support/stand-ins/printer.ts"

// A day at the till with the keyboard alone. Each sale is then looked up in the database.

useTestDatabase()

const RICE = "7701001000011"
const COFFEE = "7701001000028"
const PANELA = "7701001000035"
const PAID = "Pago procesado exitosamente"
const ids = { rice: 0, coffee: 0, cheese: 0, panela: 0, rosalba: 0, bank: 0 }

const addPriced = (name: string, bar_code: string | null, prices: number[], stock = 100) =>
  addProduct({ name, bar_code, stock, show_in_pos: true }, ...prices)

beforeAll(async () => {
  ids.rice = await addPriced("Arroz blanco", RICE, [4600, 4300])
  ids.coffee = await addPriced("Café molido", COFFEE, [21_500])
  ids.cheese = await addPriced("Queso por kilo", null, [3000])
  ids.panela = await addPriced("Panela", PANELA, [3200], 1)
  ids.rosalba = await addCustomer({ name: "Rosalba Pineda", advance_balance: 30_000 })
  for (const name of ["Banco Andino", "Nequi"]) {
    ids.bank = await addBank(0, { name, available_in_pos: true })
  }
})

const shop = useApplication()
let page: Page
let cashier: Cashier

beforeAll(async () => {
  await shop.ask("pos:open-window", {})
  page = await shop.window("/pos")
  cashier = cashierAt(page)
})

beforeEach(() => cashier.startAgain())

afterEach(async () => expect(await auditBooks()).toEqual({}))

const rowsOf = async <Row>(query: string) => (await sql.raw<Row>(query).execute(getDataSource())).rows
const cash = async () => (await rowsOf<{ balance: number }>("select balance from cash_register"))[0]?.balance

/** The newest ticket, once it is a sale: the till shows a payment as done before the database has it. */
const lastSale = () =>
  vi.waitUntil(
    async () => {
      const [ticket] = await rowsOf<Record<string, unknown>>(`
        select t.*, c.balance as owed, c.due_date,
          array(select trim_scale(quantity) || ' × ' || trim_scale(price) || ' ' || price_mode || coalesce(' ' || note, '')
            from sale_invoice_lines where invoice_id = t.id order by id) as lines,
          array(select payment_method || ' ' || trim_scale(amount_paid) || '-' || trim_scale(change_amount) || coalesce(' ' || bank_name, '')
            from sale_payments where invoice_id = t.id order by id) as payments
        from sale_invoices t left join sale_credits c on c.invoice_id = t.id order by t.id desc limit 1`)
      return ticket?.ticket_type === "SALE" && ticket
    },
    { timeout: PATIENCE_MS, interval: 20 },
  )

test("a product is searched, priced and sold for cash with change, and its invoice printed", async () => {
  const printer = await startPrinter()
  await shop.ask("thermal-printer:set-config", printer.config)

  await cashier.pick("arroz")
  await cashier.type("3")
  await cashier.press("Tab", "Enter")
  await cashier.hasInCart("3 Arroz blanco $ 12.900")
  await cashier.press("F4")
  await cashier.seesIn(".after .to-pay", ["Total del Ticket $ 12.900"])
  await cashier.press("Enter")
  await cashier.sees("Procesar Pago")
  await cashier.type("20000")
  await cashier.seesIn(".change-out", ["$ 7.100"])
  await cashier.press("Enter")
  await cashier.sees(PAID)
  // The drawer opens now.
  await cashier.seesIn(".after .change-out", ["$ 7.100"])
  await cashier.choose()

  const sale = await lastSale()
  expect(sale).toMatchObject({
    total: 12_900,
    cost: 1800,
    lines: ["3 × 4300 fixed"],
    payments: ["CASH 20000-7100"],
  })
  expect(await stockOf(ids.rice)).toBe(97)
  expect(await cash()).toBe(12_900)
  expect(paperOf(await printer.nextJob()).join("\n")).toContain(sale.sale_number)
  await cashier.isReady()
  await cashier.seesIn(".till-nav .cash", ["$ 12.900"])
  await cashier.sees("Stock: 97")

  await cashier.press("F12")
  expect(paperOf(await printer.nextJob()).join("\n")).toContain(sale.sale_number)
})

test("scans fill the cart, the cart is corrected, and a transfer pays it", async () => {
  await cashier.scan(COFFEE, RICE, PANELA, COFFEE)
  await cashier.sees("Café molido · x2")
  await cashier.scan("123456")
  await cashier.sees("Ningún producto tiene el código 123456")

  await cashier.press("F8", "Delete")
  await tabTo(page, "Nota")
  await cashier.press("Enter")
  await cashier.type("En dos bolsas")
  await cashier.hasInCart("1 Arroz blanco $ 4.600", "2 Café molido $ 43.000")
  await cashier.goToCheckout()
  await cashier.press("Tab", "Enter")
  await cashier.sees("Selecciona el banco")
  await cashier.press("ArrowDown")
  await cashier.isAt("Banco Andino")
  await cashier.press("ArrowDown")
  await cashier.isAt("Nequi")
  await cashier.press("Enter")
  await cashier.isAt("Monto a pagar")
  await cashier.press("Enter")
  await cashier.dismiss(PAID)

  expect(await lastSale()).toMatchObject({
    lines: ["2 × 21500 fixed", "1 × 4600 fixed En dos bolsas"],
    payments: ["TRANSFER 47600-0 Nequi"],
  })
  expect(await balanceOf("banks", ids.bank)).toBe(47_600)
  expect(await cash()).toBe(12_900)
})

test("who picks a product again is told that its quantity was replaced; who edits its line knows", async () => {
  await cashier.scan(RICE)
  await cashier.press("F8", "Enter")
  await cashier.type("3")
  await cashier.press("Enter")
  await cashier.hasInCart("3 Arroz blanco $ 13.800")
  expect((await cashier.read(".scan")).join()).not.toContain("en total")
  await cashier.isReady()
  await cashier.pick("arroz")
  await cashier.type("1")
  await cashier.press("Enter")
  await cashier.seesIn(".scan", ["1 en total, no se sumó: Arroz blanco"])
  await cashier.hasInCart("1 Arroz blanco $ 4.600")
})

test("a customer made on the spot buys on credit, and is then shown to owe it", async () => {
  await cashier.scan(COFFEE)
  await cashier.hold("Control", "c")
  await cashier.type("Hernán Mejía")
  await cashier.press("Enter")
  await cashier.isReady()
  await cashier.goToCheckout()
  await cashier.press("Tab", "Tab")
  const due_date = Temporal.PlainDate.from(businessToday()).add({ years: 1 }).toString()
  const [year, month, day] = due_date.split("-")
  // With a short year, which the first Enter makes whole.
  await cashier.type(`${day}${month}${year!.slice(2)}`)
  await cashier.press("Enter", "Enter")
  await cashier.dismiss("Hernán Mejía queda debiendo $ 21.500 de esta venta.")

  expect(await lastSale()).toMatchObject({
    customer_name: "Hernán Mejía",
    payments: [],
    owed: 21_500,
    due_date,
  })
  await cashier.chooseCustomer("hern")
  await cashier.sees("Debe $ 21.500")
  await cashier.press("Escape")
  expect(await dismissMessageBox(page)).toContain("Vaciar Carrito")
  await cashier.seesIn(".customer-card", [])
})

test("an advance pays a sale, and what is left of it is offered next", async () => {
  await cashier.chooseCustomer("rosal")
  await cashier.scan(COFFEE)
  await cashier.goToCheckout()
  await cashier.seesIn(".recap > p", ["Tiene un anticipo de $ 30.000: elige «Anticipo» para usarlo."])
  await cashier.press("Tab")
  await cashier.seesIn(".recap > p", [])
  await cashier.press("Tab")
  await cashier.seesIn(".recap > p", ["Tiene un anticipo de $ 30.000: elige «Anticipo» para usarlo."])
  await cashier.press("Tab")
  await cashier.seesIn(".recap > p", [])
  await cashier.press("Enter")
  await cashier.dismiss(PAID)

  expect(await lastSale()).toMatchObject({ customer_id: ids.rosalba, payments: ["ADVANCE 21500-0"] })
  await cashier.chooseCustomer("rosal")
  await cashier.sees("Anticipo $ 8.500")
})

test("an order that finds no printer says so, and asks for nothing that this machine lacks", async () => {
  await shop.ask("thermal-printer:clear-config")
  await cashier.scan(RICE)
  await cashier.press("F4")
  await cashier.sees("Imprimir Pedido")
  await cashier.press("Tab", "Enter")
  await cashier.seesIn(".toast.bad", [expect.stringMatching(/^Configurá la impresora térmica/)])
  await cashier.scan(COFFEE)
  await cashier.hasInCart("1 Café molido $ 21.500")
  expect(shop.log).not.toContain("no existe")
})

test("one sale is split over cash, a transfer, the advance and credit", async () => {
  await cashier.chooseCustomer("rosal")
  await cashier.scan(COFFEE, COFFEE)
  await cashier.goToCheckout()
  await cashier.type("10,000")
  await cashier.seesIn(".checkout .notice strong", [
    "Para eso pulsa «Procesar Pago» y después «Crédito»; para usar su anticipo de $ 8.500, «Anticipo».",
  ])
  await cashier.press("Enter")
  await cashier.isAt("Banco de destino")
  await cashier.press("Tab")
  await cashier.type("9")
  await cashier.press("ArrowRight", "ArrowLeft")
  await cashier.isAt("Banco de destino")
  expect(await page.$eval(".split .amount-field input", (field) => field.value)).toBe("9")
  await cashier.press("Tab")
  await cashier.type("15,000")
  await cashier.press("Enter", "ArrowLeft", "Enter", "ArrowRight")
  await cashier.sees("Enviar $ 9.500 a crédito y finalizar")
  await cashier.press("Tab", "Enter")
  await cashier.dismiss(PAID)

  expect(await lastSale()).toMatchObject({
    payments: ["CASH 10000-0", "TRANSFER 15000-0 Banco Andino", "ADVANCE 8500-0"],
    owed: 9500,
    due_date: businessToday(),
  })
  expect(await cash()).toBe(22_900)
})

test("a sale by amount charges that amount and takes its exact weight", async () => {
  await cashier.pick("queso")
  await cashier.press("F10")
  await cashier.type("10000")
  await cashier.press("Enter")
  await cashier.hasInCart("3,333 Queso por kilo $ 10.000")
  await cashier.goToCheckout()
  await cashier.press("Enter")
  await cashier.dismiss(PAID)

  expect(await lastSale()).toMatchObject({
    total: 10_000,
    lines: ["3.3333 × 3000 manual"],
    payments: ["CASH 10000-0"],
  })
  expect(await stockOf(ids.cheese)).toBe(96.6667)
})

test("the owner authorises a sale beyond the stock", async () => {
  await setStrictInventoryEnabled(getDataSource(), true)
  await cashier.scan(PANELA, PANELA)
  await cashier.goToCheckout()
  await cashier.press("Enter")
  await page.waitForSelector('::-p-aria([role="alertdialog"])')
  await cashier.press("Tab", "Enter")
  await cashier.dismiss(PAID)
  expect(await stockOf(ids.panela)).toBe(-1)
})

test("an order is collected from today's tickets, edited as a sale, and the difference refunded; every receipt then names what is left", async () => {
  const [cashBefore, stockBefore] = [(await cash())!, await stockOf(ids.rice)]
  await cashier.scan(RICE, RICE, RICE)
  await cashier.press("F4")
  await cashier.dismiss("se registró exitosamente")
  await cashier.press("F2")
  await activate(page, "Cobrar")
  await cashier.sees("Requiere cliente asignado a la factura")
  await cashier.seesCheckout()
  await cashier.press("Enter")
  await cashier.dismiss(PAID)
  const sale = await lastSale()

  const edit = async () => {
    await cashier.press("F2")
    await cashier.sees(String(sale.sale_number))
    await cashier.press("Enter")
    await cashier.sees("Editar")
    await cashier.press("Tab")
    await activate(page, "Editar")
    await cashier.sees(`Editando: ${sale.sale_number}`)
    await cashier.isReady()
    await cashier.press("F8", "Enter")
  }

  await cashier.press("F2")
  await edit()
  // Another price of the list, and as many.
  await cashier.press("Tab", "Enter", "F4")
  await cashier.dismiss("No hay cambios que procesar")

  await edit()
  await cashier.type("1")
  await cashier.press("Enter", "F4")
  await cashier.isAt("Mi Caja")
  await cashier.seesIn(".choices legend", ["Devolución (Nota Crédito) $ 9.200"])
  await cashier.press("Enter")
  await cashier.sees("Venta editada exitosamente. Nota crédito")

  const printer = await startPrinter()
  await shop.ask("thermal-printer:set-config", printer.config)
  const isRight = async () =>
    expect(paperOf(await printer.nextJob()).join("\n")).toMatch(
      /Arroz blanco +1 +\$ 4\.600 +\$ 4\.600\n-+\nTOTAL: +\$ 4\.600\n/,
    )
  await page.locator("::-p-aria(Imprimir Factura)").click()
  await isRight()
  await cashier.isReady()
  await cashier.press("F12")
  await isRight()
  await cashier.press("F2")
  await cashier.sees(String(sale.sale_number))
  await cashier.press("Enter")
  await activate(page, "Imprimir factura")
  await isRight()
  await cashier.press("Escape", "F2")
  await cashier.isReady()

  expect(await rowsOf("select note_type, total, original_invoice_id as sale from credit_notes")).toEqual([
    { note_type: "CREDIT", total: 9200, sale: sale.id },
  ])
  expect(await cash()).toBe(cashBefore + 4600)
  expect(await stockOf(ids.rice)).toBe(stockBefore - 1)
})

test("who brings back what she still owes is handed the refund, though not from a drawer that lacks it, and the till says so", async () => {
  const lines = cart([{ ...item(ids.rice, 5, 460_000), name: "Arroz blanco" }], {
    customer_id: ids.rosalba,
  })
  const { invoice_id: id } = await shop.ask("order:create", lines)
  await shop.ask("payment:process", {
    ...{ invoice_id: id!, amount_due: 2_300_000, payments: [] },
    ...{ is_credit: true, credit_amount: 2_300_000 },
  })
  await shop.ask("pos:open-window", { editTicketId: id! })
  const till = cashierAt(await shop.window(`/pos?editTicket=${id}`))
  await till.sees("Editando:")
  await till.isReady()
  await till.press("F8", "Enter")
  await till.type("3")
  await till.press("Enter", "F4")
  await till.isAt("Mi Caja")
  await till.seesIn("[role=dialog] .notice", [
    "En tu caja no alcanza: elige de dónde sale la devolución.",
    "El cliente sigue debiendo $ 2.300.000 por esta venta: entrégale la devolución.",
  ])

  // What she takes besides is no part of her debt.
  await till.press("Escape", "F8", "Enter")
  await till.type("5")
  await till.press("Enter")
  await till.isReady()
  await till.scan(COFFEE)
  await till.press("F4")
  await till.isAt("Mi Caja")
  await till.seesIn("[role=dialog] .notice", [
    "No se suma a su deuda: si no lo paga ahora, cancela y regístralo en un pedido nuevo.",
  ])

  // A refund by a bank beside a charge in cash would leave the drawer short of what nobody paid.
  await till.press("Escape", "F8", "ArrowDown", "Enter")
  await till.type("3")
  await till.press("Enter")
  await till.isReady()
  await till.press("F4")
  await till.isAt("Mi Caja")
  await till.seesIn("[role=dialog] .notice", [
    "En tu caja no alcanza. Si solo entregas la diferencia, elige el mismo banco arriba y abajo.",
    expect.stringContaining("El cliente sigue debiendo"),
  ])
  // A bank above leaves the charge in the drawer, and one below that isn't the same would get it.
  await till.press("ArrowDown")
  await till.seesIn("[role=dialog] .notice", [
    expect.stringContaining("elige el mismo banco arriba y abajo."),
    expect.stringContaining("El cliente sigue debiendo"),
  ])
  await till.press("Tab", "ArrowDown", "ArrowDown")
  await till.seesIn("[role=dialog] .notice", [
    "Si solo entregas la diferencia, elige «Banco Andino» también arriba.",
    expect.stringContaining("El cliente sigue debiendo"),
  ])
  await till.press("ArrowUp")
  await till.seesIn("[role=dialog] .notice", [
    "Entrégale al cliente solo la diferencia: $ 898.500.",
    expect.stringContaining("El cliente sigue debiendo"),
  ])

  // More goods than came back, of a sale that is owed: in another order those would be owed as well.
  await till.press("Escape", "F8", "Enter")
  await till.type("90")
  await till.press("Enter")
  await till.isReady()
  await till.press("F4")
  await till.isAt("Mi Caja")
  await till.seesIn("[role=dialog] .notice", [
    "Si solo cobras la diferencia, elige «Mi Caja» también arriba.",
    "No se suma a su deuda: si no lo paga ahora, cancela la edición y anula esta venta para hacerla de nuevo.",
  ])
})

test("for goods that are exchanged only the difference leaves or enters the drawer, and the till names it", async () => {
  await addPriced("Caja de azafrán", "7701001000042", [470_000])
  const lines = cart([{ ...item(ids.rice, 2, 460_000), name: "Arroz blanco" }])
  const { invoice_id: id } = await shop.ask("order:create", lines)
  const payment = transfer(920_000, ids.bank)
  await shop.ask("payment:process", { invoice_id: id!, amount_due: 920_000, payments: [payment] })
  const cashBefore = (await cash()) ?? 0
  await shop.ask("pos:open-window", { editTicketId: id! })
  const till = cashierAt(await shop.window(`/pos?editTicket=${id}`))
  await till.sees("Editando:")
  await till.isReady()
  await till.press("F8", "Enter")
  await till.type("1")
  await till.press("Enter")
  // A till opens with the goods that another window read, and then gets the new ones.
  await till.sees("Caja de azafrán")
  await till.scan("7701001000042")
  await till.press("F4")
  await till.isAt("Mi Caja")
  await till.seesIn(".choices legend", [
    "Devolución (Nota Crédito) $ 460.000",
    "Cobro Adicional (Nota Débito) $ 470.000",
  ])
  // The drawer lacks all that the refund names, but not what is left of it after the charge.
  await till.seesIn("[role=dialog] .notice", [
    "Si solo cobras la diferencia, elige «Mi Caja» también arriba.",
  ])
  await till.press("Space")
  await till.seesIn("[role=dialog] .notice", ["El cliente paga solo la diferencia: $ 10.000."])
  await till.press("Enter")
  await till.sees("Venta editada exitosamente")
  expect(await cash()).toBe(cashBefore + 10_000)
})

test("a voided order is refused before it is in the cart", async () => {
  const { invoice_id: id } = await shop.ask("order:create", cart([item(ids.rice)]))
  await shop.ask("ticket:void", id!, "Se arrepintió", null)
  await shop.ask("pos:open-window", { editTicketId: id! })
  const window = await shop.window(`/pos?editTicket=${id}`)
  expect(await dismissMessageBox(window)).toBe("Error: No se puede editar un pedido anulado")
  await cashierAt(window).isReady()
  await cashierAt(window).hasInCart()
})

test("what is noted after the payment joins the order's note", async () => {
  const note = async (text: string) => {
    await cashier.press("F9")
    await cashier.isAt("Nota del pedido")
    await cashier.type(text)
  }
  await cashier.scan(COFFEE)
  await cashier.press("F4")
  await cashier.sees("Cobrar Pedido")
  // Not saved by its own button: it goes along with what is done next.
  await note("Alergia al maní")
  await page.click(".after .btn::-p-text(Cobrar Pedido)")
  await cashier.seesCheckout()
  await cashier.press("Enter")
  await cashier.sees(PAID)
  await note("Falta una bolsa")
  await activate(page, "Guardar nota")
  await cashier.sees("Nota guardada")
  expect(await lastSale()).toMatchObject({ notes: "Alergia al maní\nFalta una bolsa" })
  await cashier.press("Escape")
})

test("an expense leaves the register, but not one beyond what it holds", async () => {
  const before = (await cash())!
  await cashier.hold("Control", "g")
  await cashier.sees(`Disponible: $ ${before.toLocaleString("es-CO")}`)
  await cashier.type("900000")
  await cashier.press("Tab")
  await cashier.type(" Escobas ")
  await activate(page, "Registrar gasto")
  expect(await dismissMessageBox(page)).toContain("Saldo insuficiente en la caja")

  await tabTo(page, "Monto del gasto")
  await cashier.press("End", "Backspace", "Backspace", "Enter")
  await cashier.isReady()
  expect(await rowsOf("select amount, description from expenses")).toEqual([
    { amount: 9000, description: "Escobas" },
  ])
  expect(await cash()).toBe(before - 9000)
})
