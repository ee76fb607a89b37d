import type { Page } from "puppeteer-core"
import { beforeAll, expect, test } from "vitest"
import { businessToday } from "../../../common/business-day.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { type Cashier, cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  choose,
  dismissMessageBox,
  fill,
  tabTo,
  textOf,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { openScreen } from "../../support/drivers/screen.ts"
import { balanceOf } from "../../support/fixtures/money.ts"
import { addBank, addCustomer } from "../../support/fixtures/shop.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import loanPlans from "../../support/stand-ins/cloud/features/loan-plans.ts"
import loans from "../../support/stand-ins/cloud/features/loans.ts"

// A money lender, from the first plan to a portfolio. Each test goes on where the last one ended.

useTestDatabase()
/**
 * The zeros are replaced before the first test runs; the tests read the numbers from here and not
 * from copies.
 */
const ids = { rosalba: 0, alvaro: 0, bank: 0 }
beforeAll(async () => {
  ids.rosalba = await addCustomer({ name: "Rosalba Pineda", doc_number: "52123456" })
  ids.alvaro = await addCustomer({ name: "Álvaro Quintero" })
  ids.bank = await addBank(2_000_000, { name: "Banco Andino" })
})

const cloud = await startCloud({ posMode: "lender" })
/**
 * This is the cloud's own list: a change to one of its plans takes effect there, and the page
 * learns of it when it asks again.
 */
const { plans, add: addPlan } = cloud.feature(loanPlans)
const office = useApplication({ cloud })
let page: Page
let lender: Cashier

beforeAll(async () => {
  page = await office.window("/dashboard")
  await page.waitForSelector(".frame")
  // Runs at the start of each later document, not on the one already open, so what the page stored
  // is forgotten at the next reload.
  await page.evaluateOnNewDocument(() => localStorage.clear())
  lender = cashierAt(page)
})

/**
 * Covers all requests since the file began, those refused included, so callers have to cut off or
 * count the earlier ones.
 */
const sentTo = (signature: string) =>
  cloud.heard.filter(({ what }) => what === signature).map(({ body }) => body)
const untilClosed = () => page.waitForSelector(".dialog", { hidden: true })
const press = (selector: string, text: string) => page.locator(`${selector} ::-p-text(${text})`).click()
/** On a page of a window that remembers nothing. */
async function reopen(route: string) {
  // The reload gives a new document with empty storage; goTo by itself would keep what the running
  // page has in memory.
  await page.reload()
  await page.waitForSelector(".sheet h1")
  await office.goTo(route)
}

test("who has no plan is led to make one, and sees its schedule while typing", async () => {
  await office.goTo("/dashboard/loans")
  await lender.sees("Aún no has prestado")
  await activate(page, "Nuevo préstamo")
  await activate(page, "Crea uno primero")
  await lender.sees("Aún no tienes planes de préstamo")
  await activate(page, "Crear plan")

  await lender.isAt("Nombre")
  await lender.sees("Completa la tasa y las cuotas para ver cuánto pagaría el cliente.")
  // Submitting the empty form shows all its errors at once and leaves the keyboard in the name
  // field, where the typing goes on.
  await lender.press("Enter")
  await lender.seesIn(".field .error", [
    "Ponle un nombre al plan.",
    "Indica la tasa de interés.",
    "Entre 1 y 360 cuotas.",
  ])
  await lender.type("Diario 5 %")
  await lender.press("Tab", "ArrowRight", "Tab")
  await lender.type("5")
  await fill(page, "Número de cuotas", "12")
  await fill(page, "Días de cobro", "26")
  // At 5 % a month over 12 months, 1.000.000 costs 112.825,41 a month, and divided by 26 days that
  // is 4.339,44.
  await lender.seesIn(".payment-figure", ["Pago diario $ 4.339,44 $ 112.825,41 por mes, en 26 pagos"])
  // The first month pays 50.000 of interest and 62.825,41 of capital. The last one comes to
  // 112.825,43, two cents above the usual payment, because it takes up the rounding and must end
  // at zero.
  await lender.seesIn(".schedule tbody tr:is(:first-child, :last-child)", [
    "1 $ 50.000,00 $ 62.825,41 $ 937.174,59",
    "12 $ 5.372,64 $ 107.452,79 $ 0,00",
  ])
  expect(await findBarriers(page, "plan-form")).toEqual([])
  await lender.press("Enter")

  await untilClosed()
  await lender.seesIn(".plan-card .example", ["Con $ 1.000.000: pago diario de $ 4.339,44"])
  expect(plans).toMatchObject([{ name: "Diario 5 %", interest_rate: 5, collection_days: 26 }])
})

