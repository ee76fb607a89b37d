/*
 * Drives the till's window as a cashier would, against a test database, to check what a returning
 * customer bought before and what she still owes. Two hooks store the products, the customers and
 * one credit sale, and only then open the till. Before each test the till starts again with
 * Rosalba chosen, but the database keeps what was sold. The tests therefore build on each other in
 * the order they stand in: the panel test adds a second credit sale, the window test sells at a
 * price from it, and the last one pays off both.
 */
import type { Page } from "puppeteer-core"
import { afterEach, beforeAll, beforeEach, expect, test } from "vitest"
import { businessToday } from "../../../common/business-day.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { type Cashier, cashierAt } from "../../support/drivers/cashier.ts"
import { activate, dismissMessageBox, tabTo } from "../../support/drivers/keyboard.ts"
import { addCustomer, addProduct, cart, item } from "../../support/fixtures/shop.ts"

// A regular at the till: what she took before, sold again from each view, and what she owes, paid.

useTestDatabase()

const RICE = "7701001000011"
const COFFEE = "7701001000028"
/**
 * Every id holds 0 until the hook below has stored its row, so read them inside a hook or a test.
 * A table for test.each would be built too early and see 0.
 */
const ids = { rice: 0, coffee: 0, withdrawn: 0, rosalba: 0, ana: 0, archived: 0 }

beforeAll(async () => {
  // The second argument is the price in the list, $ 4.600 here. The credit sale below uses $ 4.000
  // for rice and $ 19.000 for coffee, so a total shows which price was taken.
  ids.rice = await addProduct({ name: "Arroz blanco", bar_code: RICE, show_in_pos: true }, 4600)
  ids.coffee = await addProduct({ name: "Café molido", bar_code: COFFEE, show_in_pos: true }, 21_500)
  ids.withdrawn = await addProduct({ show_in_pos: false })
  ids.rosalba = await addCustomer({ name: "Rosalba Pineda", address: "Cra. 9 # 14-52" })
  ids.ana = await addCustomer({ name: "Ana Gómez", phone: "3105557788" })
  // These customers get in each other's way, and the first test needs that: "Adriana" contains
  // "ana", her address holds the id of Ana Gómez, an archived customer is called just Ana, and of
  // the two named Luz Peña the archived one is stored first.
  await addCustomer({ name: "Adriana Ruiz", address: `Calle ${ids.ana}` })
  await addCustomer({ name: "Ana", is_archived: true })
  ids.archived = await addCustomer({ name: "Luz Peña", phone: "3120000000", is_archived: true })
  await addCustomer({ name: "Luz Peña", phone: "3101112233" })
})

const shop = useApplication()
let page: Page
let cashier: Cashier

/** A credit sale of $ 30.000 at prices that are no longer in the lists. */
beforeAll(async () => {
  // Each item takes the quantity, the price and the unit cost. The lines come to 2 × 4.000 +
  // 19.000 + 1.5 × 2.000 = 30.000, which has to equal the credit below. The last one costs more
  // than it brings, for a negative profit in the history.
  const lines = [
    { ...item(ids.rice, 2, 4000, 3200), name: "Arroz blanco" },
    { ...item(ids.coffee, 1, 19_000, 12_000), name: "Café molido" },
    { ...item(ids.withdrawn, 1.5, 2000, 2400), name: "Natilla de temporada" },
  ]
  const sale = cart(lines, { customer_id: ids.rosalba, customer_name: "Rosalba Pineda" })
  const { invoice_id } = await shop.ask("order:create", sale)
  // No due date is given, and the panel test relies on that: it expects this credit to be due on
  // the day of the sale.
  const onCredit = { amount_due: 30_000, payments: [], is_credit: true, credit_amount: 30_000 }
  expect(await shop.ask("payment:process", { invoice_id: invoice_id!, ...onCredit })).toMatchObject({
    success: true,
  })

  await shop.ask("pos:open-window", {})
  page = await shop.window("/pos")
  cashier = cashierAt(page)
})

beforeEach(async () => {
  await cashier.startAgain()
  await cashier.chooseCustomer("rosal")
  // Waits until her debt has arrived, so that no test acts on a card that is still loading.
  await cashier.sees("Debe $ ")
  await cashier.isReady()
})

