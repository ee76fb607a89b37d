/*
 * Stages two business days in the database, one good and one sold at a loss, and checks that the
 * daily closure tells the same figures on screen, on the thermal ticket and on the sheet laid out
 * for the PDF. The expected lines are written out by hand from the staged sales, so a change to an
 * amount in `beforeAll` has to be carried through the lists below. The last test stands apart: it
 * makes a sale of its own and voids it from the customers' report.
 */
import { existsSync, readFileSync } from "node:fs"
import { join } from "node:path"
import type { Page } from "puppeteer-core"
import { beforeAll, expect, test } from "vitest"
import { runWithHttpUser } from "../../../main/identity/acting-user.ts"
import { processCreditPayment } from "../../../main/sales/payments/instalments.ts"
import { createExpense } from "../../../main/treasury/expenses/expenses.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import { activate, dismissMessageBox, textOf, waitForText } from "../../support/drivers/keyboard.ts"
import { startRestServer } from "../../support/drivers/rest-server.ts"
import { freshDay, onDay } from "../../support/fixtures/past-days.ts"
import { openPurchasing } from "../../support/fixtures/purchases.ts"
import { cash, sell, transfer } from "../../support/fixtures/sales.ts"
import {
  addBank,
  addCustomer,
  addProduct,
  addUser,
  addWallet,
  cart,
  item,
} from "../../support/fixtures/shop.ts"
import { saveFilesAs, startDesktopSession } from "../../support/stand-ins/desktop-session.ts"
import { paperOf, startPrinter } from "../../support/stand-ins/printer.ts"

// The evenings of two days, late enough to be the next day in UTC, and what the owner takes home of each.

useTestDatabase()
const desktop = await startDesktopSession()
const shop = useApplication({
  env: { TZ: "UTC", DBUS_SESSION_BUS_ADDRESS: process.env.DBUS_SESSION_BUS_ADDRESS! },
})
await startRestServer()
const purchasing = await openPurchasing()

/**
 * The earlier day exists just to hold a credit sale that is partly paid on the good day.
 */
const [earlier, day, badDay] = [freshDay(), freshDay(), freshDay()]

beforeAll(async () => {
  const seller = await addUser("owner")
  const [product, customer_id, wallet] = [
    await addProduct({ stock: 1000 }),
    await addCustomer({ name: "MARTA GIL", phone: "573001234567" }),
    await addWallet(1_000_000),
  ]
  const bank = await addBank(1_000_000, { name: "Banco Andino" })
  // Each unit costs 6000, so at the usual price of 10.000 it earns 4000, or 40 %.
  const units = (count: number, price = 10_000) => [item(product, count, price, 6000)]
  const byBank = (amount: number) => ({ ...transfer(amount, bank), bank_name: "Banco Andino" })

  await runWithHttpUser(seller, async () => {
    // Sold wholly on credit. The 20.000 paid on it below therefore count as collected on the good
    // day without being part of that day's sales.
    const old = await onDay(earlier, () => sell(units(5), { payments: [], credit: 50_000, customer_id }))
    await onDay(day, async () => {
      await sell(units(20), { payments: [cash(200_000)] })
      await sell(units(10), { payments: [byBank(100_000)], customer_id })
      // A credit sale of 80.000 with 30.000 paid at once: the payment counts as credit collected
      // on the same day, while the sale stands in full under credit.
      await sell(units(8), { payments: [cash(30_000)], credit: 50_000, customer_id })
      await processCreditPayment({ invoice_id: old.id, amount: 20_000, payment_method: "CASH" })
      await createExpense({ source_type: "bank", source_id: bank, amount: 7500, description: "Bolsas" })
      // Paying a supplier is money going out, but it does not lower the day's profit.
      await purchasing.pay(await purchasing.owe(90_000), 40_000, wallet)
    })
    await onDay(badDay, async () => {
      // Sold below cost: 10 units bring 55.000 and cost 60.000, a loss of 5000.
      await sell(units(10, 5500), { payments: [cash(55_000)] })
    })
  })
})

/**
 * Reads each label with its amount as one text. The screen and the print sheet share this
 * structure and differ in the section around it.
 */
const lines = (page: Page, place = ".closure-section") => cashierAt(page).read(`${place} dl > div`)

/** Types the day into the field behind the button, through the years 2, 20 and 202. */
async function showDay(page: Page, text: string) {
  // The field takes the day first, then the month and the year, so the parts of the ISO date are
  // typed in reverse order.
  const [year, month, date] = text.split("-")
  await (await page.waitForSelector('input[type="date"]'))!.focus()
  // The field may have had the focus already, on a later part.
  for (const key of ["ArrowLeft", "ArrowLeft"] as const) await page.keyboard.press(key)
  await page.keyboard.type(`${date}${month}${year}`)
}

/** The ticket writes a minus before whatever is taken off, also before 0. */
const amountsIn = (texts: string[]) =>
  texts
    .flatMap(
      (text) =>
        text
          .replace("−", "-")
          .replace("-$ 0", "$ 0")
          .match(/-?\$ [\d.]+/g) ?? [],
    )
    .sort()

/**
 * Cash is 200.000 + 30.000 + 20.000 = 250.000, and with 100.000 by bank 350.000 were collected.
 * Sales are 38 units, 380.000, with a profit of 152.000. The real profit takes off the 7500 of
 * expenses and the whole 32.000 earned on the credit sale: 112.500.
 */
