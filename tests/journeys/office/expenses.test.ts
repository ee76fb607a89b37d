/*
 * Drives the expenses page through one continuous story: single expenses and their void, the
 * export, then fixed expenses whose periods fall due and are paid. Money is followed from the
 * source it leaves to the places that show it, namely the till, the bank, the expense cards and a
 * separate periods window. The tests share one database, one application and bankId, so they must
 * run in order, and the amounts expected in one depend on what earlier ones paid. After each test
 * the books are audited as well.
 */
import { readFileSync } from "node:fs"
import { read, utils } from "@e965/xlsx"
import type { Page } from "puppeteer-core"
import { afterEach, expect, test } from "vitest"
import { businessToday, dayOf, daysBefore, startOfDay } from "../../../common/business-day.ts"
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
  pick,
  tabTo,
  textOf,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { balanceOf } from "../../support/fixtures/money.ts"
import { addProduct, cart, item } from "../../support/fixtures/shop.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"

// One afternoon of an owner: each test goes on from the one before.

useTestDatabase()
const shop = useApplication()
const owner = callerAt(shop, "owner")

// An audit that finds nothing gives an empty object. It runs after each test, so a booking error
// shows at the step that caused it and not at the end of the story.
afterEach(async () => expect(await auditBooks()).toEqual({}))

const PERIODS_WINDOW = "/fixed-expense-periods-window"
/**
 * Set by the first test and read by the fourth, which therefore cannot run alone.
 */
let bankId: number

const sees = (page: Page, selector: string, ...texts: unknown[]) => cashierAt(page).seesIn(selector, texts)
const seesTotals = (page: Page, total: string, count: number) =>
  sees(page, ".expenses-hero dd", `${total} Resumen · Hoy`, `${count} Gastos del periodo`)
/**
 * The field groups its digits with spaces, "$ 300 000", while the texts around it use points, "$
 * 300.000".
 */
const seesAmount = (page: Page, amount: string) =>
  expect.poll(() => page.$eval(".periods input[inputmode]", (field) => field.value)).toBe(amount)
const seesBalances = (page: Page, ...balances: string[]) => sees(page, ".period-list li > b", ...balances)

/**
 * Waiting until the button is gone keeps the next step from meeting a question that is still
 * closing.
 */
async function answerYes(page: Page) {
  await (await page.waitForSelector('::-p-aria(Sí[role="button"])'))!.click()
  await page.waitForSelector('::-p-aria(Sí[role="button"])', { hidden: true })
}

async function toggle(page: Page, period: number) {
  await tabTo(page, `#${period} · Vence`)
  await page.keyboard.press("Space")
}

