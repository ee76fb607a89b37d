import { expect, test } from "vitest"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { activate, choose, fill, textOf } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../../tests/support/drivers/screen.ts"
import { productRecord } from "../../../tests/support/fixtures/product-records.ts"
import { purchaseView } from "../../../tests/support/fixtures/purchase-views.ts"

// What a real server answers in no test: the cloud's own reads, late replies and refusals.

const packaging = (id: number, name: string, value: number) => ({ id, name, value, is_auto: false })
const rice = productRecord(1, "Arroz", { is_purchasable: true, packaging: packaging(1, "Media caja", 6) })
const supplier = { id: 1, legal_name: "Molinos", accumulated_debt: 0, credit_balance: 0 }

const answers = {
  "GET /inventory": [rice],
  "GET /packagings": [
    packaging(4, "Botella", 1),
    packaging(2, "Caja", 12),
    packaging(1, "Media caja", 6),
    packaging(3, "Paquete", 12),
  ],
  "GET /suppliers": [supplier],
  "GET /suppliers/1": supplier,
  "GET /carriers": [],
  "GET /purchases": [],
  "GET /purchases/by-supplier/1": [],
  "GET /app-settings/show-all-base-products-in-purchases": { enabled: false },
}

test("the last purchase suggests the cost until somebody sets one, and every field takes only what it may", async () => {
  await using screen = await openScreen("/purchase?supplierId=1", {
    channels: { "config:get-mode": () => "cloud" },
    answers: { ...answers, "GET /purchases/last-costs": [] },
  })
  const { page } = screen
  const clerk = cashierAt(page)
  const seesCost = (cost: string) =>
    expect
      .poll(() => page.$eval(".purchase-line .cost", (field) => (field as HTMLInputElement).value))
      .toBe(cost)

  await clerk.isReady()
  await clerk.sees("Arroz")
  await clerk.pick("arroz")
  await seesCost("$ 800")
  screen.answers["GET /purchases/last-costs"] = [
    { product_id: 1, packaging_price: 36_000, packaging_value: 12 },
  ]
  // Another window has recorded a purchase.
  await page.evaluate(() => new BroadcastChannel("changes").postMessage(["purchases"]))
  await seesCost("$ 18 000")
  await choose(page, "Empaque de compra", "caja")
  await seesCost("$ 36 000")
  // The catalogue has it at 800 the half box.
  await clerk.sees("De 1 Caja ×12 (hoy $ 1.600).")
  await choose(page, "Empaque de compra", "botella")
  await clerk.sees("De 1 Botella (hoy $ 133,33).")
  await choose(page, "Empaque de compra", "caja")
  await fill(page, "Costo", "2.000")
  await clerk.sees("Sin IVA y con los descuentos restados")
  await fill(page, "Costo", "36.000")

  await fill(page, "IVA personalizado", "")
  await clerk.type("-190")
  await clerk.seesIn(".purchase-line .stats dd", ["$ 36.000", "$ 6.840", "$ 42.840"])
  await fill(page, "Cantidad", "0")
  await clerk.press("Enter")
  await clerk.seesIn(".dialog .notice", ["La cantidad debe ser mayor a cero"])
  await clerk.press("Escape")
  await clerk.isReady()
  await clerk.seesIn(".cart-line", [])

  await activate(page, "Añadir número de factura")
  await clerk.type("FV-77")
  await page.locator(".purchase .offer").click()
  await clerk.isReady()
  await clerk.sees("Factura N° FV-77")
})

test("a cost that was typed is the same again once a packaging chosen by mistake is put right", async () => {
  await using screen = await openScreen("/purchase?supplierId=1", { answers })
  const { page } = screen
  const clerk = cashierAt(page)
  const sum = (amount: string) => clerk.seesIn(".purchase-line .stats dd", [amount, "$ 0", amount])
  await clerk.isReady()
  await clerk.sees("Arroz")
  await clerk.pick("arroz")
  await fill(page, "Costo", "100.000")
  await choose(page, "Empaque de compra", "unidad")
  await sum("$ 16.666,67")
  await choose(page, "Empaque de compra", "media")
  await sum("$ 100.000")
  // "Sin empaque" has these letters too, and stands first.
  await choose(page, "Empaque de compra", "paq")
  await sum("$ 200.000")
})

