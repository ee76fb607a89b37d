import { expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { activate, textOf, waitForText } from "../../../tests/support/drivers/keyboard.ts"
import { letNoticesStay } from "../../../tests/support/drivers/notices.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"
import agentOrders from "../../../tests/support/stand-ins/cloud/features/agent-orders.ts"
import salesBot from "../../../tests/support/stand-ins/cloud/features/sales-bot.ts"

useTestDatabase()
const cloud = await startCloud()
cloud.feature(salesBot).isEnabled = true
const { place, amend } = cloud.feature(agentOrders)
const RICE = { product_id: 3, name: "Arroz", quantity: 1, unit_price: 4600 }

test("one notice sums up the new orders, and waits while the pointer is on it", async () => {
  const told: { title: string; body: string }[] = []
  await using screen = await openScreen("/dashboard/suppliers", {
    cloud,
    channels: {
      "notifications:show": (notice) => ({ shown: told.push(notice) > 0 }),
    },
  })
  const { page } = screen
  await expect.poll(cloud.connected).toBe(1)
  await waitForText(page, "Informes")
  await letNoticesStay(page, 60_000)
  const { id } = await place([RICE])
  await page.locator(".arrival").hover()
  await letNoticesStay(page, 50)
  await place([RICE])
  await waitForText(page, "2 pedidos nuevos del agenteP-1002 está listo para que lo tomes.")
  // Heard before, and of another branch.
  for (const company_id of [1, 2]) {
    // The first pass repeats the first order, and the second pass the order after it, under branch
    // 2. Both are dropped as already heard, since the deduper's key is made of kind and id,
    // without the branch.
    cloud.emit("agent-orders:changed", { reason: "created", order_id: id + company_id - 1, company_id })
    // Order 90 is sent on both passes but told once. With neither total nor reference, its body
    // falls back to the general text.
    cloud.emit("agent-orders:changed", {
      reason: "created",
      order_id: 90,
      company_id: 2,
      company_name: "Norte",
    })
  }
  // Another kind makes another key, so the same id is heard again, and this notice replaces the
  // one that counted new orders.
  await amend(id, "cancelled", { status: "dismissed" })
  await waitForText(page, "El cliente canceló su pedidoP-1001 ya no va: no lo tomes.")
  await expect
    .poll(() => told.map(({ title, body }) => `${title}: ${body}`.replace("\u00a0", " ")).sort())
    .toEqual([
      "El cliente canceló su pedido: Lucía Gómez · $ 4.600 · 1 producto · P-1001",
      "Nuevo pedido del agente · Norte: Revisa los pedidos del agente.",
      "Nuevo pedido del agente: Lucía Gómez · $ 4.600 · 1 producto · P-1001",
      "Nuevo pedido del agente: Lucía Gómez · $ 4.600 · 1 producto · P-1002",
    ])
  await page.mouse.move(500, 400)
  await page.waitForSelector(".arrival", { hidden: true })

  await letNoticesStay(page, 60_000)
  await amend(id, "customer_request", { status: "taken", customer_request: "Sin cebolla" })
  await activate(page, "Ver pedido")
  await waitForText(page, "Pedidos del agente")
  expect(await textOf(page)).not.toContain("El cliente pide un cambio")
})
