/*
 * Runs a till against a second application that acts as the shop's server, changes the shop
 * through that server, and waits for the till to show the change. Helpers replace timers or fetch
 * inside the page, to make it look for news sooner, hold its requests back or lose some reads. The
 * page, the prices and the stock pass from test to test: goods entered in the first stand among
 * the cards of the third, so the tests have to run in the order written.
 */
import type { HTTPRequest, Page } from "puppeteer-core"
import { beforeAll, beforeEach, expect, test } from "vitest"
import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { type Cashier, cashierAt } from "../../support/drivers/cashier.ts"
import { activate } from "../../support/drivers/keyboard.ts"
import { addBank, addCustomer, addProduct, cart, item } from "../../support/fixtures/shop.ts"
import { USERNAMES } from "../../support/fixtures/shop-people.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"

// A till on another machine keeps the focus all day, while the office changes the shop.

useTestDatabase()
const SODA_CODE = "7701001000011"
const ids = { lunch: 0, soda: 0, rosalba: 0, bank: 0 }
beforeAll(async () => {
  // Not purchasable, so that a purchase leaves it out until the last test turns on the setting
  // that offers it.
  ids.lunch = await addProduct({ name: "Almuerzo", show_in_pos: true, is_purchasable: false }, 5000)
  ids.soda = await addProduct({ name: "Gaseosa", bar_code: SODA_CODE, stock: 30, show_in_pos: true }, 2000)
  ids.rosalba = await addCustomer({ name: "Rosalba Pineda" })
  ids.bank = await addBank(0, { name: "Nequi", available_in_pos: true })
})
const shop = useApplication()
const till = useApplication({ server: shop, as: "cajero" })

let page: Page
let cashier: Cashier
beforeAll(async () => {
  page = await till.window("/pos")
  cashier = cashierAt(page)
  await page.waitForSelector(".product-card")
})
beforeEach(() => cashier.isReady())

/** Without the word that the windows of one machine have among themselves. */
const office = callerAt(shop, "owner")

const takeAdvance = (id: number, amount: number) =>
  office(`POST /customers/${id}/advances`, {
    amount,
    description: "Abono",
    destination_type: "cash_register",
    destination_id: 1,
  })

/** A window that is loaded next looks four times a second for what has changed, and each answer takes longer than that. */
const hurry = (opened: Page) =>
  opened.evaluateOnNewDocument(() => {
    // The real functions are kept before they are replaced. The script runs at the next load, so
    // whoever calls hurry has to load the page anew afterwards.
    const { setInterval, fetch } = window
    // The look for news is known by its delay of 50000. If the till's delay changes, this number
    // has to change with it, or nothing is hurried. Other timers keep their own.
    const hurried = (look: () => void, delay: number, ...values: unknown[]) =>
      setInterval(look, delay === 50_000 ? 250 : delay, ...values)
    const slowly = async (...request: Parameters<typeof fetch>) => {
      // A look comes each 250 ms, and a request goes out after 600, so at least two more looks
      // start before the first one is answered.
      await new Promise((resolve) => setTimeout(resolve, 600))
      return fetch(...request)
    }
    Object.assign(window, { setInterval: hurried, fetch: slowly })
  })

/** Of the server, whose line is slow. Gives what lets them in. */
async function holdAnswers(opened: Page) {
  // The handle keeps the promise and the way back inside the page, where the functions that need
  // them live. Requests made from now on aren't sent until the promise is resolved.
  const line = await opened.evaluateHandle(() => {
    const [{ fetch }, held] = [window, Promise.withResolvers<void>()]
    window.fetch = (...request) => held.promise.then(() => fetch(...request))
    return Object.assign(held, { restore: () => Object.assign(window, { fetch }) })
  })
  return () =>
    line.evaluate(({ resolve, restore }) => {
      // The real fetch returns first, so that whatever the released requests set off goes straight
      // out.
      restore()
      resolve()
    })
}

/** So many reads of the catalogue get no answer, and then the line is good again. */
const loseCatalogue = (opened: Page, times: number) =>
  opened.evaluate((left) => {
    const { fetch } = window
    window.fetch = async (...request) => {
      // Reads of the catalogue alone use up the count: with 2, the first two fail as a broken line
      // does in a browser, and the third goes through.
      if (String(request[0]).includes("/pos-data/items") && left-- > 0) throw new TypeError("Failed to fetch")
      return fetch(...request)
    }
  }, times)

