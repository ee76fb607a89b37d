import { beforeAll, expect, test } from "vitest"
import type { AgentOrder } from "../../../common/sales/agent-orders.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { type Application, useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  dialogCloses,
  dismissMessageBox,
  focusedName,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { letNoticesStay } from "../../support/drivers/notices.ts"
import { addProduct, stockOf } from "../../support/fixtures/shop.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import agentOrders from "../../support/stand-ins/cloud/features/agent-orders.ts"
import salesBot from "../../support/stand-ins/cloud/features/sales-bot.ts"

useTestDatabase()
let rice = 0
beforeAll(async () => {
  rice = await addProduct({ name: "Arroz blanco", show_in_pos: true }, 4600)
})

const cloud = await startCloud()
cloud.feature(salesBot).isEnabled = true
const shop = useApplication({ cloud })
const other = useApplication({ cloud })
const owner = callerAt(cloud, "owner")

test("an order that the agent took in a chat is collected at the till, without a mouse", async () => {
  const page = await shop.window("/dashboard")
  await expect.poll(cloud.connected).toBe(1)
  await waitForText(page, "Marcela")
  await letNoticesStay(page, 60_000)
  const { place } = cloud.feature(agentOrders)
  const order = await place([{ product_id: rice, name: "Arroz blanco", quantity: 2, unit_price: 4600 }])
  await waitForText(page, "P-1001 está listo para que lo tomes.")
  expect(await findBarriers(page, "agent-order-notice")).toEqual([])
  await activate(page, "Ver pedido")

  await waitForText(page, "1 pedido por tomar")
  await activate(page, "Llevar al POS")
  const till = await shop.window("/pos")
  const cashier = cashierAt(till)
  await cashier.sees("Pedido del agente P-1001 · Lucía Gómez · +57 300 123 4567")
  await cashier.hasInCart("2 Arroz blanco $ 9.200")
  await cashier.isReady()
  await cashier.goToCheckout()
  await cashier.type("10000")
  await cashier.press("Enter")
  await cashier.sees("Pago procesado exitosamente")
  await expect.poll(() => order).toMatchObject({ status: "taken", status_changed_by: "Marcela Ríos" })

  // The inbox has followed by itself.
  await waitForText(page, "Todo al día")
  await activate(page, "Por tomar")
  await page.keyboard.press("ArrowRight")
  await expect.poll(() => focusedName(page)).toBe("Tomados")
  await activate(page, "Ver ticket")
  await page.waitForSelector(".viewer-dialog")
  await page.keyboard.press("Escape")
  await dialogCloses(page)
  expect(await stockOf(rice)).toBe(98)
  expect(await auditBooks()).toEqual({})
})

/** As the notice of an order does. Its reference alone would do in the list, beside the order that was shown before. */
async function openOrder(machine: Application, { id, reference }: Pick<AgentOrder, "id" | "reference">) {
  const page = await machine.goTo(`/dashboard/reports/agent?order=${id}`)
  await page.waitForSelector(`[aria-label="Pedido ${reference}"]`)
  return page
}

test("an order that was only saved is charged from the inbox, and comes back once its ticket is voided", async () => {
  const { place } = cloud.feature(agentOrders)
  const order = await place([{ product_id: rice, name: "Arroz blanco", quantity: 1, unit_price: 4000 }])
  const page = await openOrder(shop, order)
  await activate(page, "Llevar al POS")
  const till = await shop.window(`/pos?agentOrder=${order.id}`)
  expect(await dismissMessageBox(till)).toMatch(/^Revisa el pedido: Con el precio que se le cotizó/)
  const cashier = cashierAt(till)
  await cashier.hasInCart("1 Arroz blanco $ 4.000")
  await cashier.isReady()
  await cashier.press("F4")
  await cashier.sees("Cobrar Pedido")
  // The agent hears of it a moment later, and from an open window only.
  await expect.poll(() => order.status).toBe("taken")
  await till.close()

  await waitForText(page, "Tomado por Marcela Ríos")
  const openTicket = async (kind: string) => {
    await activate(page, `(${kind})`)
    await page.waitForSelector(".viewer-dialog")
    // Off the dialog itself, whose name holds that of every button.
    await page.keyboard.press("Tab")
  }
  await openTicket("Pedido")
  await activate(page, "Cobrar pedido")
  await cashierAt(page).seesCheckout()
  await page.keyboard.press("Enter")
  await waitForText(page, "Pago procesado exitosamente")
  await page.keyboard.press("Escape")
  await dialogCloses(page)

  // The order follows what becomes of its ticket.
  await openTicket("Venta")
  await activate(page, "Anular")
  await activate(page, "Sí, anular")
  await dismissMessageBox(page)
  await dialogCloses(page)
  await page.waitForSelector('.standing [aria-label*="(Anulado)"]')
  expect(await findBarriers(page, "agent-order-voided")).toEqual([])
  await activate(page, "Devolver a por tomar")
  await page.waitForSelector("text/Llevar al POS")
  expect(order).toMatchObject({ status: "pending" })
  expect([await stockOf(rice), await auditBooks()]).toEqual([98, {}])
})

/** Takes the order to the till of that machine. */
async function takeAt(machine: Application, order: Pick<AgentOrder, "id" | "reference">) {
  await activate(await openOrder(machine, order), "Llevar al POS")
  const till = await machine.window(`/pos?agentOrder=${order.id}`)
  const cashier = cashierAt(till)
  await cashier.hasInCart("2 Arroz blanco $ 9.200")
  await cashier.isReady()
  return { till, ...cashier }
}

test("an order that two people take is prepared once, and the second keeps the cart", async () => {
  const { place } = cloud.feature(agentOrders)
  const wanted = [{ product_id: rice, name: "Arroz blanco", quantity: 2, unit_price: 4600 }]
  const order = await place(wanted)
  const [first, second] = [await takeAt(shop, order), await takeAt(other, order)]
  await first.press("F4")
  await first.sees("Cobrar Pedido")
  await expect.poll(() => order.status).toBe("taken")
  await second.press("F4")
  expect(await dismissMessageBox(second.till)).toMatch(
    /^Pedido ya tomado: Este pedido del agente ya está registrado en el ticket PED-/,
  )
  await second.hasInCart("2 Arroz blanco $ 9.200")
  expect(cloud.heard.filter(({ what }) => what === "POST /sales")).toHaveLength(3)
  await second.till.close()

  // Saved while the service was slow with the other's.
  const next = await place(wanted)
  const late = await takeAt(other, next)
  const slow = cloud.hold("POST /sales")
  await late.press("F4")
  await slow.arrived
  const { id: ticket } = await owner<{ id: number }>("GET /sales/last")
  await owner(`POST /sales-agent-orders/${next.id}/link-ticket`, { sale_invoice_id: ticket })
  slow.release()
  expect(await dismissMessageBox(late.till)).toMatch(
    /^Pedido tomado dos veces: El pedido P-1004 del agente también quedó en el ticket PED-.*: anula uno de los dos\.$/,
  )
})
