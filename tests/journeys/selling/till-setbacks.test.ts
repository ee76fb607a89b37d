/*
 * Plays a cashier at a till page whose HTTP routes (answers) and channels (channels) reply as each
 * test dictates, then checks three things: the screen, the requests recorded by sent, and the
 * message boxes collected in boxes. A promise from Promise.withResolvers holds a reply open, so a
 * test can act between a request and its answer; an Error plays a lost reply and an object with
 * success false plays a refusal. inTurn hands out its replies in the order of the requests, so the
 * steps of a test must match that list. The recordings grow through a whole test, which is why
 * later checks count or list what earlier steps left there.
 */
import { setTimeout as wait } from "node:timers/promises"
import { expect, test } from "vitest"
import { DUPLICATE_OPERATION, INSUFFICIENT_STOCK, MINIMUM_MARGIN } from "../../../common/refusal-codes.ts"
import { DEFAULT_SCAN_CONFIG } from "../../../renderer/shell/catalogue/scan-buffer.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { activate, textOf, typeAt } from "../../support/drivers/keyboard.ts"
import { holdCountdown } from "../../support/drivers/notices.ts"
import { NOTHING_WAITS, Refusal } from "../../support/drivers/screen.ts"
import { profileOf } from "../../support/fixtures/people.ts"
import { item } from "../../support/fixtures/shop.ts"
import { AS_ORDER, ticketView } from "../../support/fixtures/tickets.ts"
import { ticketRow } from "../../support/fixtures/till-rows.ts"
import {
  COFFEE,
  inTurn,
  ONE_ORDER,
  RICE,
  SALE,
  SOLD_OUT,
  UNPRICED,
  useTillStandIn,
} from "../../support/stand-ins/till-stand-in.ts"

// The till when replies are late, lost or refusals, and with what only the cloud service offers.

const openTill = useTillStandIn()

/**
 * Without a code a refusal can only be reported. With one such as MINIMUM_MARGIN or
 * INSUFFICIENT_STOCK the till also picks a fitting title and, for an owner, may send the request
 * again with an override.
 */
const refusal = (message: string, code?: string) => ({ success: false, message, code })
const done = (message: string) => ({ success: true, message })
/**
 * Counts different operation keys, not requests: three sends of one save give 1, and a fourth send
 * for a new save gives 2. A repeat has to carry the old key, because the key is what tells a retry
 * from a second operation.
 */
const keysOf = (requests: Record<string, unknown>[]) =>
  new Set(requests.map((each) => each.client_operation_id)).size
/**
 * Yields a whole channels object, so it can be passed as it is or spread among other channels.
 */
const listing = (...tickets: unknown[]) => ({ "tickets:get": () => ({ success: true, tickets }) })

test("the first order of a window can be charged, though the cashier's profile came late, and at the second try", async () => {
  // Held until the order is saved, so that the step after the sale is first drawn without a
  // profile.
  const late = Promise.withResolvers()
  const lost = new Refusal(503, { success: false, error: "Servidor en mantenimiento" })
  // The first profile serves the opening of the till. The reload below then meets the 503, and the
  // retry after it gets the held promise.
  const { page, cashier } = await openTill({
    answers: { "GET /auth/profile": inTurn(profileOf("owner"), lost, late.promise) },
  })
  await page.reload()
  await page.waitForSelector(".product-card")
  await cashier.isReady()
  await cashier.scan(COFFEE.bar_code)
  await cashier.press("F4")
  // While the role is unknown, printing is the one action on offer. seesIn compares the list of
  // texts, so a collect button shown too early would fail here.
  await cashier.seesIn(".after [aria-current]", ["Imprimir Pedido"])
  // No key is pressed after this. The collect action has to appear by itself, ahead of printing,
  // on a step that is already on the screen.
  late.resolve(profileOf("owner"))
  await cashier.seesIn(".after [aria-current]", ["Cobrar Pedido", "Imprimir Pedido"])
})

test("a save is sent once, keeps its key until it is stored, and leaves what was scanned meanwhile", async () => {
  const late = Promise.withResolvers()
  const stored = { ...done("Guardado."), invoice_id: 1, ticket_number: "PED-1" }
  // Four replies for four saves: a refusal, a lost reply, a success held open, and the success of
  // the next order.
  const { cashier, sent, boxes } = await openTill({
    channels: { "order:create": inTurn(refusal("Sin numeración"), new Error("lost"), late.promise, stored) },
  })
  await cashier.scan(COFFEE.bar_code)
  // The box count shows that the failure was reported, and the enabled button that the till
  // accepts a save again. Pressing F4 before that could be swallowed as part of the save still
  // running.
  for (const failures of [1, 2]) {
    await cashier.press("F4")
    await expect.poll(() => boxes).toHaveLength(failures)
    await cashier.seesIn(".go:enabled", ["Registrar F4"])
  }
  expect(boxes).toEqual(["Error al Guardar: Sin numeración", expect.stringContaining("problema de conexión")])

  // The second F4 falls while the first is unanswered and must send nothing. Had it been sent, the
  // count of requests below would be 4 instead of 3.
  await cashier.press("F4", "F4")
  // The cart now holds two coffees and one rice, but the save on its way has one coffee. Once it
  // is stored, 2 - 1 = 1 coffee and the rice must remain; emptying the cart would lose goods that
  // nobody has charged.
  await cashier.scan(COFFEE.bar_code, RICE.bar_code)
  late.resolve(stored)
  await cashier.dismiss("Guardado.")
  await cashier.hasInCart("1 Arroz blanco 1 kg $ 4.600", "1 Café molido 500 g $ 21.500")
  expect(sent("order:create")).toHaveLength(3)
  // The refused, the lost and the stored try share one key. After a lost reply the till can't know
  // whether the order was stored, so a new key could store it twice.
  expect(keysOf(sent("order:create"))).toBe(1)

  // With the first order stored, its key is used up. The remaining goods are another order and
  // need a second key.
  await cashier.press("F4")
  await expect.poll(() => keysOf(sent("order:create"))).toBe(2)
})

test("what follows a lost save is no repeat of it, though it looks the same", async () => {
  // Every reading of the ticket returns a higher revision, as if the ticket had changed in
  // between. Two edits with the same lines can therefore still be told apart.
  let revision = 0
  const { page, cashier, sent, boxes } = await openTill({
    channels: {
      ...ONE_ORDER,
      "ticket:getConsolidated": () => ({
        success: true,
        invoice: { ...SALE.invoice, ...ticketRow(8), revision: `${++revision}` },
      }),
      "order:create": inTurn(new Error("lost"), done("Guardado.")),
      "ticket:edit": inTurn(new Error("lost"), new Error("lost"), done("Editada.")),
    },
  })
  // Saves once and waits for the failure to be reported. The count is relative to what was there
  // before, since boxes keeps the messages of all earlier calls.
  const lose = async (save: string) => {
    const before = boxes.length
    await cashier.press("F4")
    await expect.poll(() => boxes).toHaveLength(before + 1)
    await cashier.seesIn(".go:enabled", [save])
  }
  // Opens the ticket for editing from the list, which reads it anew. That makes it a fresh edit
  // and not another try of the one before.
  const edit = async () => {
    await cashier.press("F2")
    await cashier.sees("PED-8")
    await cashier.press("Enter")
    await cashier.sees("Editar")
    await activate(page, "Editar")
    await cashier.isReady()
  }
  await cashier.scan(COFFEE.bar_code)
  await lose("Registrar F4")
  await edit()
  await lose("Actualizar Pedido F4")
  await lose("Actualizar Pedido F4")
  await edit()
  await cashier.press("F4")
  await cashier.dismiss("Editada.")
  const keys = sent("ticket:edit").map((each) => each.client_operation_id)
  // Each key is replaced by the position where it first occurs. 0, 0, 2 means that the second send
  // repeated the first one's key, while the third, made after the ticket was opened again, brought
  // its own.
  expect(keys.map((key) => keys.indexOf(key))).toEqual([0, 0, 2])

  // The same single coffee as in the lost order at the start. An edit has been completed since, so
  // this is a new sale and must not be taken for a repeat of the old one.
  await cashier.scan(COFFEE.bar_code)
  await cashier.press("F4")
  await expect.poll(() => keysOf(sent("order:create"))).toBe(2)
})