test("goods that were entered while their buyer waits are sold by one scan, also to a cashier who scans on", async () => {
  const enter = (name: string, bar_code: string) =>
    office("POST /inventory", {
      name,
      bar_code,
      prices: [{ sale_price: 3000 }],
      cost: 2000,
      show_in_pos: true,
    })
  const [cane, cheese] = ["7709999000011", "7709999000035"]
  await enter("Panela", cane)
  // The till loaded its products before the panela was entered, so it has to ask the server about
  // this code.
  await cashier.scan(SODA_CODE, cane)
  await cashier.hasInCart("1 Panela $ 3.000", "1 Gaseosa $ 2.000")
  await enter("Queso", cheese)
  const letAnswersIn = await holdAnswers(page)
  // The cheese waits for its answer, while the two sodas, which the till knows, go into the cart
  // at once: 1 and 2 make 3.
  await cashier.scan(cheese, SODA_CODE, SODA_CODE)
  await cashier.hasInCart("1 Panela $ 3.000", "3 Gaseosa $ 6.000")
  await letAnswersIn()
  await cashier.hasInCart("1 Queso $ 3.000", "1 Panela $ 3.000", "3 Gaseosa $ 6.000")
  await cashier.scan("7709999000028")
  await cashier.sees("Ningún producto tiene el código 7709999000028")
})

test("the list of customers and the checkout know what the office did a moment ago", async () => {
  await office("POST /customers", { person_type: "INDIVIDUAL", name: "Zoila Vega" })
  await takeAdvance(ids.rosalba, 50_000)
  await cashier.press("Control")
  await cashier.sees("Zoila Vega")
  await cashier.sees("Anticipo $ 50.000")
  await cashier.type("zoila")
  await expect.poll(() => cashier.read(".picker-row strong")).toEqual(["Zoila Vega"])
  await cashier.press("Enter")

  await cashier.press("F4")
  await cashier.sees("Cobrar Pedido")
  const customers = await shop.ask("offline:get-pos-customers")
  // Paid in after she was chosen as the customer, so what the till read about her then doesn't
  // include it. Anticipo is offered only if the till learns of it at the checkout.
  await takeAdvance(customers.find(({ name }) => name === "Zoila Vega")!.id, 7000)
  await cashier.press("Enter")
  await cashier.seesIn(".pay-ways strong", ["Efectivo", "Transferencia", "Crédito", "Anticipo"])
  await cashier.press("Escape")
})

test("within a minute the till sells at today's prices, from today's stock, to today's banks", async () => {
  await hurry(page)
  await cashier.startAgain()
  await cashier.scan(SODA_CODE)
  await cashier.hasInCart("1 Gaseosa $ 2.000")

  const sold = cart([{ ...item(ids.soda, 4, 2000), name: "Gaseosa" }])
  // Four of the thirty sodas are sold on the server's side, which leaves the 26 expected below.
  const { invoice_id } = await shop.ask("order:create", sold)
  const payments = [{ payment_method: "CASH", amount_paid: sold.total, change_amount: 0 } as const]
  await shop.ask("payment:process", { invoice_id: invoice_id!, amount_due: sold.total, payments })
  await cashier.sees("Stock: 26")
  await office("PUT /inventory/show-in-pos", { ids: [ids.lunch], show_in_pos: false })
  const priceSoda = (sale_price: number) =>
    office(`PUT /inventory/${ids.soda}`, {
      name: "Gaseosa",
      bar_code: SODA_CODE,
      prices: [{ sale_price }],
      cost: 600,
    })
  await priceSoda(2500)
  await cashier.seesIn(".product-card", [
    "Que Queso Stock: 0 Base $ 3.000",
    "Pan Panela Stock: 0 Base $ 3.000",
    "Gas Gaseosa Stock: 26 Base $ 2.500 1",
  ])
  // The till must not count a change as taken in when its read fails, or 2600 would stay unseen
  // after the two lost answers.
  await loseCatalogue(page, 2)
  await priceSoda(2600)
  await cashier.sees("$ 2.600")
  // Her customer was told the old price.
  await cashier.scan(SODA_CODE)
  await cashier.hasInCart("2 Gaseosa $ 4.000")

  await cashier.goToCheckout()
  await cashier.press("Tab", "ArrowDown")
  await cashier.isAt("Nequi")
  await cashier.press("Enter")
  await cashier.isAt("Monto a pagar")
  const account = { name: "Nequi", account_number: "1", account_type: "savings" }
  // The bank is withdrawn after it was chosen and while the amount is asked for, so the focus has
  // to go back to the choice of a bank.
  await office(`PUT /banks/${ids.bank}`, { ...account, available_in_pos: false })
  await cashier.isAt("Banco de destino")
  await cashier.press("Escape")
})

test("within a minute the till shows what others moved in its drawer", async () => {
  const { id } = (await office<EmployeeRecord[]>("GET /employees")).find(
    ({ username }) => username === USERNAMES.cajero,
  )!
  await office(`PUT /employees/${id}/cash-visibility`, { can_view_cash: true })
  await hurry(page)
  await cashier.startAgain()
  await cashier.seesIn(".till-nav .cash", ["$ 0"])
  await office(`POST /employees/${id}/cash-register/adjust`, { target_balance: 80_000 })
  await cashier.seesIn(".till-nav .cash", ["$ 80.000"])
})

