/*
 * Drives a purchase through the application's windows: it is received, paid, archived with a
 * refund, printed, downloaded and moved between its own window and the dashboard. `buy` sets a
 * purchase up through requests to the shop, `view` opens its window on a chosen machine, and the
 * tests press keys there and compare the page with the balances, payments and stock behind it. One
 * wallet serves all the tests, and those that pay from it get it back to 900.000 by archiving, so
 * a later test can count on that figure.
 */
import { readFileSync } from "node:fs"
import type { Page } from "puppeteer-core"
import { afterEach, beforeAll, expect, test } from "vitest"
import type { PurchaseCreatePayload } from "../../../common/purchasing/purchase-requests.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  dialogCloses,
  dismissMessageBox,
  fill,
  fillDay,
  focusedName,
  pick,
  tabTo,
  textOf,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { balanceOf } from "../../support/fixtures/money.ts"
import { line } from "../../support/fixtures/purchases.ts"
import { addProduct, stockOf } from "../../support/fixtures/shop.ts"
import { startBadNetwork } from "../../support/stand-ins/bad-network.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"
import { paperOf, startPrinter } from "../../support/stand-ins/printer.ts"

useTestDatabase()
const shop = useApplication()
const owner = callerAt(shop, "owner")
/**
 * The second machine reaches the shop through this network, so a test can lose replies on it while
 * `shop` and `owner` keep a direct connection.
 */
const network = await startBadNetwork(() => shop.url)
const secondMachine = useApplication({ server: () => network.url })

let walletId: number
beforeAll(async () => {
  walletId = (await owner<{ id: number }>("POST /wallets", { name: "Caja menor", initial_balance: 900_000 }))
    .id
})

// An empty audit is required after each test, so books left out of balance fail the test that
// upset them and not a later one.
afterEach(async () => expect(await auditBooks()).toEqual({}))

/** Twelve coffees for $ 100.000 and their IVA, brought for $ 30.000. */
async function buy(terms: Partial<PurchaseCreatePayload> = {}) {
  // The name is new on each call, so every test counts the stock of its own coffee.
  const { id: productId } = await owner<{ id: number }>("POST /inventory", {
    name: `Café ${crypto.randomUUID()}`,
    prices: [{ sale_price: 10_000 }],
    show_in_pos: true,
  })
  const { id: supplier_id } = await owner<{ id: number }>("POST /suppliers", { legal_name: "Granos del Sur" })
  const { id: carrier_id } = await owner<{ id: number }>("POST /carriers", { name: "Rápido Sur" })
  // One package of 12 at 100.000 plus 19 % IVA makes 119.000 owed for the goods, with the freight
  // of 30.000 owed apart. `terms` is spread last, so a test can replace any of this, as those
  // without a carrier do.
  const purchase = await owner<PurchaseView>("POST /purchases", {
    supplier_id,
    carrier_id,
    transport_cost: 30_000,
    lines: [{ ...line(productId, 1, 100_000, { packaging_value: 12, iva_rate: 19 }), name: "Café molido" }],
    ...terms,
  } satisfies PurchaseCreatePayload)
  return { ...purchase, productId }
}

/**
 * `view` finds the window by this address, so it has to agree with the one the application opens;
 * the payment flag is present only when it was asked for.
 */
const routeOf = ({ id }: PurchaseView, autoOpenPayment = false) =>
  `/purchase-ticket-window?purchaseId=${id}${autoOpenPayment ? "&autoOpenPayment=1" : ""}`
const hasWindow = () => shop.routes().some((route) => route.startsWith("/purchase-ticket-window"))

/**
 * Waits for the purchase number before handing the page over, so callers do not press keys while
 * the purchase is still loading.
 */
async function view(purchase: PurchaseView, at = shop, autoOpenPayment = false) {
  await at.ask("purchase-ticket:open-window", { purchaseId: purchase.id, autoOpenPayment })
  const page = await at.window(routeOf(purchase, autoOpenPayment))
  await waitForText(page, purchase.purchase_number)
  return page
}