test("a plan is edited as it stands in the cloud, archived after a question and restored without one", async () => {
  addPlan({ name: "Mensual 5 %", description: "Para clientes con historial de pago" })
  // Changed behind the page's back: the form has to open with the cloud's 6, not with the 12 the
  // card was made from.
  plans[0]!.installments_count = 6
  await press(".plan-card", "Editar")
  await lender.isAt("Nombre")
  // The first type charges interest alone: 2,5 % of 1.000.000 is 25.000.
  await page.locator(".plan-types label:nth-of-type(1) input").click()
  await fill(page, "Tasa de interés", "2,5")
  await lender.seesIn(".payment-figure b", ["$ 25.000"])
  await page.locator(".plan-types label:nth-of-type(3) input").click()
  await fill(page, "Nombre", "Mensual 5 %")
  await lender.press("Enter")
  await lender.seesIn(".dialog .notice", ["Ya existe un plan con ese nombre"])
  await fill(page, "Nombre", "Diario")
  await lender.press("Enter")
  await untilClosed()
  // The 6 installments outlast the detour through a type that has none.
  expect(plans[0]).toMatchObject({ name: "Diario", interest_rate: 2.5, installments_count: 6 })

  await press(".plan-card", "Archivar")
  await press('[role="alertdialog"] footer', "Archivar")
  await lender.seesIn(".plan-card h2", ["Mensual 5 %"])
  // The button that was pressed went away with its card, so the keyboard must land on one that
  // still exists.
  await lender.isAt("Archivar")
  await lender.sees("1 plan activo ·")
  await press(".seg", "Incluir archivados")
  await lender.seesIn(".plan-card.archived footer", ["Restaurar"])
  expect(await findBarriers(page, "plans")).toEqual([])

  // Restoring goes through the same route as archiving. The function returned lifts the refusal
  // again.
  const accept = cloud.refuse("PUT /loan-plans/:id/archive", 422, "Hoy no")
  await press(".plan-card", "Restaurar")
  expect(await dismissMessageBox(page)).toBe("No se pudo restaurar: Hoy no")
  accept()
  await press(".plan-card", "Restaurar")
  await lender.sees("2 planes activos")
})

test("a loan that the register cannot pay is paid from the bank, once however often Enter is pressed", async () => {
  await office.goTo("/dashboard/loans")
  await activate(page, "Nuevo préstamo")
  await choose(page, "Cliente", "rosal")
  await choose(page, "Plan de préstamo", "mensual")
  await tabTo(page, "Monto a prestar")
  await lender.type("1.000.000")
  await lender.seesIn(".payment-figure", ["Cuota mensual $ 112.825,41"])
  // The register is empty and the cloud refuses. This attempt has been sent, so it counts among
  // the requests heard.
  await lender.press("Enter")
  await lender.seesIn(".dialog .notice", ["Saldo insuficiente. Disponible: $ 0"])

  await press(".dialog .seg", "Banco")
  // Without a bank the form stops by itself, and no request goes out.
  await press(".dialog", "Registrar préstamo")
  await lender.seesIn(".field .error", ["Elige el banco."])
  await choose(page, "Sale de", "andino")
  await lender.sees("Disponible: $ 2.000.000")
  expect(await findBarriers(page, "loan-form")).toEqual([])
  // One cent above the balance. The form has been submitted before, so the shortage is now shown
  // while typing.
  await fill(page, "Monto a prestar", "2000000,01")
  await lender.seesIn(".field .error", ["No alcanza el saldo de la cuenta elegida."])
  await fill(page, "Monto a prestar", "1000000")

  // Holding the answer keeps the form in the middle of its request. A second Enter must not lend
  // twice, and Escape must not close a dialog whose outcome is still unknown.
  const { arrived, release } = cloud.hold("POST /loans")
  await lender.press("Enter")
  await arrived
  await lender.press("Enter", "Escape")
  release()
  await untilClosed()
  await lender.seesIn(".stats dd", ["$ 1.000.000 capital", "$ 1.000.000 vigente", "1 1 cliente"])
  // The first request was the refused one from the register, so exactly one may follow it.
  expect(sentTo("POST /loans").slice(1)).toEqual([
    {
      ...{ customer_id: ids.rosalba, loan_plan_id: 2, principal: 1_000_000, start_date: businessToday() },
      ...{ source_type: "bank", source_id: ids.bank, notes: null },
    },
  ])
  expect(await balanceOf("banks", ids.bank)).toBe(1_000_000)
})

