/*
 * Drives the purchase window by keyboard in a real page, with the back end replaced by canned
 * answers. All tests share one screen, opened once with a wish for payment in its address; `show`
 * swaps the purchase and reloads, so each reload voices that wish anew. The tests therefore run in
 * order on one page, and what a test puts in `answers` stays there until it is replaced. Requests
 * are checked through the `asked` log.
 */
import { afterAll, beforeAll, expect, test } from "vitest"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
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

// What the viewer makes of purchases that no journey brings about.

const CASH = { id: 1, name: "Caja menor", type: "wallet", balance: 900_000 }
let screen: Awaited<ReturnType<typeof openScreen>>
beforeAll(async () => {
  // `autoOpenPayment=1` stays in the address through each reload: a purchase that owes opens its
  // payment dialog without a click.
  screen = await openScreen("/purchase-ticket-window?purchaseId=9&autoOpenPayment=1", {
    channels: { "dialog:alert": () => true },
    answers: {
      "GET /purchases/9": purchaseView({ credit: null }),
      "GET /cash-sources": { wallets: [CASH] },
    },
  })
})
afterAll(() => screen[Symbol.asyncDispose]())

/**
 * Returns once the summary is on screen, so it suits only purchases that load.
 */
async function show(values: Partial<PurchaseView>) {
  screen.answers["GET /purchases/9"] = purchaseView(values)
  await screen.page.reload()
  await waitForText(screen.page, "Resumen financiero")
  // Emptied after loading, so the log holds just what the test itself sets off. The array is
  // cleared in place and not replaced.
  screen.asked.length = 0
  return screen.page
}

test.each<[string, Partial<PurchaseView>, string, string]>([
  [
    "without a debt",
    { credit: null },
    "Pendiente Pagada $ 280.402 $ 0",
    "Marcar Imprimir Editar Archivar Compartir",
  ],
  [
    "paid",
    { ...owing(280_402, 280_402), status: "RECEIVED" },
    "Recibida Pagada $ 280.402 $ 0",
    "Imprimir Editar Archivar Compartir",
  ],
])(
  "a purchase %s asks for no payment, even where one was wished for",
  async (_, values, standing, offered) => {
    const page = await show(values)
    // `\s` also matches the no-break space that money texts carry, so the expected strings can be
    // typed with plain spaces.
    const read = (selector: string) =>
      page.$$eval(selector, (parts) => parts.map((part) => part.textContent.replace(/\s/g, " ")))
    // Elements come in document order: delivery pill, payment pill, then the sums under "Abonado"
    // and "Saldo".
    expect((await read("header .pill.caps, .money-card dd")).join(" ")).toBe(standing)
    expect((await read(".acts button")).map((label) => label.split(" ")[0]).join(" ")).toBe(offered)
    // The address did ask for a payment, so a missing dialog shows that the balance of zero held
    // it back.
    expect(await page.$(".dialog")).toBeNull()
  },
)

test("Enter on a button does that button's work: leaving the payment pays nothing", async () => {
  const page = await show({})
  // The dialog is already open here. An account is chosen first so that leaving is tried with a
  // form partly filled in.
  await pick(page, "Pagar desde", "Caja menor")
  await activate(page, "Cancelar")
  await dialogCloses(page)
  expect(screen.asked.map(({ what }) => what)).not.toContain("POST /purchases/9/payments")
})

test("Enter on the chosen account pays what was typed, to the cent and never above the balance", async () => {
  // The two amounts lie on either side of this balance: 851.970 is 0,05 too much, and 851.969,50
  // leaves 0,45 owing.
  const page = await show({ total: 851_969.95, invoice_number: "FE-10233", ...owing(851_969.95) })
  await waitForText(page, "Factura FE-10233 · 13 may 2026")
  // Must stand before Enter is pressed, or the payment would have no answer of its own.
  screen.answers["POST /purchases/9/payments"] = purchaseView()
  await fill(page, "Monto del abono", "851.970")
  await waitForText(page, "El monto excede el saldo pendiente")
  await fill(page, "Monto del abono", "851.969,50")
  await pick(page, "Pagar desde", "Caja menor")
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  const paid = screen.asked.find(({ what }) => what === "POST /purchases/9/payments")
  // The typed "851.969,50" must arrive as the number 851969.5, and the account as the type and id
  // of `CASH`.
  expect(paid?.values).toMatchObject([{ amount: 851_969.5, source_type: "wallet", source_id: 1 }])
})

// The payments add up to 400 while the credit has 300 as paid, as after a refund of 100; the
// archive has to name 300.
test("an archive gives back what stands paid, not what an edit has refunded already", async () => {
  const { payments } = owing(280_402, 400)
  const page = await show({ payments, credit: owing(280_402, 300).credit })
  // This purchase still owes, so the payment dialog opens by itself. Escape waits until the focus
  // is inside it, and the way to "Archivar" is free only after it has closed.
  await page.waitForSelector(".dialog:focus-within")
  await page.keyboard.press("Escape")
  await dialogCloses(page)
  await activate(page, "Archivar")
  await waitForText(page, "Se reembolsará $\u00a0300 a la caja")
})

test.each([
  [30_000, true],
  [0, false],
])("a freight of which $ %d stands paid holds its carrier: %s", async (paid_amount, isHeld) => {
  // Both cases carry the same payments and differ only in `paid_amount`, so the lock must follow
  // what stands paid, not the list of payments.
  const { credit, payments } = owing(30_000, 30_000)
  const carrier = { id: 4, name: "Rápido Sur", identification: null, phone: null, email: null }
  const carrier_credit = { ...credit!, carrier_id: 4, total: 30_000, paid_amount, payments }
  const page = await show({
    credit: null,
    carrier_id: 4,
    transport_cost: 30_000,
    carrier,
    carrier_credit,
  } as never)
  screen.answers["GET /carriers"] = [carrier]
  await activate(page, "Transporte")
  await activate(page, "Editar transportista")
  await page.waitForSelector("::-p-aria(Transportista: Rápido Sur)")
  expect(
    await page.$eval("::-p-aria(Transportista: Rápido Sur)", (field) => field.matches(":disabled")),
  ).toBe(isHeld)
})

test("a hurried second Enter on the way to the archive does not archive the purchase", async () => {
  const page = await show({ credit: null, status: "RECEIVED" })
  await tabTo(page, "Archivar")
  await page.keyboard.press("Enter")
  // Sent at once, without waiting for the dialog, to catch a key press that would fall on its
  // confirming button.
  await page.keyboard.press("Enter")
  await waitForText(page, "Forzar archivado sin validar inventario")
  expect(await textOf(page)).not.toContain("Archivando...")
})

test("a purchase that can't be read says why, and is there at the next try", async () => {
  // A function, so the refusal arises only when the purchase is asked for; a promise rejected in
  // advance could count as an unhandled rejection.
  screen.answers["GET /purchases/9"] = () =>
    Promise.reject(new Refusal(404, { error: "Compra no encontrada" }))
  const { page } = screen
  // Reloads by hand, as `show` would wait for a summary that never comes.
  await page.reload()
  await waitForText(page, "No se pudo cargar la compra. Compra no encontrada")
  expect(await textOf(page)).not.toContain("Cargando compra")
  screen.answers["GET /purchases/9"] = purchaseView()
  await activate(page, "Reintentar")
  await waitForText(page, "COMP-0318")
})