const sees = (page: Page, selector: string, ...texts: unknown[]) => cashierAt(page).seesIn(selector, texts)

const paymentsOf = ({ id }: PurchaseView) =>
  getDataSource().selectFrom("purchase_payments").select("amount").where("purchase_id", "=", id).execute()

test("a purchase is received, paid with its freight, and archived with a refund, all from one view", async () => {
  const purchase = await buy()
  // A presentation without packaging is what brings up the "No tiene empaque asignado" warning
  // after the receipt. It is kept off the till, so the stock read there is that of the bought
  // coffee.
  const presentation = await addProduct({
    name: "Café por libra",
    parent_id: purchase.productId,
    show_in_pos: false,
  })
  await shop.ask("pos:open-window", {})
  const till = await shop.window("/pos")
  await sees(till, ".product-card .stock", "Stock: 0")
  const page = await view(purchase)
  expect(await findBarriers(page, "purchase-pending")).toEqual([])

  await activate(page, "Marcar como recibido")
  // The stray spaces are deliberate: the stored name is compared below with "Luis Ortega", so they
  // must be trimmed on the way.
  await fill(page, "Persona que recibe", "  Luis Ortega ")
  await fillDay(page, "Fecha de recepción", "2026-03-04")
  expect(await findBarriers(page, "purchase-receive")).toEqual([])
  await page.keyboard.press("Enter")
  await waitForText(page, "No tiene empaque asignado")
  // With the freight each has come to $ 10.833.
  await waitForText(page, "por debajo del costo: Café")
  expect(await findBarriers(page, "purchase-warnings")).toEqual([])
  await activate(page, "Configurar Café por libra")
  // The edit form opens in a window of its own. It is closed here so that the work goes on in the
  // purchase's dialog, which is still open.
  await (await shop.window(`/inventory-form-window?mode=edit&editId=${presentation}`)).close()
  await activate(page, "Entendido")
  await dialogCloses(page)
  expect(await stockOf(purchase.productId)).toBe(12)
  // The till has not been reloaded since it showed 0, so the new stock must have reached an open
  // window.
  await sees(till, ".product-card .stock", "Stock: 12")
  const received = await owner<PurchaseView>(`GET /purchases/${purchase.id}`)
  expect(received).toMatchObject({ status: "RECEIVED", received_by: "Luis Ortega" })
  // A date without an offset is read in the local zone of the test process, so the chosen day is
  // expected to be stored as its noon there.
  expect(new Date(received.received_at!)).toEqual(new Date("2026-03-04T12:00"))
  expect(await textOf(page)).not.toContain("Marcar como recibido")

  await activate(page, "Abonar")
  await pick(page, "Pagar desde", "Caja menor")
  // The point separates thousands and the comma decimals: this is 119001, one peso more than the
  // 119000 owed.
  await fill(page, "Monto del abono", "119.001")
  await waitForText(page, "El monto excede el saldo pendiente")
  await fill(page, "Monto del abono", "50.000,5")
  expect(await findBarriers(page, "purchase-payment")).toEqual([])
  await page.keyboard.press("Enter")
  expect(await dismissMessageBox(page)).toMatch(/^Abono registrado: /)
  await dialogCloses(page)
  // Paid and pending: 119.000 less 50.000,5 leaves 68.999,5, so the half peso must survive on both
  // sides.
  await sees(page, ".money-card dd", "$ 50.000,5", "$ 68.999,5")
  expect(await balanceOf("wallets", walletId)).toBe(849_999.5)

  await activate(page, "Transporte")
  await activate(page, "Registrar abono")
  await fill(page, "Monto a abonar", "10.000")
  // The payment sources behave as one group for the keyboard: Tab reaches it, an arrow moves
  // inside it. The focus is polled before Space, which would otherwise act on "Efectivo".
  await tabTo(page, "Efectivo")
  await page.keyboard.press("ArrowLeft")
  await expect.poll(() => focusedName(page)).toBe("Billetera")
  await page.keyboard.press("Space")
  await page.keyboard.press("Tab")
  await pick(page, "Billetera", "Caja menor")
  await activate(page, "Registrar abono")
  await dialogCloses(page)
  await waitForText(page, "Abonos registrados (1)")
  expect(await balanceOf("wallets", walletId)).toBe(839_999.5)
  expect(await findBarriers(page, "purchase-freight")).toEqual([])

  await activate(page, "Archivar")
  // Confirmed first without a wallet, to see that the archive is held back until the refund has
  // somewhere to go.
  await activate(page, "Archivar compra")
  await waitForText(page, "Debes seleccionar la caja a la que se reembolsará el dinero.")
  // The payment, the freight paid so far and their sum. Only the 10.000 paid of the 30.000 freight
  // comes back.
  await sees(page, ".amount-list dd", "$ 50.000,5", "$ 10.000", "$ 60.000,5")
  expect(await findBarriers(page, "purchase-archive")).toEqual([])
  await pick(page, "Caja destino del reembolso", "Caja menor")
  await activate(page, "Archivar compra")
  await expect.poll(hasWindow).toBe(false)
  // 839.999,5 plus the refund of 60.000,5 is 900.000 again, and the 12 received units have left
  // the stock.
  expect([await balanceOf("wallets", walletId), await stockOf(purchase.productId)]).toEqual([900_000, 0])
})

