import { readdirSync, readFileSync } from "node:fs"
import { join } from "node:path"
import { expect, test } from "vitest"
import { useTestDatabase } from "../support/database.ts"
import { useApplication } from "../support/drivers/application.ts"
import { activate, waitForText } from "../support/drivers/keyboard.ts"
import { addCustomer, addProduct, cart, item } from "../support/fixtures/shop.ts"

/**
 * Node reads `NODE_OPTIONS` at start and loads the module before the application's own code. It
 * adds to the `--import` that the driver puts on the command line.
 */
const env = {
  NODE_OPTIONS: `--import ${join(import.meta.dirname, "../support/stand-ins/whatsapp-in-application.ts")}`,
}

useTestDatabase()
const shop = useApplication({ env })
const till = useApplication({ server: shop, as: "cajero", env })

test("the owner links a phone, which stays linked, and a receipt goes to the customer's chat", async () => {
  const customer_id = await addCustomer({ phone: "300 111 2233" })
  const lines = [{ ...item(await addProduct(), 2, 10_000, 7000), name: "Café molido" }]
  const { invoice_id } = await shop.ask(
    "order:create",
    cart(lines, { customer_id, customer_name: "Marta Gil" }),
  )
  // Two at 10000 make the 20000 paid here. `as const` makes the array read-only, so the request
  // below gets a copy.
  const payments = [{ payment_method: "CASH", amount_paid: 20_000, change_amount: 0 }] as const
  await shop.ask("payment:process", { invoice_id: invoice_id!, amount_due: 20_000, payments: [...payments] })
  expect(await shop.ask("whatsapp:connect")).toEqual({ success: true })
  // A restart kills the process without its shutdown sequence and keeps the data folder. The link
  // must therefore have been stored by the time `whatsapp:connect` answered.
  await shop.restart()
  await expect.poll(() => shop.ask("whatsapp:get-state")).toMatchObject({ status: "connected" })

  await shop.ask("sale-ticket:open-window", { saleId: invoice_id! })
  const viewer = await shop.window("/sale-ticket-window")
  await waitForText(viewer, "Café molido")
  await activate(viewer, "Compartir")
  await waitForText(viewer, "Envía el ticket con el mensaje")
  await activate(viewer, "Compartir por WhatsApp")
  await waitForText(viewer, "Ticket en cola de envío por WhatsApp")
  const folder = join(shop.folder, "whatsapp-tickets")
  const [receipt] = readdirSync(folder)
  // A PNG file starts with one byte that is not text, followed by these three letters, hence 1 to
  // 4. With no file in the folder, `receipt` is undefined and `join` throws.
  expect(readFileSync(join(folder, receipt!)).subarray(1, 4).toString()).toBe("PNG")
  expect(shop.pageErrors).toEqual([])
})

test("a cashier's till cannot link a phone", async () => {
  // Asking for the state is allowed to a cashier; only linking is refused.
  expect(await till.ask("whatsapp:get-state")).toEqual({ status: "disconnected" })
  await expect(till.ask("whatsapp:connect")).rejects.toThrow("Sin permisos")
})
