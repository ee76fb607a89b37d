/*
 * Checks which keys the till obeys, refuses or passes over while something is open or still
 * waiting for the server. The server's answers are scripted by each test, and a promise among them
 * holds a reply back until the test resolves it, so keys can be pressed in between. A test opens
 * its till with openTill, acts through the cashier, and then reads the screen, the toasts, the
 * message boxes and what was sent to the server.
 */
import type { KeyInput } from "puppeteer-core"
import { expect, test } from "vitest"
import type { Cashier } from "../../support/drivers/cashier.ts"
import { focusedName, typeAhead } from "../../support/drivers/keyboard.ts"
import { recordToasts } from "../../support/drivers/notices.ts"
import {
  COFFEE,
  inTurn,
  ONE_ORDER,
  RICE,
  SALE,
  SOLD_OUT,
  useTillStandIn,
} from "../../support/stand-ins/till-stand-in.ts"

// Whatever is open or on its way, a key does its whole work, or none and says so.

const openTill = useTillStandIn()

/**
 * "Ctrl+c" is no key name of Puppeteer's, so it is split: what follows the five characters of
 * "Ctrl+" is pressed while Control is held. Any other name goes through as it is.
 */
const press = (cashier: Cashier, key: string) =>
  key.startsWith("Ctrl+") ? cashier.hold("Control", key.slice(5) as KeyInput) : cashier.press(key as KeyInput)

/** What the server answers when an order is saved. */
const SAVED = { success: true, message: "Guardado.", invoice_id: 1, ticket_number: "PED-1" }

// Each row names the place, the keys that open it, the field that then has the keyboard, and the
// keys that must be refused there. Keys with work to do in a place are left out of its row: F4
// over a quantity saves the order with that product, and a second F4 over a saved order is passed
// over in silence. Tests further down cover both.
test.each<[place: string, open: string[], at: string, keys: string[], query?: string]>([
  ["the list of customers", ["Control"], "Buscar clientes", ["F1", "F2", "F3", "F4", "F8"]],
  ["a new customer", ["Ctrl+c"], "Nombre", ["F1", "F2", "F3", "F4", "Ctrl+c"]],
  ["an expense", ["Ctrl+g"], "Monto", ["F1", "F2", "F3", "F4", "Ctrl+c"]],
  ["the customer's history", ["F3"], "Buscar producto en el historial", ["F1", "F2", "F3", "F4", "Ctrl+c"]],
  ["a product's quantity", ["F8", "Enter"], "Cantidad", ["F1", "F2", "F8"]],
  ["a ticket", ["F2", "Enter"], "", ["F1", "F2", "F3", "F4", "Ctrl+c"]],
  ["a saved order", ["F4"], "", ["F1", "F2", "Ctrl+c"]],
  ["an expense over a saved order", ["F4", "Ctrl+g"], "Monto", ["F1", "F2", "F4", "F9", "Ctrl+c"]],
  ["the checkout", ["F4", "Enter"], "Monto a pagar", ["F1", "F2", "F4", "Ctrl+c"]],
  ["the account of an edited sale", ["F4"], "Mi Caja", ["F1", "F2", "F3", "F4", "Ctrl+c"], "?editTicket=9"],
])("over %s the till's other keys wait", async (_, open, at, keys, query = "") => {
  const { page, cashier, sent, boxes } = await openTill({
    query,
    answers: { "GET /customers/7/product-history": [] },
    channels: { ...ONE_ORDER, "ticket:getConsolidated": () => SALE },
  })
  // The sale to be edited has to be loaded before a customer and goods are added to it.
  if (query) await cashier.sees("Editando")
  // Every row has a customer and a product, so F3, F4 and F8 would have something to work on. A
  // refusal then comes from what is open and not from an empty till.
  await cashier.chooseCustomer("rosal")
  await cashier.scan(COFFEE.bar_code)
  for (const key of open) {
    await press(cashier, key)
    // F2 is awaited by a ticket of its list; the other keys open a dialog or the configurator, or
    // give the keyboard to the cart. Without the wait the next key could come too early and go
    // elsewhere.
    await (key === "F2"
      ? cashier.sees("PED-8")
      : page.waitForSelector(".dialog, .configurator, .cart-lines:focus"))
  }
  await cashier.isAt(at)
  // What a key would change if it worked after all: the place of the keyboard, the dialog, tab or
  // customer shown, and the number of orders saved. F4 may have saved one on the way here, so the
  // orders are compared with the count before and not with none.
  const look = async () => [
    await focusedName(page),
    await cashier.read(".dialog h2, [role=tab][aria-selected=true], .customer-card strong"),
    sent("order:create").length,
  ]
  const toasts = await recordToasts(page)
  const before = await look()
  for (const key of keys) {
    await press(cashier, key)
    expect(await look(), key).toEqual(before)
  }
  // Exactly one message for each key, in full. They are polled for, since a toast may be drawn
  // later than its key is handled.
  await expect.poll(toasts).toEqual(keys.map(() => "Termina primero lo que tienes abierto."))
  expect(boxes).toEqual([])
})