test("a plan that changed meanwhile lends nothing before the lender has seen its new terms", async () => {
  await activate(page, "Nuevo préstamo")
  await choose(page, "Cliente", "álvaro")
  await choose(page, "Plan de préstamo", "mensual")
  await fill(page, "Monto a prestar", "1000000")
  await lender.seesIn(".payment-figure", ["Cuota mensual $ 112.825,41"])
  const plan = plans.find(({ name }) => name === "Mensual 5 %")!
  // The form still shows the terms at 5 %, while the cloud now lends at 12 %.
  plan.interest_rate = 12
  const before = sentTo("POST /loans").length
  await lender.press("Enter")
  await lender.sees("Otra persona cambió el plan mientras llenabas el préstamo")
  await lender.seesIn(".payment-figure", ["Cuota mensual $ 161.436,81"])
  // The first Enter brings the new terms and sends no loan.
  expect(sentTo("POST /loans")).toHaveLength(before)
  await lender.isAt("Monto a prestar")
  // Now that the terms have been shown, Enter does send the loan. The empty register refuses it,
  // so no money moves.
  await lender.press("Enter")
  await lender.seesIn(".dialog .notice", ["Saldo insuficiente. Disponible: $ 0"])
  await lender.press("Escape")
  await untilClosed()

  // Back to the rate that later tests count on. A new form must show it again and not the 12 %
  // seen a moment ago.
  plan.interest_rate = 5
  await activate(page, "Nuevo préstamo")
  await choose(page, "Plan de préstamo", "mensual")
  await fill(page, "Monto a prestar", "1000000")
  await lender.seesIn(".payment-figure", ["Cuota mensual $ 112.825,41"])
  await lender.press("Escape")
  await untilClosed()
})

test("the portfolio is paged, searched and filtered, while its totals stay those of all active loans", async () => {
  const { add } = cloud.feature(loans)
  const rosalba = { id: ids.rosalba, name: "Rosalba Pineda" }
  const free = addPlan({ name: "Solo interés", plan_type: "interest_only", installments_count: null })
  // With the loan made earlier, these make 26 active ones: 25 × 300.000 + 1.000.000 = 8.500.000
  // owed, of 25 × 400.000 + 1.000.000 = 11.000.000 lent.
  for (let count = 0; count < 25; count++) {
    add(rosalba, count % 2 ? free : plans[0]!, 400_000, { outstanding_principal: "300000.00" })
  }
  add({ id: ids.alvaro, name: "Álvaro Quintero" }, free, 999_999_999_999.99, {
    status: "paid",
    outstanding_principal: 0,
    start_date: "2025-01-05",
  })
  await reopen("/dashboard/loans")
  await lender.sees("1–25 de 26")
  // 100.000 of 400.000 have been paid back.
  await page.waitForSelector('[aria-label="Devuelto el 25 % del capital"]')
  await page.locator('[aria-label="Página siguiente"]').click()
  await lender.sees("26–26 de 26")
  await press(".seg", "Todos")
  await lender.sees("1–25 de 27")
  await lender.sees("Aquí no se registran abonos")
  expect(await findBarriers(page, "portfolio")).toEqual([])

  // Neither the missing accent, the capitals nor the spaces around the words keep the search from
  // finding its customer.
  await fill(page, "Buscar préstamo", " ALVARO quintero ")
  await lender.seesIn("tbody tr", [
    "ÁQ Álvaro Quintero Desde el 5 de enero de 2025 Solo interés 5 % mensual $ 999.999.999.999,99 Interés cada mes + abono libre $ 0 Pagado",
  ])
  // The search is still in place and its one loan is paid, so nothing is left to list, yet the
  // totals above stay as they were.
  await press(".seg", "Vigentes")
  await lender.sees("Ningún préstamo con este filtro")
  await lender.seesIn(".stats dd", ["$ 8.500.000 capital", "$ 11.000.000 vigente", "26 1 cliente"])
})

