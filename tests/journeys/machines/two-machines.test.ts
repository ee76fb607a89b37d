import { randomUUID } from "node:crypto"
import { beforeAll, expect, test } from "vitest"
import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { BASE_CHANGED } from "../../../common/treasury/cash-close.ts"
import { signIn } from "../../../main/access/sign-in/sign-in.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import { activate, dismissMessageBox, pick, tabTo } from "../../support/drivers/keyboard.ts"
import { addProduct, cart, item, stockOf } from "../../support/fixtures/shop.ts"
import { PASSWORD, USERNAMES } from "../../support/fixtures/shop-people.ts"
import { startBadNetwork } from "../../support/stand-ins/bad-network.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"

useTestDatabase()
const RICE_CODE = "7701001000011"
let rice: number
beforeAll(async () => {
  rice = await addProduct({ name: "Arroz", bar_code: RICE_CODE, stock: 100, show_in_pos: true }, 1000)
})
const shop = useApplication()
const network = await startBadNetwork(() => shop.url)
const till = useApplication({ server: () => network.url, as: "cajero" })
const owner = callerAt(shop, "owner")

const order = (quantity: number) =>
  till.ask("order:create", cart([item(rice, quantity)], { client_operation_id: randomUUID() }))

const payInCash = (invoice_id: number, amount: number) =>
  till.ask("payment:process", {
    invoice_id,
    amount_due: amount,
    payments: [{ payment_method: "CASH", amount_paid: amount, change_amount: 0 }],
    client_operation_id: randomUUID(),
  })

const pending = async () => (await till.ask("outbox:flush")).pending

const tickets = () =>
  getDataSource()
    .selectFrom("sale_invoices")
    .select(["total", "ticket_type", "created_by"])
    .orderBy("id")
    .execute()

const registers = () =>
  getDataSource()
    .selectFrom("cash_register")
    .innerJoin("users", "users.id", "cash_register.user_id")
    .select(["users.name", "cash_register.balance"])
    .where("cash_register.balance", "<>", 0)
    .orderBy("cash_register.balance")
    .execute()

test("every sale arrives once and in its cashier's register, through a bad network and a power cut", async () => {
  const [first, second] = [(await order(1)).invoice_id!, (await order(2)).invoice_id!]

  network.state = "cuts replies"
  expect(await payInCash(first, 1000)).toMatchObject({ success: true, queued: true })
  expect(await order(3)).toMatchObject({ success: true, queued: true })
  network.state = "captive portal"
  expect(await order(4)).toMatchObject({ success: true, queued: true })
  expect(await pending()).toBe(3)
  network.state = "down"
  expect(await payInCash(second, 2000)).toMatchObject({ success: true, queued: true })

  await till.restart()
  expect(await till.ask("outbox:get-status")).toMatchObject({ pending: 4, pendingOrderCreateCount: 2 })
  const { access_token } = await signIn({ username: USERNAMES.owner, password: PASSWORD })
  await till.ask("auth:set-token", access_token)
  network.state = "sound"
  await expect.poll(pending).toBe(0)

  expect(await tickets()).toEqual([
    { total: 1000, ticket_type: "SALE", created_by: "Julián Peña" },
    { total: 2000, ticket_type: "SALE", created_by: "Julián Peña" },
    { total: 3000, ticket_type: "ORDER", created_by: "Julián Peña" },
    { total: 4000, ticket_type: "ORDER", created_by: "Julián Peña" },
  ])
  expect(await registers()).toEqual([{ name: "Julián Peña", balance: 3000 }])
  expect(await stockOf(rice)).toBe(97)
  expect(await auditBooks()).toEqual({})
})

test("a cashier goes on selling while the server is away, sees what waits, and closes the register when it is back", async () => {
  const cajero = await signIn({ username: USERNAMES.cajero, password: PASSWORD })
  await till.ask("auth:set-token", cajero.access_token)
  await till.ask("pos:open-window", {})
  const page = await till.window("/pos")
  const cashier = cashierAt(page)
  await page.waitForSelector(".product-card")
  await page.waitForSelector(".who")

  await cashier.scan(RICE_CODE)
  await cashier.goToCheckout()
  network.state = "down"
  await cashier.type("1000")
  await cashier.press("Enter")
  await cashier.dismiss("Pago registrado. Se sincronizará")
  await cashier.scan(RICE_CODE, RICE_CODE)
  await cashier.press("F4")
  await cashier.sees("2 sin sincronizar")
  await cashier.dismiss("Se sincronizará al recuperar la conexión.")

  network.state = "sound"
  await cashier.seesIn(".till-foot [role=status]", [])
  expect((await tickets()).slice(4)).toMatchObject([
    { total: 1000, ticket_type: "SALE" },
    { total: 2000, ticket_type: "ORDER" },
  ])
  expect(await registers()).toEqual([{ name: "Julián Peña", balance: 4000 }])

  await page.click("text/Cierre de Caja")
  await pick(page, "Destino de la transferencia", "Marcela")
  await activate(page, "Confirmar cierre")
  expect(await dismissMessageBox(page)).toMatch(/Vas a transferir \$\s4\.000 a Marcela/)
  await page.waitForSelector("::-p-aria(Cierre exitoso)")
  await dismissMessageBox(page)
  await cashier.isReady()
  expect(await registers()).toEqual([{ name: "Marcela", balance: 4000 }])
  expect(await auditBooks()).toEqual({})
})

test("a cashier hands over nothing of a base that was raised while she counted", async () => {
  const { id } = (await owner<EmployeeRecord[]>("GET /employees")).find(
    ({ username }) => username === USERNAMES.cajero,
  )!
  await owner(`POST /employees/${id}/cash-register/adjust`, { target_balance: 90_000 })
  const page = await till.window("/pos")
  await activate(page, "Cierre de Caja")
  await tabTo(page, "Conciliar caja")
  await page.keyboard.press("Space")
  await pick(page, "Destino de la transferencia", "Marcela")
  await activate(page, "Confirmar cierre")
  await page.waitForSelector("::-p-aria(Confirmar cierre de caja)")
  // Before the question the dialog might still learn of it.
  await owner(`PUT /employees/${id}/cash-register/base`, { base_amount: 50_000 })
  expect(await dismissMessageBox(page)).toMatch(/mover \$\s90\.000 a Marcela/)
  expect(await dismissMessageBox(page)).toBe(`Error: ${BASE_CHANGED}`)
  await cashierAt(page).sees("Caja queda en fondo fijo$ 50.000")
  await activate(page, "Confirmar cierre")
  expect(await dismissMessageBox(page)).toMatch(/mover \$\s40\.000 a Marcela/)
  expect(await dismissMessageBox(page)).toContain("Cierre exitoso")
  expect(await registers()).toEqual([
    { name: "Marcela", balance: 44_000 },
    { name: "Julián Peña", balance: 50_000 },
  ])
  expect(await auditBooks()).toEqual({})
})

test("the cashier's next start opens her till with the dashboard, and only one", async () => {
  await till.restart()
  await till.window("/pos")
  await (await till.window("/dashboard/reports")).waitForNetworkIdle()
  expect(till.routes().toSorted()).toEqual(["/dashboard/reports", "/pos"])
})