test("a key that has nothing to work on says so", async () => {
  const { page, cashier } = await openTill({ channels: ONE_ORDER })
  const toasts = await recordToasts(page)
  // Without a customer F3 has no history to show, and without goods F8 has no line to mark. The
  // third message comes although a product is in the cart: there F8 is refused because the list of
  // tickets is open.
  await cashier.press("F3", "F8")
  await cashier.scan(COFFEE.bar_code)
  await cashier.press("F2")
  await cashier.isAt("Buscar ticket")
  await cashier.press("F8")
  await expect
    .poll(toasts)
    .toEqual([
      "Elige primero un cliente para ver su historial.",
      "El carrito está vacío.",
      "Vuelve primero al carrito con F2.",
    ])
})

test("a scanned code changes no list that has the keyboard", async () => {
  const { page, cashier } = await openTill({ channels: ONE_ORDER })
  await cashier.press("F2")
  await cashier.isAt("Buscar ticket")
  const limit = '.compact-select[aria-label="Cantidad de tickets a mostrar"]'
  const shown = await page.$eval(limit, (list) => list.textContent)
  await page.focus(limit)
  // A scanner types digits, and a list that has the keyboard could take one as a choice. The text
  // shown has to stay the same, and with it the number of tickets listed.
  await cashier.type("1")
  expect(await page.$eval(limit, (list) => list.textContent)).toBe(shown)
})

test("an expense that is given up in the middle of a checkout lets it go on", async () => {
  const { cashier, sent } = await openTill()
  await cashier.scan(COFFEE.bar_code)
  await cashier.goToCheckout()
  await cashier.isAt("Monto a pagar")
  // The expense opens over the checkout. Once it is closed, the amount has to have the keyboard
  // again, so that Enter alone pays the proposed $ 21.500.
  await cashier.hold("Control", "g")
  await cashier.isAt("Monto del gasto")
  await cashier.press("Escape")
  await cashier.isAt("Monto a pagar")
  await cashier.press("Enter")
  await expect.poll(() => sent("payment:process")).toMatchObject([{ amount_due: 21_500 }])
})

test("whoever chooses the open product again in the search types its quantity", async () => {
  const { page, cashier } = await openTill()
  await cashier.pick("molido")
  await cashier.isAt("Cantidad")
  // The click takes the keyboard away from the quantity while the product stays open. Choosing the
  // product again has to bring it back, and 3 × 21.500 = 64.500 in one line shows that nothing was
  // added twice.
  await page.click(".till-find input")
  await cashier.press("ArrowDown", "Enter")
  await cashier.isAt("Cantidad")
  await cashier.type("3")
  await cashier.press("Enter")
  await cashier.hasInCart("3 Café molido 500 g $ 64.500")
})