test("a held Enter pays nothing, and cents survive until the cashier types", async () => {
  const { page, cashier, sent } = await openTill()
  await cashier.pick("arroz")
  await cashier.press("Tab")
  // A price with a fraction makes the amount due 9999.5, which the till shows rounded as 10.000.
  await cashier.type("9999,5")
  await cashier.press("Enter", "F4")
  await cashier.sees("Cobrar Pedido")
  // Further down calls without an up arrive as auto-repeat, as from a key that is held. The first
  // press opens the checkout; the repeats land on it and must not confirm the payment.
  for (let repeat = 0; repeat < 3; repeat++) await page.keyboard.down("Enter")
  await page.keyboard.up("Enter")
  await cashier.isAt("Monto a pagar")
  expect(sent("payment:process")).toEqual([])
  // The field shows a rounded amount, though the sum due keeps its half. The payment below is
  // checked against 9999.5 for that reason.
  expect(await page.$eval(".amount-field input", (field) => field.value)).toBe("10.000")
  // Typing the rounded figure has to count as paying in full. Taken literally, 10000 - 9999.5
  // would give 0.5 of change; the request must instead carry 9999.5 paid and no change.
  await cashier.type("10000")
  await cashier.sees("Pago completo")
  await cashier.press("Enter")
  await expect
    .poll(() => sent("payment:process"))
    .toMatchObject([
      { amount_due: 9999.5, payments: [{ payment_method: "CASH", amount_paid: 9999.5, change_amount: 0 }] },
    ])
})

test("numbers and names mean what a hurried cashier types, and a double click removes one line", async () => {
  const { page, cashier } = await openTill()
  await cashier.pick("arroz")
  // A leading comma is read as a decimal, so this is 0.5. In the price field the dot in 4.500
  // separates thousands, and 0.5 x 4500 = 2250.
  await cashier.type(",5")
  await cashier.press("Tab")
  await cashier.type("4.500")
  await cashier.press("Enter")
  await cashier.hasInCart("0,5 Arroz blanco 1 kg $ 2.250")

  // What was typed for one product does not stay on show for the next.
  await page.locator('h3[title="Café molido 500 g"]').click()
  // In the quantity the same dot is a decimal point: 1.500 means one and a half, and 1.5 x 21.500
  // = 32.250. The price typed above as 4.500 was read as four thousand five hundred, so the two
  // fields need different parsing.
  await cashier.type("1.500")
  await cashier.seesIn(".configurator .total b", ["$ 32.250"])
  // The next product starts at quantity 1 with its own price. A quantity left over from the coffee
  // would give 1.5 x 38.900 here.
  await page.click('h3[title="Canasta básica"]')
  await cashier.seesIn(".configurator .total b", ["$ 38.900"])
  expect(await page.$eval(".stepper input", (field) => field.value)).toBe("1")
  // What is typed replaces the 1 in the field rather than following it: 3 x 38.900 = 116.700,
  // where 13 would give far more.
  await cashier.type("3")
  await cashier.seesIn(".configurator .total b", ["$ 116.700"])
  await cashier.press("Enter")

  // After the first click the line is gone and the next one moves up under the pointer, so the
  // second click of the pair lands on another line's button. It must not remove that one too.
  await page.click('[aria-label="Quitar"]', { count: 2 })
  // The search has to match without capitals or accents, since that is how the name is typed in a
  // hurry.
  await cashier.chooseCustomer("hernan mejia")
  await cashier.seesIn(".customer-card strong", ["Hernán Mejía"])
  // The coffee is in the cart at 1,5 although no Enter followed that quantity; going on to another
  // product must not drop it.
  await cashier.hasInCart("1,5 Café molido 500 g $ 32.250", "0,5 Arroz blanco 1 kg $ 2.250")
})

test("Enter on a name that marks no product says how to choose one, and a scan goes on as ever", async () => {
  const { page, cashier } = await openTill()
  await cashier.isReady()
  // The name goes in as single keys and not through scan, so the Enter at the end belongs to typed
  // text. It marks no product, and the till must explain itself instead of choosing one.
  await typeAt(page, 95, ..."arroz blanco", "Enter")
  await cashier.seesIn(".till-find .scan", ["Elígelo con ↓ y Enter, o tócalo"])
  // The name left in the search must not mix with the code: the scan still finds its product and
  // adds exactly one.
  await cashier.scan(COFFEE.bar_code)
  await cashier.seesIn(".till-find .scan", ["Café molido 500 g · x1"])
  await cashier.hasInCart("1 Café molido 500 g $ 21.500")
})

test("a cart line charges the quantity that it shows, and a short amount promises no credit to nobody", async () => {
  const { page, cashier } = await openTill()
  await cashier.scan(COFFEE.bar_code)
  await page.locator(".cart-line input").click()
  // A zero on the way to 0,5 must stay in the field as typed. The line keeps the price of one unit
  // meanwhile, and becomes 0.5 x 21.500 = 10.750 when the quantity is complete.
  await cashier.type("0")
  await cashier.hasInCart("0 Café molido 500 g $ 21.500")
  await cashier.type(",5")
  await cashier.hasInCart("0,5 Café molido 500 g $ 10.750")
  // Menos leaves 0,5 as it is, and Más then makes 1,5. Had Menos gone down to 0, the result would
  // be 1.
  for (const button of ["Menos", "Más"]) await page.click(`.cart-line [aria-label="${button}"]`)
  await cashier.hasInCart("1,5 Café molido 500 g $ 32.250")
  // From 1,5 the button stops at 1 and does not go on to 0,5: less than one unit has to be typed.
  await page.click('.cart-line [aria-label="Menos"]')
  await cashier.hasInCart("1 Café molido 500 g $ 21.500")

  await cashier.goToCheckout()
  await cashier.isAt("Monto a pagar")
  await cashier.type("20000")
  await cashier.sees("Faltan $ 1.500.")
  // No customer was chosen, so there is nobody to owe the missing 21.500 - 20.000 = 1.500. The
  // checkout may name the shortfall but must not offer to put it on credit.
  expect((await cashier.read(".checkout")).join()).not.toMatch(/(como|a) crédito/)
})

