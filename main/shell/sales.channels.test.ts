import { randomUUID } from "node:crypto"
import type { AddressInfo } from "node:net"
import { beforeEach, describe, expect, onTestFinished, test, vi } from "vitest"
import { showErrorBox } from "../../platform/windows/message-box.ts"
import { useFreshDataFolder } from "../../tests/support/data-folder.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { ask } from "../../tests/support/drivers/bridge.ts"
import { cash, transfer, useFreshSeller } from "../../tests/support/fixtures/sales.ts"
import { addBank, addCustomer, addProduct, cart, item } from "../../tests/support/fixtures/shop.ts"
import { addStaff } from "../../tests/support/fixtures/staff.ts"
import { type LanAnswer, startLanServer } from "../../tests/support/stand-ins/lan-server.ts"
import { setCurrentUser } from "../identity/acting-user.ts"
import { setToken } from "../identity/stored-session.ts"
import { generateToken } from "../identity/tokens.ts"
import { broadcast } from "../service-access/bridge/channels.ts"
import { setAppMode, setServerUrl } from "../service-access/machine/machine-settings.ts"
import { createApp } from "../service-access/rest/application.ts"
import { registerSaleController } from "./sales.channels.ts"
import { MOUNT_TABLE } from "./server/mount-table.ts"
import { createPosWindow, createRestaurantPosWindow } from "./windows/main-windows.ts"

// Everything else of the bridge stays real, since the tests ask through it.
vi.mock(import("../service-access/bridge/channels.ts"), async (original) => ({
  ...(await original()),
  broadcast: vi.fn(),
}))
vi.mock("../../platform/windows/message-box.ts", () => ({ showErrorBox: vi.fn(async () => {}) }))
// The windows are bare event emitters, enough for a test to emit "closed" on one.
vi.mock("./windows/main-windows.ts", async () => {
  const { EventEmitter } = await import("node:events")
  return {
    createPosWindow: vi.fn(() => new EventEmitter()),
    createRestaurantPosWindow: vi.fn(() => new EventEmitter()),
  }
})

useTestDatabase()
useFreshDataFolder()
const seller = useFreshSeller()
registerSaleController()
beforeEach(() => void vi.clearAllMocks())

/** How often the windows were told of the register since the last look. */
function registerNews(): number {
  // The mock is cleared after counting, so each look starts again from zero.
  const count = vi.mocked(broadcast).mock.calls.filter(([event]) => event === "cash-register:updated").length
  vi.mocked(broadcast).mockClear()
  return count
}