afterEach(async () => expect(await auditBooks()).toEqual({}))

/**
 * Ordered by id, so the credit from the setup comes first and the one from the panel test second.
 */
const dueDays = async () => {
  const credits = await getDataSource().selectFrom("sale_credits").select("due_date").orderBy("id").execute()
  return credits.map((credit) => credit.due_date)
}

/** The click comes after the answer, since it may close the window. */
const chooseView = async (window: Page, label: string) => {
  const tab = await window.waitForSelector(`[role=tab][aria-label=${label}]`)
  await tab!.evaluate((tab) => void setTimeout(() => (tab as HTMLElement).click()))
}
/**
 * Closing takes a moment, so the open routes are asked for again until this one is gone. They are
 * joined into one string, and a longer route that contains this one would count as still open.
 */
const windowCloses = (route: string) => expect.poll(() => shop.routes().join()).not.toContain(route)

/**
 * Waits until the viewer is gone, since the next key could still reach it. Escape must close the
 * viewer alone: the dialog beneath it is used again straight afterwards.
 */
async function closeViewer() {
  await cashier.press("Escape")
  await page.waitForSelector(".viewer-dialog", { hidden: true })
}

async function confirmQuantity(quantity: string) {
  // Without this wait the digits could land in whatever had the keyboard before. An empty quantity
  // types nothing, and Enter then confirms the one that is proposed.
  await page.waitForSelector(".configurator input:focus")
  await cashier.type(quantity)
  await cashier.press("Enter")
  await cashier.isReady()
}

test("Enter takes the number or the beginning of a name that was typed, and nobody archived before the others", async () => {
  // Each row gives what is typed, then the name and the detail expected on the card. An id wins
  // over an address with the same number in it, "0555" is found inside the phone 3105557788, and
  // the phones tell which Luz Peña was chosen: the active one by name, the archived one by her id.
  for (const [typed, ...chosen] of [
    ["ana", "Ana Gómez", "3105557788"],
    ["adri", "Adriana Ruiz", `Calle ${ids.ana}`],
    [`${ids.ana}`, "Ana Gómez", "3105557788"],
    ["0555", "Ana Gómez", "3105557788"],
    ["luz", "Luz Peña", "3101112233"],
    [`${ids.archived}`, "Luz Peña", "3120000000"],
  ] as const) {
    await cashier.chooseCustomer(typed)
    await cashier.seesIn(".customer-card :is(strong, small)", chosen.slice())
    await cashier.isReady()
  }
  await cashier.press("Control")
  await cashier.type("luz")
  // ArrowDown passes the active Luz Peña, who stands first, so an archived customer can still be
  // reached by hand.
  await cashier.press("ArrowDown", "Enter")
  await cashier.seesIn(".customer-card .owes", ["Archivado"])

  await cashier.hold("Control", "c")
  await cashier.isAt("Nombre")
  // Typed without the accent or capitals, the name is still recognised as taken. With " R" added
  // it is another name, and the warning has to go at once.
  await cashier.type("ana gomez")
  await cashier.sees("Ya hay un cliente «Ana Gómez»")
  await cashier.type(" R")
  await page.waitForSelector("::-p-text(Ya hay un cliente)", { hidden: true })
  await cashier.press("Escape")
})