test("after a payment the till reads its stock, and all products only where one of them has changed", async () => {
  // The look of each minute comes when the test calls it.
  const { identifier } = await page.evaluateOnNewDocument(() => {
    const { setInterval } = window
    // The look is caught instead of scheduled and kept as window.look, so it doesn't run until the
    // test calls it. Intervals with another delay run as usual.
    const once = (work: () => void, delay: number, ...values: unknown[]) =>
      delay === 50_000
        ? Object.assign(window, { look: () => work.apply(null, values as []) })
        : setInterval(work, delay, ...values)
    Object.assign(window, { setInterval: once })
  })
  await cashier.startAgain()
  const reads: string[] = []
  // To another machine the browser asks first whether it may.
  const note = (request: HTTPRequest) =>
    void (request.method() === "GET" && reads.push(new URL(request.url()).pathname))
  const readsOf = (path: string) => reads.filter((read) => read.endsWith(path)).length
  page.on("request", note)
  const soda = { name: "Gaseosa", bar_code: SODA_CODE, cost: 700 }
  const priceSoda = (sale_price: number) =>
    office(`PUT /inventory/${ids.soda}`, { ...soda, prices: [{ sale_price }] })
  await priceSoda(2800)
  await page.evaluate("look()")
  await cashier.sees("$ 2.800")

  const stockOf = async () => {
    const soda = (await cashier.read(".product-card")).find((card) => card.includes("Gaseosa"))
    return Number(/Stock: (\d+)/.exec(soda!)![1])
  }
  const before = await stockOf()
  await cashier.scan(SODA_CODE)
  await cashier.goToCheckout()
  await cashier.isAt("Monto a pagar")
  // Emptied in place, since note goes on pushing into this same list. Reads made before the
  // payment then don't count.
  reads.length = 0
  await cashier.press("Enter")
  await cashier.dismiss("Pago procesado exitosamente")
  await expect.poll(() => readsOf("/pos-data/stock")).toBeGreaterThan(0)
  expect(await stockOf()).toBe(before - 1)

  // The poll above stops at the first read, so the exact number is checked here, once the new
  // stock stands on the screen.
  expect(readsOf("/pos-data/stock")).toBe(1)
  // As a purchase does that this machine takes in.
  await priceSoda(2900)
  // The message names stock alone, and the new price must come through all the same. A page hears
  // what is posted on another channel object of the same name, so it can send this to itself.
  await page.evaluate(() => new BroadcastChannel("changes").postMessage(["stock"]))
  await cashier.sees("$ 2.900")
  // None was for the payment.
  expect(readsOf("/pos-data/items")).toBe(1)
  page.off("request", note)
  // Gives the next load its real timer back, as the tests that follow start the page again.
  await page.removeScriptToEvaluateOnNewDocument(identifier)
})

test("whoever paid in advance is offered it when her order is collected from the list", async () => {
  const id = await addCustomer({ name: "Diana Benavides" })
  // Comes to 8000 at the order's own price, whatever the shelf asks by now: 3000 in cash and the
  // 5000 paid in advance cover it.
  const order = cart([{ ...item(ids.soda, 4, 2000), name: "Gaseosa" }])
  await shop.ask("order:create", { ...order, customer_id: id, customer_name: "Diana Benavides" })
  await takeAdvance(id, 5000)
  await cashier.startAgain()
  await cashier.press("F2")
  await cashier.isAt("Buscar ticket")
  await cashier.type("diana")
  await cashier.seesIn(".ticket-row p", ["Diana Benavides"])
  await activate(page, "Cobrar")
  await cashier.sees("$ 5.000 a favor")
  // She brings what is left to pay.
  await cashier.type("3000")
  await cashier.sees("Faltan $ 5.000: tómalos de su anticipo")
  await cashier.press("Enter")
  await cashier.seesIn(".split .pay-way[aria-pressed=true] strong", ["Anticipo"])
  await cashier.isAt("Monto")
  await cashier.press("Enter")
  await cashier.isAt("Finalizar venta")
  await cashier.press("Enter")
  await cashier.dismiss("Pago procesado exitosamente")
  // The query is built once and runs anew at each poll, as the rows may come later than the
  // message on the till.
  const payments = getDataSource()
    .selectFrom("sale_payments")
    .innerJoin("sale_invoices as sale", "sale.id", "invoice_id")
    .where("customer_id", "=", id)
    .select(["payment_method", "amount_due"])
    .orderBy("sale_payments.id")
  await expect
    .poll(() => payments.execute())
    .toEqual([
      { payment_method: "CASH", amount_due: 3000 },
      { payment_method: "ADVANCE", amount_due: 5000 },
    ])
})

test("a purchase that is open offers every base product once the business wants it so", async () => {
  const { id: supplierId } = await office<{ id: number }>("POST /suppliers", { legal_name: "Granos del Sur" })
  await shop.ask("purchase:open-window", { supplierId })
  const editor = await shop.window("/purchase")
  await hurry(editor)
  await editor.reload()
  const clerk = cashierAt(editor)
  await clerk.isReady()
  // The search is typed once, and the product has to appear in it later without another key.
  await clerk.type("almuerzo")
  await clerk.sees("No se encontraron productos")
  await office("PUT /app-settings/show-all-base-products-in-purchases", { enabled: true })
  await clerk.sees("Almuerzo")
})
