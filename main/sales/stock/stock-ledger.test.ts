/*
 * Checks how sales, edits and voids move stock, using the real sale functions against a test
 * database. Products start with a stock of 100 unless a test says otherwise, and the expected
 * figures follow from that. Many tests change a packaging, a parent or a recipe between selling
 * and returning, to prove which version of it the return goes by. The last table calls the single
 * product change directly.
 */
import { expect, test } from "vitest"
import { untilBlocked, useTestDatabase } from "../../../tests/support/database.ts"
import { cash, sell, useFreshSeller } from "../../../tests/support/fixtures/sales.ts"
import { addProduct, cart, item, stockOf } from "../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../database/data-source.ts"
import { setStrictInventoryEnabled } from "../../database/shop/business-settings.ts"
import { inTransaction } from "../../database/transaction.ts"
import { editTicket } from "../corrections/edits.ts"
import { voidTicket } from "../corrections/voids.ts"
import { processPayment } from "../payments/collection.ts"
import { createOrder } from "../tickets/orders.ts"
import { applyStockChangeWithLog } from "./stock-ledger.ts"

useTestDatabase()
useFreshSeller()

/**
 * The random name keeps packagings apart, as tests tell them only by id and value.
 */
async function addPackaging(value: number): Promise<number> {
  const row = { name: crypto.randomUUID(), value, created_by: "Ana" }
  return (
    await getDataSource().insertInto("packagings").values(row).returning("id").executeTakeFirstOrThrow()
  ).id
}
/**
 * Changes how many units a packaging holds after goods were sold in it.
 */
const repack = (id: number, value: number) =>
  getDataSource().updateTable("packagings").set({ value }).where("id", "=", id).execute()

/**
 * The combo itself starts with no stock; what a sale moves is its components.
 */
async function addCombo(recipe: [component: number, quantity: number][]): Promise<number> {
  const id = await addProduct({ product_type: "COMBO", stock: 0 })
  await addRecipe(id, recipe)
  return id
}

const addRecipe = (id: number, recipe: [component: number, quantity: number][]) =>
  getDataSource()
    .insertInto("combo_components")
    .values(
      recipe.map(([component_product_id, quantity]) => ({
        combo_product_id: id,
        component_product_id,
        quantity,
      })),
    )
    .execute()

/**
 * One line of text for each movement, in the order written, so that a test compares reason,
 * direction, quantity and both stocks at once.
 */
const ledgerOf = async (productId: number) =>
  (
    await getDataSource()
      .selectFrom("inventory_movements")
      .selectAll()
      .where("product_id", "=", productId)
      .orderBy("id")
      .execute()
  ).map((row) => `${row.reason} ${row.direction} ${row.quantity}: ${row.stock_before} → ${row.stock_after}`)

test("presentations move their base once; a return goes by the sale's packaging, an addition by today's", async () => {
  const dozen = await addPackaging(12)
  const base = await addProduct()
  const box = await addProduct({ parent_id: base, packaging_id: dozen, stock: 0 })
  const pair = await addProduct({ parent_id: base, packaging_id: await addPackaging(2), stock: 0 })
  // Two boxes of 12, half a unit and one pair of 2 make 26.5, taken from the base in a single
  // movement.
  const { id } = await sell([item(box, 2), item(base, 0.5), item(pair, 1)])
  await repack(dozen, 10)
  // One box fewer. It was sold as 12, so 12 come back although a box holds 10 by now.
  await editTicket(id, cart([item(box, 1), item(base, 0.5), item(pair, 1)]))
  // The box added again is a new one and takes 10, today's value.
  await editTicket(id, cart([item(box, 2), item(base, 0.5), item(pair, 1)]))
  expect(await ledgerOf(base)).toEqual([
    "SALE OUT 26.5: 100 → 73.5",
    "SALE_EDIT_CREDIT IN 12: 73.5 → 85.5",
    "SALE_EDIT_DEBIT OUT 10: 85.5 → 75.5",
  ])
  expect(await stockOf(box)).toBe(0)

  // Still out are 12 + 10 + 0.5 + 2 = 24.5, which takes the base from 75.5 back to 100.
  await voidTicket(id)
  expect(await stockOf(base)).toBe(100)
})

