/*
 * Drives the sales, payments, credits and credit note routes through a test REST server, with real
 * rows in a test database. Each test builds its own products, customers and users, then checks the
 * status and payload that a till would see. The cases cover a ticket's path from order to payment,
 * the wording of refusals, and which permissions let a user charge, correct or reverse.
 */
import { randomUUID } from "node:crypto"
import { expect, test } from "vitest"
import { PERMISSION_KEYS } from "../../common/permission-keys.ts"
import { TICKET_CHANGED } from "../../common/refusal-codes.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { refusalOf, startRestServer } from "../../tests/support/drivers/rest-server.ts"
import { cash, sell, transfer, useFreshSeller } from "../../tests/support/fixtures/sales.ts"
import { addCustomer, addProduct, addUser, cart, item } from "../../tests/support/fixtures/shop.ts"
import { addStaff } from "../../tests/support/fixtures/staff.ts"
import { runWithHttpUser } from "../identity/acting-user.ts"
import { creditNotes, credits, payments, sales } from "./sales.routes.ts"

useTestDatabase()
/**
 * The default caller. Tests that need somebody else pass other claims as "as" in the single call.
 */
const as = useFreshSeller()
const call = await startRestServer([sales, payments, credits, creditNotes])

test("a till orders, collects and reads back; a repeat does nothing twice", async () => {
  const order = {
    ...cart([item(await addProduct())]),
    ticket_type: "SALE",
    client_operation_id: randomUUID(),
  }
  // The body asks for a SALE, yet the ticket reads back below as an ORDER: this route creates
  // orders, and a payment is what turns one into a sale.
  const created = await call("POST /sales", { as, body: order })
  const { invoice_id } = created.reply.payload
  expect(created).toMatchObject({
    status: 201,
    reply: { payload: { message: "Pedido registrado exitosamente" } },
  })
  // The same key and body get the first reply again, with the same invoice id, so no second order
  // is made.
  expect(await call("POST /sales", { as, body: order })).toMatchObject({ status: 201, reply: created.reply })
  expect((await call("GET /sales/last", { as })).reply.payload).toEqual({ id: invoice_id })
  // Neither query value is usable as sent, a limit far out of range and an unknown mode, and the
  // list is still answered instead of refused.
  expect((await call("GET /sales?limit=1e30&mode=x", { as })).reply.payload).toMatchObject([
    { ticketType: "ORDER" },
  ])

  const body = { invoice_id, amount_due: 1000, payments: [cash(1000)], client_operation_id: randomUUID() }
  expect(await call("POST /payments", { as, body })).toMatchObject({
    status: 201,
    reply: { payload: { sale_number: "VEN-KVR-1" } },
  })
  // A repeated payment is not answered like a repeated order: the second call is refused with a
  // code by which the till can tell that the first one went through.
  expect(await call("POST /payments", { as, body })).toMatchObject({
    status: 422,
    reply: { payload: { code: "DUPLICATE_OPERATION" } },
  })

  const note = async (body: object) =>
    (await call(`PATCH /sales/${invoice_id}/note`, { as, body })).reply.payload
  // The calls run from left to right, so the second one clears the text that the first one stored.
  // A body without notes counts as null.
  expect([await note({ notes: "Frágil" }), await note({})]).toEqual([
    { id: invoice_id, notes: "Frágil" },
    { id: invoice_id, notes: null },
  ])
  // A ticket without a credit note is a normal answer with a null payload, not a 404.
  expect((await call(`GET /credit-notes/invoice/${invoice_id}`, { as })).reply).toEqual({
    success: true,
    payload: null,
  })
})

test("each ticket and its timeline name whoever made them", async () => {
  // Both tickets are read by the default seller, who made neither, so a name taken from the reader
  // instead of the maker would fail here.
  for (const user of [await addUser("owner", "Rosa"), await addUser("owner", "Iván")]) {
    const { id } = await runWithHttpUser(user, async () => sell([item(await addProduct())]))
    const by = { createdBy: user.full_name }
    expect((await call(`GET /sales/${id}`, { as })).reply.payload).toMatchObject({
      ...by,
      statusHistory: [by, by],
    })
    // The last ticket belongs to the user who asks: the second user's sale does not replace the
    // first one's answer.
    expect((await call("GET /sales/last", { as: user })).reply.payload).toEqual({ id })
  }
})

