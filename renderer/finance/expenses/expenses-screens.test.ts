import { expect, test } from "vitest"
import { auditBooks } from "../../../tests/support/books.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import {
  activate,
  dialogCloses,
  fill,
  hurry,
  tabTo,
  textOf,
  tryAgain,
  waitForText,
} from "../../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../../tests/support/drivers/screen.ts"
import { profileOf } from "../../../tests/support/fixtures/people.ts"
import { callerAt } from "../../../tests/support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"

useTestDatabase()
const cloud = await startCloud()
const owner = callerAt(cloud, "owner")

/** With two periods of 1.000 due. */
async function addRent() {
  // 60 hours are two and a half daily periods: two have ended, and the third still has twelve
  // hours to go, so no further cut falls due during a test.
  const start_date = new Date(Date.now() - 60 * 3_600_000).toISOString()
  const rent = { name: "Arriendo", amount: 1000, period_unit: "day", period_quantity: 1, start_date }
  return (await owner<{ id: number }>("POST /fixed-expenses", rent)).id
}

test("what could not be read is never shown as nothing, and can be asked for again", async () => {
  const id = await addRent()
  // In the order in which the test meets them, because each recovery lifts the first refusal that
  // is left.
  const reads = [
    "GET /expenses",
    "GET /fixed-expenses",
    `GET /fixed-expenses/${id}`,
    `GET /fixed-expenses/${id}/periods`,
    "GET /cash-sources",
  ] as const
  // Set before the screen opens, so the first read of each route fails. Each call returns the
  // function that ends its refusal.
  const mends = reads.map((read) => cloud.refuse(read, 500))
  await using screen = await openScreen("/dashboard/expenses", { cloud })
  const { page } = screen
  // Waits for the notice, checks that the page does not claim an empty or false result, then lifts
  // one refusal and retries.
  const failsThenRecovers = async (notice: string, untruth: RegExp) => {
    await waitForText(page, notice)
    expect(await textOf(page)).not.toMatch(untruth)
    // Must come before the click, or the retry would be refused as well.
    mends.shift()!()
    await page.locator("button::-p-text(Reintentar)").click()
  }

  // The text runs together, so `gastos$` would be the label "Total en gastos" followed directly by
  // a sum, which must not be there without a list.
  await failsThenRecovers("No se pudo cargar la lista de gastos.", /Sin gastos|gastos\$/)
  await waitForText(page, "Sin gastos registrados")
  await page.locator("text/Fijos").click()
  await failsThenRecovers("No se pudieron cargar los gastos fijos.", /Aún no tienes/)
  await activate(page, "Editar")
  // Without the stored expense there must be nothing to save.
  await failsThenRecovers("No se pudo cargar el gasto fijo", /Guardar/)
  await activate(page, "Cancelar")
  await dialogCloses(page)
  await activate(page, "Historial")
  await failsThenRecovers("No se pudo cargar la lista de cortes.", /aún no tiene cortes/)
  // The history needs two reads, the cuts and the cash sources. Until the second succeeds, the
  // window must not say that the balance is too low.
  await failsThenRecovers("No se pudo cargar la lista de cajas.", /Saldo insuficiente/)
  await cashierAt(page).seesIn(".periods form :is(.source small, .notice)", [
    "Saldo: $ 0",
    "Saldo insuficiente en la caja elegida.",
  ])
})

