import { readdirSync, readFileSync, writeFileSync } from "node:fs"
import { join } from "node:path"
import { expect, test } from "vitest"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { activate, fill, pressEnter, tabTo, waitForText } from "../../support/drivers/keyboard.ts"
import { addCustomer, addProduct, cart, item } from "../../support/fixtures/shop.ts"

const env = {
  NODE_OPTIONS: `--import ${join(import.meta.dirname, "../../support/stand-ins/whatsapp-in-application.ts")}`,
}

useTestDatabase()
const shop = useApplication({ env })
const till = useApplication({ server: shop, as: "cajero", env })

test("the owner accepts the agreement, links a phone by its code, sends a test message and unlinks it", async () => {
  const page = await shop.goTo("/dashboard/settings")
  await page.locator(".settings-nav ::-p-text(WhatsApp)").click()
  await waitForText(page, "Uso responsable de WhatsApp")
  expect(await shop.ask("whatsapp:get-state")).toEqual({ status: "disconnected" })
  await tabTo(page, "Entiendo las recomendaciones")
  await page.keyboard.press("Space")
  await activate(page, "Aceptar y continuar")

  await page.waitForSelector('img[alt="Código QR de WhatsApp"]')
  writeFileSync(join(shop.folder, "whatsapp-auth/scanned"), "")
  await waitForText(page, "+57 300 123 4567 · Mercado El Laurel")
  await fill(page, "Número de destino", "300 111 2233")
  await pressEnter(page)
  await waitForText(page, "Mensaje de prueba enviado")
  await waitForText(page, "Espera 5")

  await activate(page, "Cerrar sesión")
  await waitForText(page, "Se desvinculará la cuenta")
  await activate(page, "Cerrar sesión")
  await waitForText(page, "No hay ninguna cuenta conectada")
})

test("the owner links a phone, which stays linked, and a receipt goes to the customer's chat", async () => {
  const customer_id = await addCustomer({ phone: "300 111 2233" })
  const lines = [{ ...item(await addProduct(), 2, 10_000, 7000), name: "Café molido" }]
  const { invoice_id } = await shop.ask(
    "order:create",
    cart(lines, { customer_id, customer_name: "Marta Gil" }),
  )
  const payments = [{ payment_method: "CASH", amount_paid: 20_000, change_amount: 0 }] as const
  await shop.ask("payment:process", { invoice_id: invoice_id!, amount_due: 20_000, payments: [...payments] })
  expect(await shop.ask("whatsapp:connect")).toEqual({ success: true })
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
  expect(readFileSync(join(folder, receipt!)).subarray(1, 4).toString()).toBe("PNG")
})

test("a cashier's till cannot link a phone", async () => {
  expect(await till.ask("whatsapp:get-state")).toEqual({ status: "disconnected" })
  await expect(till.ask("whatsapp:connect")).rejects.toThrow("Sin permisos")
})
