import { setTimeout as wait } from "node:timers/promises"
import type { Page } from "puppeteer-core"
import { afterEach, beforeAll, beforeEach, expect, test } from "vitest"
import { getDataSource } from "../../../main/database/data-source.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { type Cashier, cashierAt } from "../../support/drivers/cashier.ts"
import { touch } from "../../support/drivers/hand.ts"
import { dismissMessageBox, scan } from "../../support/drivers/keyboard.ts"
import { holdCountdown } from "../../support/drivers/notices.ts"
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
  for (const name of ["Banco Andino", "Pago Móvil"]) await addBank(0, { name, available_in_pos: true })
  await shop.ask("pos:open-window", {})
  page = await shop.window("/pos")
  cashier = cashierAt(page)
  hand = await touch(page)
})
beforeEach(() => cashier.startAgain())
afterEach(async () => expect(await auditBooks()).toEqual({}))

const button = (name: string) => `button::-p-text(${name})`
const named = (name: string) => `[aria-label="${name}"]`
const picture = (product: string) => `[title="Ver información de ${product}"]`
const payments = () =>
  getDataSource().selectFrom("sale_payments").select(["amount_paid", "change_amount"]).execute()

test("each product that was touched is sold, and the money received stays as it was typed", async () => {
  await hand.tap(picture("Leche"), picture("Gaseosa"), named("Más"), button("Agregar"))
  await cashier.hasInCart("2 Gaseosa $ 6.000", "1 Leche $ 4.000")
  await hand.tap(button("Registrar"), button("Cobrar Pedido"))
  await cashier.isAt("Monto a pagar")
  await cashier.type("50000")
  await hand.tap(button("Efectivo"))
  await cashier.seesIn(".change-out", ["$ 40.000"])
  // Whoever then types another amount begins anew.
  await cashier.type("20000")
  await hand.tap(button("Efectivo"), button("Procesar Pago"))
  await cashier.seesIn(".after .change-out", ["$ 10.000"])
  await expect.poll(payments).toEqual([{ amount_paid: 20_000, change_amount: 10_000 }])
})

test("goods are weighed for an amount, and the field says what the line gets", async () => {
  await hand.tap(picture("Papa por kilo"), "strong::-p-text(Cálculo por monto)")
  await cashier.isAt("Monto Total")
  await cashier.type("10000")
  await hand.tap(named("Más"))
  expect(await page.$eval(".configurator .stepper input", (field) => field.value)).toBe("4,167")
  await hand.tap(button("Agregar"))
  await cashier.hasInCart("4,167 Papa por kilo $ 10.000")

  // Whoever looks at the line again doesn't charge the cents by which its quantity was rounded.
  const line = ".cart-line strong::-p-text(Papa)"
  await hand.tap(line, picture("Leche"), button("Agregar"))
  await cashier.hasInCart("1 Leche $ 4.000", "4,167 Papa por kilo $ 10.000")
  // Nor does who names another amount, adds to it or takes a kilo more.
  await hand.tap(line, "strong::-p-text(Cálculo por monto)")
  await cashier.isAt("Monto Total")
  await cashier.type("1000")
  await hand.tap(button("Actualizar"))
  await cashier.hasInCart("1 Leche $ 4.000", "0,417 Papa por kilo $ 1.000")
  await hand.tap(picture("Papa por kilo"), "strong::-p-text(Cálculo por monto)")
  await cashier.isAt("Monto Total")
  await cashier.type("2000")
  await hand.tap(button("Agregar"))
  await cashier.hasInCart("1 Leche $ 4.000", "1,25 Papa por kilo $ 3.000")
  await hand.tap(`.cart-line:last-child ${named("Más")}`)
  await cashier.hasInCart("1 Leche $ 4.000", "2,25 Papa por kilo $ 5.400")
})

test("a product that is touched again is one more, at the price of the others", async () => {
  await hand.tap(picture("Leche"))
  await wait(600)
  await hand.tap(picture("Leche"), button("Agregar"))
  await cashier.hasInCart("2 Leche $ 8.000")
  await hand.tap(".cart-line strong")
  await cashier.isAt("Cantidad")
  await hand.tap(".configurator [inputmode]:not(.stepper *)")
  await cashier.type("3500")
  await hand.tap(button("Actualizar"), picture("Leche"))
  await cashier.sees("Ya lleva 2: esto se suma")
  await hand.tap(button("Agregar"))
  await cashier.hasInCart("3 Leche $ 10.500")
})