describe.each(["server", "client"] as const)("on a %s", (mode) => {
  beforeEach(async () => {
    setAppMode(mode)
    if (mode === "server") return
    // Port 0 lets the system pick a free one, which is known only once the server listens; hence
    // the wait before the address is read.
    const server = createApp(MOUNT_TABLE).listen(0, "127.0.0.1")
    await new Promise((resolve) => server.once("listening", resolve))
    setServerUrl(`http://127.0.0.1:${(server.address() as AddressInfo).port}`)
    setToken(await generateToken(seller))
    // Vitest runs a function returned by beforeEach after the test, which closes the server.
    return () => void server.close()
  })

  test("a ticket goes through its whole life", async () => {
    const [product, bank, customer_id] = [await addProduct(), await addBank(), await addCustomer()]
    const order = await ask("order:create", cart([item(product, 3)], { customer_id }))
    const id = order.invoice_id!
    expect(order.message).toBe(`El pedido ${order.ticket_number} se registró exitosamente.`)
    expect(await ask("ticket:updateNote", id, "Frágil")).toEqual({ success: true, notes: "Frágil" })

    // The 3000 due is split into 1000 by transfer and 2000 on credit. The object is sent twice
    // with the same client_operation_id, and that key makes the second a duplicate.
    const payment = {
      invoice_id: id,
      amount_due: 3000,
      payments: [transfer(1000, bank)],
      is_credit: true,
      credit_amount: 2000,
      client_operation_id: randomUUID(),
    }
    const paid = await ask("payment:process", payment)
    expect(paid).toMatchObject({ success: true, message: "Pago procesado exitosamente" })
    expect(await ask("payment:process", payment)).toEqual({
      success: false,
      message: "Esta operación ya fue procesada anteriormente",
      code: "DUPLICATE_OPERATION",
      payment_id: null,
      payment_ids: [],
      credit_id: null,
      sale_number: null,
    })
    // A transfer and a credit bring no cash, so the register has no news.
    expect(registerNews()).toBe(0)

    // 500 in cash takes the credit from 2000 to 1500.
    expect(
      await ask("credit-payment:process", { invoice_id: id, amount: 500, payment_method: "CASH" }),
    ).toMatchObject({ credit_balance: 1500 })
    // Removing the transfer puts its 1000 back on what is owed: 1500 + 1000 = 2500.
    expect(await ask("ticket:deletePayment", id, paid.payment_id!, null, null)).toMatchObject({
      sale_balance: 2500,
    })
    expect(await ask("ticket:collect", id, [cash(2500)], null)).toMatchObject({ credit_status: "PAID" })
    const edit = await ask("ticket:edit", id, cart([item(product, 2)], { customer_id }))
    // The edit to two units lowers the total to 2000 and keeps the ticket's id; no second ticket
    // appears.
    expect(await ask("tickets:get", 1)).toMatchObject({ tickets: [{ id, total: 2000 }] })
    expect(await ask("ticket:last")).toEqual({ success: true, ticket: { id } })
    // The cash taken is 500 + 2500; the edit by itself gives nothing back.
    expect(await ask("cashRegister:getBalance")).toMatchObject({
      balance: 3000,
      updatedAt: expect.any(String),
    })
    expect(await ask("ticket:void", id, "Error", null)).toMatchObject({ success: true })
    expect(await ask("cashRegister:adjust", { target_balance: 50 })).toEqual({ success: true })
    // As many as the changes asked for since the last look: credit payment, deleted payment,
    // collection, edit, void and adjustment.
    expect(registerNews()).toBe(6)

    expect(await ask("ticket:get", id)).toMatchObject({ ticket: { isDeleted: true, notes: "Frágil" } })
    expect(await ask("ticket:getCreditNote", id)).toMatchObject({ creditNote: { reason: "Error" } })
    expect(await ask("ticket:getConsolidated", id)).toMatchObject({ invoice: { total: 0 } })
    // Counting notes up to the one of the edit shows the ticket as it stood before the void, at
    // 2000; with every note it is 0.
    expect(await ask("ticket:getConsolidatedUpTo", id, edit.creditNoteId!)).toMatchObject({
      invoice: { total: 2000 },
    })
    expect(await ask("cashRegister:getLogs", 1)).toMatchObject({
      logs: [{ movementType: "ADMIN_ADJUSTMENT" }],
    })
  })

  test("refusals are replies, and no id leads to another path", async () => {
    const missing = { success: false, ticket: null, message: "Ticket no encontrado" }
    // With a ticket in place, an id of "last" would find one if it were put into the path
    // unchecked, as "/sales/last" is a route of its own.
    await ask("order:create", cart([item(1)]))
    expect(await ask("ticket:get", 999_999)).toEqual(missing)
    expect(await ask("ticket:get", "last" as never)).toEqual(missing)
    expect(await ask("ticket:getConsolidated", 999_999)).toEqual({
      success: false,
      invoice: null,
      message: mode === "server" ? "No se encontró el ticket especificado" : "Ticket no encontrado",
    })

    // Both the acting user and the stored token change, so that the user lacks the right in either
    // mode.
    const { claims } = await addStaff(`bodega-${mode}`, ["canAccessInventory"])
    setCurrentUser({ ...seller, ...claims })
    setToken(await generateToken(claims))
    expect(await ask("tickets:get")).toEqual({ success: false, tickets: [], message: "Sin permisos" })
    expect(await ask("ticket:void", 1, "", null)).toMatchObject({ success: false, message: "Sin permisos" })
    expect(registerNews()).toBe(0)
  })
})