test("a product's photo is shown whole, opens at full size within the window, and Escape closes one dialog at a time", async () => {
  // Drawn far larger than the window and wider than high, so that cropping, overflow or a wrong
  // ratio shows up in the measurements below.
  const photo = `<svg xmlns="http://www.w3.org/2000/svg" width="3000" height="2400"><rect width="3000" height="2400" fill="tan"/></svg>`
  // The markup holds spaces, quotes and angle brackets, which have to be escaped inside a data
  // URL.
  const image_url = `data:image/svg+xml,${encodeURIComponent(photo)}`
  const { page, cashier } = await openTill({ answers: { "GET /pos-data/items": [{ ...RICE, image_url }] } })
  expect(await page.$eval(".pic img", (image) => getComputedStyle(image).objectFit)).toBe("contain")
  await page.click(".product-card .pic")
  await activate(page, `Ampliar imagen de ${RICE.name}`)
  const zoomed = await page.waitForSelector(`img[alt="${RICE.name} (imagen completa)"]`)
  // Measured again and again until the picture has settled. Two decimals absorb fractions of a
  // pixel: the height is 0.90 of the window, and 3000 / 2400 = 1.25 shows that the proportions are
  // kept.
  await expect
    .poll(() =>
      zoomed!.evaluate((image) => {
        const { top, bottom, width, height } = image.getBoundingClientRect()
        return [
          top >= 0 && bottom <= innerHeight,
          (height / innerHeight).toFixed(2),
          (width / height).toFixed(2),
        ]
      }),
    )
    .toEqual([true, "0.90", "1.25"])
  // The first Escape closes the full-size picture and gives the focus back to the button that
  // opened it. The product's dialog stays open until the second.
  await cashier.press("Escape")
  await cashier.isAt("Ampliar imagen")
  await cashier.press("Escape")
  await cashier.isReady()
})

test("a code scanned into a quantity, a price or an amount changes none of them", async () => {
  const { page, cashier, sent } = await openTill()
  // The pause outlasts the longest terminator delay of the scan settings. Without it the digits
  // just typed could run together with the code, and the test would no longer be about a separate
  // scan.
  const scanAfterAPause = async (code: string) => {
    await wait(DEFAULT_SCAN_CONFIG.maxTerminatorDelayMs + 50)
    await cashier.scan(code)
  }
  await cashier.pick("arroz")
  await cashier.type("0,5")
  await scanAfterAPause(COFFEE.bar_code)
  await cashier.sees("Código ignorado")
  // The ignored code must leave both the quantity and, further down, the price as typed: 0.5 x
  // 4000 = 2000.
  await cashier.press("Tab")
  await cashier.type("4000")
  await scanAfterAPause(COFFEE.bar_code)
  await cashier.press("Enter")
  await cashier.hasInCart("0,5 Arroz blanco 1 kg $ 2.000")

  // Beside the cart the code is meant as the next product.
  await page.click(".cart-line input")
  await scanAfterAPause(COFFEE.bar_code)
  await cashier.hasInCart("1 Café molido 500 g $ 21.500", "0,5 Arroz blanco 1 kg $ 2.000")
  // The newest line stands first, so this selector now finds the coffee and no longer the rice.
  await page.click(".cart-line input")
  await cashier.type("12")

  await cashier.goToCheckout()
  await scanAfterAPause(COFFEE.bar_code)
  await cashier.press("Enter")
  // 12 x 21.500 + 2.000 = 260.000. The sum proves that the last scan changed neither the quantity
  // nor the amount to pay.
  await expect.poll(() => sent("payment:process")).toMatchObject([{ payments: [{ amount_paid: 260_000 }] }])
})

test("a code with letters chooses no bank", async () => {
  const { page, cashier } = await openTill()
  await cashier.scan(COFFEE.bar_code)
  await cashier.goToCheckout()
  await cashier.isAt("Monto a pagar")
  await cashier.press("Tab")
  // The code has to arrive while the bank list has the focus, because letters typed into a focused
  // list may pick an entry by its first characters.
  await page.waitForSelector(".checkout [role=combobox]:focus")
  await cashier.scan("nq-01")
  await cashier.sees("Código ignorado")
  await cashier.seesIn(".checkout [role=combobox]", ["Seleccione un banco"])
})

test("a till says that no bank takes payments once it knows", async () => {
  const late = Promise.withResolvers()
  // The list of banks stays unanswered until late is resolved, which keeps not known yet apart
  // from none.
  const { cashier } = await openTill({ answers: { "GET /pos-data/payment-banks": () => late.promise } })
  await cashier.scan(COFFEE.bar_code)
  await cashier.goToCheckout()
  await cashier.isAt("Monto a pagar")
  await cashier.press("Tab")
  await cashier.seesIn(".checkout [role=combobox]", ["Seleccione un banco"])
  // An unanswered request is no evidence that there are no banks, so no advice is given yet and
  // the list keeps its usual prompt.
  await cashier.seesIn(".checkout .pair .hint", [])
  // An empty list is a real answer. From here the hint tells where to enable a bank, and the
  // prompt says that there is none.
  late.resolve([])
  await cashier.seesIn(".checkout .pair .hint", [
    "Enciende «Disponible en POS» en la cuenta que recibe: Tesorería → Bancos.",
  ])
  await cashier.seesIn(".checkout [role=combobox]", ["Sin bancos disponibles"])
})

test("a payment shown as done is taken back on a refusal, and the owner authorises it with the same key", async () => {
  const late = Promise.withResolvers()
  const { cashier, sent, boxes } = await openTill({
    channels: {
      "payment:process": inTurn(
        late.promise,
        refusal("Margen bajo", MINIMUM_MARGIN),
        refusal("Falta café", INSUFFICIENT_STOCK),
        done("Cobrado."),
      ),
    },
  })
  await cashier.scan(COFFEE.bar_code)
  await cashier.goToCheckout()
  await cashier.press("Enter")
  await cashier.sees("Pago procesado exitosamente.")
  // The drawer counts the sale before any reply: 486.300 + 21.500 = 507.800. The stock shown is
  // likewise already reduced.
  await cashier.seesIn(".till-nav .cash", ["$ 507.800"])
  await cashier.sees("Stock: 35")

  // The invoice is asked for before the reply, and must not come out.
  await cashier.choose()
  // The loss undoes everything shown too early: the drawer falls back to 486.300, and the checkout
  // returns ready for another try.
  late.resolve(new Error("lost"))
  await cashier.isAt("Monto a pagar")
  await cashier.seesIn(".till-nav .cash", ["$ 486.300"])
  await cashier.seesIn(".checkout .success", ["Procesar Pago"])
  await cashier.seesCheckout()
  // This one Enter leads to three requests. Each refusal is reported and authorised, and the
  // payment goes out again with one more override.
  await cashier.press("Enter")
  await cashier.dismiss("Cobrado.")

  expect(boxes).toEqual([
    expect.stringMatching(/^Error de Pago: .*problema de conexión/),
    "Margen por debajo del mínimo: Margen bajo",
    "Stock insuficiente: Falta café",
  ])
  const payments = sent("payment:process")
  // Overrides add up. When the stock is refused, the margin already authorised must stay set, or
  // the fourth request would be refused for its margin again.
  expect(payments.map((each) => `${each.override_margin} ${each.override_stock}`)).toEqual([
    "false false",
    "false false",
    "true false",
    "true true",
  ])
  // All four requests are one payment. Even an override is no reason for a new key, since the
  // first, lost one may have been stored.
  expect(keysOf(payments)).toBe(1)
  // Printing was requested while the payment merely looked done. That request has to be dropped
  // with it, or the customer would hold an invoice for an unpaid sale.
  expect(sent("ticket:print")).toEqual([])
})

