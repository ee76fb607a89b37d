import { randomUUID } from "node:crypto"
import { expect, test } from "vitest"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { REPEAT_REFUSED } from "../../../../common/refusal-codes.ts"
import { useTestDatabase } from "../../../../tests/support/database.ts"
import { OWNER } from "../../../../tests/support/drivers/rest-server.ts"
import { movementsOf, pricesOf, recipeOf } from "../../../../tests/support/fixtures/catalogue.ts"
import { line, openPurchasing } from "../../../../tests/support/fixtures/purchases.ts"
import { addProduct, stockOf } from "../../../../tests/support/fixtures/shop.ts"
import { addStaff } from "../../../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../../../database/data-source.ts"

useTestDatabase()
const { send, refusal, addCarrier, buy, receive, edit, refusedEdit, catalogue } = await openPurchasing()

const costOf = async (id: number) => (await catalogue.read(id)).cost
const archive = ({ id }: PurchaseView, body?: object) => send(`PUT /purchases/${id}/archive`, body)

/** Two boxes of 12 at 1,000 a unit, sold by the half box too and in a combo of 3 units. */
async function addFamily() {
  const box = await catalogue.createPackaging(12)
  const base = await addProduct({ packaging_id: box, cost: 12_000, stock: 24 })
  const half = await catalogue.create({
    parent_id: base,
    packaging_id: await catalogue.createPackaging(6),
    cost: 6000,
  })
  const combo = await catalogue.createCombo([[base, 3]])
  const boxes = (count: number, price: number, iva_rate = 19) =>
    line(base, count, price, { packaging_value: 12, iva_rate })
  return {
    base,
    half,
    boxes,
    stockUp: async (count: number, price: number) => receive(await buy([boxes(count, price)])),
    figures: async () => [await stockOf(base), await costOf(base), await costOf(half), await costOf(combo)],
  }
}

type Family = Awaited<ReturnType<typeof addFamily>>

