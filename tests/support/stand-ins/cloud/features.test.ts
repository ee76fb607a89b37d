/*
 * These tests drive one running cloud over HTTP, as an owner and as a seller, and check what its
 * features add to the tickets, products, purchases and chats. Most steps go through a caller,
 * which sends a signature such as "POST /sales" with a body and gives back the parsed answer.
 * Settings that have no route here, such as switches, turns, tables and scripted answers, are set
 * directly on the state that `cloud.feature` returns. A few checks look past the routes, at the
 * stock and the books in the database.
 */
import { randomUUID } from "node:crypto"
import { beforeAll, expect, test } from "vitest"
import type { EmployeeRecord } from "../../../../common/access/staff.ts"
import { businessToday } from "../../../../common/business-day.ts"
import type { NormalizedProduct } from "../../../../common/catalogue/products.ts"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import type { Comanda } from "../../../../common/sales/restaurant.ts"
import { auditBooks } from "../../books.ts"
import { useTestDatabase } from "../../database.ts"
import { addCustomer, addProduct, cart, item, stockOf } from "../../fixtures/shop.ts"
import { addShopPeople, tokenOf } from "../../fixtures/shop-people.ts"
import { callerAt } from "./caller.ts"
import { startCloud } from "./cloud.ts"
import assistant, { say } from "./features/assistant.ts"
import restaurant from "./features/restaurant.ts"
import switches from "./features/switches.ts"
import tillRules from "./features/till-rules.ts"

useTestDatabase()
beforeAll(addShopPeople)
/**
 * It starts once, when the module loads, and is shared by the tests below. Feature state that one
 * test sets can therefore still stand in a later one, so each test sets the switches it relies on.
 */
const cloud = await startCloud({ electronicBilling: true })
const [owner, seller] = [callerAt(cloud, "owner"), callerAt(cloud, "vendedor")]

/**
 * The owner makes the order, with three units of the one product. The stock figures in the loan
 * test rest on that three.
 */
async function order(productId: number) {
  const body = cart([item(productId, 3)], { customer_id: await addCustomer() })
  return (await owner<{ invoice_id: number }>("POST /sales", body)).invoice_id
}

test("a product keeps its tax rate and its photo", async () => {
  const { id } = await owner<{ id: number }>("POST /inventory", {
    ...{ name: "Gaseosa", cost: 1000, stock: 0, product_type: "SIMPLE" },
    ...{ prices: [{ sale_price: 2380, profit: 1380, margin: 57.98 }], tax_rate_id: 3 },
  })
  const form = new FormData()
  // The bytes 137 and 255 cannot stand where they do in UTF-8 text, so the comparison below would
  // fail if the upload were read as text anywhere on its way.
  form.set("image", new File([Uint8Array.of(137, 80, 255)], "gaseosa.png", { type: "image/png" }))
  await owner(`POST /inventory/${id}/image`, form)

  const product = await owner<NormalizedProduct>(`GET /inventory/${id}`)
  // The sale price includes the tax: 2380 / 1.19 = 2000, which leaves 380 of tax.
  expect(product).toMatchObject({ tax_rate_id: 3, prices: [{ iva_percentage: 19, tax_amount: 380 }] })
  // The product holds only a path, so the cloud's address goes before it. The image is fetched
  // without a token.
  expect([...(await (await fetch(cloud.url + product.image_url)).bytes())]).toEqual([137, 80, 255])
  await owner(`POST /inventory/${id}/image/remove`)
  // Matching against an array also checks its length: this must be the only product in the list.
  expect(await owner("GET /inventory")).toMatchObject([{ image_url: null }])
})

test("an order that is handed to a seller joins their list until it is taken back", async () => {
  const id = await order(await addProduct())
  expect(await seller("GET /sales")).toEqual([])
  // Assigning takes the `user_id` of the employee's account, so it is looked up by name in the
  // owner's list.
  const { user_id } = (await owner<EmployeeRecord[]>("GET /employees")).find(
    ({ name }) => name === "Camilo Soto",
  )!
  await owner(`PATCH /sales/${id}/assign`, { user_id })
  expect(await seller("GET /sales")).toMatchObject([{ id, isAssignedToMe: true }])
  // A hand-over leaves the author alone: `createdById` still names the one who made the order.
  expect(await seller(`GET /sales/${id}`)).toMatchObject({ assignedToName: "Camilo Soto", createdById: 1 })
  await owner(`PATCH /sales/${id}/assign`, { user_id: null })
  expect(await seller("GET /sales")).toEqual([])

  // What other features add to a ticket reaches the seller too.
  cloud.feature(switches)["third-party-loan"] = true
  // The hand-over has to come before the loan, because only a ticket that is still an ORDER can be
  // assigned.
  await owner(`PATCH /sales/${id}/assign`, { user_id })
  await owner(`POST /sales/${id}/loan`, { override_stock: false })
  expect(await seller("GET /sales")).toMatchObject([{ id, ticketType: "LOAN" }])
})

test("lent goods leave the stock once, whether they are then sold or given back", async () => {
  cloud.feature(switches)["third-party-loan"] = true
  const product = await addProduct({ stock: 10 })
  const [sold, returned] = [await order(product), await order(product)]
  // The first loan is sent twice under the same operation id, as a till does when it retries. The
  // repeat must not take the goods again: 10 - 3 - 3 = 4, where a second withdrawal would leave 1.
  for (const id of [sold, sold, returned]) {
    await owner(`POST /sales/${id}/loan`, { client_operation_id: `loan-${id}`, override_stock: false })
  }
  expect(await owner(`GET /sales/${sold}`)).toMatchObject({ ticketType: "LOAN" })

  const convert = (amount_paid: number) =>
    owner(`POST /sales/${sold}/convert-to-sale`, {
      amount_due: 3000,
      payments: [{ payment_method: "CASH", amount_paid, change_amount: 0 }],
    })
  // Paying 100 of the 3000 due is refused, and the refusal must leave both the loan and the stock
  // as they were.
  await expect(convert(100)).rejects.toMatchObject({ status: 422 })
  expect(await stockOf(product)).toBe(4)
  await convert(3000)
  // Voiding the returned loan brings its three units back, 4 + 3 = 7. Converting the other one
  // moves no stock, since its goods left with the loan.
  await owner(`POST /sales/${returned}/void`, {})
  expect(await owner(`GET /sales/${sold}`)).toMatchObject({ ticketType: "SALE" })
  expect(await stockOf(product)).toBe(7)
  expect(await auditBooks()).toEqual({})
})