// Each row gives the words of the title, the setting to switch on, the code of the refusal and the
// heading expected in its box. The rows cover two routes to the checkout, a fresh scan and a
// ticket from the list.
test.each([
  ["with a minimum margin", "pos-margins", MINIMUM_MARGIN, "Margen por debajo del mínimo"],
  [
    "an order from the list, with strict stock,",
    "strict-inventory",
    INSUFFICIENT_STOCK,
    "Stock insuficiente",
  ],
])("%s is not called paid before its answer", async (_, rule, code, title) => {
  const late = Promise.withResolvers()
  const { page, cashier, boxes } = await openTill({
    as: "cajero",
    answers: { [`GET /app-settings/${rule}`]: { enabled: true, margins: [30] } },
    channels: { ...ONE_ORDER, "payment:process": inTurn(late.promise) },
  })
  // The margin row collects what was just scanned; the stock row collects an order that was saved
  // earlier and is opened from the list.
  if (code === MINIMUM_MARGIN) {
    await cashier.scan(COFFEE.bar_code)
    await cashier.goToCheckout()
  } else {
    await cashier.press("F2")
    await activate(page, "Cobrar")
  }
  await cashier.seesCheckout()
  await cashier.press("Enter")
  // When such a rule can turn a payment down, the till shows that it is working and not that the
  // sale is paid. A success taken back later could mean that the goods have left already.
  await cashier.sees("Procesando…")
  late.resolve(refusal("No se puede", code))
  // One box and no second request: a cashier is told of the refusal but can't override it.
  await expect.poll(() => boxes).toEqual([`${title}: No se puede`])
  await cashier.seesIn(".checkout .success", ["Procesar Pago"])
})

test("a payment with other money than the one that was lost has a key of its own", async () => {
  const { cashier, sent, boxes } = await openTill({
    channels: { "payment:process": inTurn(new Error("lost"), done("Cobrado.")) },
  })
  await cashier.scan(RICE.bar_code)
  await cashier.goToCheckout()
  await cashier.press("Enter")
  await expect.poll(() => boxes).toHaveLength(1)
  await cashier.isAt("Monto a pagar")
  await cashier.seesIn(".checkout .success", ["Procesar Pago"])
  // The lost try paid the exact 4.600. With 5000 handed over there is change to give, so the
  // content differs and the old key no longer fits. An unchanged retry would have kept it.
  await cashier.type("5000")
  await cashier.press("Enter")
  await expect.poll(() => keysOf(sent("payment:process"))).toBe(2)
})

test("a payment that is stored under the next one's checkout still tells the change to give back", async () => {
  const late = Promise.withResolvers()
  const { cashier } = await openTill({ channels: { "payment:process": inTurn(late.promise) } })
  await cashier.scan(SOLD_OUT.bar_code)
  await cashier.goToCheckout()
  await cashier.type("10000")
  // Escape leaves the checkout while the payment is still unanswered, so its reply arrives when
  // another ticket is on the screen.
  await cashier.press("Enter", "Escape")
  await cashier.isReady()
  await cashier.scan(RICE.bar_code)
  await cashier.goToCheckout()
  late.resolve(done("Cobrado."))
  // 1.100 is what remains of the 10.000 after the first sale. The message names its ticket,
  // because the open checkout belongs to the second one and the cashier would otherwise give the
  // change to the wrong customer.
  await cashier.seesIn(".toast", ["Ticket PED-1: Devolución al cliente: $ 1.100. Cobrado."])
})

test("the refusal of one ticket leaves the next one's checkout alone", async () => {
  const late = Promise.withResolvers()
  const { cashier, sent, boxes } = await openTill({
    channels: { "payment:process": inTurn(late.promise, done("Cobrado.")) },
  })
  await cashier.scan(COFFEE.bar_code)
  await cashier.goToCheckout()
  await cashier.press("Enter")
  await cashier.dismiss("Pago procesado exitosamente.")
  await cashier.scan(RICE.bar_code)
  await cashier.goToCheckout()
  // Typed before the refusal arrives, to show that the field is not reset by another ticket's
  // news.
  await cashier.type("5000")

  late.resolve(refusal("La caja está cerrada"))
  // The box names PED-1, as the ticket on the screen is a different one.
  await expect.poll(() => boxes).toEqual(["Error de Pago: Ticket PED-1: La caja está cerrada"])
  await cashier.press("Enter")
  // The second request has the second invoice and the 5000 typed for it: 5000 - 4600 = 400 of
  // change. Nothing of the refused payment has leaked into it.
  await expect
    .poll(() => sent("payment:process"))
    .toMatchObject([
      { invoice_id: 1 },
      { invoice_id: 2, payments: [{ amount_paid: 5000, change_amount: 400 }] },
    ])
  expect(keysOf(sent("payment:process"))).toBe(2)
})

test("a customer chosen again before their credit is answered is shown to owe it", async () => {
  const late = Promise.withResolvers()
  // The test keeps this array and adds to it later, so the same route answers with a longer
  // history after the credit is stored.
  const invoices = [{ paymentType: "CREDITO", creditBalance: 45_000 }]
  const { cashier } = await openTill({
    answers: { "GET /customers/7/sales-history": { invoices } },
    channels: { "payment:process": inTurn(late.promise) },
  })
  await cashier.chooseCustomer("rosal")
  await cashier.scan(COFFEE.bar_code)
  await cashier.sees("Debe $ 45.000")
  await cashier.goToCheckout()
  // Two Tabs lead from cash over transfer to credit, and Enter confirms it.
  await cashier.press("Tab", "Tab", "Enter")
  await cashier.dismiss("Rosalba Pineda queda debiendo $ 21.500 de esta venta.")
  await cashier.chooseCustomer("rosal")
  // The history still lists the old debt alone, because the new credit is unanswered. The
  // customer's card is drawn from this stale reading.
  await cashier.sees("Debe $ 45.000")

  // The debt is added before the payment is answered, so whatever the till reads after that reply
  // finds it. 45.000 + 21.500 = 66.500 must appear without choosing the customer again.
  invoices.push({ paymentType: "CREDITO", creditBalance: 21_500 })
  late.resolve(done("Cobrado."))
  await cashier.sees("Debe $ 66.500")
})

