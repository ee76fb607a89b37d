import { randomUUID } from "node:crypto"
import { sql } from "kysely"
import { beforeAll, describe, expect, test } from "vitest"
import { businessToday } from "../../../common/business-day.ts"
import type { PaymentProcessRequest } from "../../../common/sales/payments.ts"
import type { Tender } from "../../../common/sales/tender.ts"
import { auditBooks } from "../../../tests/support/books.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import {
  addBank,
  addCustomer,
  addProduct,
  addUser,
  cart,
  item,
  stockOf,
} from "../../../tests/support/fixtures/shop.ts"
import { addStaff } from "../../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../../database/data-source.ts"
import { setStrictInventoryEnabled } from "../../database/shop/business-settings.ts"
import { inTransaction } from "../../database/transaction.ts"
import { type CurrentUser, runWithHttpUser } from "../../identity/acting-user.ts"
import { getCashRegisterBalance, getCashRegisterLogs } from "../../treasury/register/cash-register.ts"
import { setCustomerPointsConfig } from "../tickets/customer-points.ts"
import { setPosMarginsConfig } from "../tickets/minimum-margin.ts"
import { createOrder } from "../tickets/orders.ts"
import { parseCart, parsePayment } from "../tickets/sale-requests.ts"
import { processPayment } from "./collection.ts"

useTestDatabase()

let owner: CurrentUser
let cashier: CurrentUser

beforeAll(async () => {
  owner = await addUser("owner")
  cashier = await addUser("employee")
})

const asCashier = <T>(work: () => T) => runWithHttpUser(cashier, work)

/** An order of one product and the request that collects it whole in cash. */
async function order(
  total = 1000,
  extra: { customer_id?: number; product?: number; quantity?: number } = {},
) {
  const product = extra.product ?? (await addProduct())
  const quantity = extra.quantity ?? 1
  const { invoice_id } = await asCashier(() =>
    createOrder(
      cart([item(product, quantity, total / quantity)], {
        customer_id: extra.customer_id,
      }),
    ),
  )
  return {
    invoice_id,
    amount_due: total,
    payments: [{ payment_method: "CASH", amount_paid: total } as Tender],
  }
}

const pay = (request: PaymentProcessRequest, as = cashier) =>
  runWithHttpUser(as, () => processPayment(request))

describe("numbers", () => {
  const series = (type: "ORDER" | "SALE") =>
    getDataSource()
      .selectFrom("ticket_settings")
      .selectAll()
      .where("ticket_type", "=", type)
      .executeTakeFirstOrThrow()
  const next = async () =>
    (await asCashier(async () => createOrder(cart([item(await addProduct())])))).ticket_number

  test("the series steps over what exists, takes back what failed and serves tills at once", async () => {
    expect(await next()).toBe("PED-KVR-1")
    await getDataSource()
      .insertInto("sale_invoices")
      .values(
        ["PED-KVR-12", "PED-KVR-7A", "OTRO-99"].map((ticket_number) => ({
          ticket_type: "ORDER" as const,
          ticket_number,
          total: 0,
          cost: 0,
          profit: 0,
          margin: 0,
        })),
      )
      .execute()
    await expect(asCashier(() => createOrder(cart([item(1)], { customer_id: 999_999 })))).rejects.toThrow()
    const numbers = await Promise.all(Array.from({ length: 8 }, next))
    expect(numbers.toSorted()).toEqual([13, 14, 15, 16, 17, 18, 19, 20].map((number) => `PED-KVR-${number}`))
    expect((await series("ORDER")).current_number).toBe(21)
  })
})

describe("orders", () => {
  test("a repeated order answers with the first one", async () => {
    const request = cart([item(await addProduct())], { client_operation_id: randomUUID() })
    const replies = await Promise.all(Array.from({ length: 10 }, () => asCashier(() => createOrder(request))))
    expect(new Set(replies.map((reply) => JSON.stringify(reply))).size).toBe(1)
  })

  test.each([
    ["without products", { items: [] }, "El pedido no tiene productos"],
    ["with quantity 0", cart([item(1, 0)]), "La cantidad de cada producto debe ser mayor a cero"],
    ["with a text for a total", { ...cart([item(1)]), total: "mil" }, "no es un número"],
  ])("%s are refused", (_, body, message) => {
    expect(() => parseCart(body)).toThrow(message)
  })
})

