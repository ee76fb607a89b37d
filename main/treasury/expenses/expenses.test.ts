import { hash } from "node:crypto"
import { expect, onTestFinished, test, vi } from "vitest"
import type { ExpenseList } from "../../../common/treasury/expenses.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import {
  accountRow,
  addCashier,
  archiveAccount,
  balanceOf,
  cashLogOf,
  cashOf,
  ledgerBy,
} from "../../../tests/support/fixtures/money.ts"
import { addBank, addUser, addWallet } from "../../../tests/support/fixtures/shop.ts"
import { addStaff } from "../../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../../database/data-source.ts"
import type { AccessTokenClaims } from "../../identity/tokens.ts"

useTestDatabase()
const call = await startRestServer()

const spend = (as: AccessTokenClaims, body: object = {}) =>
  call("POST /expenses", {
    as,
    body: { amount: 100, description: "Hielo", source_type: "cash_register", ...body },
  })
const list = async (query = ""): Promise<ExpenseList> =>
  (await call(`GET /expenses${query}`, { as: OWNER })).reply.payload

test("cash leaves the own register whichever is named, and a void returns it there, once", async () => {
  const [luis, ana] = [await addCashier(100, 0, "Luis"), await addCashier(500)]
  const { status, reply } = await spend(luis, { source_id: 2 })
  expect([status, reply.payload.source_name, await cashOf(luis)]).toEqual([201, "Caja de Luis Ruiz", 0])
  await spend(ana, { amount: 0.1 })

  const { id } = reply.payload
  const voids = await Promise.all([1, 2, 3].map(() => call(`POST /expenses/${id}/void`, { as: ana })))
  expect(voids.filter((one) => one.status !== 200).map(refusalOf)).toEqual(
    Array(2).fill("500 Este gasto ya fue anulado"),
  )
  expect([await cashOf(luis), await cashOf(ana)]).toEqual([100, 499.9])
  expect(await cashLogOf(luis)).toEqual([
    "EXPENSE 100 Gasto: Hielo",
    "VOID_EXPENSE 100 Anulación de gasto: Hielo",
  ])
  expect(await list()).toMatchObject({ total: 2, activeCount: 1, totalAmount: 0.1 })
  expect((await call("GET /app-alerts", { as: ana })).reply.payload.alerts).toMatchObject([
    {
      alert_type: "EXPENSE_VOIDED",
      entity_signature: hash("sha1", `EXPENSE_VOIDED:${id}`),
      payload: {
        message:
          'El usuario Ana Ruiz realizó una anulación de gasto por concepto de "Hielo" y monto de $\u00a0100.',
        expense_id: id,
        voided_by_id: ana.user_id,
      },
    },
  ])
})

test("a bank pays through the ledger, and gets it back even once archived", async () => {
  const [ana, bank] = [await addUser(), await addBank(300)]
  const { payload } = (await spend(ana, { source_type: "bank", source_id: bank, amount: 10.005 })).reply
  expect(payload).toMatchObject({
    amount: 10.01,
    source_name: `${(await accountRow("banks", bank)).name} - 1`,
  })
  expect(await balanceOf("banks", bank)).toBe(289.99)
  await archiveAccount("banks", bank)
  expect(refusalOf(await spend(ana, { source_type: "bank", source_id: bank }))).toBe(
    "500 Banco no encontrado",
  )
  await call(`POST /expenses/${payload.id}/void`, { as: ana })
  expect(await balanceOf("banks", bank)).toBe(300)
  expect(await ledgerBy(ana)).toEqual([
    "EXPENSE/EXPENSE_PAYMENT 10.01 bank> Gasto: Hielo",
    "INCOME/REFUND 10.01 >bank Anulación de gasto: Hielo",
  ])
})

test.each([
  [{ amount: -5 }, "400 El monto debe ser mayor a cero"],
  [{ source_type: "users" }, "400 La fuente de pago no es válida."],
  [{ description: " " }, "400 La descripción es obligatoria"],
  [{}, "500 Saldo insuficiente en la caja"],
  [{ source_type: "wallet" }, "500 Saldo insuficiente en la billetera"],
  [{ source_type: "wallet", source_id: "x" }, "500 Billetera no encontrada"],
])("%j is refused, and not even a register is left of it", async (body, refusal) => {
  const ana = await addUser()
  expect(refusalOf(await spend(ana, { source_id: await addWallet(99.99), ...body }))).toBe(refusal)
  const { cash_registers } = (await call("GET /expenses/payment-methods", { as: ana })).reply.payload
  expect(cash_registers).toEqual([{ id: 0, name: "Caja de Ana Ruiz", balance: 0, type: "cash_register" }])
})

test("who only collects may spend from the own drawer, and only an owner voids", async () => {
  const { claims } = await addStaff("Cobrador", ["canViewAllSales"])
  expect(refusalOf(await spend(claims))).toBe("500 Saldo insuficiente en la caja")
  expect(refusalOf(await spend(claims, { source_type: "bank" }))).toBe("403 Sin permisos")
  expect(refusalOf(await call("POST /expenses/1/void", { as: claims }))).toBe(
    "403 Solo un administrador puede anular un gasto.",
  )
  expect(refusalOf(await call("POST /expenses/999999/void", { as: OWNER }))).toBe("500 Gasto no encontrado")
})

test.each(["UTC", "America/Bogota"])("the list goes by business days on a machine in %s", async (zone) => {
  vi.stubEnv("TZ", zone)
  onTestFinished(() => void vi.unstubAllEnvs())
  await getDataSource().deleteFrom("expenses").execute()
  const moments = ["09T23:59:59", "10T00:00:00", "10T23:59:59.9995", "11T00:00:00"]
  await getDataSource()
    .insertInto("expenses")
    .values(
      moments.map((moment, index) => ({
        amount: index,
        description: index === 2 ? "taxi" : "bolsas",
        source_type: "bank" as const,
        source_id: 1,
        created_by: "Ana",
        created_by_id: 1,
        created_at: `2025-03-${moment}-05:00`,
      })),
    )
    .execute()
  const found = async (query: string) => (await list(query)).expenses.map((expense) => expense.amount)
  expect(await found("?date_from=2025-03-10&date_to=2025-03-10")).toEqual([2, 1])
  expect(await found("?date_from=2025-03-10")).toEqual([3, 2, 1])
  expect(await found("?date_to=2025-03-01&search=a&search=b")).toEqual([3, 2, 1, 0])
  expect(await found("?search=AXI")).toEqual([2])
})