test("without stock the checkout waits; a cashier cannot authorise, and a repeat counts as done", async () => {
  const late = Promise.withResolvers()
  const { cashier, sent, boxes } = await openTill({
    as: "cajero",
    channels: { "payment:process": inTurn(late.promise, refusal("Ya fue", DUPLICATE_OPERATION)) },
  })
  await cashier.scan(SOLD_OUT.bar_code)
  // Gains and the content of the drawer are withheld from this role.
  expect(await cashier.read(".gains, .till-nav .cash")).toEqual([])
  await cashier.goToCheckout()
  // The second Enter falls while the first payment waits for its answer. The count of one request
  // below shows that it paid nothing twice.
  await cashier.press("Enter", "Enter")
  await cashier.sees("Procesando…")
  late.resolve(refusal("No alcanza", INSUFFICIENT_STOCK))
  await cashier.seesIn(".checkout .success", ["Procesar Pago"])
  expect(boxes).toEqual(["Stock insuficiente: No alcanza"])
  // The refusal has a code that an owner could override. For a cashier no question is asked, and
  // the payment must not be repeated on its own.
  expect(sent("dialog:show")).toEqual([])
  expect(sent("payment:process")).toHaveLength(1)

  // The server says that it already has this operation. That means the payment is stored, so the
  // till closes the checkout as after a success and reports no error.
  await cashier.press("Enter")
  await cashier.isReady()
  expect(await cashier.read(".dialog")).toEqual([])
})

test("a seller saves and prints an order with its turn, and neither collects nor spends", async () => {
  const { cashier, sent } = await openTill({
    as: "vendedor",
    channels: {
      ...listing(ticketRow(1)),
      "ticket:get": inTurn(done(""), { success: true, ticket: ticketView({ notes: null }) }),
      "ticket:updateNote": inTurn(refusal("Sin ticket"), done("")),
      "ticket:print": inTurn(refusal("La impresora no responde"), done("")),
      "turn:print": () => refusal("El turno no salió"),
    },
  })
  // This shortcut opens the expense form for those who may spend. For a seller it must open
  // nothing, or the scans that follow would not reach the cart.
  await cashier.hold("Control", "g")
  await cashier.scan(RICE.bar_code, UNPRICED.bar_code)
  await cashier.sees("Bolsa reutilizable grande no tiene precio de venta configurado")
  await cashier.press("F4")
  // The list is complete: printing is offered and collecting is not.
  await cashier.seesIn(".after .btn.lg", ["Imprimir Pedido"])
  await cashier.press("F9")
  await cashier.type(" Para llevar ")
  await cashier.press("Tab", "Enter")
  await cashier.sees("No se pudo guardar la nota")
  // Nothing is typed again. The note must have survived the failed save, for the request below
  // still contains it.
  await cashier.press("F9", "Tab", "Enter")
  await cashier.sees("Sin ticket")
  await cashier.press("F9", "Tab", "Enter")
  await cashier.sees("Nota guardada")
  // Three tries but two requests, since the first ended while reading the ticket. The spaces
  // around the text are trimmed.
  expect(sent("ticket:updateNote")).toEqual(["Para llevar", "Para llevar"])
  await cashier.press("Enter")
  await expect.poll(() => sent("turn:print")).toEqual([1])
  // Both printouts failed, yet one message is shown: the receipt's. The turn's failure would tell
  // the cashier nothing more about a printer that does not respond.
  await cashier.seesIn(".toast.bad", ["La impresora no responde"])
  await cashier.isReady()
  // With the receipt out, the turn's own failure is news.
  await cashier.scan(RICE.bar_code)
  await cashier.press("F4")
  await cashier.seesIn(".after .btn.lg", ["Imprimir Pedido"])
  await cashier.press("Enter")
  await cashier.sees("El turno no salió")
  await cashier.isReady()

  await cashier.press("F2")
  await cashier.seesIn(".ticket-row", [
    expect.stringMatching(/^PED-1 Pedido \$ 21.500 CONSUMIDOR FINAL \d\d:12$/),
  ])
})

test("an edit that cannot be compared, or is refused, stays in the cart; authorised, it is sent with its accounts", async () => {
  const { page, cashier, sent, boxes } = await openTill({
    query: "?editTicket=9",
    channels: {
      "ticket:getConsolidated": inTurn(SALE, refusal("Sin conexión"), SALE, SALE, SALE),
      "ticket:edit": inTurn(
        refusal("Venta anulada"),
        refusal("Falta café", INSUFFICIENT_STOCK),
        done("Editada."),
      ),
    },
  })
  await cashier.sees("Editando: VEN-9")
  // Lowers the rice from 3 to 2, a refund of 4.600. The coffee scanned next adds 21.500, so the
  // edit needs an account for money going out and another for money coming in.
  await cashier.press("F8", "Tab")
  await cashier.press("Backspace")
  await cashier.type("2")
  await cashier.press("Enter")
  await cashier.scan(COFFEE.bar_code)
  // Waits for the button because a save can't start while the previous one is still being handled.
  const save = async () => {
    await cashier.seesIn(".go:enabled", ["Guardar Cambios F4"])
    await cashier.press("F4")
  }
  await save()
  // Without the comparison the till can't tell what to refund or collect, so it stops there and
  // sends no edit.
  await expect.poll(() => boxes).toEqual(["Error al Editar: Sin conexión"])
  await save()
  await cashier.isAt("Mi Caja")
  await cashier.seesIn(".choices legend", [
    "Devolución (Nota Crédito) $ 4.600",
    "Cobro Adicional (Nota Débito) $ 21.500",
  ])
  expect(await findBarriers(page, "correction")).toEqual([])
  // Escape gives up the choice of accounts but not the edit: the cart is kept, and the next save
  // asks again.
  await cashier.press("Escape")
  await save()
  await cashier.isAt("Mi Caja")
  await cashier.press("Enter")
  await expect.poll(() => boxes[1]).toBe("Error al Editar: Venta anulada")
  // After the refusal the changed lines are still there, so the cashier does not have to enter the
  // edit a second time.
  await cashier.hasInCart("1 Café molido 500 g $ 21.500", "2 Arroz blanco 1 kg $ 9.200")
  expect(await findBarriers(page, "editing")).toEqual([])

  await save()
  await cashier.isAt("Mi Caja")
  // The arrow moves the refund from the drawer to the bank, while the collection stays with the
  // drawer. The two sources are checked separately below.
  await cashier.press("ArrowDown", "Enter")
  await cashier.dismiss("Editada.")
  await cashier.hasInCart()
  // Three sends with one key: the refused one, the one short of stock and its authorised repeat.
  // Choosing another account for the refund did not make it another edit.
  expect(keysOf(sent("ticket:edit"))).toBe(1)
  // An earlier server gives its tickets no revision, and is sent nothing that it does not know.
  expect(sent("ticket:edit")[0]).not.toHaveProperty("made_for")
  // 2 x 4.600 + 21.500 = 30.700. The credit note is paid from the bank and the debit note goes
  // into the drawer.
  expect(sent("ticket:edit")[2]).toMatchObject({
    total: 30_700,
    customer_id: 7,
    override_stock: true,
    credit_correction_source: { type: "bank", id: 1, name: "Banco Andino" },
    debit_correction_source: { type: "cash_register", id: 0, name: "Mi Caja" },
  })
})

test("a drawer that can't be read is not called short of the refund", async () => {
  const { cashier } = await openTill({
    query: "?editTicket=9",
    channels: {
      "ticket:getConsolidated": () => SALE,
      "cashRegister:getBalance": () => refusal("Sin conexión"),
    },
  })
  await cashier.sees("Editando: VEN-9")
  await cashier.press("F8", "Tab", "Backspace")
  await cashier.type("2")
  await cashier.press("Enter")
  await cashier.seesIn(".go:enabled", ["Guardar Cambios F4"])
  await cashier.press("F4")
  await cashier.seesIn(".choices legend", ["Devolución (Nota Crédito) $ 4.600"])
  // The dialog still offers the accounts but has no warning, as nothing shows that the money is
  // missing.
  expect(await cashier.read("[role=dialog] .notice")).toEqual([])
})