test("a product that was touched by mistake is seen and taken out, and one that was only asked for is no sale", async () => {
  const passed = (text: string) => cashier.seesIn(".configurator .passed", [text])
  await hand.tap(picture("Gaseosa"), picture("Leche"))
  await passed("Gaseosa · 1 · $ 3.000 agregado Quitar")
  await hand.tap(picture("Gaseosa"), button("Quitar"))
  await passed("Leche quitado")
  await hand.tap(button("Agregar"))
  await cashier.hasInCart("2 Gaseosa $ 6.000")

  const waitAWhile = () =>
    page.evaluate(() => {
      const now = performance.now.bind(performance)
      performance.now = () => now() + 21_000
    })
  const question = "¿Leche va en esta venta?"
  await hand.tap(picture("Leche"))
  await waitAWhile()
  await hand.tap(picture("Papa por kilo"))
  await cashier.sees(question)
  await hand.tap(button("No"))
  await cashier.isAt("Cantidad")
  await hand.tap(named("Más"))
  await waitAWhile()
  await hand.tap(picture("Leche"))
  await passed("Papa por kilo · 2 · $ 4.800 agregado Quitar")
  await waitAWhile()
  await hand.tap(button("Registrar"))
  await cashier.sees(question)
  await cashier.isAt("Sí, agregar")
  await cashier.press("Enter")
  await cashier.seesIn(".after .to-pay b", ["$ 14.800"])
  await hand.tap(".after .close")
  // What is registered by itself is meant, however long its customer looked for the money.
  await hand.tap(picture("Leche"))
  await waitAWhile()
  await hand.tap(button("Registrar"))
  await cashier.seesIn(".after .to-pay b", ["$ 4.000"])
  await hand.tap(".after .close")
})

test("what is given away costs the 0 that was typed for it", async () => {
  await hand.tap(picture("Leche"), ".configurator [inputmode]:not(.stepper *)")
  await cashier.type("0")
  await hand.tap(button("Agregar"))
  await cashier.hasInCart("1 Leche $ 0")
  await hand.tap(
    picture("Papa por kilo"),
    button("Registrar"),
    button("Cobrar Pedido"),
    button("Procesar Pago"),
  )
  await cashier.dismiss("Pago procesado exitosamente")
})

test("what the checkout says of the rest is what comes next, and no bank takes it that nobody chose", async () => {
  const payPart = async () => {
    await hand.tap(picture("Leche"), button("Registrar"), button("Cobrar Pedido"))
    await cashier.isAt("Monto a pagar")
    await cashier.type("1000")
    await hand.tap(button("Procesar Pago"))
  }
  const lastSale = () =>
    getDataSource()
      .selectFrom("sale_invoices as sale")
      .leftJoin("sale_credits as credit", "credit.invoice_id", "sale.id")
      .select(["sale.ticket_type", "credit.balance"])
      .orderBy("sale.id", "desc")
      .executeTakeFirst()

  await hand.tap(named("Seleccionar cliente"), ".picker-row")
  await payPart()
  await hand.tap(button("Enviar $\u00a03.000 a crédito y finalizar"), ".after .close")
  await expect.poll(lastSale).toEqual({ ticket_type: "SALE", balance: 3000 })

  await payPart()
  await cashier.seesIn(".split .dialog-foot", [expect.stringMatching(/^Faltan \$.3\.000/)])
  // She takes the part that is listed for paid.
  await hand.tap(".split .close")
  expect(await dismissMessageBox(page)).toMatch(/Todavía no se ha cobrado nada.*Faltan \$.3\.000/s)
  await cashier.seesIn(".tenders .cut", ["Efectivo"])
  await cashier.seesIn(".split .select, .split button.input", ["Seleccione un banco"])
  expect(
    await page.$eval(".add-tender .btn.lg", (add) => add.matches(":disabled, [aria-disabled=true]")),
  ).toBe(true)
  await hand.tap(".split button.input", "[role=option]::-p-text(Pago Móvil)", button("Agregar"))
  await cashier.seesIn(".tenders .cut", ["Efectivo", "Pago Móvil"])
  await hand.tap(button("Finalizar venta"), ".after .close")
  await expect.poll(lastSale).toEqual({ ticket_type: "SALE", balance: null })
})

