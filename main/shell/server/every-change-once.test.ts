import { randomUUID } from "node:crypto"
import { sql } from "kysely"
import { beforeAll, beforeEach, expect, test } from "vitest"
import { fillShop } from "../../../bench/shop/fill-shop.ts"
import { fingerprintShop } from "../../../tests/support/archives.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { line, openPurchasing } from "../../../tests/support/fixtures/purchases.ts"
import { sell } from "../../../tests/support/fixtures/sales.ts"
import {
  addBank,
  addCustomer,
  addProduct,
  addWallet,
  cart,
  item,
} from "../../../tests/support/fixtures/shop.ts"
import { VALID_REQUESTS } from "../../../tests/support/fixtures/valid-requests.ts"
import { startBadNetwork } from "../../../tests/support/stand-ins/bad-network.ts"
import { getDataSource } from "../../database/data-source.ts"
import { type CurrentUser, setCurrentUser } from "../../identity/acting-user.ts"
import { generateToken } from "../../identity/tokens.ts"
import { BACKUP_ENTITIES } from "../../integrations/backup/archive-format.ts"
import { listRoutes } from "../../service-access/rest/resource.ts"
import { MOUNT_TABLE } from "./mount-table.ts"

useTestDatabase()
const server = await startRestServer()
const restarted = await startRestServer()
const network = await startBadNetwork(() => server.url)
const shop = await openPurchasing()
const { send } = shop
let owner: CurrentUser
let password: string

beforeAll(async () => {
  const filled = await fillShop({ products: 10, customers: 5, tickets: 20, today: 5 })
  ;({ owner, password } = filled)
})
// A new password ends the session of whoever is signed in here.
beforeEach(() => setCurrentUser(owner))

/** A route that only answers, or that replaces everything there is. */
const NO_CHANGES = /run-now|\/restore/

const changes = listRoutes(MOUNT_TABLE)
  .filter(
    ({ method, path, route }) => method !== "GET" && route.access !== "public" && !NO_CHANGES.test(path),
  )
  .map(({ method, path }) => `${method} ${path}` as const)

type Prepared = { ids?: (number | string)[]; body?: object }

const employ = async () => {
  const body = {
    name: randomUUID(),
    login_enabled: true,
    username: randomUUID(),
    password: "clave-larga",
    role_id: 1,
  }
  return (await send("POST /employees", body)).id
}
const create =
  (path: string, body: object = {}) =>
  async (): Promise<Prepared> => ({
    ids: [(await send(`POST ${path}` as "POST /", { name: randomUUID(), ...body })).id],
  })
const addAlert = async () => {
  const alert = { alert_type: "INACTIVE_CUSTOMER", payload: '{"message":""}', entity_signature: randomUUID() }
  const row = getDataSource().insertInto("app_alerts").values(alert).returning("id")
  return (await row.executeTakeFirstOrThrow()).id
}
const order = async () => (await send("POST /sales", cart([item(await addProduct())]))).invoice_id

