/*
 * Checks that a change to a base's cost, packaging or stock reaches its presentations and combos,
 * and that the histories record it. A table of cases builds one family per case, makes a single
 * change and compares the figures of three products. The later tests look at the logged rows, at
 * presentations that cannot follow, and at transactions that meet on the same rows. Two of them
 * call propagateToChildren directly, one for the list of skipped presentations and one to run it
 * inside a transaction of its own.
 */
import { expect, test } from "vitest"
import type { CostHistoryEntry } from "../../../../common/catalogue/product-histories.ts"
import type { ProductPayload } from "../../../../common/catalogue/product-requests.ts"
import { untilBlocked, useTestDatabase } from "../../../../tests/support/database.ts"
import {
  movementsOf,
  openCatalogue,
  pricesOf,
  recipeOf,
} from "../../../../tests/support/fixtures/catalogue.ts"
import { addUser, cart, item } from "../../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../../database/data-source.ts"
import { inTransaction } from "../../../database/transaction.ts"
import { type CurrentUser, runWithHttpUser } from "../../../identity/acting-user.ts"
import { processPayment } from "../../../sales/payments/collection.ts"
import { createOrder } from "../../../sales/tickets/orders.ts"
import { HAND_EDIT } from "./cost-changes.ts"
import { propagateToChildren } from "./cost-propagation.ts"

useTestDatabase()
const { send, refusal, read, create, createCombo, edit, createPackaging } = await openCatalogue()

/** A box of 12 at 12.000 with 30 units left, its half dozen, and a combo of 4 units and a loaf at 500. */
async function addFamily() {
  const [packaging_id, half] = [await createPackaging(12), await createPackaging(6)]
  const base = await create({ cost: 12_000, stock: 30, packaging_id, prices: pricesOf(15_000) })
  const presentation = await create({
    parent_id: base,
    packaging_id: half,
    cost: 6000,
    prices: pricesOf(8000),
  })
  const loaf = await create({ cost: 500, stock: 1000 })
  const combo = await createCombo(
    [
      [base, 4],
      [loaf, 1],
    ],
    { prices: pricesOf(6000) },
  )
  return { base, presentation, combo, loaf }
}
type Family = Awaited<ReturnType<typeof addFamily>>

const costHistoryOf = (id: number): Promise<CostHistoryEntry[]> => send(`GET /products/${id}/cost-history`)

/**
 * Gives one row of the expected tables: cost, profit and margin of the first price level, shown
 * stock, and the origins of the logged changes joined by commas. The last is empty when nothing
 * was logged.
 */
async function figuresOf(id: number) {
  const { cost, prices, stock_display } = await read(id)
  const logged = (await costHistoryOf(id)).map((entry) => entry.derived_from).join()
  return [cost, prices[0]!.profit, prices[0]!.margin, stock_display, logged]
}

/**
 * The row carries the product's present name, by which the import can find it again; without it
 * there would be no code or name to match.
 */
const importRow = async (id: number, row: object) =>
  send("POST /inventory/bulk", { items: [{ name: (await read(id)).name, ...row }] })

/**
 * The base shows 30 / 12 = 2.5 boxes and earns 15,000 - 12,000 = 3000, which is 20% of the price.
 */
const BASE = [12_000, 3000, 20, 2.5, ""]
const PRESENTATION = [6000, 2000, 25, 5, ""]
/**
 * Four units at 12,000 / 12 = 1000 and a loaf at 500 make 4500. The 30 units are enough for 7
 * whole combos.
 */
const COMBO = [4500, 1500, 25, 7, ""]
/**
 * A unit now costs 13,200 / 12 = 1100, so the half dozen costs 6600 and the combo 4400 + 500 =
 * 4900. Only the base's entry is MANUAL; the other two name what they followed.
 */
const DEARER = [
  [13_200, 1800, 12, 2.5, "MANUAL"],
  [6600, 1400, 17.5, 5, "PARENT"],
  [4900, 1100, 18.3333, 7, "COMBO"],
]
/**
 * The box still costs 12,000 but holds 24, so a unit drops to 500: the half dozen costs 3000 and
 * the combo 2000 + 500. The base logs nothing, as its own cost did not move.
 */
const IN_BOXES_OF_24 = [
  [12_000, 3000, 20, 1.25, ""],
  [3000, 5000, 62.5, 5, "PARENT"],
  [2500, 3500, 58.3333, 7, "COMBO"],
]
/**
 * Takes the family later, because its ids exist only once the running case has created it.
 */
const editing = (who: keyof Family, changes: Partial<ProductPayload>) => (family: Family) =>
  edit(family[who], changes)