test("F4 takes along the product that is being configured, or saves nothing", async () => {
  const { cashier, sent } = await openTill()
  await cashier.scan(COFFEE.bar_code)
  await cashier.pick("arroz")
  // A quantity of 0 stops F4 before anything is sent. The product stays open, so the quantity can
  // be corrected to 3, and the next F4 sends the rice together with the coffee that was in the
  // cart already.
  await cashier.type("0")
  await cashier.press("F4")
  await cashier.sees("La cantidad debe ser mayor a cero")
  expect(sent("order:create")).toEqual([])
  await cashier.type("3")
  await cashier.press("F4")
  await cashier.sees("Cobrar Pedido")
  expect(sent("order:create")).toMatchObject([
    {
      items: [
        { item_id: COFFEE.id, quantity: 1 },
        { item_id: RICE.id, quantity: 3 },
      ],
    },
  ])
})

test("the keys change the line that is marked, and F8 begins at the goods scanned last", async () => {
  const { page, cashier } = await openTill()
  const marked = () => cashier.read(".cart-line.on strong")
  // The coffee is scanned first and once more at the end. Its line stays below the rice, because
  // the cart puts the newest line on top, and still F8 has to begin there: it follows the last
  // scan, not the top of the list.
  await cashier.scan(COFFEE.bar_code, RICE.bar_code, COFFEE.bar_code)
  await cashier.press("F8", "Enter")
  await cashier.isAt("Cantidad")
  await cashier.type("4")
  await cashier.press("Enter")
  await cashier.isReady()
  await cashier.hasInCart("1 Arroz blanco 1 kg $ 4.600", "4 Café molido 500 g $ 86.000")

  // Enter opened the whole product above; Tab goes to the quantity in the line itself. There the 5
  // counts as soon as it is typed, 5 × 21.500 = 107.500, with no Enter to confirm it.
  await cashier.press("F8", "Tab")
  await cashier.isAt("Cantidad")
  await cashier.type("5")
  await cashier.hasInCart("1 Arroz blanco 1 kg $ 4.600", "5 Café molido 500 g $ 107.500")
  // The mark goes along with the keyboard, and away with it.
  await page.keyboard.down("Shift")
  // Three steps back lead from the coffee's quantity into the line above it, the rice.
  await cashier.press("Tab", "Tab", "Tab")
  await page.keyboard.up("Shift")
  await expect.poll(marked).toEqual([RICE.name])
  await cashier.press("F1")
  await expect.poll(marked).toEqual([])
})

test("held keys act once, and a sale on its way is not given up", async () => {
  // The order stays unanswered until this is resolved, so everything before that happens while the
  // sale is being saved.
  const late = Promise.withResolvers()
  const { page, cashier, boxes, sent } = await openTill({
    channels: { "order:create": inTurn(late.promise) },
  })
  await cashier.scan(COFFEE.bar_code, RICE.bar_code)
  await cashier.press("F8")
  // Puppeteer reports a second press without a release as a repeat, as a held key does. Only the
  // rice may go, which was scanned last and is marked by F8; if repeats counted, the coffee would
  // follow it.
  for (let repeat = 0; repeat < 3; repeat++) await page.keyboard.down("Delete")
  await page.keyboard.up("Delete")
  await cashier.hasInCart("1 Café molido 500 g $ 21.500")
  await cashier.press("Escape", "F4")
  await cashier.isReady()
  const toasts = await recordToasts(page)
  // The second F4 of a double press says nothing; one for the next customer's goods does.
  await cashier.press("F4", "Escape", "F12")
  await cashier.scan(RICE.bar_code)
  await cashier.press("F4")
  // Three messages for five actions: Escape, F12 and the last F4 are told to wait, while the
  // repeated F4 and the scanned rice bring none.
  await expect.poll(toasts).toEqual(Array(3).fill("Espera a que se guarde la venta."))
  late.resolve(SAVED)
  await cashier.dismiss("Guardado.")
  // F12 was refused while the sale was being saved, so no ticket may be printed afterwards either.
  expect([...boxes, ...sent("ticket:print")]).toEqual([])
})