test("F3 shows what she took, and a line is sold again at its price from the dialog", async () => {
  await cashier.press("F3")
  await cashier.isAt("Buscar producto en el historial")
  await cashier.sees("Historial de compras · 1 ticket · $ 30.000")
  await page.waitForSelector('[aria-label="Natilla de temporada ya no está en el catálogo del POS"]:disabled')
  await activate(page, "Ganancias")
  // Per line: the amount, the profit, and the profit as a share of the amount. Rice brought 8.000
  // at a cost of 2 × 3.200 = 6.400, which leaves 1.600 or 20 %. The withdrawn product loses 600 of
  // 3.000.
  await cashier.seesIn(".history-ticket .figures", [
    "$ 8.000 +$ 1.600 20.0%",
    "$ 19.000 +$ 7.000 36.8%",
    "$ 3.000 -$ 600 -20.0%",
  ])
  expect(await findBarriers(page, "history-dialog")).toEqual([])

  await page.click(".history-ticket header button")
  await cashier.sees("TICKET DE VENTA")
  await closeViewer()

  await tabTo(page, "Buscar producto en el historial")
  await cashier.type("sal")
  await cashier.sees("Ningún producto coincide con «sal»")
  // This Escape empties the search and leaves the dialog open; otherwise "cafe" would be added to
  // "sal" and find nothing.
  await cashier.press("Escape")
  await cashier.type("cafe")
  // During a search the header adds up the matching lines alone: the coffee's $ 19.000, not the
  // ticket's $ 30.000.
  await cashier.seesIn(".history-ticket header .money", ["$ 19.000"])
  await activate(page, "Vender de nuevo Café molido")
  await confirmQuantity("3")
  await cashier.hasInCart("3 Café molido $ 57.000")
  await cashier.seesIn(".history", [])
})

test("the panel stays beside a sale that goes on, and follows it", async () => {
  await page.click('[title="Historial de compras (F3)"]')
  await chooseView(page, "Panel")
  await page.waitForSelector(".history-panel .history-ticket")

  // The price that she paid last time is one for the product that is open: nothing is sold by that.
  await cashier.pick("arroz")
  await cashier.isAt("Cantidad")
  await cashier.type("3")
  // With the quantity open, the button only sets her old price: 3 × 4.000 = 12.000. The list price
  // gives 3 × 4.600 = 13.800, and a second press goes back. The empty cart after Escape shows that
  // no press sold anything.
  await page.click('[aria-label^="Vender de nuevo Arroz"]')
  await cashier.seesIn(".configurator .total b", ["$ 12.000"])
  await page.click(".list-prices button")
  await cashier.seesIn(".configurator .total b", ["$ 13.800"])
  await page.click('[aria-label^="Vender de nuevo Arroz"]')
  await cashier.seesIn(".configurator .total b", ["$ 12.000"])
  await cashier.press("Escape")
  await cashier.isReady()
  await cashier.hasInCart()

  await cashier.scan(RICE, RICE)
  await cashier.hasInCart("2 Arroz blanco $ 9.200")

  // In its search, Escape leaves the cart alone and a scan still goes there.
  await page.focus(".history-panel input")
  await cashier.type("zz")
  await cashier.press("Escape", "Escape")
  await cashier.scan(COFFEE)
  await cashier.hasInCart("1 Café molido $ 21.500", "2 Arroz blanco $ 9.200")
  expect(await page.$eval(".history-panel input", (search) => search.value)).toBe("")

  await (await page.waitForSelector('[aria-label^="Vender de nuevo Arroz"]'))!.evaluate((button) =>
    (button as HTMLElement).click(),
  )
  // The rice is in the cart already, so selling it again changes the price of its line and adds
  // nothing: the quantity stays 2, and the total falls from $ 9.200 to $ 8.000.
  await confirmQuantity("")
  await cashier.hasInCart("1 Café molido $ 21.500", "2 Arroz blanco $ 8.000")
  await cashier.goToCheckout()
  // The two Tabs lead over the bank to the due date, where Enter accepts the proposed day. The
  // whole 21.500 + 8.000 = 29.500 goes on credit, which makes the debt of $ 59.500 below.
  await cashier.press("Tab", "Tab", "Enter")
  await cashier.dismiss("queda debiendo")
  // The till proposes tomorrow; what was sold without a date is due at once.
  const today = Temporal.PlainDate.from(businessToday())
  await expect.poll(dueDays).toEqual([`${today}`, `${today.add({ days: 1 })}`])
  // The next sale has no customer yet.
  await cashier.seesIn(".history-panel", [])
  await cashier.chooseCustomer("rosal")
  await cashier.sees("Debe $ 59.500")
  await cashier.press("F3")
  await cashier.sees("Historial de compras · 2 tickets · $ 59.500")
  expect(await findBarriers(page, "history-panel")).toEqual([])

  await activate(page, "Cerrar historial")
  await cashier.seesIn(".history-panel", [])
  // The button that was pressed goes away with the panel, so the keyboard has to be handed back to
  // the product search.
  await expect.poll(() => page.$(".till-find input:focus")).not.toBeNull()
  await cashier.press("F3")
  await page.waitForSelector(".history-panel .history-ticket")
})