test("an expense leaves the drawer of the open till, and its void brings it back", async () => {
  const bank = { name: "Bancolombia", account_number: "0012", initial_balance: 900_000 }
  bankId = (await owner<{ id: number }>("POST /banks", bank)).id
  await owner("POST /wallets", { name: "Caja menor" })
  // A sale paid in cash puts 80.000 into the drawer; together with 900.000 in the bank and an
  // empty wallet, that is all the money the story starts with.
  const { invoice_id } = await shop.ask("order:create", cart([item(await addProduct(), 1, 80_000, 100)]))
  const payments = [{ payment_method: "CASH" as const, amount_paid: 80_000, change_amount: 0 }]
  await shop.ask("payment:process", { invoice_id: invoice_id!, amount_due: 80_000, payments })
  await shop.ask("pos:open-window", {})
  const till = cashierAt(await shop.window("/pos"))
  await till.sees("$ 80.000")

  const page = await shop.goTo("/dashboard/expenses?tab=other")
  await waitForText(page, "No hay gastos en el periodo seleccionado (hoy)")
  await activate(page, "Nuevo gasto")
  await activate(page, "Registrar gasto")
  await sees(page, ".dialog .notice", "Selecciona un medio de pago")
  await activate(page, "Medio de pago")
  // The wallet has nothing in it, so it is listed but cannot be chosen.
  await sees(page, '.source-list [aria-disabled="true"]', "Caja menor $ 0 Sin fondos")
  await page.keyboard.press("Escape")
  await page.waitForSelector(".source-list", { hidden: true })
  await pick(page, "Medio de pago", "Caja de")
  await sees(page, ".dialog :is(.notice, .source small)", "Disponible: $ 80.000")
  await fill(page, "Descripción del gasto", "  Jabón y escobas ")
  // One peso more than the drawer holds: the smallest whole amount that must be refused.
  await fill(page, "Monto del gasto", "80001")
  await page.keyboard.press("Enter")
  expect(await dismissMessageBox(page)).toBe("Error al registrar gasto: Saldo insuficiente en la caja")
  await sees(page, ".dialog .notice", "Saldo insuficiente en la caja")
  expect(await findBarriers(page, "expense-form")).toEqual([])
  await fill(page, "Monto del gasto", "")
  // Typed with a point before the decimals, which has to be taken as 12.500,5 and not as a
  // separator of thousands.
  await page.keyboard.type("12500.50")
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  await seesTotals(page, "$ 12.500,5", 1)
  // 80.000 − 12.500,50 leaves 67.499,50. Matching just the beginning holds whether or not the till
  // rounds the cents.
  await till.sees("$ 67.")

  await activate(page, "Nuevo gasto")
  await pick(page, "Medio de pago", "Bancolombia")
  await fill(page, "Descripción del gasto", "Arreglo de la nevera")
  await fill(page, "Monto del gasto", "100000")
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  await seesTotals(page, "$ 112.500,5", 2)

  // The capitals show that the search ignores case. It also leaves a single expense in the list,
  // so the void that follows can hit no other one.
  await fill(page, "Buscar por descripción", "JABÓN")
  await seesTotals(page, "$ 12.500,5", 1)
  await activate(page, "Anular gasto")
  await answerYes(page)
  expect(await dismissMessageBox(page)).toBe("Gasto anulado: El gasto ha sido anulado exitosamente.")
  await till.sees("$ 80.000")
  await activate(page, "Limpiar búsqueda")
  // The void takes 12.500,50 out of the total and one out of the count, but the expense itself
  // stays in the history, marked as voided.
  await seesTotals(page, "$ 100.000", 1)
  await sees(
    page,
    ".expenses-history .what",
    expect.stringMatching(/^Arreglo de la nevera Banco: Bancolombia - 0012 · [^·]+$/),
    expect.stringMatching(/^Jabón y escobas Anulado Caja: Caja de .+ · dinero devuelto$/),
  )
  // Two expenses are listed and one can still be voided: what is voided offers no second void.
  expect(await page.$$('[aria-label="Anular gasto"]')).toHaveLength(1)
  expect(await findBarriers(page, "expenses")).toEqual([])
})

test("the export holds what is listed, the voided expense marked as such", async () => {
  const page = await shop.window("/dashboard/expenses")
  await activate(page, "Exportar")
  await waitForText(page, "Se exportarán 2 registros — según los filtros actuales")
  // The page behind has an Exportar button too, so the click is confined to the foot of the
  // dialog.
  await page.locator(".dialog-foot ::-p-text(Exportar)").click()
  await dialogCloses(page)
  const { Gastos } = read(readFileSync(await shop.downloaded(/gastos_\d{8}_\d{4}\.xlsx$/))).Sheets
  // The description comes out without the spaces typed around it, and the voided expense keeps its
  // original amount.
  expect(utils.sheet_to_json(Gastos!)).toMatchObject([
    { Descripción: "Arreglo de la nevera", Monto: 100_000, Estado: "Activo", Cuenta: "Bancolombia - 0012" },
    { Descripción: "Jabón y escobas", Monto: 12_500.5, Estado: "Anulado", "Medio de pago": "Caja" },
  ])
})

test("a fixed expense that began in the past owes its periods at once", async () => {
  const page = await shop.window("/dashboard/expenses")
  await page.click("text/Fijos")
  await activate(page, "Crear primer gasto fijo")
  await activate(page, "Fecha de inicio")
  await sees(page, ".field .error", "El nombre es obligatorio.")
  await fill(page, "Nombre", " Arriendo ")
  await fill(page, "Monto", "100000")
  await pick(page, "Periodicidad", "días")
  await fill(page, "Cantidad", "10")
  // Thirty-five days hold three full periods of ten, and the fourth is still running: 3 × 100.000
  // = 300.000 owed.
  const start = daysBefore(businessToday(), 35)
  await fillDay(page, "Fecha de inicio", start)
  expect(await findBarriers(page, "fixed-form")).toEqual([])
  await activate(page, "Crear")
  await dialogCloses(page)
  await sees(page, ".fixed-expense .notice", "3 cortes pendientes Ver detalle y pagar $ 300.000")
  // The same amount per day and per hour: 100.000 / 10 = 10.000, and 10.000 / 24 = 416,67.
  await sees(page, ".fixed-expense .rates dd", "$ 10.000", "$ 416,67")
  // A description left empty is stored as null, and the day chosen is stored as the moment at
  // which that business day starts.
  expect(await getDataSource().selectFrom("fixed_expenses").selectAll().execute()).toMatchObject([
    {
      name: "Arriendo",
      description: null,
      period_unit: "day",
      period_quantity: 10,
      start_date: startOfDay(start),
    },
  ])
})

