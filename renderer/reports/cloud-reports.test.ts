import { beforeAll, expect, test } from "vitest"
import type { NetWorthData } from "../../common/reports/net-worth.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { findBarriers } from "../../tests/support/drivers/accessibility.ts"
import { cashierAt } from "../../tests/support/drivers/cashier.ts"
import { activate, dialogCloses, textOf, waitForText } from "../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../tests/support/drivers/screen.ts"
import { line } from "../../tests/support/fixtures/purchases.ts"
import { addCustomer, addProduct, cart, item } from "../../tests/support/fixtures/shop.ts"
import { callerAt } from "../../tests/support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../tests/support/stand-ins/cloud/cloud.ts"
import switches from "../../tests/support/stand-ins/cloud/features/switches.ts"
import { percentOf } from "./net-worth/net-worth-lines.ts"

// The two reports that only the cloud service answers, on a stand-in for it.

useTestDatabase()
const cloud = await startCloud()
const owner = callerAt(cloud, "owner")
/**
 * A function, so that each request gets a fresh rejection, and none is made before somebody asks.
 */
const fails = () => Promise.reject(new Refusal(500, "La base de datos no responde."))

// Fills the shop with figures that the tests then expect. Of 100 units, 10 are sold on credit and
// 25 are lent, which leaves 65; at a cost of 600 that is 39.000 in stock and 15.000 lent. The bank
// adds 900.000 and the credit 10.000, so the assets are 964.000. The purchase of 10 at 6000 is a
// debt of 60.000.
beforeAll(async () => {
  cloud.feature(switches)["third-party-loan"] = true
  const product = await addProduct({ name: "Arroz", stock: 100 })
  // Makes a new customer for each order and gives back the invoice number, which the payment and
  // the loans need in their requests.
  const order = async (customer_name: string, units: number) => {
    const terms = { customer_id: await addCustomer(), customer_name }
    return (await owner<{ invoice_id: number }>("POST /sales", cart([item(product, units)], terms)))
      .invoice_id
  }
  await owner("POST /banks", { name: "Bancolombia", account_number: "0012", initial_balance: 900_000 })
  // Nothing is paid and the whole 10.000 is put on credit, so that the sale stays as money owed by
  // a customer.
  await owner("POST /payments", {
    ...{ invoice_id: await order("Marta Gil", 10), amount_due: 10_000, payments: [] },
    ...{ is_credit: true, credit_amount: 10_000 },
  })
  // The loans are made one after the other, not at once, so the order in which they come to be is
  // fixed: Luis Paz is the last, and the loans page is expected to list him first.
  for (const [customer, units] of [
    ["Vecinos del Parque", 5],
    ["Luis Paz", 20],
  ] as const) {
    await owner(`POST /sales/${await order(customer, units)}/loan`, { override_stock: false })
  }
  const { id } = await owner<{ id: number }>("POST /suppliers", { legal_name: "Granos del Sur" })
  await owner("POST /purchases", { supplier_id: id, lines: [line(product, 10, 6000)] })
})