test("what was typed stays when the money comes another way, and what is too much is said", async () => {
  const amount = (dialog: string) => page.$eval(`${dialog} .amount-field input`, (field) => field.value)
  await hand.tap(picture("Leche"), button("Registrar"), button("Cobrar Pedido"))
  await cashier.isAt("Monto a pagar")
  await cashier.type("5000")
  await hand.tap(button("Transferencia"), ".checkout button.input", "[role=option]::-p-text(Pago Móvil)")
  // The note that she would have changed is no part of a transfer.
  expect(await amount(".checkout")).toBe("4.000")
  await cashier.isAt("Monto a pagar")
  await cashier.type("5000")
  await cashier.sees("Sobran $ 1.000")
  await cashier.press("Enter")
  await cashier.type("1500")
  await hand.tap(button("Efectivo"))
  expect(await amount(".checkout")).toBe("1.500")
  await hand.tap(button("Procesar Pago"))

  await hand.tap(".split button.input", "[role=option]::-p-text(Pago Móvil)")
  await cashier.isAt("Monto")
  await cashier.type("3000")
  await cashier.sees("Sobran $ 500")
  await hand.tap(button("Cobrar $\u00a02.500"), button("Agregar"), button("Finalizar venta"), ".after .close")
  await expect
    .poll(async () => (await payments()).slice(-2).map((payment) => payment.amount_paid))
    .toEqual([1500, 2500])
})

test("a code that is scanned in the middle of something is sold, or refused, whole", async () => {
  await hand.tap(picture("Leche"))
  await cashier.isAt("Cantidad")
  await scan(page, SODA)
  expect(await page.$eval(".configurator .stepper input", (field) => field.value)).toBe("1")
  await hand.tap(button("Agregar"), "[role=tab]::-p-text(Tickets)")
  for (const _ of [1, 2, 3]) await scan(page, SODA)
  await cashier.hasInCart("3 Gaseosa $ 9.000", "1 Leche $ 4.000")
  await hand.tap(button("Registrar"), button("Cobrar Pedido"))
  await cashier.isAt("Monto a pagar")
  await scan(page, SODA)
  await wait(500)
  expect(await page.$eval(".checkout .amount-field input", (field) => field.value)).toBe("13.000")
  await hand.tap(button("Cancelar"))
})

test("a part of a debt is paid as it was typed, and the next customer buys in nobody's name", async () => {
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
  expect(await dismissMessageBox(page)).toBe(
    "Abono Registrado: Abono registrado. Saldo pendiente de este ticket: $\u00a030.000",
  )
  await hand.tap(`.viewer ${named("Cerrar")}`, `.customer-view ${named("Cerrar")}`)
  await cashier.seesIn(".customer-card", [])
  const owed = getDataSource().selectFrom("sale_credits").select("balance").where("total_amount", "=", 40_000)
  expect(await owed.execute()).toEqual([{ balance: 30_000 }])
})

test("a tap beside a dialog throws nothing away that was written in it", async () => {
  const beside = { x: 20, y: 400 }
  await hand.tap(button("Gasto"))
  await cashier.isAt("Monto del gasto")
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
  expect(await expenses.execute()).toEqual([{ amount: 3000, description: "Hielo" }])
})

test("an order that nobody charged in time says where it is, and a finger that misses does not void it", async () => {
  const countdown = await holdCountdown(page)
  await hand.tap(picture("Leche"), button("Registrar"))
  await cashier.sees("Cobrar Pedido")
  // A slow finger that was on its way to the window's cross sells nothing; what it takes again, it gets.
  const cross = await hand.placeOf(".after .close")
  const lateTaps = page.evaluate(
    ({ x, y }) =>
      new Promise<boolean[]>((done) => {
        const card = document.querySelector(".product-card")!
        const isTaken = (after: number) => {
          const tap = new MouseEvent("click", { cancelable: true, detail: 1, clientX: x, clientY: y })
          Object.defineProperty(tap, "timeStamp", { value: performance.now() + after })
          return card.dispatchEvent(tap)
        }
        const watch = new MutationObserver(() => {
          if (document.querySelector(".after[data-state=open]")) return
          watch.disconnect()
          done([isTaken(1200), isTaken(3000), isTaken(3000)])
        })
        watch.observe(document.body, { subtree: true, childList: true, attributes: true })
      }),
    cross,
  )
  await countdown.run()
  expect(await lateTaps).toEqual([false, false, true])
  await cashier.seesIn(
    ".toast",
    Array(2).fill("La ventana ya se cerró. Si querías un producto, tócalo de nuevo."),
  )
  await cashier.sees("Para cobrarlo, búscalo en Tickets (F2).")
  await wait(500)

  await hand.tap("[role=tab]::-p-text(Tickets)", ".ticket-row")
  const places = [await hand.placeOf(button("Anular")), await hand.placeOf(button("Compartir"))]
  await hand.tapAtOnce(...places)
  const voided = () =>
    getDataSource().selectFrom("sale_invoices").select("id").where("is_deleted", "=", true).execute()
  // Who reads the question first can answer it.
  await page.waitForSelector(".void-question")
  await wait(500)
  await hand.tap(".void-question .btn.bordered")
  await hand.placeOf(button("Compartir"))
  expect(await voided()).toEqual([])

  // An order that is no more is not offered for charging.
  await hand.tap(button("Anular"))
  await wait(500)
  await hand.tap(button("Sí, anular"))
  expect(await dismissMessageBox(page)).toContain("Anulación Exitosa")
  await hand.tap("[role=tab]::-p-text(Carrito)")
  await cashier.sees("El carrito está vacío")
  await cashier.seesIn(".till-side .notice", [])
  expect(await voided()).toHaveLength(1)
})

