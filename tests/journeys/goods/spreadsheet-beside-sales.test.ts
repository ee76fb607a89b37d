/*
 * Exports 500 products to a spreadsheet and imports the same file again while two tills go on
 * selling the first and the last of them. `sell` makes one paid sale and counts it, and the loops
 * in `selling` repeat it until `isOver` is set. The counts then tell how much stock should be
 * left, and every other product must be exactly as it was before.
 */
import { randomUUID } from "node:crypto"
import { expect, test } from "vitest"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { listProducts } from "../../../main/catalogue/products/product-reads.ts"
import { useTestDatabase } from "../../support/database.ts"
import { type Application, useApplication } from "../../support/drivers/application.ts"
import { activate, dismissMessageBox, waitForText } from "../../support/drivers/keyboard.ts"
import { pricesOf } from "../../support/fixtures/catalogue.ts"
import { cart, item, stockOf } from "../../support/fixtures/shop.ts"
import { PATIENCE_MS } from "../../support/patience.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"

useTestDatabase()
const shop = useApplication()
const tills = [1, 2].map(() => useApplication({ server: shop, as: "cajero" }))

/**
 * Packaging alternates between 1 and 6 units, so a sale does not take the same stock from every
 * product.
 */
const PRODUCTS = Array.from({ length: 500 }, (_, row) => ({
  name: `Producto ${row}`,
  stock: 900,
  cost: 600,
  packaging: { name: "Six", value: row % 2 ? 6 : 1 },
  prices: pricesOf(1000),
}))

test("a shop's export comes back while two tills sell, and nothing has changed but what they sold", async () => {
  await callerAt(shop, "owner")("POST /inventory/bulk", { items: PRODUCTS })
  const before = await listProducts()
  // The first to travel and the last one.
  const sold = [before[0]!, before.at(-1)!].map(({ id, stock }) => ({ id, stock, sales: 0 }))
  const sell = async (till: Application, goods: (typeof sold)[number]) => {
    // Order and payment carry a new operation id on each call, so a repeated sale counts as
    // another sale and not as a retry of the last.
    const order = cart([item(goods.id)], { client_operation_id: randomUUID() })
    const { invoice_id } = await till.ask("order:create", order)
    const payment = { payment_method: "CASH", amount_paid: 1000, change_amount: 0 } as const
    const request = { invoice_id: invoice_id!, amount_due: 1000, payments: [payment] }
    const paid = await till.ask("payment:process", { ...request, client_operation_id: randomUUID() })
    expect(paid).toMatchObject({ success: true })
    // Counted only once the payment has succeeded, so `sales` can be trusted to work out the stock
    // below.
    goods.sales++
  }

  const page = await shop.goTo("/dashboard/inventory")
  await activate(page, "Exportar")
  await waitForText(page, "500 productos · el archivo conserva")
  await activate(page, "Exportar")
  const exported = await shop.downloaded(/Inventario .*\.xlsx$/)
  await page.waitForSelector("[role=dialog]", { hidden: true })

  // While the list is edited, while its preview and its question stand, and while it travels.
  await Promise.all(tills.map((till, place) => sell(till, sold[place]!)))
  let isOver = false
  const selling = tills.map(async (till, place) => {
    while (!isOver) await sell(till, sold[place]!)
  })
  try {
    await page.locator("button::-p-text(Importar)").click()
    await (await page.waitForSelector("[role=dialog] input[type=file]"))!.uploadFile(exported)
    await waitForText(page, "500 a actualizar")
    await activate(page, "Importar 500 productos")
    expect(await dismissMessageBox(page)).not.toContain("cambiará")
    await page.waitForSelector("[role=dialog]", { hidden: true, timeout: 3 * PATIENCE_MS })
    // Nothing is updated although the file's stock is older than the shop's: the import must not
    // put the sold units back.
    expect(await dismissMessageBox(page)).toContain("Creados: 0 | Actualizados: 0 | Sin cambios: 500")
  } finally {
    // Ends the loops even when a check above fails, and waits for the sales in progress, so the
    // counts are final when they are read.
    isOver = true
    await Promise.all(selling)
  }

  for (const { id, stock, sales } of sold) {
    // One sale came before the import, so more than two means each till sold at least twice while
    // it was under way.
    expect(sales).toBeGreaterThan(2)
    const value = before.find((product) => product.id === id)!.packaging!.value
    // With packaging of 6, for example, 3 sales leave 900 - 18 = 882.
    expect(await stockOf(id)).toBe(stock - sales * value)
  }
  // Blanks what a sale changes, on both sides of the comparison and for the sold products alone.
  // The other 498 are compared with their `updated_at`, so even an import that rewrote the same
  // values would show.
  const withoutStock = (product: NormalizedProduct) =>
    sold.some(({ id }) => id === product.id)
      ? { ...product, stock: 0, stock_display: 0, updated_at: "" }
      : product
  expect((await listProducts()).map(withoutStock)).toEqual(before.map(withoutStock))
})
