import { beforeAll, expect, test } from "vitest"
import type { ShopVersions } from "../../../common/treasury/till-data.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { sell } from "../../../tests/support/fixtures/sales.ts"
import { addBank, addCustomer, addProduct, addUser, item } from "../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../database/data-source.ts"
import { setCurrentUser } from "../../identity/acting-user.ts"

useTestDatabase()
const call = await startRestServer()

let bread: number, bank: number, customer: number
beforeAll(async () => {
  setCurrentUser(await addUser())
  bread = await addProduct({ name: "Pan" }, 1000)
  bank = await addBank(0, { available_in_pos: true })
  customer = await addCustomer()
})

const read = async (): Promise<ShopVersions> =>
  (await call("GET /pos-data/versions", { as: OWNER })).reply.payload

/** The parts that are no longer as they were. */
async function changedBy(change: () => Promise<unknown>) {
  const before = await read()
  await change()
  const after = await read()
  return (Object.keys(after) as (keyof ShopVersions)[]).filter((part) => after[part] !== before[part])
}

const send = (signature: `${string} /${string}`, body: object) => async () =>
  expect((await call(signature, { as: OWNER, body })).reply).not.toHaveProperty("error")

test("each change shows in its part of the shop, and in no other", async () => {
  const advance = {
    amount: 50_000,
    description: "Abono",
    destination_type: "cash_register",
    destination_id: 1,
  }
  const account = { name: "Nequi", account_number: "1", account_type: "savings" }
  const changes: [part: string, change: () => Promise<unknown>][] = [
    ["", async () => {}],
    ["stock,registers", () => sell([item(bread, 2)], { customer_id: customer })],
    [
      "catalogue",
      send(`PUT /inventory/${bread}`, { name: "Pan", prices: [{ sale_price: 1200 }], cost: 600 }),
    ],
    ["catalogue", send("PUT /inventory/show-in-pos", { ids: [bread], show_in_pos: false })],
    ["catalogue,stock", send("POST /inventory/quick", { name: "Panela", cost: 2500 })],
    ["customers", send("POST /customers", { name: "Rosa" })],
    ["customers", send(`PATCH /customers/${customer}/archive`, { is_archived: true })],
    ["customers,registers", send(`POST /customers/${customer}/advances`, advance)],
    ["banks", send(`PUT /banks/${bank}`, { ...account, available_in_pos: false })],
    ["settings", send("PUT /app-settings/strict-inventory", { enabled: true })],
    // Whoever repairs a shop by hand remembers no till.
    ["catalogue", () => getDataSource().updateTable("product_prices").set({ sale_price: 1300 }).execute()],
  ]
  expect(
    Object.keys((await call("GET /pos-data/versions?parts=banks,orders", { as: OWNER })).reply.payload),
  ).toEqual(["banks"])
  for (const [parts, change] of changes) expect((await changedBy(change)).join()).toBe(parts)
})

test("what is written first and committed last is not missed", async () => {
  const slow = await getDataSource().startTransaction().execute()
  await slow.updateTable("products").set({ cost: 700 }).where("id", "=", bread).execute()
  expect(await changedBy(() => addProduct())).toEqual(["catalogue", "stock"])
  expect(await changedBy(() => slow.commit().execute())).toEqual(["catalogue"])
})
