/*
 * Exercises companies and deliveries through a running REST server and a test database, so routes,
 * validation, SQL and register are covered together. Requests go out as the owner unless another
 * user is given. Money is checked in three places: the cashier's balance, the register's log and
 * the update broadcast to the windows. Refusals are compared as status and message in one string,
 * which makes the Spanish texts part of what is tested.
 */
import { describe, expect, test, vi } from "vitest"
import type { DeliveryView } from "../../../common/treasury/deliveries.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { addCashier, cashLogOf, cashOf } from "../../../tests/support/fixtures/money.ts"
import { addCustomer } from "../../../tests/support/fixtures/shop.ts"
import { addTicket } from "../../../tests/support/fixtures/sold-tickets.ts"
import { getDataSource } from "../../database/data-source.ts"
import type { AccessTokenClaims } from "../../identity/tokens.ts"
import { broadcast } from "../../service-access/bridge/channels.ts"

// With spy set, the module keeps its real behaviour and its calls are recorded, so broadcasts can
// be counted without being replaced.
vi.mock("../../service-access/bridge/channels.ts", { spy: true })
useTestDatabase()
const call = await startRestServer()

/**
 * Sends as the owner by default; cashiers are passed in where it matters whose register pays.
 */
const send = (signature: `${string} /${string}`, body?: unknown, as: AccessTokenClaims = OWNER) =>
  call(signature, { as, body })
const read = async (path: `/${string}`) => (await send(`GET ${path}`)).reply.payload
const addCompany = async (name = "Motos"): Promise<number> =>
  (await send("POST /delivery-companies", { name, phones: [] })).reply.payload.id
/**
 * Creates a company on each call, even when the body brings its own id, because the default is
 * evaluated before the body overrides it. The blanks around the address are there to show that it
 * is stored trimmed.
 */
const deliver = async (as: AccessTokenClaims, body: object = {}) =>
  send(
    "POST /deliveries",
    {
      delivery_company_id: await addCompany(),
      amount: 500,
      payment_method: "cash_register",
      destination_address: " Calle 1 ",
      recipient_name: "Rosa",
      ...body,
    },
    as,
  )

describe("a delivery company", () => {
  test("is archived and brought back, each only from the other state", async () => {
    // Of the four phones two remain: " 300 " and "300" are the same once trimmed, and the empty
    // one is dropped. The empty address comes back as null.
    const body = { name: " Rayo ", address: "", phones: [" 300 ", "", "300", "311"] }
    const { id, ...created } = (await send("POST /delivery-companies", body)).reply.payload
    expect(created).toMatchObject({ name: "Rayo", address: null, phones: ["300", "311"], is_archived: false })
    const missing = "404 Empresa de domicilios no encontrada."
    // The company is still active, so bringing it back finds no archived row and answers as if it
    // did not exist.
    expect(refusalOf(await send(`PUT /delivery-companies/${id}/unarchive`))).toBe(missing)
    await send(`PUT /delivery-companies/${id}/archive`)
    expect(refusalOf(await send(`PUT /delivery-companies/${id}`, body))).toBe(missing)
    // Here the company is part of the body and not the resource asked for, hence 422 instead of
    // 404.
    expect(refusalOf(await deliver(OWNER, { delivery_company_id: id }))).toBe(
      "422 La empresa de domicilios no existe.",
    )
    expect(await read("/delivery-companies?search=RAY")).toEqual([])
    expect(await read("/delivery-companies?search=RAY&include_archived=true")).toMatchObject([{ id }])
    expect((await send(`PUT /delivery-companies/${id}/unarchive`)).reply.payload).toEqual({ archived: false })
  })

  // Each row spoils one field of an otherwise valid body. The lengths sit one above their limit,
  // and the spread string gives eleven different phones against a limit of ten.
  test.each([
    [{ name: " " }, "El nombre es obligatorio."],
    [{ name: "x".repeat(121) }, "El nombre no puede superar 120 caracteres."],
    [{ address: "x".repeat(251) }, "La dirección no puede superar 250 caracteres."],
    [{ phones: undefined }, "Los teléfonos deben ser una lista."],
    [{ phones: [..."0123456789x"] }, "Máximo 10 teléfonos."],
    [{ phones: ["3".repeat(31)] }, "Cada teléfono no puede superar 30 caracteres."],
  ])("is refused (%#)", async (body, refusal) => {
    expect(refusalOf(await send("POST /delivery-companies", { name: "x", phones: [], ...body }))).toBe(
      `400 ${refusal}`,
    )
  })
})