// Each row holds a call, its body and the expected status with its message. Ids such as 7777 are
// well formed but match no row, while "abc", 0 and -1 are not ids at all; reads answer these with
// 404 and changes with 400.
test.each<[`${string} /${string}`, object | undefined, string]>([
  ["GET /sales/abc", undefined, "404 Ticket no encontrado"],
  ["GET /sales/99999999999/consolidated", undefined, "404 Ticket no encontrado"],
  ["GET /sales/last", undefined, "404 No se encontraron tickets"],
  ["DELETE /sales/0/payments/abc", {}, "400 Id de pago inválido"],
  ["POST /sales/x/collect", { payments: [] }, "400 Id de venta inválido"],
  ["POST /sales/7/collect", { payments: cash(1) }, "400 El campo payments debe ser una lista de pagos"],
  ["POST /sales/7777/collect", { payments: [null] }, "422 No se encontró la venta especificada"],
  ["PATCH /sales/-1/note", {}, "400 Id de ticket inválido"],
  ["PATCH /sales/7/note", { notes: 12 }, "400 El campo notes debe ser texto o null"],
  ["PATCH /sales/7777/note", {}, "500 No se encontró el ticket especificado"],
  ["POST /sales/7777/void", {}, "422 No se encontró el ticket especificado"],
  ["POST /sales/1/void", { client_operation_id: "x" }, "422 El identificador de la operación no es válido"],
  ["POST /sales", cart([item(1)], { customer_id: 7777 }), "422 El cliente seleccionado ya no existe"],
  ["POST /sales", cart([item(1, 0.00001)]), "422 La cantidad de cada producto debe ser mayor a cero"],
  ["POST /sales", cart([item(1, 1, 1e20)]), "400 Un número está fuera de rango"],
  ["POST /sales", cart([item(1, 1, -5)]), "422 El pedido tiene un precio o un costo menor que cero"],
  ["POST /sales", cart([{ ...item(1), note: "\0" }]), "400 Un texto tiene caracteres no válidos"],
  ["POST /payments", {}, "422 Factura no encontrada"],
  ["POST /credits", { invoice_id: 1, amount: "NaN" }, "422 El monto enviado no es un número"],
])("%s with %j", async (signature, body, refusal) => {
  expect(refusalOf(await call(signature, { as, body }))).toBe(refusal)
})

// An outbox keeps what fails with 500, and would send these for ever.
test("an account or a user that is gone is a refusal", async () => {
  const product = await addProduct()
  // The order is made first, so that the account is the only thing missing when it is charged.
  const { invoice_id } = (await call("POST /sales", { as, body: cart([item(product)]) })).reply.payload
  const payment = { invoice_id, amount_due: 1000, payments: [transfer(1000, 7777)] }
  expect(refusalOf(await call("POST /payments", { as, body: payment }))).toBe("422 Cuenta no encontrada")
  // The claims are valid in form but name a user who has no row, which must read as not signed in
  // and not as a server failure.
  const inCash = { as: { ...as, user_id: 7777 }, body: { ...payment, payments: [cash(1000)] } }
  expect(refusalOf(await call("POST /payments", inCash))).toBe("401 No autorizado")
  const { id } = await sell([item(product, 2)])
  // Going from two units to one means money goes back, and the edit names an account that does not
  // exist as its source.
  const edit = { ...cart([item(product)]), credit_correction_source: { type: "bank", id: 7777, name: "" } }
  expect(refusalOf(await call(`PUT /sales/${id}`, { as, body: edit }))).toBe("422 Cuenta no encontrada")
})

test("a seller takes no money, and only who holds every key reverses it", async () => {
  // Half of the 1000 is on credit and the rest is paid, so the sale has both a credit to collect
  // on and a payment to reverse.
  const sale = await sell([item(await addProduct())], { credit: 500, customer_id: await addCustomer() })
  const seller = (await addStaff("vendedor", ["canAccessPOS"])).claims
  const instalment = { invoice_id: sale.id, amount: 1, payment_method: "CASH" }
  expect(refusalOf(await call("POST /credits", { as: seller, body: instalment }))).toBe("403 Sin permisos")
  // What he would give back was never in his drawer. An order is still his.
  const edit = cart([item(await addProduct())])
  const { invoice_id } = (await call("POST /sales", { as: seller, body: edit })).reply.payload
  // Edits before it voids, so that the edit meets a ticket that still stands.
  const correct = async (id: number) => [
    (await call(`PUT /sales/${id}`, { as: seller, body: edit })).status,
    (await call(`POST /sales/${id}/void`, { as: seller, body: {} })).status,
  ]
  // The sale comes first and is refused twice, which leaves it untouched for the steps below. The
  // order allows both.
  expect([await correct(sale.id), await correct(invoice_id)]).toEqual([
    [403, 403],
    [200, 200],
  ])

  // Charged while he edited it: he hears of that, and his till knows what to do.
  const made_for = { ticket_type: "ORDER", revision: "" }
  // The seller's copy says ORDER but the ticket is a sale by now. He gets the code for a changed
  // ticket and not just a refusal for lack of permission.
  const late = await call(`PUT /sales/${sale.id}`, { as: seller, body: { ...edit, made_for } })
  expect(late.reply.payload.code).toBe(TICKET_CHANGED)

  // The payment decides the sale, whatever the path says.
  const reversal = `DELETE /sales/999/payments/${sale.paymentIds[0]}` as const
  // One key short of the full list is already too few. The refusal leaves the payment standing for
  // the next call.
  expect(
    (await call(reversal, { as: (await addStaff("casi", PERMISSION_KEYS.slice(1))).claims })).status,
  ).toBe(403)
  expect((await call(reversal, { as: (await addStaff("todo", [...PERMISSION_KEYS])).claims })).status).toBe(
    200,
  )
})
