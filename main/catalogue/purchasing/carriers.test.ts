import { randomUUID } from "node:crypto"
import { beforeAll, expect, test, vi } from "vitest"
import { businessToday } from "../../../common/business-day.ts"
import { REPEAT_REFUSED } from "../../../common/refusal-codes.ts"
import { untilBlocked, useTestDatabase } from "../../../tests/support/database.ts"
import {
  addCashier,
  archiveAccount,
  balanceOf,
  cashLogOf,
  cashOf,
  ledgerBy,
} from "../../../tests/support/fixtures/money.ts"
import { line, openPurchasing } from "../../../tests/support/fixtures/purchases.ts"
import { addBank, addUser, addWallet } from "../../../tests/support/fixtures/shop.ts"
import { lockRow } from "../../database/row-locks.ts"
import { inTransaction } from "../../database/transaction.ts"
import { broadcast } from "../../service-access/bridge/channels.ts"

vi.mock("../../service-access/bridge/channels.ts", { spy: true })
useTestDatabase()
// The owner takes the first id, which a cashier would otherwise share.
beforeAll(() => addUser())
const { send, refusal, addCarrier, addSupplier, buy, owe, read, payFreight, catalogue } =
  await openPurchasing()

test("a carrier shows what it is owed, and is archived only when that is nothing", async () => {
  const purchase = await owe(1000, 50_000)
  const path = `/carriers/${purchase.carrier_id}` as const
  const wallet = await addWallet(100_000)
  for (let count = 0; count < 10; count++) await payFreight(purchase, 1000, wallet)
  expect(await payFreight(purchase, 10_000, wallet)).toMatchObject({
    credit_status: "PARTIAL",
    message: "Abono registrado. Saldo pendiente: $30000",
  })
  expect(await send("GET /carriers")).toMatchObject([{ pending_balance: 30_000, total_purchases: 1 }])
  expect(await send("GET /carriers/analytics")).toEqual({
    total_active: 1,
    total_pending_debt: 30_000,
    total_paid_today: 20_000,
  })
  expect(await send(`PUT ${path}`, { name: " Sur " })).toMatchObject({ name: "Sur", pending_balance: 30_000 })
  expect(await refusal(`PUT ${path}`, {})).toBe("400 El nombre es requerido")
  expect(await refusal(`PUT ${path}/archive`)).toBe(
    "422 No se puede archivar: el transportista tiene deudas pendientes.",
  )

  expect((await payFreight(purchase, 29_999.99, wallet)).message).toBe(
    "Flete pagado en su totalidad. Saldo pendiente: $0",
  )
  await send(`PUT ${path}/archive`)
  const detail = await send(`GET ${path}`)
  expect(detail).toMatchObject({ is_archived: true, pending_balance: 0, paid_total: 49_999.99 })
  expect(detail.credits).toMatchObject([{ purchase_sale_number: purchase.purchase_number, status: "PAID" }])
  expect(detail.recent_payments).toHaveLength(10)
  expect(detail.recent_payments[0]).toMatchObject({ amount: 29_999.99, bank: null, wallet: { id: wallet } })
  expect(await refusal(`PUT ${path}`, { name: "X" })).toBe("404 Transportista no encontrado")
  expect(await send("GET /carriers")).toEqual([])
  expect((await read(purchase)).carrier).toMatchObject({ name: "Sur" })
})

test("a carrier is not archived from under a purchase that is being recorded", async () => {
  const [carrier_id, supplier_id, product] = [
    await addCarrier(),
    await addSupplier(),
    await catalogue.create(),
  ]
  const { bought, archived } = await inTransaction(async (tx) => {
    await lockRow(tx, "suppliers", supplier_id)
    const bought = buy([line(product, 1, 10)], { supplier_id, carrier_id, transport_cost: 5 })
    await untilBlocked(1)
    const archived = refusal(`PUT /carriers/${carrier_id}/archive`)
    await untilBlocked(2)
    return { bought, archived }
  })
  await bought
  expect(await archived).toContain("422")
})

