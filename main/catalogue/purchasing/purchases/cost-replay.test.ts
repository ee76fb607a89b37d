import { expect, test } from "vitest"
import { seededChance } from "../../../../bench/shop/chance.ts"
import { untilBlocked, useTestDatabase } from "../../../../tests/support/database.ts"
import { line, openPurchasing } from "../../../../tests/support/fixtures/purchases.ts"
import { sell, useFreshSeller } from "../../../../tests/support/fixtures/sales.ts"
import { addProduct, item, stockOf } from "../../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../../database/data-source.ts"
import { lockRow } from "../../../database/row-locks.ts"
import { inTransaction } from "../../../database/transaction.ts"
import { recordManualCostEditHistory } from "../../products/costs/cost-changes.ts"

useTestDatabase()
useFreshSeller()
const { send, addCarrier, buy, receive, edit, catalogue } = await openPurchasing()

const costOf = async (id: number) => (await catalogue.read(id)).cost
const figuresOf = async (id: number) => [await stockOf(id), await costOf(id)]
const archive = (id: number) => send(`PUT /purchases/${id}/archive`)
const typeCost = (id: number, cost: number) => catalogue.edit(id, { cost, prices: [] })

// Two products live the same weeks. The receipts of one are mistyped, and put right some time later.
// In the eighth a correction takes back goods that later receipts had met.
test.each([1, 2, 3, 4, 5, 6, 8])("nobody sees in a cost what was once mistyped, %i", async (seed) => {
  const chance = seededChance(seed * 7919)
  const start = { stock: chance.pick([0, 40]), cost: chance.pick([0, 1000]) }
  const [slipped, right, other] = [await addProduct(start), await addProduct(start), await addProduct()]
  const carrier_id = await addCarrier()
  const corrections: (() => Promise<unknown>)[] = []

  const freightOf = (transport_cost: number) => ({ transport_cost, carrier_id })
  async function receipt() {
    const [units, price, others, freight] = [
      chance.between(1, 30),
      chance.between(800, 1600),
      chance.between(1, 20),
      chance.pick([0, 5000]),
    ]
    const truth = (product: number) => [line(product, units, price), line(other, others, 500)]
    await receive(await buy(truth(right), freightOf(freight)))
    const [lines, terms] = chance.pick([
      [truth(slipped), freightOf(freight)],
      [truth(slipped), freightOf(freight + 9000)],
      [[line(slipped, units, price * 10), line(other, others, 500)], freightOf(freight)],
      [[line(slipped, units * 4, price), line(other, others, 500)], freightOf(freight)],
      [[line(slipped, units, price), line(other, others * 9, 500)], freightOf(freight)],
    ])
    const purchase = await receive(await buy(lines, terms))
    corrections.push(() => edit(purchase, { lines: truth(slipped), ...freightOf(freight) }))
  }
  const STEPS = {
    receipt,
    async "entered twice"() {
      const { id } = await receive(await buy([line(slipped, 7, 3000)]))
      corrections.push(() => archive(id))
    },
    async "entered for the wrong product"() {
      const purchase = await receive(await buy([line(slipped, 9, 4000), line(other, 1, 500)]))
      corrections.push(() => edit(purchase, { lines: [line(other, 10, 500)] }))
    },
    async sale() {
      const units = Math.floor((await stockOf(right)) / chance.between(1, 3))
      if (units > 0) await sell([item(slipped, units), item(right, units)])
    },
    async correction() {
      await corrections.splice(chance.between(0, corrections.length - 1), 1)[0]?.()
    },
    async hand() {
      if (chance.oneIn(3)) for (const id of [slipped, right]) await typeCost(id, 1200)
    },
  }
  const names = ["receipt", "receipt", "sale", ...Object.keys(STEPS)] as (keyof typeof STEPS)[]
  for (let step = 0; step < 14; step++) await STEPS[chance.pick(names)]()
  for (const correct of corrections) await correct()
  expect(await figuresOf(slipped)).toEqual(await figuresOf(right))
})

test("what a correction adds after a hand typed the cost comes in then, and leaves again without a trace", async () => {
  const product = await addProduct({ cost: 500, stock: 0 })
  const purchase = await receive(await buy([line(product, 10, 500)]))
  await typeCost(product, 900)
  const corrected = await edit(purchase, { lines: [line(product, 20, 950)] })
  expect(await figuresOf(product)).toEqual([20, 925])
  await edit(corrected, { lines: [line(product, 10, 500)] })
  expect(await figuresOf(product)).toEqual([10, 900])
})

test("an imported purchase has no movements: its goods are in the cost already", async () => {
  const product = await addProduct({ cost: 500, stock: 0 })
  const purchase = await receive(await buy([line(product, 10, 500)]))
  await getDataSource().deleteFrom("inventory_movements").where("product_id", "=", product).execute()
  const dearer = await edit(purchase, { lines: [line(product, 10, 900)] })
  expect(await figuresOf(product)).toEqual([10, 500])
  await edit(dearer, { lines: [line(product, 30, 800)] })
  expect(await figuresOf(product)).toEqual([30, 700])
  await archive(purchase.id)
  expect(await figuresOf(product)).toEqual([0, 500])
})

test("a receipt that waited for a hand at the cost came after it", async () => {
  const product = await addProduct({ cost: 500, stock: 10 })
  const purchase = await buy([line(product, 10, 10_000)])
  const { received } = await inTransaction(async (tx) => {
    await lockRow(tx, "products", product)
    const received = receive(purchase)
    await untilBlocked(1)
    await tx.updateTable("products").set({ cost: 900 }).where("id", "=", product).execute()
    await recordManualCostEditHistory(tx, product, 500, 900)
    return { received }
  })
  await edit(await received, { lines: [line(product, 10, 1000)] })
  expect(await costOf(product)).toBe(950)
})