describe("a delivery", () => {
  test("paid in cash returns its fee once, to the register that paid, in the name of who voids", async () => {
    // The fee of 500 takes the whole balance, so any double charge or double refund would show at
    // once.
    const luis = await addCashier(500, 0, "Luis")
    const invoice_id = await addTicket(10, 6, { ticket_number: "PED-7", sale_number: "VEN-5" })
    // Forgets calls made during the setup; the count at the end covers the delivery and its
    // voiding alone.
    vi.mocked(broadcast).mockClear()
    const { status, reply } = await deliver(luis, { invoice_id })
    expect([status, await cashOf(luis)]).toEqual([201, 0])
    expect(await read(`/deliveries/by-invoice/${invoice_id}`)).toEqual(reply.payload)
    // The sale has both an order number and a sale number. The delivery keeps the latter, and the
    // search finds it whatever the case.
    expect(await read("/deliveries?search=ven-5")).toEqual([reply.payload])
    expect(reply.payload).toMatchObject({
      ticket_number: "VEN-5",
      destination_address: "Calle 1",
      notes: null,
    })

    // Courier fees are reported beside the expenses and not added to their total.
    expect(await read("/expenses")).toMatchObject({ totalAmount: 0, paidToCouriers: 500 })

    // Both voids are sent at once. One must win and the other be refused after waiting for the
    // row, whichever comes first.
    const voids = await Promise.all([1, 2].map(() => send(`PUT /deliveries/${reply.payload.id}/archive`)))
    expect(voids.filter((one) => one.status !== 200).map(refusalOf)).toEqual([
      "422 Este domicilio ya fue archivado.",
    ])
    // 500 and not 1000: the refused void gave nothing back.
    expect(await cashOf(luis)).toBe(500)
    expect(await read("/expenses")).toEqual({ expenses: [], total: 0, totalAmount: 0, activeCount: 0 })
    expect(await cashLogOf(luis)).toEqual([
      "DELIVERY_PAYMENT 500 Domicilio: Motos",
      "VOID_DELIVERY_PAYMENT 500 Anulación domicilio: Motos",
    ])
    // The payment is signed by the cashier and the void by the owner, although both rows belong to
    // the cashier's register.
    const authors = await getDataSource()
      .selectFrom("cash_register_log")
      .select("created_by")
      .orderBy("id")
      .execute()
    expect(authors).toEqual([{ created_by: "Luis Ruiz" }, { created_by: "Ana Ruiz" }])
    expect(await read(`/deliveries/by-invoice/${invoice_id}`)).toBeNull()
    // One broadcast for the payment and one for the void that succeeded; the refused one sends
    // none.
    expect(vi.mocked(broadcast).mock.calls).toEqual(Array(2).fill(["cash-register:updated"]))
  })

  // An amount of 0 from the register still writes a log row, while payment on delivery never
  // reaches the register.
  test("that is free, or paid at the door, takes nothing, and keeps its company's old name", async () => {
    const [ana, delivery_company_id] = [await addCashier(0), await addCompany("Antigua")]
    vi.mocked(broadcast).mockClear()
    await deliver(ana, { delivery_company_id, amount: 0 })
    await deliver(ana, { delivery_company_id, payment_method: "on_delivery" })
    // The first still shows in the register's log.
    expect(vi.mocked(broadcast).mock.calls).toEqual([["cash-register:updated"]])
    await send(`PUT /delivery-companies/${delivery_company_id}`, { name: "Nueva", phones: [] })
    expect(await cashLogOf(ana)).toEqual(["DELIVERY_PAYMENT 0 Domicilio: Antigua"])
    const amounts = async (query: string) =>
      (await read(`/deliveries?${query}`)).map((one: DeliveryView) => one.amount)
    // The search looks at the name stored with the delivery, so the old name still finds both
    // after the company was renamed. The newest comes first.
    expect(await amounts("search=antig")).toEqual([500, 0])
    expect(await amounts(`company_id=${delivery_company_id}&payment_method=on_delivery`)).toEqual([500])
    expect(await amounts("search=PED-7")).toEqual([])
    expect(await amounts("date_from=2020-01-01&date_to=2020-01-02")).toEqual([])
  })

  // The row with two faults expects the missing recipient to be told, not the overlong address, as
  // required fields are checked first. The last row asks for 500.01 from a register that holds
  // 500.
  test.each([
    [{ delivery_company_id: "3" }, "400 La empresa de domicilios es obligatoria."],
    [{ amount: "5000" }, "400 El monto debe ser un número mayor o igual a 0."],
    [{ payment_method: "bank" }, "400 El método de pago no es válido."],
    [{ destination_address: " " }, "400 La dirección de destino es obligatoria."],
    [
      { recipient_name: null, destination_address: "x".repeat(251) },
      "400 El nombre de quien recibe es obligatorio.",
    ],
    [{ notes: "x".repeat(501) }, "400 Las notas no pueden superar 500 caracteres."],
    [{ invoice_id: 0 }, "400 La factura asociada no es válida."],
    [{ invoice_id: 999_999 }, "422 La venta asociada no existe."],
    [{ amount: 500.01 }, "422 Saldo insuficiente en la caja."],
  ])("is refused (%#)", async (body, refusal) => {
    const ana = await addCashier(500)
    expect(refusalOf(await deliver(ana, body))).toBe(refusal)
    // A refusal must leave nothing behind in the register, even when it comes after the
    // transaction has begun.
    expect(await cashLogOf(ana)).toEqual([])
  })

  test("is filled in from its sale", async () => {
    // The sale carries the name "M", but the linked customer's own name takes precedence.
    const known = await addTicket(1, 1, {
      customer_id: await addCustomer({ address: "Cra 3" }),
      customer_name: "M",
    })
    // A deleted sale without a customer can still fill in the form, from the name written on it.
    const passing = await addTicket(1, 1, { customer_name: "De paso", is_deleted: true })
    expect(await read(`/deliveries/prefill/${known}`)).toMatchObject({
      customer_name: "Marta Gil",
      customer_address: "Cra 3",
      has_customer: true,
    })
    expect(await read(`/deliveries/prefill/${passing}`)).toMatchObject({
      customer_name: "De paso",
      has_customer: false,
    })
    expect(refusalOf(await send("GET /deliveries/prefill/999999"))).toBe("404 Venta no encontrada.")
  })
})
