/*
 * Follows purchases on credit through the payables page: selecting them, printing a settlement,
 * exporting, paying, and reading the history after a correction. Records are made straight through
 * the shop's server, while the pages belong to a second application, whose requests pass through a
 * network that can be told to drop replies. The tests share one database and run in order, so the
 * payments of one change what the next finds. After each of them the books are audited and must
 * show no discrepancy.
 */
import { readFileSync } from "node:fs"
import type { Page } from "puppeteer-core"
import { afterEach, beforeAll, expect, test } from "vitest"
import type { PurchaseCreatePayload } from "../../../common/purchasing/purchase-requests.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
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
  pick,
  tabTo,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { balanceOf } from "../../support/fixtures/money.ts"
import { editOf, line } from "../../support/fixtures/purchases.ts"
import { addProduct } from "../../support/fixtures/shop.ts"
import { startBadNetwork } from "../../support/stand-ins/bad-network.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"
import { paperOf, startPrinter } from "../../support/stand-ins/printer.ts"

// An owner looks at what is owed to whom, and pays it from a machine whose network loses replies.

useTestDatabase()
const shop = useApplication()
const owner = callerAt(shop, "owner")
/**
 * The shop's address is passed as a function, so it is looked up when needed and not while this
 * file is still loading.
 */
const network = await startBadNetwork(() => shop.url)
const office = useApplication({ server: () => network.url })
// Runs after each test, so a payment booked twice or by halves fails the test that made it.
afterEach(async () => expect(await auditBooks()).toEqual({}))

const add = async (path: `/${string}`, body: object) => (await owner<{ id: number }>(`POST ${path}`, body)).id

/**
 * Filled in by beforeAll, so the ids can be read only inside tests and functions that run later.
 */
let accounts: { wallet: number; bank: number }
beforeAll(async () => {
  const productId = await addProduct({ name: "Café" })
  accounts = {
    wallet: await add("/wallets", { name: "Caja menor", initial_balance: 500_000 }),
    bank: await add("/banks", { name: "Banco Andino", account_number: "874", initial_balance: 500_000 }),
  }
  const molino = await add("/suppliers", {
    legal_name: "El Molino",
    doc_number: "900.123",
    payment_accounts: [
      {
        entity_name: "Bancolombia",
        account_type: "Ahorros",
        account_number: "0012-77",
        document_type: "NIT",
        document_number: "900.123",
      },
    ],
  })
  const granos = await add("/suppliers", { legal_name: "Granos del Sur" })
  const carrier_id = await add("/carriers", { name: "Rápido Sur" })
  const buy = (supplier_id: number, price: number, terms: Partial<PurchaseCreatePayload> = {}) =>
    owner<PurchaseView>("POST /purchases", { supplier_id, lines: [line(productId, 1, price)], ...terms })
  // The three purchases add up to 180.000. The freight of 25.000 is owed to the carrier and stays
  // out of that sum, with a figure of its own in the summary.
  await buy(molino, 100_000, { invoice_number: "FE-4107", carrier_id, transport_cost: 25_000 })
  await buy(granos, 50_000)
  await buy(molino, 30_000)
})

const balances = async () => [
  await balanceOf("wallets", accounts.wallet),
  await balanceOf("banks", accounts.bank),
]

/**
 * Waits for the third row, as the box ticks what is on the page at that moment. Space toggles, so
 * this must start with nothing selected.
 */
async function selectAll(page: Page) {
  await page.waitForSelector("tbody tr:nth-child(3)[aria-selected]")
  await tabTo(page, "Seleccionar todas las de esta página")
  await page.keyboard.press("Space")
  await waitForText(page, "3 seleccionadas")
}

/** Presses Enter in the message box that says this, and not in the one before it. */
async function answerBox(page: Page, text: string) {
  // Gives undefined while no box is open, which fails the check below and makes the poll try
  // again.
  const read = async () =>
    (await page.$('::-p-aria([role="alertdialog"])'))?.evaluate((box) => box.textContent)
  await expect.poll(read).toContain(text)
  await dismissMessageBox(page)
}