test("what nobody answered is done once, and the view shows it", async () => {
  const purchase = await buy({ carrier_id: null, transport_cost: 0 })
  const page = await view(purchase, secondMachine)
  // The network is switched before the change is sent and repaired only after the notice is
  // dismissed. The notice must therefore appear while replies to changes are still being cut,
  // which means the application learns the outcome in some way other than that reply.
  const losingTheReply = async (send: () => Promise<unknown>) => {
    network.state = "cuts replies to changes"
    await send()
    expect(await dismissMessageBox(page)).toBe(
      "Aviso: Quedó registrado, aunque la respuesta del servidor no llegó.",
    )
    network.state = "sound"
  }

  await activate(page, "Marcar como recibido")
  await fill(page, "Persona que recibe", "Luis")
  await losingTheReply(() => page.keyboard.press("Enter"))
  await dialogCloses(page)
  expect(await stockOf(purchase.productId)).toBe(12)

  await activate(page, "Abonar")
  await pick(page, "Pagar desde", "Caja menor")
  await fill(page, "Monto del abono", "19.000")
  await losingTheReply(() => page.keyboard.press("Enter"))
  await sees(page, ".money-card dd", "$ 19.000", "$ 100.000")
  await dialogCloses(page)
  // One row and not two: the lost reply must not have led to the payment being recorded again.
  expect(await paymentsOf(purchase)).toEqual([{ amount: 19_000 }])

  await activate(page, "Archivar")
  await pick(page, "Caja destino del reembolso", "Caja menor")
  await losingTheReply(() => activate(page, "Archivar compra"))
  await expect.poll(() => secondMachine.routes()).toEqual(["/dashboard"])
  expect([await balanceOf("wallets", walletId), await stockOf(purchase.productId)]).toEqual([900_000, 0])
})