test("a refused payment keeps the selection; the next is sent once, and waits for the new balances", async () => {
  const id = await addRent()
  await owner("POST /wallets", { name: "Caja Mayor", initial_balance: 5000 })
  await using screen = await openScreen(`/fixed-expense-periods-window?expenseId=${id}`, { cloud })
  const { page } = screen
  const { seesIn, press, sees } = cashierAt(page)
  const PAY = `POST /fixed-expenses/${id}/periods/pay` as const
  // Space takes cut #1 out of the selection, so the 400 typed next go to #2, which keeps 1.000 -
  // 400 = 600 to pay.
  await tabTo(page, "#1 · Vence")
  await press("Space")
  await fill(page, "Monto a pagar", "400")

  const allow = cloud.refuse(PAY, 422, "Saldo insuficiente en la cuenta.")
  await press("Enter")
  await seesIn(".periods footer > *", ["Saldo insuficiente en la cuenta.", "Cancelar", "Pagar"])
  // Still only #2: the refusal has not brought back the first selection.
  await seesIn(".allocation li", ["Corte #2 Parcial · saldo $ 600 +$ 400"])
  allow()

  // Held before paying, so the payment succeeds while the window still has the old balances.
  const newList = cloud.hold(`GET /fixed-expenses/${id}/periods`)
  await press("Enter", "Enter")
  await sees("Pago aplicado: $ 400")
  await newList.arrived
  // Tries to submit in that gap; the button has to stay at "Pagando..." and nothing may be sent.
  await page.$eval(".periods form", (form) => form.requestSubmit())
  await seesIn(".periods footer > .btn", ["Cancelar", "Pagando..."])
  newList.release()
  // The new balances: #1 still owes all of its 1.000, and #2 the 600 left after the payment.
  await seesIn(".allocation b", ["+$ 1.000", "+$ 600"])
  await seesIn(".periods footer > .btn", ["Cancelar", "Pagar desde Caja Mayor"])
  // The late halves of a double Enter and of a double click.
  await press("Enter")
  // `detail: 2` marks the second click of a double click.
  await page.$eval(".periods [type=submit]", (pay) =>
    pay.dispatchEvent(new MouseEvent("click", { detail: 2, bubbles: true, cancelable: true })),
  )
  // What is left of both cuts, 1.000 + 600.
  await seesIn(".periods .hint", ["Saldo: $ 1.600"])
  await page.waitForNetworkIdle()
  // One refused and one accepted; the second Enter, the submit in the gap and the late halves
  // added none.
  expect(screen.asked.filter(({ what }) => what === PAY)).toHaveLength(2)
  expect(await auditBooks()).toEqual({})
})

test("an account is chosen by keys that come before the list of accounts", async () => {
  for (const name of ["Viajes", "Viáticos"]) await owner("POST /wallets", { name, initial_balance: 5000 })
  // Held before the page opens, so the keys below are pressed while there are no accounts yet.
  const accounts = cloud.hold("GET /cash-sources")
  await using screen = await openScreen("/dashboard/expenses", { cloud })
  await activate(screen.page, "Nuevo gasto")
  await tabTo(screen.page, "Medio de pago")
  // The letters lead to "Viajes" and the arrow goes on to the next account, "Viáticos". Ending
  // there shows that the early keys were kept, and in their order.
  await hurry(screen.page, "Enter", ..."viaj", "ArrowDown", "Enter")
  accounts.release()
  await cashierAt(screen.page).seesIn(".source-field .cut[title]", ["Viáticos Disponible: $ 5.000"])
})

test("the question before archiving tells of unpaid cuts, where there are any", async () => {
  const rent = await addRent()
  // Starts in 2999, so no cut has fallen due.
  const light = { name: "Luz", amount: 1000, period_unit: "end_of_month", start_date: "2999-01-01" }
  const { id: later } = await owner<{ id: number }>("POST /fixed-expenses", light)
  // `push` returns the new length, which is never 0, so the handler below records each question
  // and answers No. Nothing gets archived.
  const questions: string[] = []
  await using screen = await openScreen("/dashboard/expenses?tab=fixed", {
    cloud,
    channels: { "dialog:confirm": (question) => questions.push(question) === 0 },
  })
  for (const [index, id] of [rent, later].entries()) {
    await screen.page.locator(`[data-fixed-expense-id="${id}"] ::-p-text(Archivar)`).click()
    // Waits for this question before the next click, so that the answers keep the order of the
    // ids.
    await expect.poll(() => questions).toHaveLength(index + 1)
  }
  // Two cuts of 1.000 each. `\s` also matches a no-break space after the currency sign.
  expect(questions[0]).toMatch(/2 cortes sin pagar por \$\s2\.000/)
  expect(questions[1]).not.toContain("sin pagar")
})

