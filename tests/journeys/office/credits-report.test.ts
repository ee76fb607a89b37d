/*
 * Lends to four customers directly through the sales modules, then lets an owner work through the
 * credits report on one page: reading it, taking an instalment, exporting and voiding in bulk. The
 * tests share that page and the database and build on each other, so neither their order nor the
 * amounts can change alone: the 12.500 paid in the second test come back in the export and in the
 * refund. After each test the books are audited.
 */
import { readFileSync } from "node:fs"
import { read, utils } from "@e965/xlsx"
import type { Page } from "puppeteer-core"
import { afterEach, beforeAll, expect, test } from "vitest"
import { businessToday } from "../../../common/business-day.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { setCurrentUser } from "../../../main/identity/acting-user.ts"
import { voidTicket } from "../../../main/sales/corrections/voids.ts"
import { processPayment } from "../../../main/sales/payments/collection.ts"
import { createOrder } from "../../../main/sales/tickets/orders.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { type Cashier, cashierAt } from "../../support/drivers/cashier.ts"
import { activate, dialogCloses, dismissMessageBox, fill, tabTo } from "../../support/drivers/keyboard.ts"
import { addCustomer, addProduct, addUser, cart, item } from "../../support/fixtures/shop.ts"

// An owner goes through what customers owe: each test goes on from the one before.

useTestDatabase()
const shop = useApplication()

let page: Page
let owner: Cashier
/** The sales' numbers, by who owes them. */
const numbers: Record<string, string> = {}

beforeAll(async () => {
  // The sales below are made in the test's own process, outside the application's window, and need
  // an acting user to be recorded under.
  setCurrentUser(await addUser())
  const [product, customer_id] = [await addProduct({ stock: 1000 }), await addCustomer()]
  // Sells on credit in full. The default price is 1000, so the number of units is the debt in
  // thousands: 50 units are 50.000.
  async function lend(customer_name: string, thousands: number, dueInDays: number) {
    const { invoice_id } = await createOrder(cart([item(product, thousands)], { customer_id, customer_name }))
    const amount_due = thousands * 1000
    // With no payments the whole amount becomes credit. The due date counts from the shop's
    // business day, which can differ from the date of the machine's clock.
    const { sale_number } = await processPayment({
      ...{ invoice_id, amount_due, payments: [], is_credit: true, credit_amount: amount_due },
      due_date: Temporal.PlainDate.from(businessToday()).add({ days: dueInDays }).toString(),
    })
    numbers[customer_name] = sale_number!
    return invoice_id
  }
  // One debt fell due yesterday, one falls due today and one is still to come: the three wordings
  // of the due date. They share a customer record and are told apart by the name written on the
  // sale.
  await lend("Marta Gil", 50, -1)
  await lend("Hernán Mejía", 20, 0)
  await lend("Rosa Niño", 30, 5)
  // Voided before the report is opened, so its 40.000 may not show up: the open debts are 50.000 +
  // 20.000 + 30.000 = 100.000.
  await voidTicket(await lend("Luis Paz", 40, 5))
  page = await shop.goTo("/dashboard/reports/credits")
  owner = cashierAt(page)
})
// An empty result means that the audit found nothing that disagrees, so a step which leaves the
// books unbalanced fails in its own test.
afterEach(async () => expect(await auditBooks()).toEqual({}))

const seesFigures = (...figures: unknown[]) => owner.seesIn(".summary dd", figures)
const seesColumn = (column: number, ...texts: unknown[]) =>
  owner.seesIn(`tbody td:nth-child(${column})`, texts)
/** What the application's message box says. */
const isAsked = (text: string) =>
  expect
    .poll(async () => (await page.$('::-p-aria([role="alertdialog"])'))?.evaluate((box) => box.textContent))
    .toContain(text)
const answer = async (button: "Sí" | "No") =>
  (await page.waitForSelector(`::-p-aria(${button}[role="button"])`))!.click()

test("what is owed stands by customer, with the day by which it falls due", async () => {
  // A debt that falls due today is not overdue yet, so the overdue sum is the 50.000 of
  // yesterday's alone.
  await seesFigures(
    expect.stringMatching(/^\$ 100\.000 3 créditos con saldo/),
    "3 3 pendientes · 0 parciales",
    "$ 50.000 1 crédito vencido",
    "$ 100.000 Suma de todos los créditos",
    "$ 0 0 créditos pagados",
  )
  await seesColumn(
    3,
    "Rosa Niño Registró Ana Ruiz",
    "Hernán Mejía Registró Ana Ruiz",
    "Marta Gil Registró Ana Ruiz",
  )
  await seesColumn(4, expect.stringMatching(/^Faltan 5 días /), "Vence hoy", "Vencida hace 1 día")
  expect(await findBarriers(page, "credits-report")).toEqual([])
})

