/*
 * Drives the purchases page by keyboard against canned answers, to check what it shows and asks
 * for when reads fail, terms have passed, data changes or a button is pressed twice. One screen is
 * opened for all tests. Before each of them the answers are put back, the page is reloaded and the
 * record of requests is emptied, so a test may replace an answer without restoring it. An answer
 * replaced in mid-test takes effect at the next read, which the test brings about by a reload, a
 * retry or a broadcast.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import {
  activate,
  dialogCloses,
  fill,
  pick,
  tabTo,
  textOf,
  waitForText,
} from "../../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../../tests/support/drivers/screen.ts"
import { owing, purchaseView } from "../../../tests/support/fixtures/purchase-views.ts"

// What a journey can't bring about: terms that have passed, lists that fail, two presses of one button.

const daysFromNow = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString()
/**
 * Each purchase owes the same 280,402, so expected sums are multiples of it.
 */
const owed = (id: number, supplier_name: string, payment_due_at: string | null) =>
  purchaseView({ id, purchase_number: `COMP-${id}`, supplier_name, payment_due_at, ...owing(280_402) })

const refuse = () => Promise.reject(new Refusal(500, { error: "Error interno" }))
/**
 * One term is still to come, one purchase has none and one term has passed, which covers the three
 * cases of the "Vence" column. Suppliers can't be read unless a test replaces that answer.
 */
const answers = {
  "GET /purchases": [
    owed(3, "Granos", daysFromNow(2)),
    owed(2, "Molino", null),
    owed(1, "Lácteos", daysFromNow(-2)),
  ],
  "GET /suppliers": refuse,
  "GET /cash-sources": { wallets: [{ id: 7, name: "Caja menor", type: "wallet", balance: 900_000 }] },
}

/**
 * Asking for confirmation puts the pending promise's resolver here, so a test decides when, and
 * with what, the question is answered.
 */
let answerQuestion = (_isYes: boolean) => {}
let screen: Awaited<ReturnType<typeof openScreen>>
beforeAll(async () => {
  screen = await openScreen("/dashboard/purchases", {
    answers,
    channels: {
      "config:get-mode": () => "cloud",
      "dialog:confirm": () => new Promise((answer) => (answerQuestion = answer)),
      "purchase:print-settlement": () => ({ success: true }),
    },
  })
})
afterAll(() => screen[Symbol.asyncDispose]())
// The order matters: the reload must find the restored answers, and the record is emptied last so
// that requests made before then aren't counted.
beforeEach(async () => {
  Object.assign(screen.answers, answers)
  await screen.page.reload()
  screen.asked.length = 0
})

/**
 * The rows must be there first, or there would be nothing to select.
 */
const selectAll = async () => {
  await screen.page.waitForSelector("tbody tr[aria-selected]")
  await tabTo(screen.page, "Seleccionar todas las de esta página")
  await screen.page.keyboard.press("Space")
}
const timesAsked = (what: string) => screen.asked.filter((each) => each.what === what).length

test("where purchases have terms, those that have passed can be seen alone", async () => {
  const { seesIn, press } = cashierAt(screen.page)
  const due = "tbody .pill[data-tone]"
  await seesIn(due, ["En 2 días", "Vencida hace 2 días"])
  await activate(screen.page, "Vence")
  // Sorted by due date: two days ago, in two days, and last the purchase without a term.
  await seesIn("tbody td:nth-child(2) .font-semibold", ["COMP-1", "COMP-3", "COMP-2"])
  await tabTo(screen.page, "Por pagar")
  // The arrow moves the segmented control from "Por pagar" to its neighbour, "Vencidas".
  await press("ArrowRight")
  await seesIn(due, ["Vencida hace 2 días"])
  await waitForText(screen.page, "1 compra vencida")
})

test("purchases that could not be read are not said to be none", async () => {
  const { page } = screen
  screen.answers["GET /purchases"] = refuse
  await page.reload()
  await waitForText(page, "No se pudo cargar la lista de compras. Error interno")
  expect(await textOf(page)).not.toMatch(/No hay compras|Saldo por pagar/)
  screen.answers["GET /purchases"] = answers["GET /purchases"]
  await activate(page, "Reintentar")
  await waitForText(page, "COMP-3")
})

