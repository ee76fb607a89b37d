import { afterEach, beforeAll, expect, test } from "vitest"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  dialogCloses,
  dismissMessageBox,
  fill,
  pick,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { balanceOf } from "../../support/fixtures/money.ts"
import { addCustomer, addProduct, cart, item } from "../../support/fixtures/shop.ts"
import { startBadNetwork } from "../../support/stand-ins/bad-network.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"
import { serveLocally } from "../../support/stand-ins/local-server.ts"

// An owner at a till whose network loses the server's replies: money moves once, and the screen says so.

useTestDatabase()
const shop = useApplication()
const owner = callerAt(shop, "owner")
let silence = ""
const network = await startBadNetwork(() => silence || shop.url)
const till = useApplication({ server: () => network.url })

let wallet: number
beforeAll(async () => {
  wallet = (await owner<{ id: number }>("POST /wallets", { name: "Caja menor", initial_balance: 500_000 })).id
})
afterEach(async () => {
  network.state = "sound"
  expect(await auditBooks()).toEqual({})
})

const balance = () => balanceOf("wallets", wallet)
const SERVER_AWAY = "Servidor no disponible. Verifica la conexión."

test("an expense is paid once, also when it was changed after an outage", async () => {
  const page = await till.goTo("/dashboard/expenses?tab=other")
  const begin = async (amount: string) => {
    await activate(page, "Nuevo gasto")
    await pick(page, "Medio de pago", "Caja menor")
    await fill(page, "Descripción del gasto", "Bolsas")
    await fill(page, "Monto del gasto", amount)
  }
  await begin("20000")
  network.state = "cuts replies to changes"
  await page.keyboard.press("Enter")
  await waitForText(page, "Quedó registrado, aunque la respuesta del servidor no llegó.")
  await dialogCloses(page)
  expect(await balance()).toBe(480_000)

  network.state = "sound"
  // Meant, though it looks the same.
  await begin("20000")
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  expect(await balance()).toBe(460_000)

  await begin("30000")
  network.state = "cuts replies"
  await page.keyboard.press("Enter")
  expect(await dismissMessageBox(page)).toBe(`Error al registrar gasto: ${SERVER_AWAY}`)
  network.state = "sound"
  await fill(page, "Monto del gasto", "35000")
  await page.keyboard.press("Enter")
  await waitForText(page, "El intento anterior ya estaba registrado")
  await dialogCloses(page)
  expect(await balance()).toBe(430_000)
  await cashierAt(page).seesIn(".expenses-hero dd", ["$ 70.000 Resumen · Hoy", "3 Gastos del periodo"])
})

test("a dialog whose server has fallen silent says so, and closes", async () => {
  const page = await till.goTo("/dashboard/expenses?tab=other")
  await activate(page, "Nuevo gasto")
  await pick(page, "Medio de pago", "Caja menor")
  await fill(page, "Descripción del gasto", "Hielo")
  await fill(page, "Monto del gasto", "5000")
  const before = await balance()
  silence = await serveLocally(() => {})
  await page.keyboard.press("Enter")
  expect(await dismissMessageBox(page)).toBe(`Error al registrar gasto: ${SERVER_AWAY}`)
  silence = ""
  await page.keyboard.press("Escape")
  await dialogCloses(page)
  expect(await balance()).toBe(before)
})

test("one register is closed once, however often it is pressed", async () => {
  const { invoice_id } = await shop.ask("order:create", cart([item(await addProduct(), 1, 80_000, 100)]))
  const payments = [{ payment_method: "CASH" as const, amount_paid: 80_000, change_amount: 0 }]
  await shop.ask("payment:process", { invoice_id: invoice_id!, amount_due: 80_000, payments })
  await till.ask("pos:open-window", {})
  const page = await till.window("/pos")
  const cashier = cashierAt(page)
  await cashier.sees("$ 80.000")
  await page.click("text/Cierre de Caja")
  await pick(page, "Destino de la transferencia", "Caja menor")

  const before = await balance()
  network.state = "cuts replies"
  await activate(page, "Confirmar cierre")
  expect(await dismissMessageBox(page)).toMatch(/Vas a transferir \$\s80\.000 a Caja menor/)
  expect(await dismissMessageBox(page)).toBe(`Error: ${SERVER_AWAY}`)
  network.state = "sound"
  await cashier.sees("El intento que quedó sin respuesta ya está registrado.")
  // The dialog follows the register, which has nothing left to move.
  await page.waitForSelector(".dialog [type=submit]:is(:disabled, [aria-disabled=true]:not([aria-busy]))")
  expect(await balance()).toBe(before + 80_000)
})

test("an instalment is taken once, and the ticket shows what is still owed", async () => {
  const customer_id = await addCustomer({ name: "MARTA GIL" })
  const order = cart([item(await addProduct(), 1, 60_000, 100)], { customer_id })
  const { invoice_id } = await shop.ask("order:create", order)
  const credit = { is_credit: true, credit_amount: 60_000, payments: [], customer_id }
  await shop.ask("payment:process", { invoice_id: invoice_id!, amount_due: 60_000, ...credit })
  await till.ask("sale-ticket:open-window", { saleId: invoice_id! })
  const page = await till.window("/sale-ticket-window")
  await activate(page, "Abonar")
  await fill(page, "Monto del abono", "10000")
  network.state = "cuts replies to changes"
  await page.keyboard.press("Enter")
  expect(await dismissMessageBox(page)).toBe(
    "Aviso: Quedó registrado, aunque la respuesta del servidor no llegó.",
  )
  await page.waitForSelector(".installment", { hidden: true })
  await cashierAt(page).sees("Pendiente: $ 50.000")
})