test("an edit takes from the cart what was saved, and nothing that was scanned since", async () => {
  // Two replies are held: the comparison before the first edit is sent, and the answer to the
  // second edit.
  const [compared, edited] = [Promise.withResolvers(), Promise.withResolvers()]
  const lines = SALE.invoice.lines.map((line) => ({ ...line, note: "En dos bolsas" }))
  // PED-8 borrows the lines of the sale with a note on each, so the box at the end can be checked
  // for the note as well.
  const order = { success: true, invoice: { ...SALE.invoice, ...ticketRow(8), lines } }
  const { page, cashier, boxes } = await openTill({
    query: "?editTicket=9",
    channels: {
      ...ONE_ORDER,
      "ticket:getConsolidated": inTurn(SALE, compared.promise, order, order),
      "ticket:edit": inTurn(done("Editada."), edited.promise),
      "dialog:confirm": inTurn(false, true),
    },
  })
  await cashier.sees("Editando: VEN-9")
  await cashier.scan(RICE.bar_code)
  await cashier.press("F4")
  // Scanned while the comparison is pending, after the save took its copy of the cart. The coffee
  // is not part of the edit and must outlive it.
  await cashier.scan(COFFEE.bar_code)
  compared.resolve(SALE)
  await cashier.isAt("Mi Caja")
  await cashier.press("Enter")
  await cashier.dismiss("Editada.")
  // The rice went with the saved edit, and the late coffee remains as the start of the next sale.
  await cashier.hasInCart("1 Café molido 500 g $ 21.500")

  const edit = async () => {
    await cashier.press("F2")
    await cashier.sees("PED-8")
    await cashier.press("Enter")
    await cashier.sees("Editar")
    await cashier.press("Tab")
    await activate(page, "Editar")
  }
  // The sale in hand is given up only when the cashier says so.
  await edit()
  // The question was answered with no, so back at the sale the coffee must still be there. The
  // second call of edit gets a yes and loads the order in its place.
  await cashier.press("F2")
  await cashier.hasInCart("1 Café molido 500 g $ 21.500")
  await edit()
  await cashier.sees("Editando: PED-8")
  await cashier.press("F4")
  // Success is announced while the real answer is still held, which frees the cart for the scan
  // that follows.
  await cashier.dismiss("Edición guardada exitosamente.")

  await cashier.scan(COFFEE.bar_code)
  // The refusal comes when the cart already holds another sale. The edit can't be put back without
  // destroying that, so the box lists what it contained, note included, for the cashier to enter
  // again.
  edited.resolve(refusal("No se puede editar un pedido anulado"))
  await expect
    .poll(() => boxes)
    .toEqual([
      "Error al Editar: La edición de PED-8 no se guardó: No se puede editar un pedido anulado. Llevaba: 3 Arroz blanco 1 kg (En dos bolsas).",
    ])
  await cashier.hasInCart("1 Café molido 500 g $ 21.500")
})

test("a list of tickets that cannot be read is not called empty", async () => {
  const { page, cashier } = await openTill({
    channels: { "tickets:get": () => refusal("Servidor no disponible.") },
  })
  await cashier.press("F2")
  await cashier.sees("No se pudo actualizar la lista. Servidor no disponible.")
  // Saying that there are no tickets would be untrue: the list is unknown, and a cashier might
  // enter an order twice.
  expect(await textOf(page)).not.toContain("No hay tickets")
})

test("a list that a remembered filter empties names that filter", async () => {
  const { page, cashier } = await openTill({
    channels: { "tickets:get": () => ({ success: true, tickets: [ticketRow(9, { ticketType: "SALE" })] }) },
  })
  await cashier.press("F2")
  await cashier.sees("PED-9")
  // The options appear after the click, hence the wait. The option is looked up by its accessible
  // name and role, not by its place in the list.
  const choose = async (filter: string) => {
    await page.click('[aria-label="Organizar tickets"]')
    await (await page.waitForSelector(`::-p-aria([name="${filter}"][role="option"])`))!.click()
  }
  await choose("Solo pedidos")
  // The one ticket is a sale, so a filter for orders hides it. The message names the filter and
  // the way out, because an empty list would look like lost tickets.
  await cashier.sees("Está puesto el filtro «Solo pedidos»: elige «Todos».")
  await choose("Todos")
  await cashier.sees("PED-9")
})

test("a queued order stays listed until it is replayed; a ticket whose edit waits is neither edited nor collected", async () => {
  // This one object is the answer to every status request, and the test changes it on the way.
  // What the till reads next follows those changes without a new reply being set.
  const outbox = { ...NOTHING_WAITS, pendingEditInvoiceIds: [9], pendingOrderCreateCount: 1 }
  // A variable behind a function, so the same channel can give a list, then a refusal, then
  // another list.
  let tickets: unknown = { success: true, tickets: [ticketRow(9)] }
  const { page, cashier, sent, boxes, tell } = await openTill({
    query: "?editTicket=9",
    channels: {
      "outbox:get-status": () => outbox,
      "tickets:get": () => tickets,
      "order:create": () => ({ ...done("Se sincronizará."), queued: true }),
    },
  })
  await cashier.press("F2")
  await activate(page, "Cobrar")
  await cashier.seesCheckout()
  await cashier.press("Enter")
  // Two boxes for ticket 9: one for opening it to edit, one for trying to collect it. While its
  // edit waits, the server's copy is out of date, and an amount taken now could be wrong.
  await expect.poll(() => boxes).toEqual(Array(2).fill(expect.stringMatching(/^Edición pendiente/)))
  expect(sent("payment:process")).toEqual([])

  // Somebody else's sale waits for its cashier. Who then collected this one elsewhere would collect it twice.
  outbox.ticketsAwaitingSignIn = [{ id: 8, name: "Eva" }]
  await activate(page, "Cobrar")
  await cashier.seesCheckout()
  await cashier.press("Enter")
  // The waiting sign-in concerns ticket 8, so ticket 9 gets the ordinary advice to wait until it
  // has synchronised.
  await expect.poll(() => boxes[2]).toMatch(/espera a que sincronice para cobrarla\.$/)

  // Its cashier was dismissed, and will never send it.
  outbox.ticketsAwaitingSignIn = [{ id: 9, name: "Luis Paz" }]
  await activate(page, "Cobrar")
  await cashier.seesCheckout()
  await cashier.press("Enter")
  // Waiting would not help here, so the box names the employee, points to the staff screen and
  // warns that other devices lack the changes.
  await expect
    .poll(() => boxes[3])
    .toMatch(/Luis Paz\. .*"Empleados"\. En otro equipo le faltan estos cambios\.$/)
  // Where only its payment waits, the server has the order as it is here.
  await activate(page, "Cobrar")
  await cashier.seesCheckout()
  // Changed after the checkout opened and before Enter. The right message can come only from a
  // status read later than the opening, not from one remembered.
  Object.assign(outbox, { pendingEditInvoiceIds: [], pendingPaymentInvoiceIds: [9] })
  await cashier.press("Enter")
  await expect.poll(() => boxes[4]).toMatch(/"Empleados", o cobrar la venta en otro equipo\.$/)
  Object.assign(outbox, { pendingEditInvoiceIds: [9], pendingPaymentInvoiceIds: [] })

  await cashier.isReady()
  await cashier.scan(RICE.bar_code)
  // The countdown is held so that the state right after saving can be checked, and then run to let
  // the till return to a new sale.
  const countdown = await holdCountdown(page)
  await cashier.press("F4")
  await cashier.hasInCart()
  await countdown.run()
  await cashier.isReady()
  const event = { id: "1", kind: "order:create", clientOperationId: "" } as const
  // Set before the list is opened, so the rows expected below have to come from what the till knew
  // before.
  tickets = refusal("Servidor no disponible.")
  await cashier.press("F2")
  await tell("outbox:failed", { ...event, kind: "payment:process", reason: "Sin stock" })
  await cashier.sees("No se pudo actualizar la lista")
  // The queued order has no number yet and stands as pending above the last known ticket. The
  // failed refresh must remove neither.
  await cashier.seesIn(".ticket-row strong", ["Pendiente…", "PED-9"])
  expect(boxes[5]).toContain(
    "No se pudo sincronizar el cobro pendiente: Sin stock. La operación fue revertida",
  )
  expect(await findBarriers(page, "queued")).toEqual([])

  // Both the list and the count are updated before the event, because the till reads them in
  // response to it.
  tickets = { success: true, tickets: [ticketRow(10), ticketRow(9)] }
  outbox.pendingOrderCreateCount = 0
  await tell("outbox:synced", { ...event, invoiceId: 10, ticketNumber: "PED-10", saleNumber: null })
  // Exactly two rows: the order has taken its number in place of the pending row and is not listed
  // beside it.
  await cashier.seesIn(".ticket-row strong", ["PED-10", "PED-9"])
})

