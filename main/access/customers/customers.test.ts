import { describe, expect, onTestFinished, test, vi } from "vitest"
import type { CustomerProductHistory } from "../../../common/access/customers.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { ask } from "../../../tests/support/drivers/bridge.ts"
import { OWNER, refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { addCashier, archiveAccount, balanceOf, cashOf } from "../../../tests/support/fixtures/money.ts"
import { addCustomer, addProduct, addUser, addWallet } from "../../../tests/support/fixtures/shop.ts"
import { addCredit, addLine, addNote, addTicket } from "../../../tests/support/fixtures/sold-tickets.ts"
import { startLanServer } from "../../../tests/support/stand-ins/lan-server.ts"
import { getDataSource } from "../../database/data-source.ts"
import { setCurrentUser } from "../../identity/acting-user.ts"
import { setAppMode, setServerUrl } from "../../service-access/machine/machine-settings.ts"
import { registerCustomerController } from "./customers.channels.ts"

useTestDatabase()
const call = await startRestServer()
registerCustomerController()

const send = (signature: `${string} /${string}`, body?: unknown) => call(signature, { as: OWNER, body })
const read = async (path: string) => (await send(`GET /customers${path}`)).reply.payload

function inZone(zone: string) {
  vi.stubEnv("TZ", zone)
  onTestFinished(() => void vi.unstubAllEnvs())
}

test.each([
  [0, 0, 0],
  [4, 5, 25],
  [3, 1, -67],
  [8, 7, -12],
  [0, 3, 100],
])(
  "%d new customers last month and %d in this one are a change of %d",
  async (previous, recent, evolution) => {
    inZone("America/Bogota")
    await getDataSource().deleteFrom("customers").execute()
    const now = Temporal.Now.zonedDateTimeISO("America/Bogota")
    const first = now.with({ day: 1 }).startOfDay().epochMilliseconds
    for (let n = 0; n < previous; n++)
      await addCustomer({ created_at: new Date(first - 1), is_archived: true })
    for (let n = 0; n < recent; n++) await addCustomer({ created_at: new Date(first) })
    expect(await read("/analytics")).toEqual({
      customers_count: previous + recent,
      new_customers: recent,
      evolution,
    })
  },
)

test("a customer is created, rewritten whole, archived and restored", async () => {
  const created = await send("POST /customers", {
    person_type: "COMPANY",
    name: " Rosa ",
    email: " ",
    phone: " 3 ",
  })
  expect(created.status).toBe(201)
  const { id } = created.reply.payload
  expect(created.reply.payload).toEqual({
    id,
    person_type: "COMPANY",
    name: "Rosa",
    email: null,
    phone: "3",
    doc_number: null,
    address: null,
    balance: 0,
    advance_balance: 0,
    points: 0,
    is_archived: false,
    created_by: "Ana Ruiz",
    created_at: expect.stringMatching(/Z$/),
  })
  await send(`PATCH /customers/${id}/archive`, { is_archived: true })
  await send(`PUT /customers/${id}`, { name: "Rosita", person_type: "company" })
  expect(await read(`/${id}`)).toMatchObject({ person_type: "INDIVIDUAL", phone: null, is_archived: true })
  expect((await read("?include_archived=1"))[0].id).not.toBe(id)
  expect((await read("?include_archived=true"))[0].id).toBe(id)
  await send(`PATCH /customers/${id}/archive`, { is_archived: false })
  expect((await read(""))[0].name).toBe("Rosita")
})

const ADVANCE = { amount: 5, description: "Abono", destination_type: "cash_register" }

test.each([
  ["GET /customers/abc", undefined, "404 Cliente no encontrado"],
  ["POST /customers", { name: " " }, "400 El nombre es obligatorio"],
  ["PUT /customers/999999", { name: "x" }, "404 Cliente no encontrado"],
  ["PATCH /customers/1/archive", { is_archived: "true" }, "400 is_archived debe ser booleano"],
  ["POST /customers/1/advances", { ...ADVANCE, amount: 0.004 }, "400 El monto debe ser mayor a 0"],
  ["POST /customers/1/advances", { ...ADVANCE, description: 7 }, "400 La descripción es obligatoria"],
  ["POST /customers/1/advances", { ...ADVANCE, destination_type: "user" }, "400 destination_type inválido"],
  [
    "POST /customers/1/advances",
    { ...ADVANCE, destination_type: "bank" },
    "400 destination_id es requerido para banco/billetera",
  ],
  ["POST /customers/999999/advances", ADVANCE, "404 Cliente no encontrado"],
  [
    "GET /customers/1/sales-chart?startDate=2025-03-10&endDate=2025-03-01",
    undefined,
    "400 Rango de fechas inválido",
  ],
  ["GET /customers/1/sales-chart?startDate=2999-01-01", undefined, "400 Rango de fechas inválido"],
  ["GET /customers/1/sales-chart?startDate=0002-01-01", undefined, "400 Rango de fechas inválido"],
  ["GET /customers/1/sales-chart?endDate=2025-02-30", undefined, "400 Rango de fechas inválido"],
] as const)("%s with %j is refused", async (signature, body, refusal) => {
  expect(refusalOf(await send(signature, body))).toBe(refusal)
})

test("advances go where they were handed over and are listed newest first", async () => {
  const [ana, id, wallet] = [await addCashier(0), await addCustomer(), await addWallet()]
  const leave = (body: object) =>
    call(`POST /customers/${id}/advances`, { as: ana, body: { ...ADVANCE, ...body } })
  const toWallet = { destination_type: "wallet", destination_id: `${wallet}` }
  await leave({ amount: "50000", destination_id: "ignored" })
  expect(await leave(toWallet)).toMatchObject({
    status: 201,
    reply: {
      payload: { advance: { amount: 5, destination_id: wallet }, customer: { advance_balance: 50_005 } },
    },
  })
  await archiveAccount("wallets", wallet)
  expect(refusalOf(await leave(toWallet))).toBe("404 La cuenta destino está archivada")
  expect([await cashOf(ana), await balanceOf("wallets", wallet)]).toEqual([50_000, 5])
  expect(await read(`/${id}/advances`)).toMatchObject([{ amount: 5 }, { amount: 50_000 }])
})

describe("what a customer has bought", () => {
  test("the history lists orders and sales, and tells which credits are open", async () => {
    const [customer_id, item] = [await addCustomer(), await addProduct()]
    await addCredit(await addTicket(100, 60, { customer_id, sale_number: "VEN-1" }), 100, 30)
    await addCredit(await addTicket(100, 90, { customer_id }), 100, 100)
    await addLine(
      await addTicket(100, 50, { customer_id, ticket_type: "ORDER", ticket_number: "PED-9" }),
      item,
      1,
    )
    await addTicket(999, 0, { customer_id, is_deleted: true })
    expect(await read(`/${customer_id}/sales-history`)).toMatchObject({
      invoices: [
        { invoiceNumber: "PED-9", paymentType: "CONTADO", isPaid: false, productNames: [`Producto ${item}`] },
        { paymentType: "CREDITO", isPaid: true, creditStatus: "PAID", productNames: [] },
        { invoiceNumber: "VEN-1", isPaid: false, creditBalance: 70, creditPaid: 30, creditTotal: 100 },
      ],
      summary: { salesCount: 3, totalSales: 300, totalProfit: 100, totalCost: 200, averageMargin: 33.33 },
    })
  })

  test("the products are those of the twenty latest tickets", async () => {
    const [customer_id, item] = [await addCustomer(), await addProduct()]
    for (let n = 1; n <= 21; n++) await addLine(await addTicket(10, 6, { customer_id }), item, n)
    const { lines }: CustomerProductHistory = await read(`/${customer_id}/product-history`)
    expect(lines.map((line) => line.quantity)).toEqual(Array.from({ length: 20 }, (_, index) => 21 - index))
  })

  test.each([
    ["UTC", "2025-03-11"],
    ["America/Bogota", "2025-03-10"],
  ])("on a machine in %s the chart shows a late sale, net of its notes, on %s", async (zone, date) => {
    inZone(zone)
    const values = { customer_id: await addCustomer(), created_at: "2025-03-11T02:00:00Z" }
    await addNote(await addTicket(500, 300, values), "CREDIT", await addProduct(), 10)
    await addTicket(70, 0, { ...values, ticket_type: "ORDER" })
    const chart = await read(`/${values.customer_id}/sales-chart?endDate=${date}`)
    expect(chart.points).toHaveLength(31)
    expect(chart.points.slice(-2)).toEqual([
      { date: expect.any(String), total: 0, profit: 0, margin: 0 },
      { date, total: 400, profit: 160, margin: 40 },
    ])
  })
})

describe("the channels", () => {
  test("do the work on a server, behind the same rights", async () => {
    setCurrentUser(await addUser("employee"))
    await expect(ask("offline:create-customer", { name: "Pía" })).rejects.toThrow("Sin permisos")
    setCurrentUser(await addUser())
    const { id } = await ask("offline:create-customer", { name: "Pía" })
    await ask("offline:update-customer", id, { name: "Pía Paz" })
    expect(await ask("offline:get-customer", id)).toEqual((await ask("offline:get-customers"))[0])
    expect(await ask("offline:get-customer", 999_999)).toBeNull()
    expect(await ask("offline:get-customer-product-history", id)).toEqual({ success: true, lines: [] })
  })

  test("ask the server on a till", async () => {
    const lan = await startLanServer(({ what }) =>
      what === "GET /customers/7" ? [404, { error: "Cliente no encontrado" }] : [500, { error: "Se cayó" }],
    )
    setAppMode("client")
    setServerUrl(lan.url)
    onTestFinished(() => setAppMode("server"))
    expect(await ask("offline:get-customer", 7)).toBeNull()
    await expect(ask("offline:get-customer", 8)).rejects.toThrow("Se cayó")
    await expect(ask("offline:update-customer", 7, { name: "Pía" })).rejects.toThrow("Se cayó")
    expect(lan.heard.at(-1)).toMatchObject({ what: "PUT /customers/7", body: { name: "Pía" } })
  })
})
