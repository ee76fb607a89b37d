/*
 * Checks the sales report by comparing what the page shows with what the server's route returns
 * for the same period. A generated shop supplies the data, the owner's page is opened once and
 * shared, and a second application joins the same server as a cashier. The cases depend on their
 * order: the first leaves the page on the detailed list, the second switches it to today, and the
 * last relies on that choice. Orders collected along the way become sales, so each case fetches
 * the report anew.
 */
import { readFileSync } from "node:fs"
import type { Page } from "puppeteer-core"
import { beforeAll, expect, test } from "vitest"
import { fillShop } from "../../../bench/shop/fill-shop.ts"
import { businessToday } from "../../../common/business-day.ts"
import { resolvePreset } from "../../../common/formats/date-ranges.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { SalesMonths, SalesReport } from "../../../common/reports/sales-report.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { unzip } from "../../support/archives.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { type Cashier, cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  dialogCloses,
  dismissMessageBox,
  fill,
  focusedName,
  tabTo,
} from "../../support/drivers/keyboard.ts"
import { addShopPeople, tokenOf } from "../../support/fixtures/shop-people.ts"

// The owner looks at the sales of two months, on the real server.
useTestDatabase()
/**
 * Filled in before the tests run, so it can be read inside a test but not while the file is being
 * loaded.
 */
let examples: Awaited<ReturnType<typeof fillShop>>["examples"]
beforeAll(async () => {
  await addShopPeople()
  // Sixty days reach back into the previous month whatever today's date is, and the share for
  // today supplies the orders and the credit that later cases look up.
  const size = { products: 20, customers: 5, cashiers: 1, tickets: 120, days: 60, today: 20 }
  ;({ examples } = await fillShop(size))
})
const shop = useApplication()
/**
 * No server of its own: it works on the shop's data, signed in as the cashier.
 */
const till = useApplication({ server: shop, as: "cajero" })

let page: Page
let owner: Cashier
beforeAll(async () => {
  page = await shop.goTo("/dashboard/reports")
  owner = cashierAt(page)
})

/**
 * Asks the server directly with the owner's token, so that the expected figures don't come from
 * the page under test. The type argument is a promise by the caller; nothing checks the answer
 * against it.
 */
async function ask<Payload>(path: string): Promise<Payload> {
  const headers = { authorization: `Bearer ${await tokenOf("owner")}` }
  return (await (await fetch(`${shop.url}/pos-reports/${path}`, { headers })).json()).payload
}
/**
 * The period is worked out from the business day, and each call asks again, which makes it fit for
 * comparing before and after.
 */
const reportOf = (preset: "today" | "prevMonth") => {
  const { from, to } = resolvePreset(preset, businessToday())
  return ask<SalesReport>(`sales?dateFrom=${from}&dateTo=${to}`)
}
/**
 * Currency formatting may put a no-break space after the sign; each white space becomes an
 * ordinary one so that the texts compare equal.
 */
const plain = (text: string) => text.replace(/\s/g, " ")

test("the cards and the months show the figures that the route gives", async () => {
  const { summary } = await reportOf("prevMonth")
  await page.locator("::-p-text(Mes pasado)").click()
  // The leading card is left out; the other four are compared in the order in which they stand.
  await owner.seesIn(".summary > dl > div:not(.lead) dd", [
    expect.stringMatching(new RegExp(`^${formatNumber(summary.total_sales_count)} .* de ajuste$`)),
    "0 Ninguno por cobrar en esta lista",
    plain(`${formatCurrency(summary.total_profit)} Ingresos menos costo`),
    `${formatNumber(summary.average_margin, 1)} % Ganancia sobre ingresos`,
  ])
  expect(await findBarriers(page, "sales-report")).toEqual([])

  await page.locator("::-p-text(Por mes)").click()
  // The period is still last month, so one row is expected, and its three figures must equal those
  // of the cards. The first cell is skipped, as it isn't a figure.
  await owner.seesIn("tbody td:not(:first-child)", [
    plain(formatCurrency(summary.total_revenue)),
    plain(formatCurrency(summary.total_profit)),
    `${formatNumber(summary.average_margin, 1)}%`,
  ])
  // The page is shared, and the next case needs the list of tickets back.
  await page.locator("::-p-text(Detalle)").click()
})

test("an order is collected from the report, which then shows the sale", async () => {
  const { tickets, summary } = await reportOf("today")
  // A deleted order is also in the answer but can't be collected, so it is passed over.
  const order = tickets.find(({ ticketType, isDeleted }) => ticketType === "ORDER" && !isDeleted)!
  await page.locator("::-p-text(Hoy)").click()
  // The search brings the order to the first row, where the checks below look for it.
  await fill(page, "Buscar por cliente o número de factura", order.ticketNumber)
  await owner.seesIn("tbody tr:first-child td:first-child", [`PED ${order.ticketNumber}`])
  await page.locator("tbody tr").click()
  await page.locator("button::-p-text(Cobrar pedido)").click()
  await owner.seesCheckout()
  // Enter goes to the checkout, so it has to be on screen before the key is pressed.
  await page.keyboard.press("Enter")
  // The same row changes from order to sale without the list being opened again.
  await owner.seesIn("tbody tr:first-child .pill", ["VEN"])
  await owner.seesIn("tbody tr:first-child td:nth-child(4)", ["Cobrada"])
  // Collecting moves one ticket from one count to the other: with 6 orders and 14 sales before,
  // there must be 5 and 15 after.
  expect((await reportOf("today")).summary).toMatchObject({
    total_orders_count: summary.total_orders_count - 1,
    total_sales_count: summary.total_sales_count + 1,
  })
  await owner.sees("Pago procesado exitosamente")
  await page.keyboard.press("Escape")
  await dialogCloses(page)
})