/** What must stand before a route can do its work; where nothing is said, the shop's first rows will do. */
const PREPARED: Partial<Record<(typeof changes)[number], () => Promise<Prepared>>> = {
  "PUT /inventory/archive": async () => ({ body: { ids: [await addProduct()] } }),
  "PUT /employees/:id/cash-register/base": async () => ({ ids: [await employ()] }),
  "POST /employees/:id/cash-register/adjust": async () => ({ ids: [await employ()] }),
  "POST /employees/:id/cash-register/close": async () => {
    const id = await employ()
    await send(`POST /employees/${id}/cash-register/adjust`, { target_balance: 100, reason: "conteo" })
    return { ids: [id], body: { destinationId: await addWallet() } }
  },
  "PUT /roles/:id": create("/roles", { color: "#3b82f6", icon: "", permissions: [] }),
  "DELETE /roles/:id": create("/roles", { color: "#3b82f6", icon: "", permissions: [] }),
  "PUT /banks/:id": async () => ({ ids: [await addBank()], body: { name: randomUUID() } }),
  "PUT /wallets/:id": async () => ({ ids: [await addWallet()], body: { name: randomUUID() } }),
  "POST /wallets/:id/adjustments": async () => ({ ids: [await addWallet(1000)] }),
  "PUT /categories/:id": async () => ({ ...(await create("/categories")()), body: { name: randomUUID() } }),
  "POST /purchases": async () => ({
    body: { supplier_id: await shop.addSupplier(), carrier_id: await shop.addCarrier() },
  }),
  "POST /purchases/bulk-payments": async () => ({
    body: {
      payments: [
        {
          purchase_id: (await shop.owe(500)).id,
          amount: 50,
          source_type: "wallet",
          source_id: await addWallet(900),
        },
      ],
    },
  }),
  "PUT /purchases/:id": async () => {
    const product = await addProduct()
    const { id } = await shop.buy([line(product, 1, 500)])
    return { ids: [id], body: { lines: [line(product, 2, 500)], carrier_id: null, transport_cost: 0 } }
  },
  "PUT /purchases/:id/archive": async () => ({ ids: [(await shop.owe(500)).id] }),
  "PUT /purchases/:id/receive": async () => ({ ids: [(await shop.owe(500)).id] }),
  "POST /purchases/:id/payments": async () => ({
    ids: [(await shop.owe(500)).id],
    body: { source_id: await addWallet(900) },
  }),
  "PUT /carriers/:id/archive": create("/carriers"),
  "POST /carrier-payments": async () => ({
    body: { carrier_credit_id: (await shop.owe(500, 200)).carrier_credit!.id, bank_id: await addBank(900) },
  }),
  "DELETE /sales/:id/payments/:paymentId": async () => {
    const { id, paymentIds } = await sell([item(await addProduct())])
    return { ids: [id, paymentIds[0]!] }
  },
  "POST /sales/:id/void": async () => ({ ids: [(await sell([item(await addProduct())])).id] }),
  "POST /sales/:id/collect": async () => {
    const { id, paymentIds } = await sell([item(await addProduct())])
    await send(`DELETE /sales/${id}/payments/${paymentIds[0]}`)
    return {
      ids: [id],
      body: { payments: [{ payment_method: "CASH", amount_paid: 1000, change_amount: 0 }] },
    }
  },
  "PUT /sales/:id": async () => ({ ids: [await order()], body: cart([item(await addProduct(), 2)]) }),
  "POST /payments": async () => ({ body: { invoice_id: await order(), is_credit: false, credit_amount: 0 } }),
  "POST /credits": async () => {
    const { id } = await sell([item(await addProduct())], { credit: 500, customer_id: await addCustomer() })
    return { body: { invoice_id: id } }
  },
  "POST /fixed-expenses/:id/periods/pay": async () => {
    const start_date = new Date(Date.now() - 3 * 86_400_000).toISOString()
    const body = { name: randomUUID(), amount: 100, period_unit: "day", period_quantity: 1, start_date }
    const { id } = await send("POST /fixed-expenses", body)
    const periods = await send(`GET /fixed-expenses/${id}/periods`)
    return { ids: [id], body: { period_ids: [periods[0].id], amount: 100, source_id: await addBank(900) } }
  },
  "PUT /users/me/password": async () => ({ body: { current_password: password } }),
  "POST /expenses": async () => ({ body: { source_id: await addWallet(900) } }),
  "POST /expenses/:id/void": async () => {
    const body = { amount: 16, description: "x", source_type: "wallet", source_id: await addWallet(900) }
    return { ids: [(await send("POST /expenses", body)).id] }
  },
  "POST /accounts/transfer": async () => ({
    body: { sourceId: await addWallet(900), destinationId: await addBank() },
  }),
  "PUT /app-alerts/:id/read": async () => ({ ids: [await addAlert()] }),
  "PUT /app-alerts/read-all": async () => ({ ids: [await addAlert()] }),
}