test("an order is named in the empty cart, however its confirmation was left, until it is charged", async () => {
  const isNamed = () => cashier.sees("Para cobrarlo, búscalo en Tickets (F2).")
  await hand.tap(picture("Leche"), button("Registrar"), ".after .close")
  await isNamed()
  await hand.tap(picture("Leche"), button("Registrar"), button("Cobrar Pedido"), button("Cancelar"))
  await isNamed()

  // Corrected, it is still to be charged.
  await hand.tap("[role=tab]::-p-text(Tickets)", ".ticket-row", button("Editar"), named("Más"))
  await hand.tap(button("Actualizar Pedido"))
  await cashier.seesIn(".after .btn.lg", ["Cobrar Pedido", "Imprimir Factura"])
  await hand.tap(".after .close")
  await isNamed()
  await hand.tap("[role=tab]::-p-text(Tickets)", ".ticket-row", button("Editar"), named("Más"))
  await hand.tap(button("Actualizar Pedido"), button("Cobrar Pedido"))
  await cashier.seesIn(".checkout .to-pay b", ["$ 12.000"])
  await hand.tap(button("Procesar Pago"), ".after .close")
  await cashier.isReady()
  await cashier.seesIn(".till-side .notice", [])
})

test("an order that was charged while it lay in the cart is not charged again with its correction", async () => {
  await hand.tap(picture("Leche"), button("Registrar"), ".after .close")
  await hand.tap("[role=tab]::-p-text(Tickets)", ".ticket-row", button("Editar"), named("Más"))
  await hand.tap("[role=tab]::-p-text(Tickets)", ".ticket-row .btn::-p-text(Cobrar)")
  await cashier.isAt("Monto a pagar")
  await hand.tap(button("Procesar Pago"), ".after .close", "[role=tab]::-p-text(Carrito)")
  await hand.tap(button("Actualizar Pedido"), button("Confirmar y Guardar"))
  await cashier.seesIn(".after .btn.lg", ["Imprimir Factura"])
  await hand.tap(".after .close")
})

test("a sale from which everything was taken out is left as it was", async () => {
  await hand.tap(picture("Leche"), button("Registrar"), button("Cobrar Pedido"), button("Procesar Pago"))
  await hand.tap(".after .close", "[role=tab]::-p-text(Tickets)", ".ticket-row", button("Editar"))
  for (const leave of [() => cashier.press("Escape"), () => hand.tap(button("Cancelar Edición"))]) {
    await hand.tap(named("Quitar"))
    await cashier.sees("¿Devuelven todo? Cancela la edición y anula la venta en Tickets.")
    await leave()
    expect(await dismissMessageBox(page)).toContain("Cancelar Edición")
    await cashier.seesIn(".go", ["Registrar F4"])
    await hand.tap("[role=tab]::-p-text(Tickets)", ".ticket-row", button("Editar"))
  }
})

