/*
 * Walks through the inventory screen with a test database and a cloud started for the test. It
 * records three purchases of one product, makes the first read of the price comparison fail,
 * retries, and then opens one supplier's purchases and the sales history. The steps share one
 * page, so the first dialog is closed before the menu is opened again.
 */
import { expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { activate, textOf, waitForText } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"
import { line, openPurchasing } from "../../../tests/support/fixtures/purchases.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"

useTestDatabase()
const cloud = await startCloud()
const { catalogue, buy, addSupplier } = await openPurchasing()

test("a product's suppliers by price, the purchases from one, and its sales; a failed read says so", async () => {
  const atun = await catalogue.create({ name: "Atún" })
  const [andina, pacifico] = [await addSupplier("Andina"), await addSupplier("Pacífico")]
  const first = await buy([line(atun, 3, 90)], { supplier_id: andina, invoice_number: "F-7" })
  const last = await buy([line(atun, 2, 110)], { supplier_id: andina })
  await buy([line(atun, 1, 100)], { supplier_id: pacifico })

  await using screen = await openScreen("/dashboard/inventory", { cloud })
  const { page } = screen
  const { seesIn, press } = cashierAt(page)
  // The refusal holds until mend() runs, so the error shows first and the retry can succeed. In
  // between, the test makes sure that a failed read does not pass for an empty history.
  const mend = cloud.refuse("GET /inventory/:id/price-comparison", 500)
  await activate(page, "Opciones")
  await press("ArrowDown", "ArrowDown", "Enter")
  await waitForText(page, "No se pudo cargar el historial de compras.")
  expect(await textOf(page)).not.toContain("Sin historial")
  mend()
  await activate(page, "Reintentar")
  // Andina counts with its last price, 110, not the earlier 90: best 100, average (100 + 110) / 2
  // = 105, worst 110.
  await seesIn(".dialog .stats dd", ["$ 100", "$ 105", "$ 110"])
  await seesIn(".price-card-button .cut", ["Pacífico", "Andina"])
  await page.locator("text/Andina").click()
  // The newest purchase comes first; the one without an invoice number reads Remisión.
  await seesIn(".price-history-row td:nth-child(2)", [
    `${last.purchase_number} Remisión`,
    `${first.purchase_number} Factura F-7`,
  ])
  await press("Escape")

  await activate(page, "Opciones")
  await press("ArrowDown", "Enter")
  await waitForText(page, "Este producto no ha sido facturado aún.")
})