// Cost, profit, margin, shown stock and cost history of the base, the presentation and the combo.
test.each<[string, (family: Family) => Promise<unknown>, unknown[][]]>([
  ["a tenth of a cent", editing("base", { cost: 12_000.004, prices: [] }), [BASE, PRESENTATION, COMBO]],
  ["a new cost", editing("base", { cost: 13_200, prices: pricesOf(15_000) }), DEARER],
  ["an imported cost", ({ base }) => importRow(base, { cost: 13_200 }), DEARER],
  [
    "another packaging at the same cost",
    async ({ base }) => edit(base, { packaging_id: await createPackaging(24) }),
    IN_BOXES_OF_24,
  ],
  [
    "an imported packaging at the same cost",
    ({ base }) => importRow(base, { packaging: { name: "x12", value: 24 } }),
    IN_BOXES_OF_24,
  ],
  [
    "a new stock",
    editing("base", { stock: 11 }),
    [BASE.with(3, 11 / 12), PRESENTATION.with(3, 1), COMBO.with(3, 2)],
  ],
  [
    "the presentation's own cost",
    editing("presentation", { cost: 7000, prices: [] }),
    [BASE, [7000, 1000, 12.5, 5, ""], COMBO],
  ],
  [
    "another component's cost",
    editing("loaf", { cost: 800 }),
    [BASE, PRESENTATION, [4800, 1200, 20, 7, "COMBO"]],
  ],
  [
    "a new recipe",
    ({ combo, base }) => edit(combo, { components: recipeOf([[base, 3]]) }),
    [BASE, PRESENTATION, [3000, 3000, 50, 10, "MANUAL"]],
  ],
])("a family after %s", async (_, change, expected) => {
  // The change must be finished before the figures are read, or they could still be the old ones.
  const family = await addFamily()
  await change(family)
  const { base, presentation, combo } = family
  expect(await Promise.all([base, presentation, combo].map(figuresOf))).toEqual(expected)
})

test("the histories tell each change, newest first; a hand edit has no price rows", async () => {
  const base = await create({ cost: 0 })
  // With a packaging value of 1 the child costs the same as its base. Its second price of 0 is
  // there for the margin that cannot be worked out.
  const child = await create({ parent_id: base, packaging_value: 1, prices: pricesOf(1500, 0) })
  // The last step is half a cent, which rounds to 1050.01 and so counts as a change, unlike the
  // 0.004 in the table of cases.
  for (const cost of [1000, 1050, 1050.005]) await edit(base, { cost })
  // From 1000 to 1050 is 5%. From 0 there is no percentage, so null is expected rather than a
  // division by zero.
  expect(await costHistoryOf(base)).toMatchObject([
    { cost_before: 1050, cost_after: 1050.005, event_type: "EDIT", purchase_number: null, created_by_id: 1 },
    { cost_before: 1000, cost_after: 1050, change_pct: 5 },
    { cost_before: 0, cost_after: 1000, change_pct: null },
  ])
  const priceHistoryOf = async (id: number, position: number) =>
    send(`GET /product-prices/${(await read(id)).prices[position]!.id}/price-history?limit=2`)
  // The child follows at the rounded 1050.01, leaving 1500 - 1050.01 = 449.99. The older row must
  // point to the child's own cost entry, not to the base's.
  expect(await priceHistoryOf(child, 0)).toMatchObject([
    { profit_after: 449.99 },
    {
      ...{ product_id: child, cost_history_id: (await costHistoryOf(child))[1]!.id, event_type: "EDIT" },
      ...{
        sale_price: 1500,
        profit_before: 500,
        margin_before: 33.3333,
        profit_after: 450,
        margin_after: 30,
      },
    },
  ])
  // At a price of 0 the whole cost is lost, and the margin is given as 0.
  expect((await priceHistoryOf(child, 1))[1]).toMatchObject({ profit_after: -1050, margin_after: 0 })
  expect(await priceHistoryOf(base, 0)).toEqual([])
  expect(await refusal("GET /products/abc/cost-history")).toBe("400 Producto inválido")
  expect(await refusal("GET /product-prices/0/price-history")).toBe("400 Precio inválido")
})

test("a cost of 1 can be corrected to 2.000: the percentages stop at what their columns hold", async () => {
  const base = await create({ cost: 1 })
  const child = await create({ parent_id: base, packaging_value: 1, cost: 1, prices: pricesOf(1.5) })
  await edit(base, { cost: 2000 })
  // The true growth is 1999 / 1 × 100 = 199,900%, beyond the limit.
  expect(await costHistoryOf(base)).toMatchObject([{ change_pct: 99_999.9999 }])
  const [level] = (await read(child)).prices
  // The price level itself keeps the full margin, (1.5 - 2000) / 1.5 × 100; only the history row
  // is cut.
  expect(level!.margin).toBe(-133_233.3333)
  expect(await send(`GET /product-prices/${level!.id}/price-history`)).toMatchObject([
    { margin_after: -99_999.9999 },
  ])
})