test("a product that becomes a presentation while it is sold is taken from its new base", async () => {
  const [base, product] = [await addProduct(), await addProduct()]
  const { sale } = await inTransaction(async (tx) => {
    await tx.updateTable("products").set({ parent_id: base, stock: 0 }).where("id", "=", product).execute()
    // Started without waiting for it: the sale needs the product row that this transaction has
    // changed and holds.
    const sale = sell([item(product, 2)])
    // Goes on only once the sale is really waiting for the lock; otherwise it might not have begun
    // before the commit.
    await untilBlocked(1)
    // Wrapped in an object on purpose. An async function that returns a bare promise waits for it,
    // and the sale cannot finish until this transaction does, so both would hang.
    return { sale }
  })
  await sale
  // The two units came from the new base, 100 - 2 = 98, and the product stays at the 0 it was
  // given.
  expect([await stockOf(base), await stockOf(product)]).toEqual([98, 0])
})

test("a sale can still be voided when its presentation's base has become a presentation too", async () => {
  const base = await addProduct()
  const { id } = await sell([item(await addProduct({ parent_id: base }))])
  const parent_id = await addProduct()
  // After the sale the base gets a parent of its own, which makes a chain of two steps. The return
  // must still go through.
  await getDataSource().updateTable("products").set({ parent_id }).where("id", "=", base).execute()
  await expect(voidTicket(id)).resolves.toMatchObject({ success: true })
})

test("a combo moves its components, and comes back by the recipe that it was sold with", async () => {
  // The packaging of 500 is there to prove that it does not multiply a recipe's quantities.
  const rice = await addProduct({ packaging_id: await addPackaging(500) })
  const oil = await addProduct()
  const combo = await addCombo([
    [rice, 0.5],
    [oil, 2],
  ])
  const { id } = await sell([item(combo, 3)])
  // Three combos take 3 × 0.5 = 1.5 of rice and 3 × 2 = 6 of oil.
  expect([await stockOf(rice), await stockOf(oil), await stockOf(combo)]).toEqual([98.5, 94, 0])
  // Had the void used this new recipe, 27 of oil would come back and leave 121 instead of 100.
  await getDataSource().updateTable("combo_components").set({ quantity: 9 }).execute()
  await voidTicket(id)
  expect([await stockOf(rice), await stockOf(oil)]).toEqual([100, 100])
})

/**
 * Only the type and recipe change; the product keeps the stock it had as a plain one.
 */
const turnIntoCombo = async (id: number, recipe: [component: number, quantity: number][]) => {
  await getDataSource().updateTable("products").set({ product_type: "COMBO" }).where("id", "=", id).execute()
  await addRecipe(id, recipe)
}

test("an order of what has become a combo since gives back what it took when it was charged", async () => {
  const [gift, salt] = [await addProduct(), await addProduct()]
  const order = cart([item(gift, 2)])
  const { invoice_id } = await createOrder(order)
  // The order was written for a plain product and has taken nothing yet; the change comes before
  // the charge.
  await turnIntoCombo(gift, [[salt, 3]])
  await processPayment({ invoice_id, amount_due: order.total, payments: [cash(order.total)] })
  // Charging uses the recipe of that moment: 2 × 3 = 6 of salt.
  expect(await stockOf(salt)).toBe(94)
  // Changed again after the charge. At 9 for each combo the void would return 18 and leave 112.
  await getDataSource().updateTable("combo_components").set({ quantity: 9 }).execute()
  await voidTicket(invoice_id)
  expect([await stockOf(gift), await stockOf(salt)]).toEqual([100, 100])
})