test("the customers page marks the borrowers, and lends to one of its rows", async () => {
  await office.goTo("/dashboard/customers")
  await lender.seesIn("tbody .pill", ["Préstamo vigente"])
  await lender.seesIn(".stats > :last-child", ["Con préstamo vigente 1 cliente"])
  expect(await findBarriers(page, "borrowers")).toEqual([])

  await activate(page, "Acciones de Rosalba Pineda")
  await press('[role="menu"]', "Archivar")
  // The question names the debt, as archiving a customer does not settle it. Cancelling leaves the
  // borrower in place for the next step.
  await lender.sees("¿Archivar a Rosalba Pineda? Todavía debe $ 8.500.000.")
  await press('[role="alertdialog"]', "Cancelar")
  await activate(page, "Prestar a Rosalba Pineda")
  await lender.seesIn(".lending-result header p", ["Ya debe $ 8.500.000 en 26 préstamos"])
  await lender.press("Escape")
  await untilClosed()

  await activate(page, "Prestar a Álvaro Quintero")
  // The row has already settled who borrows, so the form starts at the plan.
  await lender.isAt("Plan de préstamo")
  await lender.seesIn(".dialog :is(h2, h3)", ["Prestar a Álvaro Quintero", "Álvaro Quintero"])
  await choose(page, "Plan de préstamo", "solo")
  await press(".dialog .seg", "Banco")
  await choose(page, "Sale de", "andino")
  await lender.sees("Disponible: $ 1.000.000")
  // What an account lacks is said when the loan is submitted: until then the money may still come from another.
  await fill(page, "Monto a prestar", "1000001")
  // 5 % of 1.000.001 is 50.000,05.
  await lender.seesIn(".payment-figure", ["Interés por mes $ 50.000,05"])
  await lender.seesIn(".field .error", [])
  await fill(page, "Monto a prestar", "1000000")
  await lender.seesIn(".payment-figure", ["Interés por mes $ 50.000"])
  await lender.press("Enter")
  await untilClosed()
  await lender.seesIn(".stats > :last-child", ["Con préstamo vigente 2 clientes"])
  // The account held 1.000.000 after the first bank loan, and this one takes it down to exactly
  // zero, which is allowed.
  expect(await balanceOf("banks", ids.bank)).toBe(0)
})

test("a lender sells nothing: no advances, no points and no sales history, whatever is stored", async () => {
  // Advances and points are stored for all customers, and the setting below turns points on, so
  // their absence from the page comes from the kind of business and not from missing data.
  await getDataSource().updateTable("customers").set({ advance_balance: 7000, points: 40 }).execute()
  cloud.route("GET /app-settings/customer-points", () => ({ enabled: true, pesoBase: 1000, perBase: 1 }))
  await reopen("/dashboard/customers")
  await lender.sees("Las personas a las que les prestas")
  await lender.seesIn(".stats dt", ["Clientes", "Nuevos este mes", "Con préstamo vigente"])
  await page.locator('[aria-label="Acciones de Rosalba Pineda"]').click()
  await lender.seesIn('[role="menuitem"]', ["Editar", "Archivar"])
  await lender.seesIn("thead button", ["Cliente", "Contacto", "Categoría"])
  await lender.press("Escape")
})

test("an employee who may not lend sees the customers without their loans, and asks for none", async () => {
  // The screen is closed when the test's block ends, even if an expectation fails.
  await using screen = await openScreen("/dashboard/customers", { cloud, as: "cajero" })
  await waitForText(screen.page, "Rosalba Pineda")
  // Leaving out the first letter matches the words with a capital or a small one.
  expect(await textOf(screen.page)).not.toMatch(/Prestar|réstamo vigente/)
  // The fragment covers loans and loan plans alike: hiding them is not enough, they may not even
  // be asked for.
  expect(screen.asked.filter(({ what }) => what.includes("/loan"))).toEqual([])
})

test("a read that failed never passes for no loans or no plans", async () => {
  const refusals = [cloud.refuse("GET /loans", 500), cloud.refuse("GET /loan-plans", 500)]
  await reopen("/dashboard/customers")
  await lender.sees("No se pudo cargar la cartera. Error interno")
  // A dash, because a zero would claim that nobody owes anything.
  await lender.seesIn(".stats > :last-child", ["Con préstamo vigente —"])
  await office.goTo("/dashboard/loans")
  await lender.sees("Cartera de préstamos")
  await lender.sees("No se pudo cargar la cartera. Error interno")
  await activate(page, "Nuevo préstamo")
  await lender.sees("No se pudo cargar la lista de planes.")
  expect(await textOf(page)).not.toMatch(/Aún no|Saldo por cobrar/)

  for (const accept of refusals) accept()
  // The dialog's retry fetches the plans; the portfolio behind it has failed separately and needs
  // its own retry below.
  await press(".dialog", "Reintentar")
  await lender.sees("Elige el plan")
  await press(".dialog", "Cancelar")
  await untilClosed()
  await press("main", "Reintentar")
  // The 26 active loans and the one made from the customers page.
  await lender.sees("1–25 de 27")
})

test("a search typed while the loans are on their way stays, and keeps the keyboard", async () => {
  const { arrived, release } = cloud.hold("GET /loans")
  await reopen("/dashboard/loans")
  // Makes sure the page is really waiting for its loans before the typing starts; the answer then
  // comes in under a search already written.
  await arrived
  await fill(page, "Buscar préstamo", "quintero")
  release()
  // The customer has two loans, but the paid one is left out of the view of active loans.
  await lender.sees("1–1 de 1")
  await lender.isAt("Buscar préstamo por cliente o plan")
})