test("a payment made elsewhere while a purchase is being archived is shown before it is refunded", async () => {
  const purchase = await buy({ carrier_id: null, transport_cost: 0 })
  // Pays straight at the shop, so the second machine's open view has no part in it.
  const pay = (amount: number) =>
    owner(`POST /purchases/${purchase.id}/payments`, { amount, source_type: "wallet", source_id: walletId })
  await pay(50_000)
  const page = await view(purchase, secondMachine)
  await activate(page, "Archivar")
  await pick(page, "Caja destino del reembolso", "Caja menor")
  await sees(page, ".amount-list dd", "$ 50.000")
  // Comes after the dialog has listed 50.000, so what its user is about to confirm is already out
  // of date.
  await pay(30_000)
  // This can't be undone: the Enter after the choice goes to the button, and does not press it.
  await page.keyboard.press("Enter")
  expect(await focusedName(page)).toBe("Archivar compra")
  expect(await textOf(page)).not.toContain("Los abonos de la compra cambiaron")
  // This Enter does press the button, but the sum it confirms is the old one. The archive stops,
  // and the list is brought up to 80.000.
  await page.keyboard.press("Enter")
  // The space after the peso sign is a non-breaking one, written as an escape because it looks
  // like an ordinary space in the source.
  await waitForText(page, "Los abonos de la compra cambiaron: ya suman $\u00a080.000.")
  await sees(page, ".amount-list dd", "$ 80.000")
  // Confirmed again with the new sum in view, and now both payments return: 820.000 plus 80.000.
  await activate(page, "Archivar compra")
  await expect.poll(() => secondMachine.routes()).toEqual(["/dashboard"])
  expect(await balanceOf("wallets", walletId)).toBe(900_000)
})

test("a purchase prints, and downloads as a picture and as a document", async () => {
  const purchase = await buy({ notes: "Faltó una caja" })
  const page = await view(purchase)
  await activate(page, "Imprimir factura")
  expect(await dismissMessageBox(page)).toMatch(/^Error de Impresión: Configurá la impresora térmica/)
  const printer = await startPrinter()
  await shop.ask("thermal-printer:set-config", printer.config)
  await activate(page, "Imprimir factura")
  // The `s` flag lets the dots cross line ends, so supplier, product and total must appear on the
  // paper in this order, on whatever lines.
  expect(paperOf(await printer.nextJob()).join("\n")).toMatch(/Granos del Sur.*Café molido.*119\.000/s)

  const download = async (choice: string, extension: string) => {
    await activate(page, "Compartir")
    await activate(page, choice)
    await dialogCloses(page)
    return readFileSync(
      await shop.downloaded(new RegExp(`compra_${purchase.purchase_number}\\.${extension}$`)),
    )
  }
  // A PNG has 8 bytes of signature, then 4 of length and 4 of type for its first chunk, so the
  // picture's width is the big-endian number at byte 16.
  expect((await download("Descargar como imagen", "png")).readUInt32BE(16)).toBe(760)
  expect((await download("Descargar como PDF", "pdf")).toString("latin1")).toMatch(/^%PDF-/)
})

test("a purchase goes from its window into the dashboard and back out, as its user chooses", async () => {
  const purchase = await buy()
  const dashboard = await shop.goTo("/dashboard/banks")
  // Opened with the payment flag, so the payment dialog has to be there already for the Tab key to
  // find "Pagar desde".
  const first = await view(purchase, shop, true)
  await tabTo(first, "Pagar desde")
  await first.keyboard.press("Escape")
  await dialogCloses(first)
  await tabTo(first, "Ventana")
  // The arrow moves the purchase into the dashboard and closes this window, perhaps before the key
  // press is answered; that failure is expected and dropped.
  await first.keyboard.press("ArrowLeft").catch(() => {})
  await dashboard.waitForSelector(".viewer-dialog .money-card")
  await expect.poll(hasWindow).toBe(false)
  expect(await findBarriers(dashboard, "purchase-dialog")).toEqual([])

  await dashboard.keyboard.press("Tab")
  await tabTo(dashboard, "Modal")
  await dashboard.keyboard.press("ArrowLeft")
  // Looked up without the payment flag: a purchase sent back out must not open the payment dialog
  // again, as the last check confirms.
  const second = await shop.window(routeOf(purchase))
  await waitForText(second, purchase.purchase_number)
  await dashboard.waitForSelector(".viewer-dialog", { hidden: true })
  expect(await second.$(".dialog")).toBeNull()
})