test("an edit that is compared late asks for its account, and takes no key for the answer", async () => {
  // The first answer loads the sale for editing. The second, which F4 asks for to compare the edit
  // with, is held back.
  const late = Promise.withResolvers()
  const { page, cashier, sent } = await openTill({
    query: "?editTicket=9",
    channels: { "ticket:getConsolidated": inTurn(SALE, late.promise) },
  })
  await cashier.sees("Editando")
  await cashier.scan(COFFEE.bar_code)
  await cashier.press("F4")
  // The edit cannot be given up while it is being compared, so it has to be still open after the
  // message.
  await page.click("[aria-label='Cancelar edición']")
  await cashier.seesIn(".toast", ["Espera a que se guarde la venta."])
  await cashier.sees("Editando")
  // Typed into the product search just before the question for the account appears. The ArrowDown
  // and Enter that follow belong to that search: they may neither move the choice to the second
  // account nor confirm the edit.
  await cashier.type("arroz")
  late.resolve(SALE)
  await cashier.sees("Confirmar y Guardar")
  await cashier.press("ArrowDown", "Enter")
  expect(
    await page.$$eval("input[type=radio]", (accounts) => accounts.map(({ checked }) => checked)),
  ).toEqual([true, false])
  expect(sent("ticket:edit")).toEqual([])
  // From the Tab on, keys are meant for the question again, and Enter sends the edit, once.
  await cashier.press("Tab", "Enter")
  await expect.poll(() => sent("ticket:edit")).toHaveLength(1)
})

test("Enter pressed twice on a sale's correction prints nothing", async () => {
  const { page, cashier, sent } = await openTill({
    query: "?editTicket=9",
    channels: { "ticket:getConsolidated": () => SALE, "ticket:edit": () => SAVED },
  })
  await cashier.sees("Editando")
  await cashier.scan(COFFEE.bar_code)
  await cashier.press("F4")
  await cashier.sees("Confirmar y Guardar")
  // The account needs the keyboard first, or the first Enter would not be the one that confirms.
  await page.waitForSelector("input[type=radio]:focus")
  // The second Enter comes when the answer may have taken the place of the question. One entry is
  // marked there, and the key must not set it off: one edit is sent and nothing is printed.
  await typeAhead(page, 200, "Enter", "Enter")
  await page.waitForSelector(".after [aria-current=true]")
  expect([sent("ticket:edit").length, sent("ticket:print")]).toEqual([1, []])
})

test("an order that is stored late takes no key from the next sale", async () => {
  const late = Promise.withResolvers()
  const { cashier, sent } = await openTill({ channels: { "order:create": inTurn(late.promise) } })
  await cashier.scan(COFFEE.bar_code)
  await cashier.press("F4")
  // The next sale begins while the first is still being saved, and its quantity has the keyboard
  // when the answer comes. A toast therefore tells the result; a dialog would take the 3 and the
  // Enter for itself.
  await cashier.pick("arroz")
  late.resolve(SAVED)
  await cashier.seesIn(".toast", ["Guardado. Total del Ticket: $ 21.500"])
  await cashier.type("3")
  await cashier.press("Enter")
  await cashier.hasInCart("3 Arroz blanco 1 kg $ 13.800")
  // The Enter confirmed the quantity and saved no second order.
  expect(sent("order:create")).toHaveLength(1)
})

test("nor does it from whoever looks for a ticket", async () => {
  const late = Promise.withResolvers()
  const { cashier } = await openTill({ channels: { "order:create": inTurn(late.promise) } })
  await cashier.scan(COFFEE.bar_code)
  // F2 follows F4 at once, so the search for tickets has the keyboard when the order is stored.
  // That counts like a sale that was begun: a toast, and no dialog over the search.
  await cashier.press("F4", "F2")
  await cashier.isAt("Buscar ticket")
  late.resolve(SAVED)
  await cashier.seesIn(".toast", ["Guardado. Total del Ticket: $ 21.500"])
  await cashier.seesIn(".dialog", [])
})