test("freight in cash leaves the payer's own register, once for each key", async () => {
  const { carrier_credit, purchase_number } = await owe(1000, 300)
  const cashier = await addCashier(500)
  const body = {
    carrier_credit_id: carrier_credit!.id,
    amount: 300,
    payment_method: "CASH",
    client_operation_id: randomUUID(),
  }
  const pay = () => catalogue.call("POST /carrier-payments", { as: cashier, body })
  expect((await pay()).status).toBe(201)
  expect((await pay()).reply).toMatchObject({
    error: REPEAT_REFUSED,
    payload: { code: "DUPLICATE_OPERATION" },
  })
  const description = `Abono transportista Rápido Sur - Compra Nº ${purchase_number}`
  expect(await cashOf(cashier)).toBe(200)
  expect(await cashLogOf(cashier)).toEqual([`CARRIER_PAYMENT 300 ${description}`])
  expect(await ledgerBy(cashier)).toEqual([`EXPENSE/CARRIER_PAYMENT 300 cash_register> ${description}`])
  // Among the movements of all accounts it says whose drawer it was.
  const [newest] = await send("GET /treasury/movements")
  expect(newest).toMatchObject({ amount: 300, source_name: "Ana Ruiz" })
  expect(vi.mocked(broadcast).mock.calls).toEqual([["cash-register:updated"]])
})

test("a refused payment takes nothing", async () => {
  const purchase = await owe(1000, 300)
  const [bank_id, wallet_id] = [await addBank(100), await addWallet(500)]
  await archiveAccount("wallets", wallet_id)
  const cases = [
    [{ carrier_credit_id: 0 }, "400 carrier_credit_id es requerido"],
    [{ amount: 0.004 }, "400 El monto del abono debe ser mayor a cero"],
    [{ payment_method: "cash" }, "400 payment_method inválido. Usa CASH, BANK o WALLET."],
    [{ carrier_credit_id: 9999 }, "422 Crédito de transportista no encontrado"],
    [{ amount: 300.01 }, "422 El monto del abono supera el saldo pendiente"],
    [{ payment_method: "CASH" }, "422 El método CASH no admite banco ni billetera asociados"],
    [{ wallet_id }, "422 Para BANK se requiere bank_id y sin wallet_id"],
    [{ bank_id: 0 }, "422 Debe seleccionarse un banco"],
    [{ amount: 100.01 }, "422 Saldo insuficiente en el banco"],
    [{ payment_method: "WALLET", bank_id: null, wallet_id }, "422 Billetera no encontrada o archivada"],
  ] as const
  for (const [fields, expected] of cases) {
    const body = {
      carrier_credit_id: purchase.carrier_credit!.id,
      amount: 50,
      payment_method: "BANK",
      bank_id,
      ...fields,
    }
    expect(await refusal("POST /carrier-payments", body)).toBe(expected)
  }
  expect(await balanceOf("banks", bank_id)).toBe(100)
  expect(await read(purchase)).toEqual(purchase)
})

test("payments are listed by carrier, and by days when both are given", async () => {
  const { carrier_credit, carrier_id } = await owe(1000, 300)
  const bank_id = await addBank(100)
  const before = businessToday()
  await send("POST /carrier-payments", {
    carrier_credit_id: carrier_credit!.id,
    amount: 100,
    payment_method: "BANK",
    bank_id,
    description: " Viaje ",
  })
  const list = (query: string) => send(`GET /carrier-payments?carrier_id=${carrier_id}&${query}`)
  expect(await list(`from=${before}&to=${businessToday()}`)).toMatchObject([
    {
      carrier_name: "Rápido Sur",
      description: "Viaje",
      bank: { id: bank_id, name: expect.stringMatching(/ - 1$/) },
    },
  ])
  expect(await list("from=2999-01-01")).toHaveLength(1)
  expect(await list("from=2020-01-01&to=2020-01-31")).toEqual([])
})