test("who charges, but doesn't open the till, is offered nothing that the server then refuses", async () => {
  // Replaces the role's whole list of permissions, and does so before the page is opened, so that
  // the page is built with the new ones.
  await getDataSource()
    .updateTable("roles")
    .set({ permissions: JSON.stringify(["canAccessSalesReport", "canViewAllSales"]) })
    .where("name", "=", "Cajero")
    .execute()
  // Fetched again, because the order taken by the previous case is a sale by now.
  const order = (await reportOf("today")).tickets.find(
    ({ ticketType, isDeleted }) => ticketType === "ORDER" && !isDeleted,
  )!
  const page = await till.goTo("/dashboard/reports")
  const cashier = cashierAt(page)
  await fill(page, "Buscar por cliente o número de factura", order.ticketNumber)
  await cashier.seesIn("tbody tr:first-child td:first-child", [`PED ${order.ticketNumber}`])
  await page.locator("tbody tr").click()
  // The list must match exactly: the button to void, which the owner uses in the last case, must
  // be missing here.
  await cashier.seesIn(".acts button", ["Cobrar pedido", "Imprimir factura", "Compartir"])
  await activate(page, "Cobrar pedido")
  await cashier.seesCheckout()
  await page.keyboard.press("Enter")
  await cashier.sees("Pago procesado exitosamente")
  // After the payment, too, no element may announce the F9 shortcut.
  expect(await page.$$("[aria-keyshortcuts=F9]")).toEqual([])
})

test("several months come as one archive with a statement of each", async () => {
  const { months } = await ask<SalesMonths>("sales/months")
  await activate(page, "Descargar extracto")
  await activate(page, "Seleccionar todos")
  expect(await findBarriers(page, "sales-statement")).toEqual([])
  // The button counts the chosen months, so its name also proves that all of them were selected.
  await tabTo(page, `Descargar ${months.length} meses`)
  await page.keyboard.press("Enter")
  // The archive is named after the first and the last month in the order that the route gives
  // them.
  const path = await shop.downloaded(
    new RegExp(`extractos-ventas-${months[0]!.month}_a_${months.at(-1)!.month}\\.zip$`),
  )
  await dialogCloses(page)
  const files = await unzip(readFileSync(path))
  // One statement for each month, in the same order, and nothing besides.
  expect(Object.keys(files)).toEqual(months.map(({ month }) => `extracto-ventas-${month}.pdf`))
  // A PDF starts with its signature and closes with an end mark, so a file cut short fails here.
  for (const pdf of Object.values(files)) expect(pdf).toMatch(/^%PDF-[\s\S]*%%EOF\s*$/)
})

test("with the keyboard alone, a credit takes an instalment and is voided, and its row says so", async () => {
  // Taken before the payment, so its balance is the old one that the later subtraction starts
  // from.
  const credit = (await reportOf("today")).tickets.find(({ id }) => id === examples.credit)!
  // The amount still owed is in the pill's title, not in its text; it is read afresh at each poll.
  const status = () => page.$eval("tbody td:nth-child(4) .pill", (pill) => (pill as HTMLElement).title)
  await fill(page, "Buscar por cliente o número de factura", credit.saleNumber!)
  await owner.seesIn("tbody tr:first-child td:first-child", [`VEN ${credit.saleNumber}`])
  await activate(page, credit.saleNumber!)

  // Until Tab is pressed, the focus is on the viewer itself.
  await page.waitForSelector(".viewer-dialog:focus")
  await page.keyboard.press("Tab")
  await activate(page, "Abonar")
  await expect.poll(() => focusedName(page)).toBe("Monto del abono")
  // The line break at the end sends the form.
  await owner.type("1000\n")
  expect(await dismissMessageBox(page)).toMatch(/^Abono Registrado/)
  // A balance of 50.000, for example, must now read 49.000, in the row behind the viewer.
  await expect.poll(status).toBe(`Saldo por cobrar: ${formatCurrency(credit.balanceDue - 1000)}`)

  await activate(page, "Anular")
  await activate(page, "Sí, anular")
  expect(await dismissMessageBox(page)).toMatch(/^Anulación Exitosa/)
  // Once the sale is voided, the focus must be back on the button that opened the viewer.
  await owner.isAt(credit.saleNumber!)
  await owner.seesIn("tbody tr:first-child td:nth-child(4)", ["Anulada"])

  await activate(page, "Filtros")
  await tabTo(page, "Pedidos")
  // Space ticks the filter and Escape closes the panel; the focus then returns to the button,
  // whose name now counts one active filter.
  await owner.press("Space", "Escape")
  await owner.isAt("Filtros (1 activo)")
})