describe("collecting", () => {
  test("several tenders: money, stock, timeline and reply agree", async () => {
    const bank_id = await addBank()
    const customer_id = await addCustomer({ advance_balance: 5000 })
    const product = await addProduct({ stock: 10 })
    const request = await order(50_000, { customer_id, product, quantity: 4 })
    const before = (await asCashier(getCashRegisterBalance)).balance
    const result = await pay({
      ...request,
      payments: [
        { payment_method: "CASH", amount_paid: 30_000, change_amount: 10_000 },
        { payment_method: "TRANSFER", amount_paid: 15_000.4, bank_id },
        { payment_method: "ADVANCE", amount_paid: 5000 },
      ],
      is_credit: true,
      credit_amount: 9999.6,
    })
    expect(result).toMatchObject({ success: true, sale_number: expect.stringMatching(/^VEN-KVR-\d+$/) })
    expect(result.payment_ids).toHaveLength(3)
    expect((await asCashier(getCashRegisterBalance)).balance).toBe(before + 20_000)
    expect((await asCashier(() => getCashRegisterLogs(3))).map((row) => row.movementType)).toEqual([
      "CASH_CHANGE",
      "CREDIT_PAYMENT",
      "CASH_RECEIVED",
    ])
    expect(await stockOf(product)).toBe(6)
    const db = getDataSource()
    const rows = await Promise.all([
      db.selectFrom("banks").select("balance").where("id", "=", bank_id).execute(),
      db.selectFrom("customers").select("advance_balance").where("id", "=", customer_id).execute(),
      db
        .selectFrom("sale_credits")
        .select(["balance", "status", "due_date"])
        .where("invoice_id", "=", request.invoice_id)
        .execute(),
      db
        .selectFrom("sale_status_history")
        .select(["event_type", "amount"])
        .where("sale_invoice_id", "=", request.invoice_id)
        .orderBy("id")
        .execute(),
    ])
    expect(rows).toEqual([
      [{ balance: 15_000.4 }],
      [{ advance_balance: 0 }],
      [{ balance: 9999.6, status: "PENDING", due_date: businessToday() }],
      [
        { event_type: "CREATED", amount: null },
        { event_type: "COLLECTED", amount: 40_000.4 },
        { event_type: "CREDIT_OPENED", amount: 9999.6 },
      ],
    ])
  })

  test("the credit is what the tenders leave, however parts of a cent were rounded", async () => {
    const request = await order(10.005, { customer_id: await addCustomer() })
    const inCash: Tender = { payment_method: "CASH", amount_paid: 6.6717 }
    await pay({ ...request, payments: [inCash], is_credit: true, credit_amount: 3.3333 })
    expect(await auditBooks()).not.toHaveProperty("what a sale still owes is what its credit says")
  })

  test("a cash tender tells its whole story and keeps the difference", async () => {
    const user = await addUser("employee")
    await pay({ ...(await order(18_500)), payments: [cash(20_000, 1500)] }, user)
    await pay(await order(500), user)
    await runWithHttpUser(user, async () => {
      expect((await getCashRegisterBalance()).balance).toBe(19_000)
      const log = await getCashRegisterLogs()
      expect(log.map((row) => [row.movementType, row.amount, row.affectsBalance])).toEqual([
        ["CASH_PAYMENT", 500, true],
        ["CASH_RECEIVED", 500, false],
        ["CASH_CHANGE", 1500, false],
        ["CASH_PAYMENT", 18_500, true],
        ["CASH_RECEIVED", 20_000, false],
      ])
    })
  })

  test("the same key ten times at once collects once", async () => {
    const request = { ...(await order()), client_operation_id: randomUUID() }
    const before = (await asCashier(getCashRegisterBalance)).balance
    const replies = await Promise.allSettled(Array.from({ length: 10 }, () => pay(request)))
    expect(replies.filter((reply) => reply.status === "fulfilled")).toHaveLength(1)
    for (const reply of replies.filter((reply) => reply.status === "rejected")) {
      expect(reply.reason).toMatchObject({
        code: "DUPLICATE_OPERATION",
        previousResult: { saleNumber: expect.any(String) },
      })
    }
    expect((await asCashier(getCashRegisterBalance)).balance).toBe(before + 1000)
    await expect(pay(await { ...request, client_operation_id: randomUUID() })).rejects.toThrow(
      "Solo se pueden procesar pagos de pedidos (ORDER)",
    )
  })

  const cash = (amount_paid: number, change_amount = 0): Tender => ({
    payment_method: "CASH",
    amount_paid,
    change_amount,
  })
  test.each<[string, Partial<PaymentProcessRequest>, string]>([
    ["nothing paid", { payments: [] }, "Debe registrarse al menos un pago"],
    [
      "two cents short",
      { payments: [cash(999.98)] },
      "La suma de los pagos no cuadra con el monto del ticket",
    ],
    ["change above the cash", { payments: [cash(10, 20)] }, "El vuelto no puede exceder el monto entregado"],
    [
      "a transfer to no bank",
      { payments: [{ payment_method: "TRANSFER", amount_paid: 1000 }] },
      "El pago por transferencia requiere un banco receptor",
    ],
    [
      "a tender that is a credit",
      { payments: [{ payment_method: "CREDIT", amount_paid: 1000 }] },
      "El método de pago no es válido",
    ],
    [
      "a credit below zero",
      { payments: [cash(2000)], is_credit: true, credit_amount: -1000 },
      "El monto del crédito no puede ser negativo",
    ],
    [
      "a credit for nobody",
      { payments: [], is_credit: true, credit_amount: 1000 },
      "No se puede registrar crédito sin un cliente asignado a la factura",
    ],
    [
      "an advance of nobody",
      { payments: [{ payment_method: "ADVANCE", amount_paid: 1000 }] },
      "El pago con anticipo requiere un cliente asignado a la factura",
    ],
    ["another total", { amount_due: 900, payments: [cash(900)] }, "El monto del ticket no coincide"],
  ])("%s is refused and changes nothing", async (_, change, message) => {
    const request = await order()
    await expect(pay({ ...request, ...change })).rejects.toThrow(message)
    expect(await pay(request)).toMatchObject({ success: true })
  })

  test("owners may go below the margin and the stock, cashiers may not", async () => {
    const db = getDataSource()
    await setStrictInventoryEnabled(db, true)
    await inTransaction((tx) => setPosMarginsConfig(tx, { enabled: true, margins: [41] }))
    const request = await order(1000, { product: await addProduct({ stock: 0 }) })
    await expect(pay({ ...request, override_margin: true })).rejects.toMatchObject({
      code: "MINIMUM_MARGIN",
      message: "El margen de la venta (40.00%) está por debajo del mínimo permitido (41%).",
    })
    // Beside the price the margin would tell the cost.
    const { claims } = await addStaff("Sin ganancias", ["canAccessPOS", "canViewAllSales"])
    const unprivileged = { ...cashier, ...claims, account: "employee" } as const
    await expect(pay(request, unprivileged)).rejects.toThrow(
      "El margen de la venta está por debajo del mínimo permitido (41%).",
    )
    await expect(pay({ ...request, override_margin: true }, owner)).rejects.toMatchObject({
      code: "INSUFFICIENT_STOCK",
    })
    const all = { ...request, override_margin: true, override_stock: true }
    expect(await pay(all, owner)).toMatchObject({ success: true })
    await setStrictInventoryEnabled(db, false)
    await inTransaction((tx) => setPosMarginsConfig(tx, { enabled: false, margins: [] }))
  })

  test("points follow what was paid at once", async () => {
    await inTransaction((tx) => setCustomerPointsConfig(tx, { enabled: true, pesoBase: 1000, perBase: 1 }))
    const customer_id = await addCustomer()
    await pay(await order(25_000, { customer_id }))
    await pay({
      ...(await order(25_999, { customer_id })),
      payments: [cash(15_999)],
      is_credit: true,
      credit_amount: 10_000,
    })
    const { points } = await getDataSource()
      .selectFrom("customers")
      .select("points")
      .where("id", "=", customer_id)
      .executeTakeFirstOrThrow()
    expect(points).toBe(25 + 15)
  })

  test("no rule of points stops a sale", async () => {
    await inTransaction((tx) => setCustomerPointsConfig(tx, { enabled: true, pesoBase: 1, perBase: 1000 }))
    const customer_id = await addCustomer()
    for (const price of [3_000_000, 5_000]) await pay(await order(price, { customer_id }))
    await inTransaction((tx) => setCustomerPointsConfig(tx, { enabled: true, pesoBase: 1000, perBase: 1 }))
  })

  test("an older till sends its one tender in the request itself", async () => {
    const { invoice_id, amount_due } = await order()
    const request = {
      invoice_id,
      amount_due,
      payment_method: "CASH",
      amount_paid: "1200",
      change_amount: 200,
    }
    expect((await pay(parsePayment(request))).payment_ids).toHaveLength(1)
  })
})