// What happens; then the stock, and the costs of the box, the half box and the combo.
test.each<[string, (family: Family) => Promise<unknown>, number[]]>([
  [
    "recorded, edited and archived but never received",
    async ({ boxes }) => archive(await edit(await buy([boxes(2, 1)]), { lines: [boxes(3, 2)] })),
    [24, 12_000, 6000, 3000],
  ],
  ["received", ({ stockUp }) => stockUp(2, 13_200), [48, 12_600, 6300, 3150]],
  [
    "received on two lines",
    async ({ boxes }) => receive(await buy([boxes(1, 12_000), boxes(1, 14_400)])),
    [48, 12_600, 6300, 3150],
  ],
  [
    "received as its presentation",
    async ({ half }) => receive(await buy([line(half, 4, 6600, { packaging_value: 6 })])),
    [48, 12_600, 6300, 3150],
  ],
  [
    "received with a freight that it shares by units",
    async ({ boxes }) =>
      receive(
        await buy([boxes(2, 13_200), line(await addProduct(), 16, 1)], {
          carrier_id: await addCarrier(),
          transport_cost: 4000,
        }),
      ),
    [48, 13_200, 6600, 3300],
  ],
  [
    "received into an oversold stock",
    async ({ base, stockUp }) => {
      await getDataSource().updateTable("products").set({ stock: -4 }).where("id", "=", base).execute()
      await stockUp(2, 13_200)
    },
    [20, 13_200, 6600, 3300],
  ],
  [
    "received at a cost that does not end in cents",
    ({ stockUp }) => stockUp(1, 12_000.02),
    [36, 12_000.01, 6000, 3000],
  ],
  [
    "saved again, twice, after a hand set the cost",
    async ({ base, stockUp }) => {
      const purchase = await stockUp(2, 14_400)
      await catalogue.edit(base, { cost: 13_000 })
      await edit(await edit(purchase), { invoice_number: "F-2" })
    },
    [48, 13_000, 6500, 3250],
  ],
  [
    "a mistyped price corrected",
    async ({ boxes, stockUp }) => edit(await stockUp(2, 132_000), { lines: [boxes(2, 13_200)] }),
    [48, 12_600, 6300, 3150],
  ],
  [
    "received at the old cost, then mistyped, then corrected",
    async ({ base, boxes, stockUp }) => {
      await catalogue.edit(base, { cost: 6000 })
      await edit(await edit(await stockUp(2, 6000), { lines: [boxes(2, 72_000)] }), {
        lines: [boxes(2, 7200)],
      })
    },
    [48, 6600, 3300, 1650],
  ],
  [
    "corrected twice after another receipt moved the cost",
    async ({ boxes, stockUp }) => {
      const first = await stockUp(2, 12_000)
      await stockUp(4, 18_000)
      await edit(await edit(first, { lines: [boxes(2, 11_000)] }), { lines: [boxes(2, 10_000)] })
    },
    [96, 14_500, 7250, 3625],
  ],
  [
    "corrected after more came in at the very cost that it had set",
    async ({ base, boxes, stockUp }) => {
      await catalogue.edit(base, { stock: 0 })
      const first = await stockUp(2, 24_000)
      await stockUp(6, 24_000)
      await edit(first, { lines: [boxes(2, 24_400)] })
    },
    [96, 24_100, 12_050, 6025],
  ],
  [
    "mistyped, and in truth a gift",
    async ({ boxes, stockUp }) =>
      edit(await stockUp(2, 132_000), { lines: [boxes(2, 0), line(await addProduct(), 1, 1)] }),
    [48, 12_000, 6000, 3000],
  ],
  [
    "more of it than was written",
    async ({ boxes, stockUp }) => edit(await stockUp(2, 13_200), { lines: [boxes(4, 13_200)] }),
    [72, 12_800, 6400, 3200],
  ],
  [
    "a freight added with the lines",
    async ({ stockUp }) =>
      edit(await stockUp(2, 13_200), { carrier_id: await addCarrier(), transport_cost: 2400 }),
    [48, 13_200, 6600, 3300],
  ],
  [
    "a freight added alone",
    async ({ stockUp }) =>
      edit(await stockUp(2, 13_200), { lines: [], carrier_id: await addCarrier(), transport_cost: 2400 }),
    [48, 12_600, 6300, 3150],
  ],
  [
    "taken off a purchase that was meant for another product",
    async ({ stockUp }) => edit(await stockUp(2, 132_000), { lines: [line(await addProduct(), 2, 132_000)] }),
    [24, 12_000, 6000, 3000],
  ],
  [
    "taken off its purchase after another receipt moved the cost",
    async ({ stockUp }) => {
      const first = await stockUp(2, 12_000)
      await stockUp(4, 18_000)
      await edit(first, { lines: [line(await addProduct(), 1, 1)] })
    },
    [72, 16_000, 8000, 4000],
  ],
  [
    "archived after an earlier purchase",
    async ({ stockUp }) => {
      await stockUp(2, 12_000)
      await archive(await stockUp(4, 18_000))
    },
    [48, 12_000, 6000, 3000],
  ],
  [
    "archived without an earlier purchase",
    async ({ stockUp }) => archive(await stockUp(2, 13_200)),
    [24, 12_000, 6000, 3000],
  ],
])("%s", async (_, happen, figures) => {
  const family = await addFamily()
  await happen(family)
  expect(await family.figures()).toEqual(figures)
})

test("a receipt leaves its trail once: stock, cost, prices, and one change of a combo of two of its products", async () => {
  const [salt, sugar] = [
    await catalogue.create({ cost: 100, prices: pricesOf(400, 300) }),
    await catalogue.create({ cost: 50 }),
  ]
  const combo = await catalogue.createCombo([
    [salt, 1],
    [sugar, 2],
  ])
  const purchase = await buy([line(sugar, 5, 60), line(salt, 10, 200)])
  const path = `PUT /purchases/${purchase.id}/receive` as const
  expect(await refusal(path, { received_by: " " })).toBe("400 El nombre de quien recibe es obligatorio")
  expect(await refusal(path, { received_by: "Luis", received_at: "ayer" })).toBe(
    "400 Fecha de recepción inválida",
  )

  const body = {
    received_by: " Luis ",
    received_at: "2025-03-10T15:00:00.000Z",
    client_operation_id: randomUUID(),
  }
  const { reply } = await catalogue.call(path, { as: OWNER, body })
  expect(reply.payload).toMatchObject({
    status: "RECEIVED",
    received_by: "Luis",
    received_at: body.received_at,
  })
  expect(reply).not.toHaveProperty("warnings")
  expect(await refusal(path, body)).toBe(`422 ${REPEAT_REFUSED}`)
  expect(await refusal(path, { received_by: "Luis" })).toBe("422 Esta compra ya fue marcada como recibida")

  const description = `Recepción compra ${purchase.purchase_number}`
  expect(await movementsOf(salt)).toEqual([
    { reason: "PURCHASE_RECEIVE", stock_before: 0, stock_after: 10, description },
  ])
  const { prices } = await catalogue.read(salt)
  expect(prices).toMatchObject([
    { sale_price: 400, profit: 200, margin: 50 },
    { sale_price: 300, profit: 100 },
  ])
  const event = { event_type: "RECEIVE", purchase_id: purchase.id }
  expect(await send(`GET /product-prices/${prices[0]!.id}/price-history`)).toMatchObject([
    { ...event, profit_before: 300, profit_after: 200 },
  ])
  expect(await send(`GET /products/${combo}/cost-history`)).toMatchObject([
    { ...event, derived_from: "COMBO", cost_before: 200, cost_after: 320 },
  ])
})