test("in the dialog the amount follows the selection, and pays the oldest periods first", async () => {
  const page = await shop.window("/dashboard/expenses")
  await activate(page, "cortes pendientes")
  await seesAmount(page, "$ 300 000")
  // All three periods are selected at first, so the 300.000 asked for exceeds the 80.000 in the
  // till.
  await sees(
    page,
    ".periods form :is(.notice, .source small)",
    "Saldo: $ 80.000",
    "Saldo insuficiente en la caja elegida.",
  )
  await pick(page, "Caja de pago", "Bancolombia")
  // All three start out selected, so this round of toggles clears them.
  for (const period of [1, 2, 3]) await toggle(page, period)
  await sees(page, ".periods :is(.notice, .allocation)", "Selecciona al menos un corte con saldo.")
  await toggle(page, 1)
  await toggle(page, 2)
  await seesAmount(page, "$ 200 000")

  await tabTo(page, "Monto a pagar")
  await cashierAt(page).press("End", "0")
  await seesAmount(page, "$ 200 000")
  await cashierAt(page).press("End", "0")
  await sees(page, ".periods .notice", "El monto excede el saldo de los cortes seleccionados.")
  await toggle(page, 2)
  await seesAmount(page, "$ 100 000")
  await toggle(page, 2)
  // A typed amount is cut to what the selection owes but not forgotten. Without period 2 the field
  // falls from 120.000 to 100.000, and with it the 120.000 comes back.
  await fill(page, "Monto a pagar", "120000")
  await toggle(page, 2)
  await seesAmount(page, "$ 100 000")
  await toggle(page, 2)
  await seesAmount(page, "$ 120 000")
  // The oldest period is filled first: 100.000 settles the first, and the remaining 20.000 bring
  // the second down to 80.000.
  await sees(
    page,
    ".allocation li",
    "Corte #1 Quedará pagado +$ 100.000",
    "Corte #2 Parcial · saldo $ 80.000 +$ 20.000",
  )
  expect(await findBarriers(page, "periods-dialog")).toEqual([])
  await tabTo(page, "Monto a pagar")
  await page.keyboard.press("Enter")
  await cashierAt(page).sees("Pago aplicado: $ 120.000")
  await dialogCloses(page)
  await sees(page, ".fixed-expense .notice", "2 cortes pendientes Ver detalle y pagar $ 180.000")
  // 900.000 less the repair of 100.000 and this payment of 120.000.
  expect(await balanceOf("banks", bankId)).toBe(680_000)
})

