import { randomBytes } from "node:crypto"
import { beforeAll, expect, test, vi } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { addUser } from "../../../tests/support/fixtures/shop.ts"
import { closeDataSource } from "../../database/data-source.ts"
import type { CurrentUser } from "../../identity/acting-user.ts"

useTestDatabase()
const call = await startRestServer()

let owner: CurrentUser
beforeAll(async () => {
  owner = await addUser("owner")
})

// Random, since the database compresses a text before it indexes it.
const LONG = randomBytes(6000).toString("hex")
const MUTE = { toString: null, valueOf: null }
const PRODUCT = { name: "Pan", cost: 1, stock: 0, prices: [{ sale_price: 2 }] }

test.each<[`${string} /${string}`, object]>([
  ["POST /categories", { name: LONG }],
  ["POST /wallets", { name: LONG }],
  ["POST /employees", { name: "Luis", login_enabled: true, username: LONG, password: "clave" }],
  ["POST /inventory", { ...PRODUCT, sku_code: LONG }],
])("%s refuses a text that no index holds", async (signature, body) => {
  expect(refusalOf(await call(signature, { as: owner, body }))).toBe("400 Un texto es demasiado largo")
})

test.each<[`${string} /${string}`, object]>([
  ["POST /payments", { invoice_id: 1, amount_due: 1, payment_method: "CASH", amount_paid: MUTE }],
  [
    "POST /inventory",
    { ...PRODUCT, product_type: "COMBO", components: [{ component_product_id: 1, quantity: MUTE }] },
  ],
  ["POST /roles", { name: "Raro", permissions: [MUTE] }],
])("%s refuses a value that is neither number nor text", async (signature, body) => {
  expect(refusalOf(await call(signature, { as: owner, body }))).toBe("400 Payload inválido")
})

test("a database that is away is no fault of the request", async () => {
  await closeDataSource()
  vi.stubEnv("DATABASE_URL", "postgresql://tendalix:clave@localhost:1/tendalix")
  const answer = await call("GET /categories", { as: owner })
  await closeDataSource()
  vi.unstubAllEnvs()
  expect(refusalOf(answer)).toMatch(/^503 La base de datos no está disponible/)
  // Of a change it might be done all the same.
  expect(answer.reply).toMatchObject({ payload: { code: "NO_ANSWER" } })
})
