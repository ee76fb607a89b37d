import { afterAll, expect, test } from "vitest"
import type { PurchaseCreatePayload } from "../../../common/purchasing/purchase-requests.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import {
  activate,
  dismissMessageBox,
  focusedName,
  hurry,
  tabTo,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { recordToasts } from "../../support/drivers/notices.ts"
import { line } from "../../support/fixtures/purchases.ts"
import { addCustomer, addProduct } from "../../support/fixtures/shop.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"

// Whoever knows the way doesn't wait for the screen: what the fingers did counts, and nothing else.

useTestDatabase()
const shop = useApplication()
const owner = callerAt(shop, "owner")
afterAll(async () => expect(await auditBooks()).toEqual({}))

test("an account is chosen, an amount typed and a purchase paid without a pause", async () => {
  for (const name of ["Caja fuerte", "Caja menor"]) {
    await owner("POST /wallets", { name, initial_balance: 100_000 })
  }
  const { id: supplier_id } = await owner<{ id: number }>("POST /suppliers", { legal_name: "Granos del Sur" })
  const { id } = await owner<PurchaseView>("POST /purchases", {
    supplier_id,
    lines: [{ ...line(await addProduct(), 1, 50_000), name: "Café molido" }],
  } satisfies PurchaseCreatePayload)

  await shop.ask("purchase-ticket:open-window", { purchaseId: id, autoOpenPayment: true })
  const page = await shop.window(`/purchase-ticket-window?purchaseId=${id}&autoOpenPayment=1`)
  await waitForText(page, "Seleccionar medio de pago")
  await tabTo(page, "Pagar desde")
  await hurry(page, "Enter", "ArrowDown", "Enter", "Tab", ..."12000", "Enter")
  expect(await dismissMessageBox(page)).toMatch(/^Abono registrado: /)
  expect(await owner<PurchaseView>(`GET /purchases/${id}`)).toMatchObject({
    credit: { balance: 38_000 },
  })
  await page.close()
})

test("the day of an invoice or a report is the one that is typed", async () => {
  await activate(await shop.window("/dashboard"), "Ingresar compra")
  const page = await shop.window("/purchase")
  await page.waitForSelector(".picker-row")
  await hurry(page, "Enter")
  await tabTo(page, "Factura ")
  await hurry(page, "Enter", ..."01122025", "Enter")
  await expect.poll(() => focusedName(page)).toBe("Factura 01 dic 2025")
  await page.close()

  const report = await shop.goTo("/dashboard/reports/daily-closure")
  await tabTo(report, "Seleccionar fecha")
  await hurry(report, "Enter", ..."01122025", "Enter")
  await expect.poll(() => focusedName(report)).toContain("01 de diciembre, 2025")
  const toasts = await recordToasts(report)
  await hurry(report, "Enter", ..."01122999", "Enter")
  await expect.poll(toasts).toEqual(["La fecha no puede ser futura."])
  expect(await focusedName(report)).toContain("01 de diciembre, 2025")
})

test("who archives a customer goes on with the next one", async () => {
  for (const name of ["Ana", "Berta", "Clara"]) await addCustomer({ name })
  const page = await shop.goTo("/dashboard/customers")
  await tabTo(page, "Acciones de Berta")
  await hurry(page, "Enter", "ArrowUp")
  expect(await focusedName(page)).toBe("Archivar")
  await hurry(page, "Enter")
  await page.waitForSelector("[role=alertdialog] button:focus")
  await hurry(page, "Tab", "Enter")
  await expect.poll(() => focusedName(page)).toMatch(/^Acciones de (Ana|Clara)$/)
})