test("what was sold before it became a combo comes back as itself, also what an edit had added", async () => {
  const [gift, box, salt] = [
    await addProduct(),
    await addProduct({ packaging_id: await addPackaging(6) }),
    await addProduct(),
  ]
  const { id } = await sell([item(gift, 2)])
  await editTicket(id, cart([item(gift, 2), item(box, 2)]))
  // Both lines were sold as plain products, one by the sale and one by the edit, before either
  // became a combo.
  for (const product of [gift, box]) await turnIntoCombo(product, [[salt, 3]])
  await editTicket(id, cart([item(gift, 1), item(box, 2)]))
  // One gift stays sold, 100 - 1, and two boxes of 6, 100 - 12. Salt is untouched, as neither line
  // goes by the new recipe.
  expect([await stockOf(gift), await stockOf(box), await stockOf(salt)]).toEqual([99, 88, 100])
  await voidTicket(id)
  expect([await stockOf(gift), await stockOf(box), await stockOf(salt)]).toEqual([100, 100, 100])
})

test("a line from before recipes were frozen goes by today's", async () => {
  const oil = await addProduct()
  const { id } = await sell([item(await addCombo([[oil, 2]]))])
  // Removes the recipe kept on the line, which leaves the current one as the only source for the
  // return.
  await getDataSource()
    .updateTable("sale_invoice_lines")
    .set({ combo_recipe: null })
    .where("invoice_id", "=", id)
    .execute()
  await voidTicket(id)
  expect(await stockOf(oil)).toBe(100)
})

test("strict inventory refuses the whole sale, but never a return", async () => {
  const [plenty, scarce] = [await addProduct(), await addProduct({ name: "Panela", stock: 5 })]
  // Sold while strict inventory is off, which takes the stock from 5 to -2.
  const { id } = await sell([item(scarce, 7)])
  await setStrictInventoryEnabled(getDataSource(), true)
  // The product with enough stock comes first in the cart, and must still be at 100 afterwards.
  await expect(sell([item(plenty), item(scarce, 2.5)])).rejects.toMatchObject({
    code: "INSUFFICIENT_STOCK",
    message: "Stock insuficiente para Panela: disponible -2, requerido 2.5.",
  })
  // One unit comes back, from -2 to -1. The stock is still below zero, but a return is not held to
  // the strict rule.
  await editTicket(id, cart([item(scarce, 6)]))
  expect([await stockOf(plenty), await stockOf(scarce)]).toEqual([100, -1])
  await setStrictInventoryEnabled(getDataSource(), false)
})

test("what cannot be counted stops the sale", async () => {
  await expect(sell([item(999_999)])).rejects.toThrow(
    "El producto #999999 no existe — no se puede ajustar inventario.",
  )
  const broken = await addPackaging(0)
  // The packaging with value 0 belongs to the base, not to the presentation that is sold.
  const presentation = await addProduct({ parent_id: await addProduct({ packaging_id: broken }) })
  await expect(sell([item(presentation)])).rejects.toThrow(`Packaging ${broken} tiene valor inválido (0).`)
})

// Each row gives the stock, the change, whether to clamp, and either the expected movements or the
// refusal text. An empty list means that no movement was written, as when 0 is clamped to 0 or the
// change rounds to nothing.
test.each([
  [10, -15, true, ["MANUAL_ADJUSTMENT OUT 10: 10 → 0"]],
  [-3, -2, true, ["MANUAL_ADJUSTMENT IN 3: -3 → 0"]],
  [0, -2, true, []],
  [-5, 2, false, ["MANUAL_ADJUSTMENT IN 2: -5 → -3"]],
  [10, 0.00004, false, []],
  [10, -13, false, "disponible 10, intento de descontar 13."],
])("a stock of %d changed by %d, clamping %s", async (stock, delta, clampOnUnderflow, expected) => {
  const productId = await addProduct({ stock })
  const context = {
    reason: "MANUAL_ADJUSTMENT",
    referenceType: "adjustment",
    referenceId: null,
    actor: null,
  } as const
  // Kept as a promise, because the row decides whether it should fail or succeed.
  const change = inTransaction((tx) =>
    applyStockChangeWithLog(tx, { productId, delta, clampOnUnderflow }, context),
  )
  // The ledger is read only after the transaction has ended, since it goes through another
  // connection and would not see uncommitted rows.
  if (typeof expected === "string") await expect(change).rejects.toThrow(expected)
  else expect(await change.then(() => ledgerOf(productId))).toEqual(expected)
})