test("a payment that is stored late takes no key either, once its checkout was left", async () => {
  const late = Promise.withResolvers()
  const { cashier, sent } = await openTill({ channels: { "payment:process": inTurn(late.promise) } })
  // More is sold than there is: the till waits for the server's word.
  await cashier.scan(SOLD_OUT.bar_code)
  await cashier.goToCheckout()
  await cashier.isAt("Monto a pagar")
  await cashier.type("10000")
  await cashier.press("Enter")
  // The payment has to be on its way before Escape, or the checkout would be left with nothing to
  // wait for.
  await expect.poll(() => sent("payment:process")).toHaveLength(1)
  await cashier.press("Escape")
  await cashier.isReady()
  // Nor once the next one was left, too.
  await cashier.scan(RICE.bar_code)
  // This checkout is opened and left while the first payment is still unanswered. The late answer
  // may not open anything over the rice that is picked afterwards.
  await cashier.goToCheckout()
  await cashier.isAt("Monto a pagar")
  await cashier.press("Escape")
  await cashier.isReady()
  await cashier.pick("arroz")
  late.resolve({ success: true, message: "Cobrado." })
  // The change still has to be told when its checkout is gone, or the customer would not get back
  // the $ 1.100 left of the $ 10.000 received.
  await cashier.seesIn(".toast", ["Devolución al cliente: $ 1.100. Cobrado."])
  await cashier.type("3")
  await cashier.press("Enter")
  await cashier.hasInCart("3 Arroz blanco 1 kg $ 13.800")
})

test("a second F4 has nothing to complain of", async () => {
  const { page, cashier, boxes } = await openTill()
  await cashier.scan(COFFEE.bar_code)
  await cashier.press("F4")
  await cashier.sees("Cobrar Pedido")
  const toasts = await recordToasts(page)
  // The second F4 passes without a toast or a box, and the Enter behind it still goes on to the
  // money, so the confirmation has kept the keyboard.
  await cashier.press("F4", "Enter")
  await cashier.isAt("Monto a pagar")
  expect([...boxes, ...(await toasts())]).toEqual([])
})

test("a day may be typed with its slashes", async () => {
  const { cashier, sent } = await openTill()
  await cashier.chooseCustomer("rosal")
  await cashier.scan(COFFEE.bar_code)
  await cashier.goToCheckout()
  await cashier.isAt("Monto a pagar")
  await cashier.press("Tab", "Tab")
  await cashier.isAt("Fecha de Vencimiento")
  // The slashes have to be taken as part of the day. They may neither spoil the date nor keep
  // Enter from sending the payment.
  await cashier.type("10/12/2099")
  await cashier.press("Enter")
  await expect.poll(() => sent("payment:process")).toHaveLength(1)
})

test("a click beside the money received leaves the keyboard there", async () => {
  const { page, cashier, sent } = await openTill()
  await cashier.scan(COFFEE.bar_code)
  await cashier.goToCheckout()
  await cashier.isAt("Monto a pagar")
  // A click on a heading or a label normally takes the keyboard away from a field. The 50.000
  // typed afterwards still has to land in the amount, and 50.000 − 21.500 gives the $ 28.500 of
  // change.
  for (const place of [".checkout .to-pay", ".checkout .field > .label", ".checkout h2"])
    await page.click(place)
  await cashier.type("50000")
  await cashier.press("Enter")
  await cashier.seesIn(".after .change-out", ["$ 28.500"])
  expect(sent("payment:process")).toHaveLength(1)
})

test("whoever removes the customer goes on with the next product", async () => {
  const { page, cashier } = await openTill()
  await cashier.chooseCustomer("rosal")
  // The button belongs to the chosen customer. Once she is removed, the keyboard may not stay
  // behind with it but has to be where the next product is entered.
  await page.focus('[aria-label="Remover cliente"]')
  await cashier.press("Enter")
  await cashier.isReady()
})