test("a purchase keeps its payment term until it is changed, and its products' last costs are known", async () => {
  const supplier = await owner<{ id: number }>("POST /suppliers", { legal_name: "Molinos" })
  const product = await addProduct()
  // The figures agree with each other: 2 packages of 12 make 24 units, and 12000 / 12 gives the
  // unit price of 1000.
  const line = { product_id: product, packaging_qty: 2, unit_qty: 24, unit_price: 1000, iva_rate: 0 }
  const lines = [{ ...line, packaging_price: 12000, packaging_value: 12 }]
  const { id, payment_due_at } = await owner<PurchaseView>("POST /purchases", {
    ...{ supplier_id: supplier.id, lines, payment_due_date: "2031-03-05" },
  })
  // A due date runs to 23:59 of that day at UTC-5, which is 04:59 of March 6 in UTC. Comparing
  // dates and not texts leaves the format of the answer free.
  expect(new Date(payment_due_at!)).toEqual(new Date("2031-03-05T23:59:00-05:00"))
  expect(await owner("GET /purchases")).toMatchObject([{ id, payment_due_at }])
  expect(await owner("GET /purchases/last-costs")).toEqual([
    { product_id: product, packaging_price: 12000, packaging_value: 12 },
  ])

  const changeTo = (payment_due_date: string | null) =>
    owner(`PATCH /purchases/${id}/payment-due`, { payment_due_date })
  // The text has the right form but names a day that does not exist, so a check of its pattern
  // alone would let it through.
  await expect(changeTo("2031-02-30")).rejects.toMatchObject({ status: 400 })
  expect(await changeTo(null)).toMatchObject({ id, payment_due_at: null, lines: [{ product_id: product }] })
})

test("an order sent to a table takes one turn, occupies it and stands on the board until it is charged", async () => {
  const { addSalon, addTable } = cloud.feature(restaurant)
  const hall = addSalon("Terraza")
  const table = addTable({ name: "Mesa 1", seats: 4 }, hall)
  cloud.feature(tillRules).turns.enabled = true
  const body = {
    ...cart([{ ...item(await addProduct()), note: "Sin cebolla" }]),
    ...{ table_id: table.id, salon_id: hall.id, client_operation_id: randomUUID() },
  }
  const { invoice_id: id } = await owner<{ invoice_id: number }>("POST /sales", body)
  // The same body goes out again with the same `client_operation_id`. It must not count as a
  // second order, so the turn below is still 1.
  await owner("POST /sales", body)

  const place = { tableName: "Mesa 1", salonName: "Terraza", turnNumber: 1 }
  expect(await owner(`GET /sales/${id}`)).toMatchObject(place)
  expect(await owner("GET /sales")).toContainEqual(expect.objectContaining({ id, ...place }))
  expect(await owner("GET /restaurant-tables?scope=all")).toMatchObject([
    { id: table.id, status: "occupied" },
  ])
  // A function, because the board is read twice: once with the order on it and once after the
  // void.
  const board = () => owner<Comanda[]>(`GET /comandas?date=${businessToday()}`)
  const mine = expect.objectContaining({
    id,
    tableName: "Mesa 1",
    lines: [expect.objectContaining({ note: "Sin cebolla" })],
  })
  expect(await board()).toContainEqual(mine)

  // The void ends the order, which must both clear it from the board and free its table.
  await owner(`POST /sales/${id}/void`, {})
  expect(await board()).not.toContainEqual(mine)
  expect(await owner("GET /restaurant-tables?scope=all")).toMatchObject([{ status: "free" }])
})

test("the assistant answers as it is told, piece by piece, until the day's questions are used up", async () => {
  const state = cloud.feature(assistant)
  const turns = [{ role: "user", content: "¿Cómo vamos?" }]
  // It uses `fetch` and not the caller, because the test needs the status and the raw text of the
  // event stream.
  const ask = async () => {
    const reply = await fetch(`${cloud.url}/ai/chat`, {
      method: "POST",
      headers: { authorization: `Bearer ${await tokenOf("owner")}`, "content-type": "application/json" },
      body: JSON.stringify({ turns }),
    })
    return [reply.status, await reply.text()]
  }
  // The two pieces belong to one answer, so they use up a single question.
  state.answers.push([say("Muy "), say("bien")])
  state.credits.remaining = 1
  // The credits come first and already count this question. A dot does not match a line break, so
  // `"remaining":0` has to stand in the data line of that first event.
  expect(await ask()).toEqual([
    200,
    expect.stringMatching(/^event: credits\n.*"remaining":0.*\n\nevent: delta\ndata: {"text":"Muy "}/),
  ])
  expect(state.asked).toEqual([turns])
  expect(await ask()).toEqual([429, expect.stringContaining("AI_CREDITS_EXHAUSTED")])
  // No questions are left by now, yet the status is 400 and not 429: the body is checked before
  // the credits.
  await expect(owner("POST /ai/chat", { turns, model: "otro" })).rejects.toMatchObject({ status: 400 })
})