test("presentations without a usable packaging keep their cost and are named; archived ones are left", async () => {
  const parent_id = await create()
  const packaging_id = await createPackaging(1)
  // The zero is written straight to the table, so that the packaging exists but cannot be used to
  // work out a cost.
  await getDataSource().updateTable("packagings").set({ value: 0 }).where("id", "=", packaging_id).execute()
  const children = [
    await create({ parent_id, cost: 7 }),
    await create({ parent_id, cost: 7, packaging_id }),
    await create({ parent_id, cost: 7, packaging_value: 2 }),
    await create({ parent_id, cost: 7, packaging_value: 2 }),
  ]
  await send("PUT /inventory/archive", { ids: [children[2]] })
  // The archived child must not be named among the skipped ones either: the match also fails on a
  // surplus entry.
  expect(
    await inTransaction((tx) =>
      propagateToChildren(tx, new Map([[parent_id, { cost: 50, units: 1 }]]), HAND_EDIT),
    ),
  ).toMatchObject([
    { id: children[0], reason: "NO_PACKAGING" },
    { id: children[1], reason: "ZERO_PACKAGING_VALUE" },
  ])
  // Only the last child follows: 2 units at 50 make 100.
  expect((await Promise.all(children.map(read))).map(({ cost }) => cost)).toEqual([7, 7, 7, 100])
})

test("a presentation that gets another base meanwhile is left to that one", async () => {
  const [parent_id, other] = [await create(), await create()]
  const child = await create({ parent_id, packaging_value: 2, cost: 7 })
  const { skipped } = await inTransaction(async (tx) => {
    // Until this transaction commits, others still see the child under its old base, while its row
    // stays locked.
    await tx.updateTable("products").set({ parent_id: other }).where("id", "=", child).execute()
    const costs = new Map([[parent_id, { cost: 50, units: 1 }]])
    const skipped = inTransaction((receipt) => propagateToChildren(receipt, costs, HAND_EDIT))
    // Makes sure the propagation has already picked the child and is waiting for its lock;
    // committing sooner would not test the recheck of the base.
    await untilBlocked(1)
    // Wrapped in an object, because a bare promise returned from an async function is awaited: the
    // outer transaction would wait for the inner one, which waits for its lock.
    return { skipped }
  })
  expect(await skipped).toEqual([])
  expect((await read(child)).cost).toBe(7)
})

async function sell(cashier: CurrentUser, productIds: number[]) {
  const order = cart(productIds.map((id) => item(id)))
  await runWithHttpUser(cashier, async () => {
    const { invoice_id } = await createOrder(order)
    const payments = [{ payment_method: "CASH" as const, amount_paid: order.total }]
    await processPayment({ invoice_id, amount_due: order.total, payments })
  })
}

// The final costs depend on which edit comes last, so the checks compare the products with one
// another instead of with fixed costs. The base's costs are multiples of 120, which keeps the
// shares of a half and a third free of rounding.
test("saves and sales at the same moment lose nothing", async () => {
  const { base, presentation, combo, loaf } = await addFamily()
  await edit(base, { stock: 1000 })
  const cashier = await addUser()
  const rounds = Array.from({ length: 8 }, (_, round) => round + 1)
  await Promise.all(
    rounds.flatMap((round) => [
      sell(cashier, [combo, presentation]),
      edit(base, { cost: 12_000 + round * 120 }),
      edit(loaf, { cost: 500 + round }),
      edit(combo, { description: `Ronda ${round}` }),
    ]),
  )
  const [ofBase, ofPresentation, ofCombo, ofLoaf] = await Promise.all(
    [base, presentation, combo, loaf].map(read),
  )
  // One sale takes 4 units for the combo and 6 for the presentation, so eight take 80 from the
  // base's 1000, and 8 loaves.
  expect([ofBase!.stock, ofLoaf!.stock]).toEqual([920, 992])
  expect(ofPresentation!.cost).toBe(ofBase!.cost / 2)
  expect(ofCombo).toMatchObject({
    cost: ofBase!.cost / 3 + ofLoaf!.cost,
    prices: [{ profit: 6000 - ofCombo!.cost }],
  })
  const history = await costHistoryOf(base)
  const inOrder = history.toSorted((a, b) => a.id - b.id)
  // Each change must start from the cost the previous one left; a lost update would break this
  // chain.
  expect(inOrder.map((entry) => entry.cost_before)).toEqual([
    12_000,
    ...inOrder.slice(0, -1).map((entry) => entry.cost_after),
  ])
  // Order by moment must agree with order by id, which holds because entries are stamped when
  // written, not when their transaction began.
  expect(history).toEqual(inOrder.toReversed())
  // Both lines of a sale draw on the base, yet one movement per sale is expected.
  expect((await movementsOf(base)).filter(({ reason }) => reason === "SALE")).toHaveLength(8)
})