/** A file, and rows of which each is a transaction of its own: both count as done at their end. An acceptance only repeats. */
const CLAIMED_APART = ["POST /backup", "POST /inventory/bulk", "POST /agreements/accept"]

/** A crash between the work and its claim would lose one of them. */
async function isClaimedWithItsWork(key: string) {
  const tables = Object.keys(BACKUP_ENTITIES).map(
    (table) =>
      sql`select 1 from ${sql.table(table)} where xmin = (select xmin from request_keys where key = ${key})`,
  )
  const { rows } = await sql`${sql.join(tables, sql` union all `)} limit 1`.execute(getDataSource())
  return rows.length > 0
}

/** Everything that the routes write. */
const readShop = async () => ({ ...(await fingerprintShop()), backups: (await send("GET /backup")).length })

test.each(changes)("%s is done once, however often it arrives", async (signature) => {
  const { ids = [], body } = (await PREPARED[signature]?.()) ?? {}
  const left = ids.values()
  const [method, route] = signature.split(" ") as [string, string]
  const path = route
    .replace(":type", "INACTIVE_CUSTOMER")
    .replace(/:\w+/g, () => String(left.next().value ?? 1))
  const key = randomUUID()
  const headers = {
    authorization: `Bearer ${await generateToken(owner)}`,
    "content-type": "application/json",
    "idempotency-key": `"${key}"`,
  }
  const request = {
    method,
    headers,
    body: JSON.stringify({ ...VALID_REQUESTS[signature as keyof typeof VALID_REQUESTS], ...body }),
  }
  const before = await readShop()

  network.state = "cuts replies"
  await expect(fetch(network.url + path, request)).rejects.toThrow()
  const after = await readShop()
  expect(after).not.toEqual(before)
  if (method === "POST" && !CLAIMED_APART.includes(signature))
    expect(await isClaimedWithItsWork(key)).toBe(true)

  await expect(fetch(network.url + path, request)).rejects.toThrow()
  const repeat = await fetch(server.url + path, request)
  // A file is not kept for a second reader.
  if (signature === "POST /backup") expect(repeat.status).toBe(409)
  else expect([repeat.ok, repeat.headers.get("idempotency-replayed")]).toEqual([true, "true"])
  const late = await fetch(restarted.url + path, request)
  expect(await late.json()).toMatchObject({ payload: { code: "DUPLICATE_OPERATION" } })
  expect(await readShop()).toEqual(after)
})

test("a long answer is not kept for its repeats, which learn that the work is done", async () => {
  const id = await order()
  const as = { user_id: owner.user_id, type: owner.type }
  const write = (letters: number, key: string) =>
    server(`PATCH /sales/${id}/note`, {
      as,
      headers: { "Idempotency-Key": key },
      body: { notes: "a".repeat(letters) },
    })
  for (const [letters, repeat] of [
    [1000, { status: 200 }],
    [200_000, { status: 409, reply: { payload: { code: "DUPLICATE_OPERATION" } } }],
  ] as const) {
    const key = randomUUID()
    expect(await write(letters, key)).toMatchObject({ status: 200 })
    expect(await write(letters, key)).toMatchObject(repeat)
  }
})

test("a key is good for one change: another one under it, or another person's, is refused and not taken for done", async () => {
  const key = randomUUID()
  const [ana, luis] = [owner.user_id, owner.user_id + 1].map((user_id) => ({ user_id, type: owner.type }))
  const send = (path: "carriers" | "categories", name: string, as = ana, to = server) =>
    to(`POST /${path}`, { as, headers: { "Idempotency-Key": key }, body: { name } })
  expect(await send("carriers", "Rayo")).toMatchObject({ status: 201 })
  for (const to of [server, restarted]) {
    expect(await send("carriers", "Veloz", ana, to)).toMatchObject({ status: 422 })
    expect(await send("categories", "Rayo", ana, to)).toMatchObject({ status: 422 })
    expect(await send("carriers", "Rayo", luis, to)).toMatchObject({ status: 422 })
  }
})