test.each([
  ["on its way", "PENDING", "5", false],
  ["received", "RECEIVED", "5", true],
  ["received, at another price only", "RECEIVED", "6,5", false],
] as const)("an edit of a purchase %s says whether stock moves", async (_, status, quantity, isTold) => {
  await using screen = await openScreen("/purchase/9", {
    answers: { ...answers, "GET /purchases/9": purchaseView({ supplier_id: 1, status }) },
  })
  const clerk = cashierAt(screen.page)
  await clerk.sees("Huevos AA x 30")
  await clerk.press("F8", "Enter")
  await fill(screen.page, "Cantidad", quantity)
  await fill(screen.page, "Costo", "15.000")
  await clerk.press("Enter", "F4")
  await clerk.sees("Estás por actualizar")
  expect((await textOf(screen.page)).includes("El stock cambia con las cantidades")).toBe(isTold)
})

test("the code of a presentation leads to the product that is bought", async () => {
  const pack = productRecord(2, "Arroz x 6", { parent_id: 1, bar_code: "7702010001245" })
  await using screen = await openScreen("/purchase?supplierId=1", {
    answers: { ...answers, "GET /inventory": [rice, pack] },
  })
  const clerk = cashierAt(screen.page)
  await clerk.isReady()
  await clerk.sees("Arroz")
  await clerk.scan("7702010001245")
  await clerk.sees("«Arroz x 6» se compra como «Arroz»")
})

test("what has become a presentation since it was entered must be entered as its base", async () => {
  await using screen = await openScreen("/purchase?supplierId=1", { answers })
  const clerk = cashierAt(screen.page)
  await clerk.isReady()
  await clerk.sees("Arroz")
  await clerk.pick("arroz")
  await clerk.press("Enter")
  await clerk.isReady()
  screen.answers["GET /inventory"] = [{ ...rice, parent_id: 2 }]
  await screen.page.evaluate(() => new BroadcastChannel("changes").postMessage(["catalogue"]))
  await clerk.sees("No se encontraron productos")
  await clerk.press("F4")
  await clerk.sees("«Arroz» ya es una presentación")
})

test("a purchase that cannot be read says why, and is never shown as an empty one", async () => {
  await using screen = await openScreen("/purchase/8", {
    answers: {
      ...answers,
      "GET /purchases/8": () => {
        throw new Refusal(404, "Compra no encontrada")
      },
    },
  })
  const clerk = cashierAt(screen.page)
  await clerk.seesIn(".purchase .notice", ["No se pudo cargar la compra. Compra no encontrada Reintentar"])
  await clerk.press("F4")
  expect(await screen.page.$(".dialog")).toBeNull()
})

test("a line whose product has left the catalogue is not said to have cost nothing", async () => {
  await using screen = await openScreen("/purchase/9", {
    answers: { ...answers, "GET /purchases/9": purchaseView({ supplier_id: 1 }) },
  })
  const clerk = cashierAt(screen.page)
  await clerk.sees("Huevos AA x 30")
  await clerk.press("F8", "Enter")
  await clerk.seesIn(".purchase-line .pill", ["Costo reg. —", "Stock —", "Empaque reg. Unidad"])
})

test("Escape first empties the search, and only then asks about the cart", async () => {
  const questions: string[] = []
  await using screen = await openScreen("/purchase?supplierId=1", {
    answers: { ...answers, "GET /purchases/last-costs": [] },
    channels: { "dialog:confirm": (question) => questions.push(question) < 0 },
  })
  const clerk = cashierAt(screen.page)
  await clerk.isReady()
  await clerk.sees("Arroz")
  await clerk.pick("arroz")
  await clerk.isAt("Cantidad")
  await clerk.press("Enter")
  await clerk.isReady()
  await clerk.type("malta")
  await clerk.sees("No se encontraron productos")
  await clerk.press("Escape")
  await clerk.sees("Arroz")
  expect(questions).toEqual([])
  await clerk.press("Escape")
  await expect.poll(() => questions).toEqual([expect.stringContaining("vaciar el carrito")])
})