test("what is owed, freight too, is settled on paper and reported", async () => {
  const page = await office.goTo("/dashboard/purchases")
  const { seesIn, press } = cashierAt(page)
  await seesIn(".summary dd", [
    "$ 180.000 Deuda pendiente con proveedores Pagado $ 0 Por pagar $ 180.000",
    "3 0 recibidas · 3 pendientes",
    "$ 180.000 Sin IVA",
    "$ 25.000 Solo de las compras del listado",
  ])
  await selectAll(page)
  expect(await findBarriers(page, "payables")).toEqual([])

  await activate(page, "Liquidación de pagos")
  await waitForText(page, "No. 0012-77")
  await waitForText(page, "Este proveedor no tiene cuentas de pago configuradas.")
  expect(await findBarriers(page, "payables-settlement")).toEqual([])
  await activate(page, "Imprimir ticket")
  // No printer is set up yet, so the first attempt must end in a message. The same button prints
  // once the configuration below is stored.
  expect(await dismissMessageBox(page)).toMatch(/^Error de impresión: Configurá la impresora térmica/)
  const printer = await startPrinter()
  await office.ask("thermal-printer:set-config", printer.config)
  await fill(page, "Monto a pagar", "30.000")
  // The supplier with 50.000 owed is paid 30.000, which leaves 20.000. The currency format puts a
  // no-break space after the sign, so the expected text has one too.
  await waitForText(page, "Abono parcial. Saldo tras el pago: $\u00a020.000")
  await fill(page, "Detalle", " Entregar a Marta ")
  await activate(page, "Imprimir ticket")
  const paper = paperOf(await printer.nextJob()).join("\n")
  // The s flag lets the dots run across the lines of the ticket. The detail was typed with spaces
  // around it and is printed without them.
  expect(paper).toMatch(/LIQUIDACION DE PAGO.*Proveedor: .*Saldo total:.*30\.000.*Detalle: Entregar a Marta/s)
  await press("Escape")
  await dialogCloses(page)

  await activate(page, "Exportar selección")
  // Three purchases from two suppliers. None is paid so far, so the filter for paid ones brings
  // the figures to zero and the one for open balances is needed before the download.
  await seesIn(".dialog section dd", ["3", "2", "$ 180.000", "$ 180.000"])
  await pick(page, "Estado", "Pagadas")
  await seesIn(".dialog section dd", ["0", "0", "$ 0", "$ 0"])
  await pick(page, "Estado", "Con saldo pendiente")
  expect(await findBarriers(page, "payables-export")).toEqual([])
  await activate(page, "Descargar PDF")
  await dialogCloses(page)
  // Read as latin1 so that each byte becomes one character and the signature at the start can be
  // matched as text.
  expect(readFileSync(await office.downloaded(/compras_\d{8}_\d{4}\.pdf$/)).toString("latin1")).toMatch(
    /^%PDF-/,
  )
})