const GOOD_DAY = [
  "Venta en efectivo $ 200.000",
  "Recaudo de créditos del día $ 30.000",
  "Recaudo de créditos de días anteriores $ 20.000",
  "Total efectivo recaudado $ 250.000",
  "Venta por consignación $ 100.000",
  "Consignación — Banco Andino $ 100.000",
  "Total consignaciones recaudado $ 100.000",
  "Total recogido en el día $ 350.000",
  "Venta del día en efectivo $ 200.000",
  "Venta del día en consignación $ 100.000",
  "Total venta de contado Ganancia $ 120.000 · 40.0% $ 300.000",
  "Venta a crédito del día Crédito Ganancia $ 32.000 · 40.0% $ 80.000",
  "Total venta del día $ 380.000",
  "Rentabilidad 40.0% $ 152.000",
  "Abonos a compras $ 40.000",
  "Gastos variables $ 7.500",
  "Total salidas de dinero $ 47.500",
  "Ganancia (venta del día) $ 152.000",
  "Gastos variables −$ 7.500",
  "Ganancia de crédito sin cobrar −$ 32.000",
  "Ganancia real $ 112.500",
]

/**
 * A margin of −5000 on 55.000 is −9.1 %. Rows for the bank account and for cash and credit sales
 * with their profit, which the good day has, are absent here.
 */
const BAD_DAY = [
  "Venta en efectivo $ 55.000",
  "Recaudo de créditos del día $ 0",
  "Recaudo de créditos de días anteriores $ 0",
  "Total efectivo recaudado $ 55.000",
  "Venta por consignación $ 0",
  "Total consignaciones recaudado $ 0",
  "Total recogido en el día $ 55.000",
  "Venta del día en efectivo $ 55.000",
  "Venta del día en consignación $ 0",
  "Total venta del día $ 55.000",
  "Rentabilidad -9.1% −$ 5.000",
  "Abonos a compras $ 0",
  "Gastos variables $ 0",
  "Total salidas de dinero $ 0",
  "Ganancia (venta del día) −$ 5.000",
  "Gastos variables $ 0",
  "Ganancia real −$ 5.000",
]

test.each([
  { name: "a good day", date: day, drawn: GOOD_DAY, hasPaidCredit: true },
  { name: "a day sold at a loss", date: badDay, drawn: BAD_DAY, hasPaidCredit: false },
])("screen, PDF and ticket tell the same of $name", async ({ date, drawn, hasPaidCredit }) => {
  const printer = await startPrinter()
  await shop.ask("thermal-printer:set-config", printer.config)
  const page = await shop.goTo("/dashboard/reports/daily-closure")
  await showDay(page, date)
  await expect.poll(() => lines(page)).toEqual(drawn)
  // The good day's credit sale was partly paid, yet its profit is taken off whole; the screen says
  // so on such a day and leaves the remark out on the other.
  expect((await textOf(page)).includes("también lo ya abonado")).toBe(hasPaidCredit)
  expect(await findBarriers(page, `closure-${date}`)).toEqual([])

  await activate(page, "Imprimir")
  const paper = paperOf(await printer.nextJob())
  // The paper goes on with what customers still owe, which is no part of the closure and has no
  // counterpart in the expected lines.
  const closure = paper.slice(
    0,
    paper.findIndex((line) => line.startsWith("Cartera pendiente")),
  )
  // The ticket words and orders its lines differently, so the sorted amounts are compared,
  // repeated ones included.
  expect(amountsIn(closure)).toEqual(amountsIn(drawn))

  const path = join(shop.folder, `${date}.pdf`)
  // Has to be arranged before the click, since it answers the dialog that the download opens.
  await saveFilesAs(desktop, path)
  await activate(page, "Descargar PDF")
  // An absent file reads as empty, so polling can begin at once, and the end mark keeps a
  // half-written file from passing. Latin-1 turns each byte into one character, whatever the
  // binary parts hold.
  const read = () => (existsSync(path) ? readFileSync(path, "latin1") : "")
  await expect.poll(read).toMatch(/^%PDF-[\s\S]*%%EOF\s*$/)
  // The word boundary leaves out `/Type /Pages`, the node above the pages, so this counts sheets:
  // the closure has to fit on one.
  expect(read().match(/\/Type \/Page\b/g)).toHaveLength(1)

  // The text inside the PDF is not read. Its print route is opened in the window instead, and has
  // to hold every expected line, in any case of letters and among others.
  await page.evaluate((hash) => location.assign(hash), `#/print/daily-closure-pdf?date=${date}`)
  const onSheet = async () => (await lines(page, ".closure-sheet")).map((line) => line.toLowerCase())
  await expect.poll(onSheet).toEqual(expect.arrayContaining(drawn.map((line) => line.toLowerCase())))
  // Leaves the print route, so that the window is back in the application for what follows.
  await page.evaluate(() => location.assign("#/dashboard/reports/daily-closure"))
})

test("a ticket that is voided from the customers' report leaves it", async () => {
  const customer = { customer_id: await addCustomer({ name: "Rosa Paz" }), customer_name: "Rosa Paz" }
  const lines = [item(await addProduct(), 4)]
  const { invoice_id } = await shop.ask("order:create", cart(lines, customer))
  // Paid in full, 4 units at 1000, so that voiding it leaves no other trace of this customer in
  // the report.
  await shop.ask("payment:process", { invoice_id: invoice_id!, amount_due: 4000, payments: [cash(4000)] })

  const page = await shop.goTo("/dashboard/reports/clients")
  await activate(page, "Rosa Paz")
  await waitForText(page, "Compras por día")
  await page.keyboard.press("Tab")
  await page.keyboard.press("Enter")
  await activate(page, "VEN-")
  // The dialog itself has the focus at first, and all of its text would pass for the button's name.
  await page.waitForSelector(".viewer-dialog:focus")
  await page.keyboard.press("Tab")
  await activate(page, "Anular")
  await activate(page, "Sí, anular")
  await dismissMessageBox(page)
  // The report comes out empty because the other customer's sales were all made on the staged
  // days.
  await waitForText(page, "Sin compras de clientes")
})