test("who pays later is chosen in the checkout, when the goods are registered already", async () => {
  const lastDebt = () =>
    getDataSource()
      .selectFrom("sale_credits as credit")
      .innerJoin("sale_invoices as sale", "sale.id", "credit.invoice_id")
      .select(["sale.customer_name", "credit.balance"])
      .orderBy("sale.id", "desc")
      .executeTakeFirst()
  const register = () => hand.tap(picture("Leche"), button("Registrar"), button("Cobrar Pedido"))

  await register()
  await hand.tap(".checkout .pay-way::-p-text(Elige el cliente)", ".picker-row")
  await hand.tap(button("Registrar Crédito"), ".after .close")
  await expect.poll(lastDebt).toEqual({ customer_name: "Rosalba Pineda", balance: 4000 })

  // Some of it at once, and she is new here.
  await register()
  await cashier.isAt("Monto a pagar")
  await cashier.type("1000")
  await hand.tap(button("Procesar Pago"), ".split .pay-way::-p-text(Crédito)", button("Nuevo"))
  await cashier.isAt("Nombre")
  await cashier.type("Marta Rojas")
  await hand.tap(
    button("Crear cliente"),
    button("Enviar $\u00a03.000 a crédito y finalizar"),
    ".after .close",
  )
  await expect.poll(lastDebt).toEqual({ customer_name: "Marta Rojas", balance: 3000 })

  // The finger missed by one row; and while she chose, a colleague added a milk to the order.
  await register()
  await hand.tap(".checkout .pay-way::-p-text(Elige el cliente)", ".picker-row::-p-text(Rosalba)")
  await hand.tap(".checkout [title='Cambiar el cliente']")
  const { id } = await getDataSource()
    .selectFrom("sale_invoices")
    .select("id")
    .orderBy("id", "desc")
    .executeTakeFirstOrThrow()
  const rosalba = { customer_id: ids.rosalba, customer_name: "Rosalba Pineda" }
  const edit = cart([item(ids.milk, 2, 4000)], rosalba)
  expect(await shop.ask("ticket:edit", id, edit)).toMatchObject({ success: true })
  await hand.tap(".picker-row::-p-text(Marta Rojas)")
  await cashier.seesIn(".checkout [title='Cambiar el cliente']", ["Marta Rojas"])
  await hand.tap(button("Registrar Crédito"))
  expect(await dismissMessageBox(page)).toContain("El pedido cambió: ahora son $\u00a08.000")
  await hand.tap(".checkout .pay-way::-p-text(Crédito)", button("Registrar Crédito"), ".after .close")
  await expect.poll(lastDebt).toEqual({ customer_name: "Marta Rojas", balance: 8000 })
})

test("the search is emptied by a finger", async () => {
  await cashier.type("huebos")
  await cashier.sees("No se encontraron productos")
  await hand.tap(".till-find [aria-label='Limpiar búsqueda']")
  await hand.placeOf(picture("Papa por kilo"))
  await cashier.isReady()
})

test("a weight is shown as it was weighed", async () => {
  await hand.tap(picture("Papa por kilo"))
  await cashier.isAt("Cantidad")
  await cashier.type("1,563")
  await hand.tap(button("Agregar"))
  await cashier.seesIn(".product-card .count", ["1,563"])
})

test("the change stays on screen while no receipt comes out", async () => {
  await hand.tap(picture("Leche"), button("Registrar"), button("Cobrar Pedido"))
  await cashier.isAt("Monto a pagar")
  await cashier.type("10000")
  await hand.tap(button("Procesar Pago"), button("Imprimir Factura"))
  await cashier.seesIn(".toast.bad", [expect.stringMatching(/^Configurá la impresora térmica/)])
  await wait(500)
  await cashier.seesIn(".after .change-out", ["$ 6.000"])
  await hand.tap(".after .close")
})

test("a slow double tap that closes a dialog opens nothing behind it", async () => {
  for (const name of Array.from({ length: 20 }, (_, index) => `Surtido ${index + 1}`))
    await addProduct({ name, show_in_pos: true }, 1000)
  await cashier.startAgain()
  await hand.tap(button("Gasto"))
  await cashier.isAt("Monto del gasto")
  const cancel = await hand.placeOf(button("Cancelar"))
  await hand.tapAt(cancel)
  await page.waitForFunction(() => !document.querySelector(".scrim"))
  const isCard = ({ x, y }: typeof cancel) =>
    document.elementFromPoint(x, y)!.closest(".product-card") !== null
  expect(await page.evaluate(isCard, cancel)).toBe(true)
  // Too far from the first to be counted with it.
  await hand.tapAt({ ...cancel, x: cancel.x - 25 })
  await wait(300)
  expect(await cashier.read(".configurator h2")).toEqual([])
  await wait(700)
  await hand.tapAt(cancel)
  await page.waitForSelector(".configurator")
})

test("no two fingers take the till away", async () => {
  await hand.pinch()
  expect(await page.evaluate(() => visualViewport!.scale)).toBe(1)
})

test("the office's narrow menu opens at a tap", async () => {
  const office = await shop.window("/dashboard")
  const finger = await touch(office)
  await finger.tap(named("Colapsar menú"), ".rail-row::-p-text(Catálogos)")
  await finger.tap(".rail-flyout a::-p-text(Productos)")
  await expect.poll(() => office.url()).toContain("/inventory")
})