test("what was collected without the network counts on the day on which it was in the drawer", async () => {
  const HOUR = 60 * 60 * 1000
  const customer_id = await addCustomer()
  const payments: Tender[] = [
    { payment_method: "CASH", amount_paid: 400 },
    { payment_method: "TRANSFER", amount_paid: 400, bank_id: await addBank() },
  ]
  const credit = { payments, is_credit: true, credit_amount: 200 }
  const request = { ...(await order(1000, { customer_id })), ...credit, client_operation_id: randomUUID() }
  const id = request.invoice_id
  const created_at = new Date(Date.now() - 10 * HOUR)
  await getDataSource().updateTable("sale_invoices").set({ created_at }).where("id", "=", id).execute()
  await pay(parsePayment({ ...request, waited_ms: 8 * HOUR }))

  const hoursAgo = async (moments: string) => {
    const { rows } = await sql<{ hours: number }>`
      select distinct round(extract(epoch from now() - moment) / 3600)::int as hours
      from (${sql.raw(moments)}) as rows (moment)`.execute(getDataSource())
    return rows.map(({ hours }) => hours)
  }
  const ofInvoice = (table: string) => `select created_at from ${table} where invoice_id = ${id}`
  expect(
    await hoursAgo(`
      select sold_at from sale_invoices where id = ${id}
      union all ${ofInvoice("sale_payments")} union all ${ofInvoice("cash_register_log")}
      union all ${ofInvoice("sale_credits")}
      union all select created_at from financial_movements where reference_code like '${request.client_operation_id}%'
      union all select created_at from sale_status_history where sale_invoice_id = ${id} and event_type <> 'CREATED'`),
  ).toEqual([8])

  // A till whose clock was put right meanwhile: never before the order itself.
  const second = await order()
  await pay(parsePayment({ ...second, waited_ms: 9_000 * HOUR }))
  expect(await hoursAgo(`select sold_at from sale_invoices where id = ${second.invoice_id}`)).toEqual([0])
})

