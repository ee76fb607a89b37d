import { beforeAll, expect, test } from "vitest"
import { getDataSource } from "../../../../main/database/data-source.ts"
import { useTestDatabase } from "../../database.ts"
import { line } from "../../fixtures/purchases.ts"
import { addProduct, cart, item } from "../../fixtures/shop.ts"
import { addShopPeople, PASSWORD, tokenOf, USERNAMES } from "../../fixtures/shop-people.ts"
import { callerAt } from "./caller.ts"
import { startCloud } from "./cloud.ts"
import { CUT, stream } from "./event-stream.ts"
import accounts from "./features/accounts.ts"
import profile from "./features/profile.ts"

useTestDatabase()
beforeAll(addShopPeople)
const cloud = await startCloud({ posMode: "lender" })
const [owner, seller, stranger] = [callerAt(cloud, "owner"), callerAt(cloud, "vendedor"), callerAt(cloud)]

test("the profile is the real one with what the cloud adds, and only for a token", async () => {
  cloud.feature(profile).electronicBilling = true
  expect(await seller("GET /auth/profile")).toMatchObject({
    company_profile: {
      primary: { name: "Mercado El Laurel", pos_mode: "lender", electronic_billing_enabled: true },
    },
    user_profile: { name: "Camilo Soto", can_charge_orders: false },
  })
  await expect(stranger("GET /auth/profile")).rejects.toMatchObject({ status: 401 })
  await expect(stranger("GET /banks")).rejects.toMatchObject({ status: 401 })
  expect(await stranger("GET /health/live")).toEqual({ status: "ok" })
})

test("several features wrap one call, and none of them goes on after a refusal", async () => {
  await using own = await startCloud()
  const stored: unknown[] = []
  own.around<object>("POST /sales", async ({ body }, next) => {
    const order = await next()
    stored.push(body.table)
    return { ...order, table: body.table }
  })
  // The wrapper added first is the outermost: this one adds `turn` to the real order, and the one
  // above then adds `table` to that.
  own.around<object>("POST /sales", async (_request, next) => ({ ...(await next()), turn: 1 }))
  const ask = callerAt(own, "owner")
  const order = await ask("POST /sales", { ...cart([item(await addProduct())]), table: 4 })
  expect(order).toMatchObject({ invoice_id: expect.any(Number), table: 4, turn: 1 })
  // The real server refuses this body, `next` throws, and the push after it is never reached. That
  // is why `stored` holds just the 4 of the first order.
  await expect(ask("POST /sales", { table: 5 })).rejects.toMatchObject({ status: 422 })
  expect(stored).toEqual([4])
})

test("a wrapped call keeps the warnings of its reply", async () => {
  await using own = await startCloud()
  own.around<object>("PUT /purchases/:id/receive", async (_request, next) => ({
    ...(await next()),
    added: 1,
  }))
  const base = await addProduct()
  // A child product without packaging, so that receiving the purchase of its parent has something
  // to warn about.
  await addProduct({ parent_id: base })
  const supplier = await owner<{ id: number }>("POST /suppliers", { legal_name: "Granos del Valle" })
  const { id } = await owner<{ id: number }>("POST /purchases", {
    supplier_id: supplier.id,
    lines: [line(base, 1, 700)],
  })
  // A plain `fetch`, because `callerAt` gives only the payload and the warnings stand beside it in
  // the reply.
  const reply = await fetch(`${own.url}/purchases/${id}/receive`, {
    method: "PUT",
    headers: { authorization: `Bearer ${await tokenOf("owner")}`, "content-type": "application/json" },
    body: JSON.stringify({ received_by: "Luis" }),
  })
  expect(await reply.json()).toMatchObject({
    payload: { added: 1 },
    warnings: { skipped_children: [{ reason: "NO_PACKAGING" }] },
  })
})

test("a withdrawn employee is turned away, and from the profile as by the real server", async () => {
  const cashier = callerAt(cloud, "cajero")
  // This first call succeeds and fixes the caller's token, so the refusals below meet a token
  // given out before the withdrawal.
  await cashier("GET /sales")
  await getDataSource()
    .updateTable("employees")
    .set({ login_enabled: false })
    .where("name", "=", "Julián Peña")
    .execute()
  await expect(cashier("GET /auth/profile")).rejects.toMatchObject({ status: 404 })
  for (const read of ["GET /customers", "GET /inventory/image-settings"] as const) {
    await expect(cashier(read)).rejects.toMatchObject({ status: 403 })
  }
})

test("a test can refuse a request, hold it, and take the service away", async () => {
  const accept = cloud.refuse("GET /banks", 503)
  await expect(owner("GET /banks")).rejects.toMatchObject({ status: 503 })
  // Lifts the refusal; without this, later requests for the banks would still get 503.
  accept()

  const { arrived, release } = cloud.hold("POST /wallets")
  const creation = owner("POST /wallets", { name: "Alcancía" })
  await arrived
  expect(JSON.stringify(await owner("GET /wallets"))).not.toContain("Alcancía")
  release()
  await creation

  await cloud.goAway()
  await expect(owner("GET /wallets")).rejects.toThrow("fetch failed")
  await cloud.comeBack()
  expect(JSON.stringify(await owner("GET /wallets"))).toContain("Alcancía")
})

test("a stream delivers what comes before its pause and its cut", async () => {
  // The test holds the stream here until it has read the first event, which proves that the event
  // left before the cut.
  const pause = Promise.withResolvers<void>()
  cloud.route("GET /words", () => stream([{ event: "word", data: "hola" }, pause.promise, CUT]), {
    access: "public",
  })
  const reader = (await fetch(`${cloud.url}/words`)).body!.pipeThrough(new TextDecoderStream()).getReader()
  expect((await reader.read()).value).toBe('event: word\ndata: "hola"\n\n')
  pause.resolve()
  await expect(reader.read()).rejects.toThrow()
})

test("an account is registered once, signs in, and recovers its password by a link that works once", async () => {
  const email = USERNAMES.owner
  const account = { name: "Marcela", lastname: "Ríos", email, password: "otra-clave", company_name: "Laurel" }
  await expect(stranger("POST /auth/register", account)).rejects.toMatchObject({ status: 409 })
  await expect(stranger("POST /auth/check", { email, extra: 1 })).rejects.toMatchObject({ status: 400 })
  expect(await stranger("POST /auth/check", { email })).toEqual({ available: true })
  // The same account that got 409 is taken once it carries `from_offline_migration`, and from then
  // on the email is no longer available.
  await stranger("POST /auth/register", { ...account, from_offline_migration: true })
  expect(await stranger("POST /auth/check", { email })).toEqual({ available: false })

  const signIn = (password: string) => stranger("POST /auth/user", { username: email, password })
  // Registration set another password, so the one that the shop's people start with no longer
  // signs in until the reset brings it back.
  await expect(signIn(PASSWORD)).rejects.toMatchObject({ status: 401 })
  await stranger("POST /auth/forgot-password", { email })
  const reset = { token: cloud.feature(accounts).mails[0]!.token, password: PASSWORD }
  await stranger("POST /auth/reset-password", reset)
  // The very same token and password are sent again, so only the earlier use of the token can
  // explain the 400.
  await expect(stranger("POST /auth/reset-password", reset)).rejects.toMatchObject({ status: 400 })
  expect(await signIn(PASSWORD)).toHaveProperty("access_token")
})