test("what is refused late is named, and a refused order gives its goods back once the cart is free", async () => {
  const { cashier, boxes, sent, tell } = await openTill({
    // The first one can't be ended, and must not silence the till.
    channels: { "outbox:confirm-refusal": inTurn(new Error("El disco está lleno"), undefined) },
  })
  await cashier.scan(COFFEE.bar_code)
  const refused = { clientOperationId: "", reason: "Factura no encontrada", customer_name: "Rosalba Pineda" }
  // Two units at 4600 make the 9200 given as the amount of the refused order.
  const items = [{ ...item(RICE.id, 2, 4600), name: RICE.name }]
  // Arrives while the coffee is in the cart. Putting the goods back now would mix two sales, so
  // this refusal has to wait, unconfirmed.
  await tell("outbox:failed", {
    ...{ ...refused, id: "order", kind: "order:create", amount: 9200 },
    order: { items, customer_id: 7 },
  })
  await tell("outbox:failed", {
    ...{ ...refused, id: "payment", kind: "payment:process", ticket_number: "PED-7", amount: 8100 },
  })
  // The payment needs no cart, so it is reported and confirmed at once, ahead of the order that
  // came first.
  await expect.poll(() => sent("outbox:confirm-refusal")).toEqual(["payment"])
  expect(boxes).toEqual([
    expect.stringMatching(/el cobro pendiente \(PED-7, \$\s8\.100, Rosalba Pineda\): Factura no encontrada/),
  ])
  await cashier.hasInCart("1 Café molido 500 g $ 21.500")

  // Saving the coffee empties the cart. That is the moment for the waiting order to return with
  // its goods and its customer, and only then is its refusal confirmed.
  await cashier.press("F4")
  await cashier.dismiss("El pedido PED-1 se registró exitosamente.")
  await cashier.hasInCart("2 Arroz blanco 1 kg $ 9.200")
  await cashier.seesIn(".customer-card strong", ["Rosalba Pineda"])
  // The error on confirming the payment's refusal did not hold up the order behind it.
  await expect.poll(() => sent("outbox:confirm-refusal")).toEqual(["payment", "order"])
  expect(boxes[1]).toContain("sus productos están otra vez en el carrito")
})

test("an agent's order that arrives late asks before it replaces what was scanned", async () => {
  const order = Promise.withResolvers()
  const { cashier, sent, boxes } = await openTill({
    query: "?agentOrder=5",
    answers: { "GET /sales-agent-orders/5": () => order.promise },
    channels: { "dialog:confirm": () => false },
  })
  await cashier.scan(COFFEE.bar_code)
  await cashier.hasInCart("1 Café molido 500 g $ 21.500")
  // Product 99 is not in the catalogue, so loading this order would bring up a box about it. The
  // empty boxes at the end thus show that nothing was loaded.
  const items = [
    { product_id: RICE.id, name: "Arroz", quantity: 1, unit_price: 4600 },
    { product_id: 99, name: "Velas", quantity: 1, unit_price: 500 },
  ]
  order.resolve({ reference: "A-105", items })
  // The order arrives when the cart is no longer empty, so the till has to ask. The answer is no,
  // and the coffee stays.
  await expect.poll(() => sent("dialog:confirm")).toHaveLength(1)
  await cashier.hasInCart("1 Café molido 500 g $ 21.500")
  expect(boxes).toEqual([])
})

test("an agent's order becomes a cart at its quoted prices, and is linked to its ticket", async () => {
  const items = [
    { product_id: COFFEE.id, name: "Café", quantity: "2", unit_price: "20900" },
    { product_id: RICE.id, name: "Arroz", quantity: 1, unit_price: 4000 },
    { product_id: 99, name: "Velas", quantity: 1, unit_price: 500 },
  ]
  const { page, cashier, sent, boxes } = await openTill({
    query: "?agentOrder=5",
    answers: {
      "GET /sales-agent-orders/5": {
        reference: "A-105",
        ticket: { is_voided: true },
        items,
        chat_display_name: " Lucía ",
        chat_phone: "573001234567",
      },
      "POST /sales-agent-orders/5/link-ticket": () =>
        Promise.reject(new Refusal(409, { error: "Ya fue tomado." })),
    },
  })
  // The name is shown without the spaces around it, and the phone number is grouped for reading.
  await cashier.sees("Pedido del agente A-105 · Lucía · +57 300 123 4567")
  expect(await findBarriers(page, "agent-order")).toEqual([])
  await cashier.press("F4")
  await expect
    .poll(() => boxes)
    .toEqual([
      expect.stringMatching(
        /^Revisa el pedido: No se cargaron .*: Velas\.\n\n.*cotizó.*: Arroz blanco 1 kg\.$/,
      ),
      expect.stringMatching(/^Pedido del agente sin enlazar: Ya fue tomado\.\n\n.*\(A-105\)\.$/),
    ])
  // 2 x 20.900 + 4.000 = 45.800, without the product that was left out. The coffee's quote goes
  // out as a fixed price with its position, and the rice's as a price set by hand.
  expect(sent("order:create")).toMatchObject([
    {
      total: 45_800,
      items: [
        { price_mode: "fixed", price_position: 1 },
        { price: 4000, price_mode: "manual" },
      ],
    },
  ])
  expect(sent("POST /sales-agent-orders/5/link-ticket")).toEqual([{ sale_invoice_id: 1 }])
})

