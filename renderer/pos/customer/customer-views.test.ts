import { expect, test } from "vitest"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { activate, pressEnter, tabTo, textOf } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../../tests/support/drivers/screen.ts"
import { catalogueRow } from "../../../tests/support/fixtures/till-rows.ts"

const HISTORY = "GET /customers/4/product-history"
const SALES = "GET /customers/4/sales-history"
const ITEMS = "GET /pos-data/items"
const rice = { productName: "Arroz", quantity: 2, price: 4000, profit: 900, margin: 11, ticketType: "SALE" }
const lines = [{ ...rice, invoiceId: 7, ticketNumber: "V-7", createdAt: "2025-03-10T15:00:00Z" }]
const debt = {
  ...{ id: 7, invoiceNumber: "V-7", createdAt: "2025-03-10T15:00:00Z", paymentType: "CREDITO" },
  ...{ creditStatus: "PENDING", creditTotal: 50_000, creditPaid: 0, creditBalance: 50_000 },
}
const fail = () => {
  throw new Refusal(500, "Base de datos ocupada")
}

test("a history, a catalogue or a ticket that cannot be read says so, and passes for nothing else", async () => {
  await using screen = await openScreen("/customer-purchase-history?customerId=4&canConfigure=1", {
    answers: { [HISTORY]: fail, [ITEMS]: fail },
    channels: { "ticket:get": () => ({ success: false, ticket: null }) },
  })
  const { page, answers } = screen
  const cashier = cashierAt(page)
  await cashier.sees("No se pudo cargar el historial")

  answers[HISTORY] = { lines }
  await activate(page, "Reintentar")
  await cashier.sees("No se pudo cargar el catálogo del POS.")
  await cashier.sees("Arroz")
  expect(await cashier.read(".history-ticket li button")).toEqual([])

  // A window that gets the focus back, as on Tab's way round, reads by itself what failed.
  await tabTo(page, "Reintentar")
  answers[ITEMS] = [catalogueRow(1, "Arroz", [4600])]
  await pressEnter(page)
  await page.waitForSelector(".history-ticket li button:enabled")

  await activate(page, "V-7")
  await cashier.seesIn(".toast.bad", ["No se pudo abrir el ticket."])
})

test("a cashier sees no profit, and a history that may not sell reads no catalogue", async () => {
  await using screen = await openScreen("/customer-purchase-history?customerId=4&customerName=Marta", {
    as: "cajero",
    answers: { [HISTORY]: { lines } },
  })
  const cashier = cashierAt(screen.page)
  await cashier.seesIn(".history-ticket li", ["Arroz Cantidad 2 × Precio unitario $ 4.000 $ 8.000"])
  expect(await cashier.read(".filters button, .history-ticket li button")).toEqual([])
  expect(screen.asked.map(({ what }) => what)).not.toContain(ITEMS)
})

test("a debt that cannot be read is not taken for none", async () => {
  await using screen = await openScreen("/pos", {
    answers: {
      "GET /pos-data/customers": [{ id: 4, name: "Marta Gil", address: "", advance_balance: 0 }],
      [SALES]: fail,
    },
  })
  const { page, answers } = screen
  const cashier = cashierAt(page)
  await cashier.isReady()
  await cashier.chooseCustomer("marta")
  await activate(page, "Deuda sin consultar")
  await cashier.sees("No se pudieron cargar los créditos. Base de datos ocupada")
  expect(await textOf(page)).not.toMatch(/Saldo total|no tiene créditos/)

  answers[SALES] = { invoices: [] }
  await cashier.press("Tab")
  await activate(page, "Reintentar")
  await cashier.sees("Este cliente no tiene créditos pendientes")
  await cashier.seesIn(".customer-card .owes", [])

  // What was read stays in sight when it can't be read again.
  await cashier.press("Escape")
  answers[SALES] = { invoices: [debt] }
  await activate(page, "Actualizar POS")
  await cashier.seesIn(".customer-card .owes", ["Debe $ 50.000"])
  answers[SALES] = fail
  await page.waitForSelector('[aria-label="Actualizar POS"]:not([aria-disabled])')
  await activate(page, "Actualizar POS")
  await activate(page, "Debe")
  await cashier.sees("No se pudieron cargar los créditos. Base de datos ocupada")
  await cashier.seesIn(".credit-entry strong", ["V-7", "$ 50.000"])
})