test("what the business owns and owes is told, with the records behind each line", async () => {
  // With `await using` the screen is disposed of when the test ends, also after a failed
  // expectation.
  await using screen = await openScreen("/dashboard/reports/net-worth", { cloud, height: 1000 })
  const { page } = screen
  const { seesIn, read, sees } = cashierAt(page)
  // 964.000 less 60.000 is 904.000, which is 93.8% of the assets and shows as 94; the debt is 6.2%
  // and shows as 6.
  await seesIn('[aria-label="Patrimonio total"] dd', [
    "$ 904.000 Patrimonio 94% Pasivos 6% de los activos",
    "$ 964.000",
    "$ 60.000",
    "94% de tus activos son propios",
  ])
  // Lines of zero are dropped before comparing. The shares are of their own side: 39.000 of
  // 964.000 is 4%, while the one debt is 100% of the liabilities.
  expect((await read(".worth-line")).filter((line) => !line.includes("$ 0"))).toEqual([
    "Inventario a costo 1 registro $ 39.000 4%",
    "Cartera (clientes) 1 registro $ 10.000 1%",
    "Bancos 1 registro $ 900.000 93%",
    "Mercancía prestada (a costo) 2 registros $ 15.000 2%",
    "Deuda a proveedores 1 registro $ 60.000 100%",
  ])
  expect(await findBarriers(page, "net-worth")).toEqual([])

  await page.hover(".worth-line")
  await sees("1 producto en existencia.")
  // Only the detail fails, so the page keeps its totals, and the dialog must tell the failure and
  // offer another try.
  screen.answers["GET /reports/net-worth/inventory"] = fails
  await page.locator(".worth-line").click()
  await sees("No se pudo cargar el detalle. La base de datos no responde.")
  delete screen.answers["GET /reports/net-worth/inventory"]
  await page.locator(".dialog button::-p-text(Reintentar)").click()
  await seesIn(".dialog li", [expect.stringMatching(/^Arroz \d+ × \$ 600 /)])
  expect(await findBarriers(page, "net-worth-detail")).toEqual([])

  // The change is made behind the page's back, and the focus event must make it read again:
  // 964.000 and 96.000 are 1.060.000.
  await owner("POST /wallets", { name: "Caja menor", initial_balance: 96_000 })
  await page.evaluate(() => dispatchEvent(new Event("focus")))
  await seesIn('[aria-label="Activos"] h2', ["Activos $ 1.060.000"])
})

test("a debt above all that is owned, with a thousand records behind a line and groups that are missing", async () => {
  // A thousand debts of 1000 make the 1.000.000 of the assets. The first has the status
  // PARTIALLY_PAID and the others PARTIAL; both must read "Abono parcial", which the first and the
  // last row check.
  const items = Array.from({ length: 1000 }, (_, place) => ({
    ...{ id: place + 1, customerName: `Cliente ${place + 1}`, ticketNumber: `PED-${place + 1}` },
    ...{ status: place === 0 ? ("PARTIALLY_PAID" as const) : ("PARTIAL" as const), balance: 1000 },
  }))
  const worth: NetWorthData = {
    netWorth: -500_000,
    assets: { total: 1_000_000, credits: { amount: 1_000_000, count: 1000, items } },
    liabilities: { total: 1_500_000 },
  }
  await using screen = await openScreen("/dashboard/reports/net-worth", {
    cloud,
    answers: { "GET /reports/net-worth": worth },
  })
  const { page } = screen
  const { seesIn, sees, press } = cashierAt(page)
  // With net worth below zero the two shares stop at 0% and 100%, though the debts are 150% of the
  // assets.
  await seesIn(".worth-hero .lead dd", [
    expect.stringMatching(/^-\$ 500\.000 Patrimonio 0% Pasivos 100% de los activos$/),
  ])
  // The groups left out of the report still have lines, but disabled ones; only the credits can be
  // opened.
  expect(await page.$$(".worth-line:enabled")).toHaveLength(1)
  await page.hover(".worth-line:enabled")
  // The preview names five of the 1000 records and counts the rest.
  await sees("+995 más · clic para ver todo")
  await page.locator(".worth-line:enabled").click()
  await seesIn(".dialog li:first-child", ["Cliente 1 PED-1 Abono parcial $ 1.000"])
  await page.$eval(".worth-list", (list) => list.scrollTo(0, list.scrollHeight))
  await seesIn(".dialog li:last-child", ["Cliente 1000 PED-1000 Abono parcial $ 1.000"])
  // The list is drawn in part: after scrolling to its end, fewer than 40 of the 1000 rows are in
  // the document.
  expect((await page.$$(".dialog li")).length).toBeLessThan(40)
  expect(await findBarriers(page, "net-worth-long-detail")).toEqual([])

  // The pointer is moved off first, so that a preview after closing could only come from the
  // focus.
  await page.mouse.move(0, 0)
  await press("Escape")
  await dialogCloses(page)
  // The focus is back on the line, which opens no preview.
  expect(await page.$(".worth-row")).toBeNull()
})

// Rounds to whole per cents: 1 of 200 is 0.5 and gives 1, while 1 of 201 is just below and gives
// 0. A whole of 0 gives 0 instead of a division by zero.
test.each([
  [1, 200, 1],
  [1, 201, 0],
  [5, 0, 0],
  [-1, 200, 0],
])("%d of %d is %d per cent", (part, whole, percent) => {
  // toBeCloseTo takes negative zero for 0, which toBe would not; rounding -0.5 with Math.round
  // gives just that.
  expect(percentOf(part, whole)).toBeCloseTo(percent)
})