test("where the business lends goods and gives no credit, Tab reaches the loan", async () => {
  const { page, cashier, sent, boxes } = await openTill({
    answers: {
      "GET /app-settings/credit-payment": { enabled: false },
      "GET /app-settings/third-party-loan": { enabled: true },
    },
    channels: { "loan:process": inTurn(refusal("Falta arroz", INSUFFICIENT_STOCK), done("Prestado.")) },
  })
  await cashier.chooseCustomer("rosal")
  await cashier.scan(RICE.bar_code)
  await cashier.goToCheckout()
  // Credit is missing from the row and the loan stands last, so three Tabs from cash reach it. A
  // fixed number of steps that still counted credit would miss it.
  await cashier.seesIn(".pay-way strong", ["Efectivo", "Transferencia", "Anticipo", "Préstamo"])
  await cashier.press("Tab", "Tab", "Tab")
  expect(await findBarriers(page, "loan")).toEqual([])
  await cashier.press("Enter")
  await cashier.dismiss("Prestado.")
  expect(boxes).toEqual(["Stock insuficiente: Falta arroz"])
  // The loan follows the same path as a payment: refused for stock, authorised, and sent again
  // with the override.
  expect(sent("loan:process")).toMatchObject([
    { invoice_id: 1, override_stock: false },
    { override_stock: true },
  ])
})

test("credit that ends while it is chosen is not given, nor by adding to a sale that is owed", async () => {
  const owed = { ...SALE, invoice: { ...SALE.invoice, has_credit: true, is_unpaid_credit: true } }
  const late = Promise.withResolvers()
  let credit: unknown = { enabled: true }
  const { page, cashier, sent, boxes } = await openTill({
    answers: { "GET /app-settings/credit-payment": () => credit },
    channels: { "ticket:getConsolidated": () => owed },
  })
  await cashier.chooseCustomer("rosal")
  await cashier.scan(RICE.bar_code)
  // Replaced before the checkout opens, so the till starts from the earlier yes and learns of the
  // change while credit is already chosen.
  credit = late.promise
  await cashier.goToCheckout()
  await cashier.sees("Cobrar Pedido")
  await cashier.press("Tab", "Tab")
  await cashier.sees("Registrar Crédito")
  late.resolve({ enabled: false })
  await cashier.sees("«Crédito» ya no está disponible. Elige otro método de pago.")
  expect(await findBarriers(page, "credit-ended")).toEqual([])
  // Enter must do nothing while the chosen method no longer exists. Tab then goes on to cash, and
  // the empty list of payments shows that no credit slipped through.
  await cashier.press("Enter", "Tab")
  await cashier.seesIn(".pay-way[aria-pressed=true] strong", ["Efectivo"])
  expect(sent("payment:process")).toEqual([])

  // The page starts anew, and the variable still holds the settled promise, so it is told again
  // that credit is off.
  await page.goto(`${page.url()}?editTicket=9`)
  await page.reload()
  await cashier.sees("Editando: VEN-9")
  await cashier.scan(COFFEE.bar_code)
  await cashier.press("F4")
  // The sale is owed in full, so the added coffee would increase the debt. That is credit by
  // another way, and the edit is stopped before it is sent.
  await expect.poll(() => boxes).toEqual([expect.stringContaining("el pago a crédito está desactivado")])
  expect(sent("ticket:edit")).toEqual([])
})

test("a loan becomes a sale from the viewer, and waits for the service whatever the stock", async () => {
  const loan = ticketView({ ...AS_ORDER, id: 12, ticketType: "LOAN" })
  const { page, cashier, sent } = await openTill({
    channels: {
      ...listing(ticketRow(12, { ticketType: "LOAN" })),
      "ticket:get": () => ({ success: true, ticket: loan }),
      "loan:convert-to-sale": () => done("Préstamo convertido en venta."),
    },
  })
  await cashier.press("F2")
  await cashier.sees("PED-12")
  await cashier.press("Enter")
  await cashier.sees("Convertir")
  await cashier.press("Tab")
  await activate(page, "Convertir")
  await cashier.sees("Convertir Préstamo en Venta")
  // The checkout is the usual one, but it must confirm through the loan's own channel, with the
  // ticket's total as the amount due.
  await cashier.seesCheckout()
  await cashier.press("Enter")
  await cashier.dismiss("Préstamo convertido en venta.")
  expect(sent("loan:convert-to-sale")).toMatchObject([{ invoice_id: 12, amount_due: loan.total }])
  expect(sent("payment:process")).toEqual([])
})

test("every state of a sale can be read, in light and in dark", async () => {
  const { page, cashier } = await openTill({
    channels: listing(
      ticketRow(14, { salonName: "Terraza", tableName: "Mesa 4", isAssignedToMe: true }),
      ticketRow(13, {
        ticketType: "SALE",
        saleNumber: "VEN-KVR-1208",
        isCredit: true,
        total: 1_284_500,
        customerName: "Rosalba Pineda",
      }),
      ticketRow(12, { ticketType: "LOAN", customerName: "Hernán Mejía" }),
    ),
  })
  // Barriers are gathered and checked once at the end, so one run reports those of all states and
  // not just the first. Each entry begins with the state in which it was found.
  const barriers: string[] = []
  const look = async (state: string) =>
    barriers.push(...(await findBarriers(page, state)).map((each) => `${state} ${each}`))

  await look("empty")
  await cashier.press("Control")
  await look("customers")
  await cashier.hold("Control", "c")
  await cashier.press("Enter")
  await cashier.sees("El nombre del cliente es obligatorio")
  await look("new-customer")
  await cashier.press("Escape")
  await cashier.isAt("Buscar cliente")
  await cashier.press("ArrowUp", "Enter")
  await cashier.pick("café")
  await look("configurator")
  await cashier.press("Enter")
  await cashier.scan(RICE.bar_code, RICE.bar_code)
  await cashier.press("ArrowDown")
  await look("cart")
  await page.click('[title="Ver información de Arroz blanco 1 kg"]')
  await look("product")
  await cashier.press("Escape")
  await cashier.hold("Control", "g")
  await look("expense")
  await cashier.press("Escape")
  // The list view is switched on just for this state and undone afterwards, so the later states
  // are seen with the usual layout.
  await page.click('[aria-label="Vista de lista"]')
  await cashier.press("F2")
  await cashier.sees("Terraza · Mesa 4")
  await look("list-and-tickets")
  await page.click('[aria-label="Vista de cuadros"]')

  await cashier.press("F4")
  await cashier.sees("Cobrar Pedido")
  await look("saved")
  await cashier.press("Enter")
  await cashier.type("50000")
  await look("cash")
  // Each Tab moves on by one way to pay, starting from cash, so the names must stay in the order
  // in which the checkout offers them.
  for (const method of ["transfer", "credit", "advance"]) {
    await cashier.press("Tab")
    await look(method)
  }
  await cashier.press("Enter")
  await cashier.type("20000")
  await look("split")
  await cashier.press("Enter")
  await cashier.isAt("Finalizar venta")
  await look("covered")
  // Comparing with an empty list, and not counting, makes a failure print the state and the
  // barrier.
  expect(barriers).toEqual([])
})