test("several purchases are paid at once from two sources, once, though the reply was lost", async () => {
  const page = await office.goTo("/dashboard/purchases")
  const { seesIn, press, isAt } = cashierAt(page)
  // Starts without the ticks of the test before, which the Space in selectAll would take away
  // instead of setting.
  await page.reload()
  await selectAll(page)
  await activate(page, "Abonar a seleccionadas")
  // The newest is listed first, and its supplier's other purchase with it.
  for (const [place, source] of ["Caja menor", "Banco Andino", "Banco Andino"].entries()) {
    // Each purchase has a field of this name. Tab steps off the one just filled, so that the next
    // one is found.
    if (place > 0) await page.keyboard.press("Tab")
    await pick(page, "Caja", source)
  }
  // One peso over the 100.000 owed must be pointed out. With 40.000 instead, 60.000 remain and the
  // three payments come to 30.000 + 40.000 + 50.000 = 120.000.
  await fill(page, "Monto del abono a COMP-KVR-1", "100.001")
  await seesIn(".dialog output", ["Cubre el saldo", "Excede en $ 1", "Cubre el saldo"])
  await fill(page, "Monto del abono a COMP-KVR-1", "40.000")
  await seesIn(".dialog output", ["Cubre el saldo", "Resto $ 60.000", "Cubre el saldo"])
  expect(await findBarriers(page, "payables-payment")).toEqual([])

  // The server receives and books the payments, but its answer never arrives. To the page this
  // looks like a server that is down, and paying again would take the money twice.
  network.state = "cuts replies"
  await activate(page, "Confirmar abonos")
  await answerBox(page, "¿Procesar 3 abonos por $\u00a0120.000?")
  await answerBox(page, "Servidor no disponible")
  network.state = "sound"
  await waitForText(page, "El intento que quedó sin respuesta ya está registrado.")
  // The dialog goes on with what is still owed.
  await seesIn(".dialog fieldset header b", ["$ 60.000"])
  await press("Escape")
  await dialogCloses(page)
  // The wallet paid 30.000 and the bank 40.000 + 50.000, each from 500.000. A second booking would
  // show here as lower balances.
  expect(await balances()).toEqual([470_000, 410_000])
  await seesIn("tbody td:nth-child(5)", ["$ 60.000 Abonado $ 40.000"])

  await activate(page, "Opciones de COMP-KVR-1")
  await activate(page, "Ver historial de abonos")
  await waitForText(page, "Total abonado (1)")
  expect(await findBarriers(page, "payables-history")).toEqual([])
  await press("Escape")
  await dialogCloses(page)

  // Whatever is done in the viewer shows in the list under it.
  await activate(page, "Opciones de COMP-KVR-1")
  await activate(page, "Ver detalles")
  await page.waitForSelector(".viewer-dialog .money-card")
  await press("Tab")
  await activate(page, "Transporte")
  await activate(page, "Registrar abono")
  await fill(page, "Monto a abonar", "25.000")
  await tabTo(page, "Efectivo")
  // The sources are a radio group, where Tab reaches the group and the arrows move within it. The
  // field for the wallet appears once that source is chosen.
  await press("ArrowLeft")
  await isAt("Billetera")
  await press("Space", "Tab")
  await pick(page, "Billetera", "Caja menor")
  await activate(page, "Registrar abono")
  // The freight is paid off on its own, and its figure falls to 0 in the list beneath the viewer.
  await seesIn(".summary dl > :last-child dd", ["$ 0 Solo de las compras del listado"])
})

test("what a correction gave back ends a purchase's payments, and counts in no sum", async () => {
  const product = await addProduct({ name: "Panela" })
  const lines = (price: number) => [line(product, 1, price)]
  const supplier_id = await add("/suppliers", { legal_name: "Trapiche" })
  const purchase = await owner<PurchaseView>("POST /purchases", { supplier_id, lines: lines(9000) })
  const path = `/purchases/${purchase.id}` as const
  const pay = (amount: number) =>
    owner(`POST ${path}/payments`, { amount, source_type: "wallet", source_id: accounts.wallet })
  await pay(9000)
  const refund = { refund_source_type: "wallet", refund_source_id: accounts.wallet } as const
  // The price drops from 9.000 to 900 after full payment, so 8.100 goes back to the wallet. The
  // next edit starts from the purchase as first created and restores the 9.000, which opens a debt
  // of 8.100 again.
  await owner(`PUT ${path}`, editOf(purchase, { lines: lines(900), ...refund }))
  await owner(`PUT ${path}`, editOf(purchase))
  await pay(5000)

  const page = await office.goTo("/dashboard/purchases")
  // The purchase was made through the server and not in this page, so the list is loaded afresh.
  await page.reload()
  await activate(page, `Opciones de ${purchase.purchase_number}`)
  await activate(page, "Ver historial de abonos")
  // 9.000 + 5.000 - 8.100 = 5.900. The refund lowers the total but is not one of the two payments
  // counted.
  await cashierAt(page).seesIn(".dialog tfoot tr", [
    "Devuelto al corregir la compra -$ 8.100",
    "Total abonado (2) $ 5.900",
  ])
})