test("a rule that was turned on after the money was taken does not refuse it, but every order made since", async () => {
  const product = await addProduct({ stock: 1 })
  const eight = { product, quantity: 8 }
  const [taken, unpaid] = [await order(1000, eight), await order(1000, eight)]
  await inTransaction((tx) => setPosMarginsConfig(tx, { enabled: true, margins: [99] }))
  await setStrictInventoryEnabled(getDataSource(), true)
  const late = await order(1000, eight)
  const collect = (request: typeof late, waited_ms?: number) => pay(parsePayment({ ...request, waited_ms }))
  try {
    await expect(collect(unpaid)).rejects.toThrow("por debajo del mínimo")
    await expect(collect(unpaid, 1)).rejects.toThrow("por debajo del mínimo")
    await expect(collect(late, 1e9)).rejects.toThrow("por debajo del mínimo")
    await collect(taken, 1e9)

    // Saved again, the rule is no newer; and after a week a made-up age opens no door to what is older still.
    const db = getDataSource()
    await sql`update app_settings set updated_at = now() - interval '8 days'`.execute(db)
    await sql`update sale_invoices set created_at = now() - interval '9 days' where id = ${unpaid.invoice_id}`.execute(
      db,
    )
    await inTransaction((tx) => setPosMarginsConfig(tx, { enabled: true, margins: [99] }))
    await expect(collect(unpaid, 1e9)).rejects.toThrow("por debajo del mínimo")
    await inTransaction((tx) => setPosMarginsConfig(tx, { enabled: false, margins: [] }))
    await expect(collect(late, 1e9)).rejects.toThrow("Stock insuficiente")
  } finally {
    await inTransaction((tx) => setPosMarginsConfig(tx, { enabled: false, margins: [] }))
    await setStrictInventoryEnabled(getDataSource(), false)
  }
  expect(await stockOf(product)).toBe(-7)
})
