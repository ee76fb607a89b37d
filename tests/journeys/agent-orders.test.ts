import { afterEach, beforeAll, expect, test } from "vitest"
import { getDataSource } from "../../main/database/data-source.ts"
import { auditBooks } from "../support/books.ts"
import { useTestDatabase } from "../support/database.ts"
import { findBarriers } from "../support/drivers/accessibility.ts"
import { useApplication } from "../support/drivers/application.ts"
import { cashierAt } from "../support/drivers/cashier.ts"
import { activate, focusedName, waitForText } from "../support/drivers/keyboard.ts"
import { addProduct, stockOf } from "../support/fixtures/shop.ts"
import { startCloud } from "../support/stand-ins/cloud/cloud.ts"
import agentOrders from "../support/stand-ins/cloud/features/agent-orders.ts"
import salesBot from "../support/stand-ins/cloud/features/sales-bot.ts"

useTestDatabase()
/**
 * Set in `beforeAll`, as the id exists only once the product has been added.
 */
let rice = 0
beforeAll(async () => {
  rice = await addProduct({ name: "Arroz blanco", show_in_pos: true })
  await getDataSource()
    .insertInto("product_prices")
    .values({ product_id: rice, sale_price: 4600, created_by: "Ana" })
    .execute()
})

/**
 * Must run before the application is set up, which is given this cloud.
 */
const cloud = await startCloud()
cloud.feature(salesBot).isEnabled = true
const shop = useApplication({ cloud })
afterEach(() => expect(shop.pageErrors).toEqual([]))

test("an order that the agent took in a chat is collected at the till, without a mouse", async () => {
  const page = await shop.window("/dashboard")
  // The order is placed only after the shop has connected, so the notice has a connection to
  // arrive by.
  await expect.poll(cloud.connected).toBe(1)
  await waitForText(page, "Marcela")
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
  // The cart comes to 2 × 4.600 = 9.200, which this covers.
  await cashier.type("10000")
  await cashier.press("Enter")
  await cashier.sees("Pago procesado exitosamente")
  expect(order).toMatchObject({ status: "taken", status_changed_by: "Marcela Ríos" })

  // The inbox has followed by itself.
  await waitForText(page, "Todo al día")
  await activate(page, "Por tomar")
  await page.keyboard.press("ArrowRight")
  await expect.poll(() => focusedName(page)).toBe("Tomados")
  await activate(page, "Ver ticket")
  await waitForText(page, "Lucía")
  expect(await stockOf(rice)).toBe(98)
  expect(await auditBooks()).toEqual({})
})