describe("against another server", () => {
  // Shared by the tests below, key included; where a second, separate operation is needed, the key
  // is replaced.
  const payment = { invoice_id: 4, amount_due: 5, payments: [cash(5)], client_operation_id: randomUUID() }
  async function connect(answer: Parameters<typeof startLanServer>[0]) {
    const lan = await startLanServer(answer)
    setAppMode("client")
    setServerUrl(lan.url)
    return lan
  }

  test("a payment waits for it while it is away, but only with its key", async () => {
    await (await connect(() => [200])).goAway()
    // A waiting payment may be sent more than once, and without a key a repeat could not be told
    // from a new payment. So it is refused rather than queued.
    expect(await ask("payment:process", { ...payment, client_operation_id: null })).toMatchObject({
      success: false,
      message: "No se pudo registrar offline: falta la llave de idempotencia (client_operation_id).",
    })
    expect(await ask("payment:process", payment)).toMatchObject({
      success: true,
      queued: true,
      message: "Pago registrado. Se sincronizará al recuperar la conexión.",
      sale_number: null,
    })
    // A queued payment is no news yet: the register is the server's.
    expect(registerNews()).toBe(0)
  })

  test("a cashier's last ticket is the one whose change still waits, not the last that the server knows", async () => {
    // Reads of the last ticket succeed while everything else gets a 503, which queues a change
    // just as silence does.
    const answerReads = ({ what }: { what: string }): LanAnswer =>
      what === "GET /sales/last" ? [200, { success: true, payload: { id: 3 } }] : [503]
    await connect(answerReads)
    // Another cashier's waiting payment, for ticket 5, must not show up as this seller's last
    // ticket; the server's 3 stands.
    setToken(await generateToken({ ...seller, user_id: seller.user_id + 1 }))
    await ask("payment:process", { ...payment, invoice_id: 5, client_operation_id: randomUUID() })
    setToken(await generateToken(seller))
    expect(await ask("ticket:last")).toEqual({ success: true, ticket: { id: 3 } })

    expect(await ask("payment:process", payment)).toMatchObject({ queued: true })
    // The seller's own waiting payment for ticket 4 goes before the server's 3.
    expect(await ask("ticket:last")).toEqual({ success: true, ticket: { id: 4 } })
    await ask("order:create", { ...cart([item(1)]), client_operation_id: randomUUID() })
    // A waiting order has no id from the server yet, so there is no ticket to give, and an older
    // one would mislead.
    expect(await ask("ticket:last")).toEqual({
      success: false,
      ticket: null,
      message: expect.stringMatching(/^El último pedido está pendiente de sincronizar/),
    })
  })

  test("a refusal inside an accepted reply is a refusal", async () => {
    // Both the status and the outer envelope say success; only the payload refuses. Reading the
    // outer layer alone would report a sale that never happened.
    await connect(() => [
      200,
      { success: true, payload: { success: false, message: "No", code: "INSUFFICIENT_STOCK" } },
    ])
    expect(await ask("payment:process", payment)).toMatchObject({
      success: false,
      message: "No",
      code: "INSUFFICIENT_STOCK",
    })
    expect(await ask("order:create", cart([item(1)]))).toMatchObject({ success: false, invoice_id: null })
  })

  test("loans are its business alone", async () => {
    // Without a server to ask, a loan is refused with its own code and not queued as a payment
    // would be.
    expect(await ask("loan:process", { invoice_id: 4 })).toMatchObject({
      code: "LOAN_OFFLINE_UNSUPPORTED",
      invoice_id: 4,
    })
    const lan = await connect(() => [201, { success: true, payload: { ticket_number: "PRE-1" } }])
    expect(await ask("loan:process", { invoice_id: 4 })).toEqual({
      success: true,
      message: "Préstamo registrado exitosamente.",
      invoice_id: 4,
      ticket_number: "PRE-1",
      sale_number: null,
    })
    expect(await ask("loan:convert-to-sale", payment)).toMatchObject({
      message: "Préstamo convertido en venta.",
    })
    lan.answer = () => [422, { success: false, error: "Sin stock", code: "INSUFFICIENT_STOCK" }]
    expect(await ask("loan:convert-to-sale", payment)).toMatchObject({
      message: "Sin stock",
      code: "INSUFFICIENT_STOCK",
    })
    // The loan's body gains override_stock as false though the page left it out; the conversion's
    // payment is passed on with its fields intact.
    expect(lan.heard.slice(0, 2)).toMatchObject([
      { what: "POST /sales/4/loan", body: { override_stock: false } },
      { what: "POST /sales/4/convert-to-sale", body: payment },
    ])
    // The loan carries no payment and the second conversion was refused, which leaves one change
    // of cash to tell.
    expect(registerNews()).toBe(1)
  })
})

test("tills open by the kind of business, up to their limit", async () => {
  // Set back even if an expectation fails, so the lender or restaurant mode does not stay behind.
  onTestFinished(async () => void (await ask("pos:set-mode", "retail")))
  // A reply without a message counts as an opened window.
  const open = async (wanted = {}) => (await ask("pos:open-window", wanted)).message ?? "opened"
  await ask("pos:set-mode", "lender")
  expect(await open()).toBe("POS no disponible para prestamistas")
  await ask("pos:set-mode", "restaurant")
  expect(await open({ agentOrderId: 3 })).toMatch(/solo está disponible en el POS de tienda/)
  await open({ editTicketId: 8 })
  // The ticket to edit must reach the new window, here the restaurant's.
  expect(createRestaurantPosWindow).toHaveBeenCalledWith(8)

  // An unknown kind of business falls back to retail.
  expect(await ask("pos:set-mode", "bakery")).toEqual({ mode: "retail" })
  const { max } = await ask("pos:get-window-count")
  // Starts at 1 because the restaurant window is still open and counts too: with a limit of 5,
  // four more fill it.
  for (let count = 1; count < max; count++) await open()
  expect(await open()).toBe("Max windows reached")
  expect(showErrorBox).toHaveBeenCalledOnce()
  // Closing a window must free its place, or a till could open no more after reaching the limit
  // once.
  vi.mocked(createPosWindow).mock.results[0]!.value.emit("closed")
  expect(await open()).toBe("opened")
})