test("an instalment that is paid from the report shows in it at once", async () => {
  // The newest sale stands first, so the last row is the oldest one, the debt of 50.000.
  await page.locator("tbody tr:last-child").click()
  await page.locator(".viewer button::-p-text(Abonar)").click()
  await fill(page, "Monto del abono", "12500")
  await page.keyboard.press("Enter")
  expect(await dismissMessageBox(page)).toMatch(/^Abono Registrado/)
  await seesColumn(8, "$ 0", "$ 0", "$ 12.500")
  await seesColumn(5, "Pendiente", "Pendiente", "Parcial")
  await page.keyboard.press("Escape")
  await dialogCloses(page)
})

test("the export holds what is listed, newest first", async () => {
  // Sorts by balance, smallest first; the oldest debt now stands at 50.000 − 12.500 = 37.500.
  await activate(page, "Saldo")
  await seesColumn(9, "$ 20.000", "$ 30.000", "$ 37.500")
  await activate(page, "Exportar")
  await owner.sees("Se exportarán 3 registros — según los filtros actuales")
  await page.locator(".dialog-foot ::-p-text(Exportar)").click()
  await dialogCloses(page)
  const { Cartera } = read(readFileSync(await shop.downloaded(/cartera_\d{8}_\d{4}\.xlsx$/))).Sheets
  const rows = utils.sheet_to_json<Record<string, unknown>>(Cartera!)
  // The export keeps the report's order, newest first, although the table on screen is sorted by
  // balance.
  expect(rows.map(({ Cliente }) => Cliente)).toEqual(["Rosa Niño", "Hernán Mejía", "Marta Gil"])
  expect(rows[2]).toMatchObject({ Abonado: 12_500, Estado: "Parcial" })
})

test("selected sales are voided one by one, each after its own question", async () => {
  await tabTo(page, "Seleccionar todos los de esta página")
  await page.keyboard.press("Space")
  await owner.sees("3 seleccionados")
  expect(await findBarriers(page, "credits-selected")).toEqual([])
  await activate(page, "Anular")
  // In the order of the report, not of the sorted table.
  await isAsked(`¿Estás seguro de anular la venta ${numbers["Rosa Niño"]}? Se generará una nota crédito.`)
  // A refusal skips this one sale, and the next question still comes.
  await answer("No")
  await isAsked(`anular la venta ${numbers["Hernán Mejía"]}?`)
  // Somebody else is faster.
  const { id } = await getDataSource()
    .selectFrom("sale_invoices")
    .select("id")
    .where("sale_number", "=", numbers["Hernán Mejía"]!)
    .executeTakeFirstOrThrow()
  // Voids the sale behind the page's back while its question is open, so the yes that follows is
  // refused by the server and has to be reported as a failure without stopping the rest.
  await voidTicket(id)
  await answer("Sí")
  await isAsked(`anular la venta ${numbers["Marta Gil"]}?`)
  await answer("Sí")
  await isAsked("Resultado de anulación")
  // Just the third sale is voided here; the other two are listed with their own reasons. The
  // refund is the instalment taken two tests before. This text is compared as it stands, so the
  // amount keeps its non-breaking space.
  expect(await dismissMessageBox(page)).toBe(
    [
      "Resultado de anulación: Se anuló 1 venta. 2 no se pudieron anular:",
      "",
      `• ${numbers["Rosa Niño"]}: Cancelada por el usuario`,
      `• ${numbers["Hernán Mejía"]}: Esta venta ya fue anulada anteriormente`,
      "",
      "Dinero por devolver:",
      `• ${numbers["Marta Gil"]}: Devuelve $\u00a012.500 en efectivo de tu caja.`,
    ].join("\n"),
  )
  // The refused sale is the one still owed, and the bar for selected rows is gone with the
  // selection.
  await seesColumn(3, "Rosa Niño Registró Ana Ruiz")
  expect(await page.$(".bulk")).toBeNull()
})