test("a presentation that cannot follow is a warning; a product that has become a combo is a refusal", async () => {
  const base = await addProduct()
  const loose = await addProduct({ name: "Suelto", parent_id: base })
  const { id } = await buy([line(base, 1, 700)])
  const { reply } = await catalogue.call(`PUT /purchases/${id}/receive`, {
    as: OWNER,
    body: { received_by: "Luis" },
  })
  expect(reply.warnings).toEqual({
    skipped_children: [{ id: loose, name: "Suelto", reason: "NO_PACKAGING" }],
  })

  const turned = await catalogue.create({ name: "Media libra" })
  const early = await receive(await buy([line(turned, 1, 2500)]))
  const late = await buy([line(base, 1, 1), line(turned, 1, 1)])
  await catalogue.edit(turned, { product_type: "COMBO", components: recipeOf([[base, 1]]) })
  const unavailable = '422 El producto "Media libra" no es un producto simple disponible'
  expect(await refusal(`PUT /purchases/${late.id}/receive`, { received_by: "Luis" })).toBe(unavailable)
  expect(await refusedEdit(early, { invoice_number: "F-2" })).toBe(unavailable)
  expect(await stockOf(base)).toBe(101)
})

test("goods that are gone leave again only by an owner's force, and then stop at 0", async () => {
  const product = await catalogue.create({ name: "Panela" })
  const purchase = await receive(await buy([line(product, 10, 100)]))
  const { id, purchase_number } = purchase
  await catalogue.edit(product, { stock: 4 })
  const lines = [line(product, 4, 100)]
  expect(await refusedEdit(purchase, { lines })).toBe(
    `422 No se puede editar la compra ${purchase_number}: hay que retirar 6 de "Panela" y en inventario hay 4. El propietario puede activar "Forzar ajuste de inventario" para dejarlo en 0.`,
  )
  expect(await refusal(`PUT /purchases/${id}/archive`)).toBe(
    `422 No se puede archivar la compra ${purchase_number}: hay que retirar 10 de "Panela" y en inventario hay 4. El propietario puede activar "Forzar archivado sin validar inventario" para dejarlo en 0.`,
  )
  const { claims } = await addStaff("Comprador", ["canAccessPurchase"])
  const body = { force_stock_adjustment: true }
  for (const path of [`PUT /purchases/${id}`, `PUT /purchases/${id}/archive`] as const) {
    const { reply } = await catalogue.call(path, { as: claims, body })
    expect(reply.error).toBe("Solo un usuario administrador puede forzar el ajuste de inventario.")
  }

  await edit(purchase, { lines, ...body })
  await archive(purchase, body)
  expect((await movementsOf(product)).slice(2)).toEqual([
    {
      reason: "PURCHASE_EDIT",
      stock_before: 4,
      stock_after: 0,
      description: `Edición compra ${purchase_number}`,
    },
  ])
})

test("a forced correction that is taken back brings no goods, and what comes on top of it does", async () => {
  const product = await catalogue.create()
  const purchase = await receive(await buy([line(product, 10, 100)]))
  await catalogue.edit(product, { stock: 0 })
  const stocks: number[] = []
  for (const units of [1, 1, 10, 12]) {
    await edit(purchase, { lines: [line(product, units, 100)], force_stock_adjustment: units === 1 })
    stocks.push(await stockOf(product))
  }
  expect(stocks).toEqual([0, 0, 0, 2])
})
