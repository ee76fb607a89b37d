import { readFileSync } from "node:fs"
import { expect, test, vi } from "vitest"
import { fillShop } from "../../../bench/shop/fill-shop.ts"
import { openDataSource } from "../../../main/database/data-source.ts"
import { runWithHttpUser } from "../../../main/identity/acting-user.ts"
import { generateBackup } from "../../../main/integrations/backup/backups.ts"
import { fingerprintShop, unzip } from "../../support/archives.ts"
import { auditBooks } from "../../support/books.ts"
import { useOtherDatabase, useTestDatabase } from "../../support/database.ts"
import { Application } from "../../support/drivers/application.ts"
import { line, openPurchasing } from "../../support/fixtures/purchases.ts"
import { sell } from "../../support/fixtures/sales.ts"
import { addProduct, addUser, item } from "../../support/fixtures/shop.ts"
import { addShopPeople, PASSWORD, USERNAMES } from "../../support/fixtures/shop-people.ts"

useTestDatabase()
const newDatabase = useOtherDatabase({ empty: true })
const { send, buy, pay, receive } = await openPurchasing()

const spend = () =>
  send("POST /expenses", { amount: 10.55, description: "Hielo", source_type: "cash_register" })

/** A shop with rows in every table. */
async function openShop() {
  await addShopPeople()
  const { owner } = await fillShop({ products: 30, customers: 5, tickets: 40, today: 10 })
  const rice = await addProduct({ stock: 100_000 })
  await runWithHttpUser(owner, () => sell([item(rice, 5000)]))
  await spend()
  await send("POST /agreements/accept", { key: "terms", version: 1 })
  const start_date = new Date(Date.now() - 3.5 * 86_400_000).toISOString()
  const rent = { name: "Arriendo", amount: 100, period_unit: "day", period_quantity: 1, start_date }
  await send(`GET /fixed-expenses/${(await send("POST /fixed-expenses", rent)).id}/periods`)
  await send("POST /deliveries", {
    delivery_company_id: (await send("POST /delivery-companies", { name: "Rayo", phones: ["300"] })).id,
    amount: 500,
    payment_method: "cash_register",
    destination_address: "Calle 1",
    recipient_name: "Rosa",
  })
  const { id: wallet } = await send("POST /wallets", { name: "Fuerte", initial_balance: 1000 })
  const { id: returned } = await pay(await buy([line(rice, 1, 100)]), 100, wallet)
  await send(`PUT /purchases/${returned}/archive`, { refund_source_type: "wallet", refund_source_id: wallet })
  expect(Object.entries(await fingerprintShop()).filter(([, sum]) => sum.startsWith("0:"))).toEqual([])
  return { owner, rice }
}

/** The rows of each table, in one order. */
async function rowsOf(archive: Uint8Array) {
  const { "manifest.json": _manifest, ...tables } = await unzip(archive)
  return Object.entries(tables).map(([name, text]) => [
    name,
    (JSON.parse(text) as { id: number }[]).sort((one, other) => one.id - other.id),
  ])
}

test("a disk dies: backups taken in the rush restore into a new installation, and the shop sells on", async () => {
  const { owner, rice } = await openShop()
  const backUp = async () => readFileSync((await generateBackup(owner)).filePath)
  const cashiers = [await addUser(), await addUser(), await addUser()]
  const jobs = [
    ...cashiers.map((cashier) => () => runWithHttpUser(cashier, () => sell([item(rice, 2)]))),
    async () => receive(await buy([line(rice, 3, 333.33)])),
    spend,
  ]
  let isOpen = true
  const rush = Promise.all(
    jobs.map(async (job) => {
      while (isOpen) await job()
    }),
  )
  const inTheRush = [await backUp(), await backUp()]
  isOpen = false
  await rush
  const atClosing = await backUp()
  const closed = await fingerprintShop()
  const sellNext = () => runWithHttpUser(owner, () => sell([item(rice)]))
  const nextSale = await sellNext()

  // Another data folder and token secret, and a database that counts the hours of another place.
  const env = { DATABASE_URL: `${newDatabase}?options=-c%20timezone%3DAsia/Tokyo` }
  await using machine = new Application({ as: "new shop", env })
  await machine.start()
  const newcomer = { name: "Nuevo", lastname: "Dueño", email: "nuevo@tienda.example", password: "otra-clave" }
  await machine.ask("offline:create-owner", { ...newcomer, company_name: "Provisional" })
  vi.stubEnv("DATABASE_URL", newDatabase)
  await openDataSource()

  async function restore(archive: Uint8Array<ArrayBuffer>, username: string, password: string) {
    const signIn = { method: "POST", body: new URLSearchParams({ username, password }) }
    const { payload } = await (await fetch(`${machine.url}/auth/user`, signIn)).json()
    const headers = { authorization: `Bearer ${payload.access_token}`, "content-type": "application/zip" }
    const reply = await fetch(`${machine.url}/backup/restore`, { method: "POST", headers, body: archive })
    expect(await reply.json()).toMatchObject({ success: true, payload: { warnings: [] } })
    expect(await auditBooks()).toEqual({})
    expect(await rowsOf(await backUp())).toEqual(await rowsOf(archive))
  }

  await restore(inTheRush[0]!, newcomer.email, newcomer.password)
  await restore(inTheRush[1]!, USERNAMES.owner, PASSWORD)
  await restore(atClosing, USERNAMES.owner, PASSWORD)
  expect(await fingerprintShop()).toEqual(closed)
  expect((await sellNext()).number).toBe(nextSale.number)
})