test("cuts that cannot be read again stay in sight, and are paid only once they could", async () => {
  const id = await addRent()
  await owner("POST /wallets", { name: "Reserva", initial_balance: 5000 })
  await using screen = await openScreen(`/fixed-expense-periods-window?expenseId=${id}`, { cloud })
  const { page } = screen
  const { seesIn } = cashierAt(page)
  await seesIn(".periods footer > .btn", ["Cancelar", "Pagar desde Caja Mayor"])

  // Set only after the first read has succeeded: this is about losing a list that was already on
  // screen.
  const allow = cloud.refuse(`GET /fixed-expenses/${id}/periods`, 500, "Sin base de datos")
  // A channel does not deliver to the object that posts, but other channels of that name do hear
  // it, even in the same page. It makes the window read its money data again.
  await page.evaluate(() => new BroadcastChannel("changes").postMessage(["money"]))
  await waitForText(page, "Sin base de datos")
  await seesIn(".period-list b.money", ["$ 1.000", "$ 1.000"])
  // With balances that may be out of date there is no button to pay, only one to close.
  await seesIn(".periods footer > *", ["Cerrar"])
  await tryAgain(page, allow)
  await seesIn(".periods footer > .btn", ["Cancelar", "Pagar desde Caja Mayor"])
})

test("without the right to fixed expenses there are no tabs; a long period draws only the rows in view", async () => {
  const profile = profileOf("administrador")
  // The address asks for the fixed tab, but this one permission does not open it.
  profile.user_profile.permissions = ["canAccessExpenses"]
  // Ids run from 0 and the texts from 1, so the last row is "Fila 5000". The refusal below is set
  // for id 0, the first row.
  const expenses = Array.from({ length: 5000 }, (_, id) => ({
    ...{ id, amount: 10, description: `Fila ${id + 1}`, created_at: "2025-03-10T15:00:00.000Z" },
    ...{ source_type: "bank", source_name: "Davivienda", created_by: "Ana" },
  }))
  const boxes: string[] = []
  await using screen = await openScreen("/dashboard/expenses?tab=fixed", {
    answers: {
      "GET /auth/profile": profile,
      "GET /expenses": { expenses, totalAmount: 50_000, activeCount: 5000 },
      "POST /expenses/0/void": () =>
        Promise.reject(new Refusal(403, "Solo un administrador puede anular un gasto.")),
    },
    channels: {
      "dialog:confirm": () => true,
      "dialog:alert": (message, _, title) => void boxes.push(`${title}: ${message}`),
    },
  })
  const { page } = screen
  await activate(page, "Anular gasto")
  // The server's own words reach the box, under the title given by the table.
  await expect
    .poll(() => boxes)
    .toEqual(["Error al anular gasto: Solo un administrador puede anular un gasto."])
  expect(await textOf(page)).not.toContain("Fijos")
  await page.$eval("main", (main) => main.scrollTo(0, main.scrollHeight))
  await waitForText(page, "Fila 5000")
  // Far fewer than the 5000 rows, even after scrolling to the end.
  expect((await page.$$(".expenses-history li")).length).toBeLessThan(40)
})

test("years of hourly periods add up to the cent, and both lists draw only the rows in view", async () => {
  const start_date = "2020-01-01T05:00:00.000Z"
  // 50.000 times 0,1 is exactly the 5.000 in the bank. Plain floating-point addition drifts (ten
  // times 0.1 gives 0.9999999999999999), and a small excess would make the balance look too low.
  const periods = Array.from({ length: 50_000 }, (_, index) => ({
    ...{ id: index + 1, period_number: index + 1, due_at: start_date, status: "PENDING" },
    ...{ amount: 0.1, paid_amount: 0, balance: 0.1 },
  }))
  await using screen = await openScreen("/fixed-expense-periods-window?expenseId=3", {
    answers: {
      "GET /fixed-expenses/3": { id: 3, name: "Parqueadero", start_date },
      "GET /fixed-expenses/3/periods": periods,
      "GET /cash-sources": { banks: [{ id: 1, type: "bank", name: "Davivienda", balance: "5000.00" }] },
    },
  })
  const { page } = screen
  // The selector also catches notices and takes the button only if enabled, so this list proves
  // that there is no warning and that paying is possible.
  await cashierAt(page).seesIn(".periods :is(.hint, .notice, [type=submit]:enabled)", [
    "Saldo: $ 5.000",
    "Pagar desde Davivienda",
  ])
  await page.$$eval(".period-list, .allocation > section", (lists) => {
    for (const list of lists) list.scrollTo(0, list.scrollHeight)
  })
  await waitForText(page, "#50000 · Vence")
  // The last cut is fully covered too, so the allocation reached the end without running short.
  await waitForText(page, "Corte #50000Quedará pagado")
  expect((await page.$$(".periods li")).length).toBeLessThan(60)
})