test("periods paid from their own window reach the card and the till, and the view finds its way back", async () => {
  const page = await shop.window("/dashboard/expenses")
  await activate(page, "Historial")
  await page.locator('[aria-label="Ventana"]').click()
  await dialogCloses(page)
  const first = await shop.window(PERIODS_WINDOW)
  await activate(first, "Cerrar")
  // The first window has to be gone before the history is opened again, or the next lookup could
  // find the one that is closing.
  await expect.poll(() => shop.routes().join()).not.toContain(PERIODS_WINDOW)

  // Here nobody presses Ventana: the view remembers that it was last opened as a window.
  await activate(page, "Historial")
  const child = await shop.window(PERIODS_WINDOW)
  await seesBalances(child, "$ 0", "$ 80.000", "$ 100.000")
  // Paid from the till, whose 80.000 fall to 50.000. The second period falls from 80.000 to 50.000
  // as well, and the field then proposes all that is left, 50.000 + 100.000.
  await fill(child, "Monto a pagar", "30000")
  await child.keyboard.press("Enter")
  await seesBalances(child, "$ 0", "$ 50.000", "$ 100.000")
  await seesAmount(child, "$ 150 000")
  await sees(page, ".fixed-expense .notice b", "2 cortes pendientes", "$ 150.000")
  await cashierAt(await shop.window("/pos")).sees("$ 50.000")
  // The second period was paid in two parts from two sources, 20.000 from the bank and 30.000 from
  // the till.
  await activate(child, "2 abonos")
  await sees(
    child,
    ".period-payment",
    expect.stringMatching(/ · Banco · Bancolombia - 0012 \$ 20\.000$/),
    expect.stringMatching(/ · Caja · Caja de .+ \$ 30\.000$/),
  )
  expect(await findBarriers(child, "periods-window")).toEqual([])

  // The dashboard takes it back on whatever page it is.
  await shop.goTo("/dashboard/banks")
  // The click closes the very window it runs in. Putting it off with a timer lets the evaluation
  // return first, so it does not fail for want of a page.
  await child.$eval('[aria-label="Modal"]', (tab) => void setTimeout(() => (tab as HTMLElement).click()))
  await seesBalances(page, "$ 0", "$ 50.000", "$ 100.000")
  await expect.poll(() => shop.routes().join()).not.toContain(PERIODS_WINDOW)
  await pick(page, "Caja de pago", "Bancolombia")
  await activate(page, "Pagar")
  await dialogCloses(page)
  // The remaining 150.000 are paid from the bank: 680.000 − 150.000.
  await sees(page, ".account-hero .lead-figure dd", "$ 530.000")

  await shop.goTo("/dashboard/expenses?tab=fixed")
  // The selector would match a notice too, so finding the name alone shows that nothing is owed
  // any more.
  await sees(page, ".fixed-expense :is(h3, .notice)", "Arriendo")
  await activate(page, "Historial")
  await sees(page, ".periods :is(li > .pill, footer)", "PAGADO", "PAGADO", "PAGADO", "Cerrar")
  await page.keyboard.press("Escape")
  await dialogCloses(page)
})

test("a notice leads to a card that the cache has not seen yet; it is edited and archived", async () => {
  const page = await shop.window("/dashboard/expenses")
  // Ten hours ago with periods of eight hours: one period is complete and the second is running,
  // so 45.000 are owed.
  const start_date = new Date(Date.now() - 10 * 3_600_000).toISOString()
  const guard = { name: "Vigilancia", description: "Turno de noche", amount: 45_000, start_date }
  const { id } = await owner<{ id: number }>("POST /fixed-expenses", {
    ...guard,
    period_unit: "hour",
    period_quantity: 8,
  })
  // The wait begins before the navigation, because the highlight may be over by the time goTo
  // returns.
  const ring = page.waitForSelector(`[data-fixed-expense-id="${id}"].highlighted`)
  await shop.goTo(`/dashboard/expenses?tab=fixed&highlight=${id}`)
  await ring
  await sees(page, ".fixed-expense .notice b", "1 corte pendiente", "$ 45.000")
  // The highlight leaves the address once it has been used, so that the notice's mark is not part
  // of the page's lasting route.
  await expect.poll(() => page.url()).toMatch(/expenses\?tab=fixed$/)
  expect(await findBarriers(page, "fixed-expenses")).toEqual([])

  await owner(`PUT /fixed-expenses/${id}`, {
    ...guard,
    name: "Celador",
    period_unit: "hour",
    period_quantity: 8,
  })
  // The change was made through the route, without the page's knowledge; the focus event is what
  // makes the page ask again.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")))
  await sees(page, ".fixed-expense h3", "Celador", "Arriendo")

  await page.click(`[data-fixed-expense-id="${id}"] ::-p-text(Editar)`)
  // An earlier start would create more periods, hence the warning. Choosing the original day again
  // takes it back.
  await fillDay(page, "Fecha de inicio", daysBefore(businessToday(), 9))
  await waitForText(page, "pueden aparecer más, y no se podrán quitar")
  await fillDay(page, "Fecha de inicio", dayOf(new Date(start_date)))
  await expect.poll(() => textOf(page)).not.toContain("no se podrán quitar")
  await fill(page, "Monto", "50000")
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  await sees(page, ".fixed-expense .identity dd", "$ 50.000", "$ 100.000")
  // The form deals in days, yet the start keeps its original hour when the day ends up unchanged.
  // The description, which was not touched, survives the edit too.
  expect(await owner(`GET /fixed-expenses/${id}`)).toMatchObject({
    start_date,
    description: "Turno de noche",
  })

  await page.focus(`[data-fixed-expense-id="${id}"] ::-p-text(Archivar)`)
  await page.keyboard.press("Enter")
  await answerYes(page)
  expect(await dismissMessageBox(page)).toBe("Listo: Gasto fijo archivado.")
  await sees(page, ".fixed-expense h3", "Arriendo")
})
