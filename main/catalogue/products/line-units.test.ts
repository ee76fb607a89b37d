import { expect, test } from "vitest"
import { untilBlocked, useTestDatabase } from "../../../tests/support/database.ts"
import { recipeOf } from "../../../tests/support/fixtures/catalogue.ts"
import { line, openPurchasing } from "../../../tests/support/fixtures/purchases.ts"
import { cash, sell, useFreshSeller } from "../../../tests/support/fixtures/sales.ts"
import { cart, item, stockOf } from "../../../tests/support/fixtures/shop.ts"
import { lockRow } from "../../database/row-locks.ts"
import { inTransaction } from "../../database/transaction.ts"
import { editTicket } from "../../sales/corrections/edits.ts"
import { voidTicket } from "../../sales/corrections/voids.ts"
import { processPayment } from "../../sales/payments/collection.ts"
import { createOrder } from "../../sales/tickets/orders.ts"

useTestDatabase()
useFreshSeller()
const { catalogue, send, buy, receive, edit, read } = await openPurchasing()

/** 600 bottles, and a product of its own for the packs of six, which becomes a presentation of them. */
async function addBeer() {
  const beer = await catalogue.create({ stock: 600, cost: 2000 })
  const pack = await catalogue.create({ stock: 50, cost: 12_000 })
  const packaging_id = await catalogue.createPackaging(6, "Sixpack")
  const convert = (base = beer, more = {}) => catalogue.edit(pack, { parent_id: base, packaging_id, ...more })
  /** As a spreadsheet does it whose column "Base" is empty. */
  const makeBase = async () => {
    const { name } = await catalogue.read(pack)
    await send("POST /inventory/bulk", {
      items: [{ name, base_name: "", packaging: { name: "Unidad", value: 1 } }],
    })
  }
  return { beer, pack, convert, makeBase }
}

/** Answers how to charge it. */
async function order(id: number, quantity: number) {
  const request = cart([item(id, quantity)])
  const { invoice_id } = await createOrder(request)
  return () => processPayment({ invoice_id, amount_due: request.total, payments: [cash(request.total)] })
}

test("what was ordered and sold stays as many packs when they become bottles, and when they are packs again", async () => {
  const { beer, pack, convert, makeBase } = await addBeer()
  const charge = await order(pack, 10)
  const { id } = await sell([item(pack, 2)])
  await editTicket(id, cart([item(pack, 5)]))
  await convert()
  await charge()
  expect(await stockOf(beer)).toBe(540)
  await editTicket(id, cart([item(pack, 4)]))
  expect([await stockOf(beer), await stockOf(pack)]).toEqual([546, 0])

  await makeBase()
  await voidTicket(id)
  expect([await stockOf(beer), await stockOf(pack)]).toEqual([546, 4])
})

test("a combo that was sold with packs gives back as many bottles", async () => {
  const { beer, pack, convert } = await addBeer()
  const coal = await catalogue.create({ stock: 10 })
  const barbecue = await catalogue.createCombo([
    [coal, 1],
    [pack, 2],
  ])
  const { id } = await sell([item(barbecue, 3)])
  await catalogue.edit(barbecue, { components: recipeOf([[beer, 12]]) })
  await convert()
  await voidTicket(id)
  expect([await stockOf(beer), await stockOf(coal)]).toEqual([636, 10])
})

test("packs that were bought arrive as bottles at the price of bottles, and are corrected as such", async () => {
  const { beer, pack, convert } = await addBeer()
  const early = await receive(await buy([line(pack, 10, 12_000)]))
  const late = await buy([line(pack, 10, 18_000), line(pack, 5, 36_000, { packaging_value: 2 })])
  await convert()
  const saved = await edit(await read(late))
  expect(saved.lines).toMatchObject([
    { product_id: beer, packaging_name: "Sixpack", packaging_value: 6, unit_qty: 60, unit_price: 3000 },
    { product_id: beer, packaging_name: null, packaging_value: 12, unit_qty: 60, unit_price: 3000 },
  ])
  await receive(saved)
  expect(await catalogue.read(beer)).toMatchObject({ stock: 720, cost: 2166.67 })
  await edit(await read(early), { lines: [line(beer, 9, 12_000, { packaging_value: 6 })] })
  expect(await stockOf(beer)).toBe(714)
})

test("packs that were given to a wrong base are ordered from, and arrive at, the one that they get instead", async () => {
  const { beer, pack, convert, makeBase } = await addBeer()
  const wine = await catalogue.create({ name: "Vino", stock: 100, cost: 30_000 })
  const charge = await order(pack, 10)
  const [first, second] = [await buy([line(pack, 10, 18_000)]), await buy([line(pack, 10, 12_000)])]
  const other = await buy([line(wine, 1, 30_000)])
  await catalogue.edit(pack, { name: "Sixpack" })
  await convert(wine, { name: "Sixpack de vino" })
  await catalogue.edit(wine, { name: "Vino tinto" })
  await catalogue.edit(pack, { name: "Vino" })
  await convert(beer)
  await charge()
  await receive(first)
  expect([await stockOf(beer), await stockOf(pack), await stockOf(wine)]).toEqual([600, 0, 100])

  await makeBase()
  await receive(second)
  await receive(other)
  expect([await stockOf(beer), await stockOf(pack), await stockOf(wine)]).toEqual([600, 10, 101])
  expect(await catalogue.read(wine)).toMatchObject({ cost: 30_000 })
})

test("packs on their way arrive as bottles, also when the presentation has become a combo of them", async () => {
  const { beer, pack, convert } = await addBeer()
  const late = await buy([line(pack, 10, 12_000)])
  await convert()
  await catalogue.edit(pack, { product_type: "COMBO", parent_id: null, components: recipeOf([[beer, 6]]) })
  await receive(late)
  expect(await stockOf(beer)).toBe(660)
})

test("packs that are received while they get another base arrive at that one", async () => {
  const { beer, pack, convert } = await addBeer()
  const wine = await catalogue.create({ stock: 100 })
  const late = await buy([line(pack, 10, 12_000)])
  await convert(wine)
  const underWay: Promise<unknown>[] = []
  await inTransaction(async (tx) => {
    await tx.selectFrom("purchase_lines").select("id").forUpdate().execute()
    underWay.push(convert(beer))
    await untilBlocked(1)
    underWay.push(receive(late))
    await untilBlocked(2)
  })
  await Promise.all(underWay)
  expect([await stockOf(beer), await stockOf(wine)]).toEqual([660, 100])
})

test("a pack gets no other base while a purchase of it is being received", async () => {
  const wine = await catalogue.create({ stock: 100 })
  const { beer, pack, convert } = await addBeer()
  const late = await buy([line(pack, 10, 12_000)])
  await convert(wine)
  const { received } = await inTransaction(async (tx) => {
    await lockRow(tx, "products", wine)
    const received = receive(late)
    await untilBlocked(1)
    expect(await catalogue.refusedEdit(pack, { parent_id: beer })).toContain("Intenta de nuevo")
    return { received }
  })
  await received
  expect([await stockOf(beer), await stockOf(wine)]).toEqual([600, 160])
})
