/*
 * Exercises purchase edits against a test database. One group lets something happen to a purchase
 * between reading it and editing it, and expects a refusal only where the change touched what the
 * edit was based on. The last test follows a product that is archived after it was bought, through
 * correction, a refused new purchase and removal.
 */
import { expect, test } from "vitest"
import { EDIT_OUTDATED } from "../../../../common/purchasing/purchase-requests.ts"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { useTestDatabase } from "../../../../tests/support/database.ts"
import { line, openPurchasing } from "../../../../tests/support/fixtures/purchases.ts"

useTestDatabase()
const shop = await openPurchasing()
const { send } = shop

const safe = async () => (await send("POST /wallets", { name: "Caja", initial_balance: 9000 })).id

// Each case gives a label, whether the edit must be refused, and what happens in between. A
// payment or a new invoice number leaves the revision as it was; a receipt, another quantity or
// another freight changes it.
test.each<[string, boolean, (purchase: PurchaseView) => Promise<unknown>]>([
  ["nobody touched", false, async () => {}],
  ["was paid", false, async (purchase) => shop.pay(purchase, 100, await safe())],
  ["got an invoice number", false, (purchase) => shop.edit(purchase, { invoice_number: "FV-1" })],
  ["was received", true, shop.receive],
  [
    "holds less",
    true,
    (purchase) => shop.edit(purchase, { lines: [line(purchase.lines[0]!.product_id, 8, 100)] }),
  ],
  ["has another freight", true, (purchase) => shop.edit(purchase, { lines: [], transport_cost: 45 })],
])("an edit made for a purchase that %s since is refused: %s", async (_, isRefused, change) => {
  const purchase = await shop.buy([line(await shop.catalogue.create(), 10, 100)], {
    transport_cost: 30,
    carrier_id: await shop.addCarrier(),
  })
  await change(purchase)
  // The revision is the one read before the change, as a window left open would send it.
  const mine = { invoice_number: "FV-2", made_for: purchase.revision }
  if (isRefused) {
    expect(await shop.refusedEdit(purchase, mine)).toBe(`409 ${EDIT_OUTDATED}`)
    // An earlier window says nothing of it.
    await shop.edit(purchase, { ...mine, made_for: undefined })
  } else await shop.edit(purchase, mine)
  expect(await shop.read(purchase)).toMatchObject({ invoice_number: "FV-2" })
})

test("a product that was archived since can be corrected and taken off, but not bought anew", async () => {
  const [beer, malt] = [await shop.catalogue.create({ name: "Cerveza" }), await shop.catalogue.create()]
  const purchase = await shop.receive(await shop.buy([line(beer, 10, 150_000), line(malt, 1, 100)]))
  const other = await shop.buy([line(malt, 1, 100)])
  await send("PUT /inventory/archive", { ids: [beer] })

  // 8 at 60,000 and 1 at 100 come to 480,100. Nothing was paid, so the whole total is the balance.
  const corrected = await shop.edit(purchase, { lines: [line(beer, 8, 60_000), line(malt, 1, 100)] })
  expect(corrected).toMatchObject({ total: 480_100, credit: { balance: 480_100 } })
  expect(await shop.catalogue.read(beer)).toMatchObject({ archived: true, stock: 8, cost: 60_000 })
  // The other purchase never held the beer, so its being archived counts here.
  expect(await shop.refusedEdit(other, { lines: [line(beer, 1, 100)] })).toBe(
    '422 El producto "Cerveza" no es un producto simple disponible',
  )
  // Leaving the line out takes its 8 units back out of stock.
  await shop.edit(corrected, { lines: [line(malt, 1, 100)] })
  expect(await shop.catalogue.read(beer)).toMatchObject({ stock: 0 })
})