test("its window is remembered, hands a line to the till, and comes back as the panel", async () => {
  await cashier.press("F3")
  await chooseView(page, "Ventana")
  // Closed without choosing another view, so the next F3 has to open a window again by itself.
  await (await shop.window("/customer-purchase-history")).close()
  await windowCloses("/customer-purchase-history")
  await cashier.seesIn(".history", [])

  await cashier.press("F3")
  const history = await shop.window("/customer-purchase-history")
  await tabTo(history, "Vender de nuevo Café molido")
  expect(await findBarriers(history, "history-window")).toEqual([])
  // Pressed in the history's window, while the quantity is asked for in the till's. The first
  // coffee that Tab reaches is on the newest ticket, sold at $ 21.500 in the test before, hence $
  // 43.000 and not 2 × 19.000.
  await history.keyboard.press("Enter")
  await confirmQuantity("2")
  await cashier.hasInCart("2 Café molido $ 43.000")

  await chooseView(history, "Panel")
  await page.waitForSelector(".history-panel .history-ticket")
  await windowCloses("/customer-purchase-history")
})

test('the debt is paid from "Debe", in the dialog and from the window', async () => {
  // Works in any window that shows a ticket. The newline is Enter, so an empty amount pays the
  // proposed one, which is the whole balance.
  const pay = async (window: Page, amount: string) => {
    await window.locator("button::-p-text(Abonar)").click()
    await tabTo(window, "Monto del abono")
    await window.keyboard.type(`${amount}\n`)
    expect(await dismissMessageBox(window)).toContain("Abono Registrado")
  }
  // A credit is found by its total, which a payment leaves as it is: "30.000" still finds it when
  // only $ 20.000 is owed.
  const openCredit = (window: Page, total: string) =>
    window.locator(`.credit-entry ::-p-text("${total}")`).click()
  const cash = async () => (await shop.ask("cashRegister:getBalance")).balance
  const before = await cash()

  await activate(page, "Debe")
  await cashier.seesIn(".credit-entry .figures", ["Saldo $ 29.500", "Saldo $ 30.000"])
  await openCredit(page, "30.000")
  await pay(page, "10000")
  await cashier.sees("Debe $ 49.500")
  await page.waitForSelector(".viewer-dialog::-p-text(Parcial)")
  // The ticket lies over the list of credits and both stay open. The payment has to show in the
  // ticket, the list and the customer's card without any of them being opened again.
  await expect.poll(() => cashier.read(".dialog")).toHaveLength(2)
  await closeViewer()
  await cashier.sees("Total $ 30.000 · Abonado $ 10.000")
  expect(await findBarriers(page, "credits-dialog")).toEqual([])

  await chooseView(page, "Ventana")
  const credits = await shop.window("/customer-credits")
  await cashierAt(credits).seesIn(".owed-band", ["Saldo total adeudado $ 49.500"])
  expect(await findBarriers(credits, "credits-window")).toEqual([])
  await openCredit(credits, "29.500")
  const ticket = await shop.window("/sale-ticket-window")
  await pay(ticket, "")
  await cashierAt(credits).seesIn(".credit-entry .figures", ["Saldo $ 20.000"])

  // The ticket comes back to the window that it was opened from.
  await chooseView(ticket, "Modal")
  await credits.waitForSelector(".viewer-dialog")
  await chooseView(credits, "Modal")
  await windowCloses("/customer-credits")
  await openCredit(page, "30.000")
  await pay(page, "")
  await cashier.sees("Este cliente no tiene créditos pendientes")
  await cashier.seesIn(".customer-card .owes", [])
  // All three payments, 10.000 + 29.500 + 20.000, have to reach the cash register. Only the
  // difference from the balance at the start counts, so earlier cash does not matter.
  expect(await cash()).toBe(before! + 59_500)
})