test("unread suppliers are not said to have no accounts, and keep neither paper nor report from coming", async () => {
  const { page } = screen
  await selectAll()
  await activate(page, "Liquidación de pagos")
  await waitForText(page, "No se pudieron cargar los datos de los proveedores")
  expect(await textOf(page)).not.toMatch(/no tiene cuentas|Sin NIT/)
  await activate(page, "Imprimir ticket")
  await expect.poll(() => timesAsked("purchase:print-settlement")).toBe(1)
  await page.keyboard.press("Escape")
  await dialogCloses(page)

  await activate(page, "Exportar selección")
  await waitForText(page, "No se pudieron cargar las cuentas de pago.")
  const isOffered = () =>
    page.$$eval(".dialog-foot button", (buttons) => !(buttons.at(-1) as HTMLButtonElement).disabled)
  // With the accounts unread, the dialog's last button stays disabled until payment details are
  // left out.
  expect(await isOffered()).toBe(false)
  await tabTo(page, "Incluir información de pago")
  await page.keyboard.press("Space")
  await expect.poll(isOffered).toBe(true)
})

test("what a supplier is to be paid follows what was paid since it was asked for", async () => {
  const { page } = screen
  // Read again in vain, they would put fresh cards there by themselves.
  screen.answers["GET /suppliers"] = []
  await selectAll()
  await activate(page, "Liquidación de pagos")
  const toPay = () => page.$eval(".dialog input", (field) => (field as HTMLInputElement).value)
  // Three purchases of 280,402 make 841,206.
  await expect.poll(toPay).toBe("$ 841 206")
  // Without COMP-3 two purchases remain, which make 560,804. The amount typed below is one more
  // than that, hence the warning about a single peso.
  screen.answers["GET /purchases"] = answers["GET /purchases"].slice(1)
  // Announces changed purchases on the channel the page listens to, so that it reads them again
  // without a reload.
  await page.evaluate(() => new BroadcastChannel("changes").postMessage(["purchases"]))
  await expect.poll(toPay).toBe("$ 560 804")
  await fill(page, "Monto a pagar", "560805")
  await waitForText(page, "Son $\u00a01 más que el saldo total.")
})

test("a balance of some purchases is not said to be all that is owed", async () => {
  const { page } = screen
  await waitForText(page, "Deuda pendiente con proveedores")
  await fill(page, "Buscar por proveedor", "nadie")
  await cashierAt(page).seesIn(".summary dl > :first-child dd", [
    expect.stringContaining("$ 0 Solo de las compras del listado"),
  ])
})

test("the export begins with every purchase, whatever the page is searched for", async () => {
  const { page } = screen
  await fill(page, "Buscar por proveedor", "molino")
  await cashierAt(page).seesIn("tbody td:nth-child(2) .font-semibold", ["COMP-2"])
  await activate(page, "Exportar")
  // The dialog counts all 3 purchases although the search leaves one row on the page.
  await cashierAt(page).seesIn(".dialog dl > div:first-child", ["Compras 3"])
  await page.keyboard.press("Escape")
  await dialogCloses(page)
})

test("two presses ask one question, and a No pays nothing", async () => {
  const { page } = screen
  screen.answers["GET /purchases"] = answers["GET /purchases"].slice(0, 2)
  await page.reload()
  await selectAll()
  await activate(page, "Abonar a seleccionadas")
  await pick(page, "Caja", "Caja menor")
  await page.keyboard.press("Tab")
  await pick(page, "Caja", "Caja menor")
  await tabTo(page, "Confirmar abonos")
  await page.keyboard.press("Enter")
  await page.keyboard.press("Enter")
  await waitForText(page, "Procesando abonos...")
  await expect.poll(() => timesAsked("dialog:confirm")).toBe(1)
  // Escape while the question is open must not close the payment dialog: its button has to be
  // there again after the No.
  await page.keyboard.press("Escape")
  answerQuestion(false)
  await waitForText(page, "Confirmar abonos")
  expect([timesAsked("dialog:confirm"), timesAsked("POST /purchases/bulk-payments")]).toEqual([1, 0])
})

test("what an account holds is never kept for another day", async () => {
  const { page } = screen
  await selectAll()
  await activate(page, "Abonar a seleccionadas")
  await pick(page, "Caja", "Caja menor")
  // True once a snapshot at least as recent as the last recorded news is stored. Without a
  // snapshot `timestamp` is undefined and the comparison is false. Waiting for this matters, since
  // the check below would pass trivially on storage not yet written.
  const isWritten = () =>
    page.evaluate(() => {
      const { timestamp } = JSON.parse(localStorage.getItem("query-snapshot") ?? "{}")
      return timestamp >= Number(localStorage.getItem("query-snapshot:news-at"))
    })
  await expect.poll(isWritten).toBe(true)
  expect(await page.evaluate(() => localStorage.getItem("query-snapshot"))).not.toContain("Caja menor")
})