test("a net worth that can't be worked out is no figure, and is not for everybody", async () => {
  await using screen = await openScreen("/dashboard/reports/net-worth", {
    cloud,
    answers: { "GET /reports/net-worth": fails },
  })
  await waitForText(screen.page, "No se pudo calcular el patrimonio. La base de datos no responde.")
  expect(await textOf(screen.page)).not.toContain("$")
  delete screen.answers["GET /reports/net-worth"]
  await screen.page.locator("button::-p-text(Reintentar)").click()
  await waitForText(screen.page, "Razón patrimonial")
  // A later failure leaves none, either.
  screen.answers["GET /reports/net-worth"] = fails
  // This failure comes after a good read, so old figures are at hand, and the page must still not
  // show them.
  await screen.page.locator("button::-p-text(Actualizar)").click()
  await waitForText(screen.page, "No se pudo calcular el patrimonio.")
  expect(await textOf(screen.page)).not.toContain("Razón patrimonial")

  await using seller = await openScreen("/dashboard/reports/net-worth", { cloud, as: "vendedor" })
  await waitForText(seller.page, "No tienes acceso al Informe Patrimonial")
  // The refusal must come before the request: a seller's page never asks for the figures.
  expect(seller.asked.map(({ what }) => what)).not.toContain("GET /reports/net-worth")
})

test("lent goods are listed until they come back, and then on request", async () => {
  // The ticket channels pass on to the same cloud, so voiding from the viewer really changes what
  // the report reads next.
  await using screen = await openScreen("/dashboard/reports/inventory-loans", {
    cloud,
    channels: {
      "ticket:get": async (id) => ({ success: true, ticket: await owner(`GET /sales/${id}`) }),
      "ticket:void": async (id) => {
        await owner(`POST /sales/${id}/void`, {})
        return { success: true, message: "Préstamo anulado" }
      },
      "dialog:alert": () => undefined,
    },
  })
  const { page } = screen
  const { seesIn } = cashierAt(page)
  const seesLoans = (...names: string[]) => seesIn("tbody td:nth-child(2)", names)
  await seesLoans("Luis Paz", "Vecinos del Parque")
  // 25 lent units sell for 25.000 and cost 15.000; the 10.000 between them is 40% of the sale
  // value.
  await seesIn(".stat-card", [
    "Préstamos Registrados 2 Sin anulados",
    "Valor Total Prestado $ 25.000 Mercancía entregada (sin cobro)",
    "Costo Total $ 15.000 Costo de la mercancía prestada",
    "Ganancia $ 10.000 Margen: 40%",
  ])
  expect(await findBarriers(page, "inventory-loans")).toEqual([])

  // Opens the first row, Luis Paz, whose loan is then voided.
  await page.locator("tbody tr").click()
  await page.locator(".viewer button::-p-text(Anular)").click()
  await activate(page, "Sí, anular")
  await seesLoans("Vecinos del Parque")
  await page.locator("button::-p-text(Anulados)").click()
  await seesLoans("Luis Paz", "Vecinos del Parque")
  await seesIn("tbody .pill.bad", ["Anulado"])

  screen.answers["GET /pos-reports/inventory-loans"] = fails
  // Pressed a second time, the button takes the voided loans out again before the refresh is made
  // to fail.
  await page.locator("button::-p-text(Anulados)").click()
  await page.locator("button::-p-text(Actualizar)").click()
  await waitForText(page, "No se pudo cargar el reporte de préstamos.")
})

// Opened without a cloud, the page must show its notice and send no request for the report.
test.each(["net-worth", "inventory-loans"])(
  "on a shop's own server nothing is asked for %s",
  async (page) => {
    await using screen = await openScreen(`/dashboard/reports/${page}`)
    await waitForText(screen.page, "Disponible solo en modo nube.")
    expect(screen.asked.filter(({ what }) => /net-worth|inventory-loans/.test(what))).toEqual([])
  },
)
