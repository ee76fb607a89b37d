import { afterEach, expect, test } from "vitest"
import type { PurchaseUpdatePayload } from "../../../common/purchasing/purchase-requests.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { REGISTER_CHANGED } from "../../../common/treasury/cash-close.ts"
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
  tabTo,
} from "../../support/drivers/keyboard.ts"
import { balanceOf } from "../../support/fixtures/money.ts"
import { editOf, line } from "../../support/fixtures/purchases.ts"
import { addProduct, stockOf } from "../../support/fixtures/shop.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"

// Two people work on one thing, and neither knows of the other.

useTestDatabase()
const shop = useApplication()
const owner = callerAt(shop, "owner")
afterEach(async () => expect(await auditBooks()).toEqual({}))

test("a drawer that two people count is closed once, and a new shop is told where its cash could go", async () => {
  await owner("POST /cash-register/adjust", { target_balance: 100_000 })
  await shop.ask("pos:open-window", {})
  const page = await shop.window("/pos")
  const cashier = cashierAt(page)
  await page.locator("text/Cierre de Caja").click()
  await cashier.sees("Aún no hay a dónde llevar el efectivo: crea una billetera en Tesorería → Billeteras.")
  const { id: wallet } = await owner<{ id: number }>("POST /wallets", {
    name: "Caja fuerte",
    initial_balance: 0,
  })
  await page.evaluate(() => new BroadcastChannel("changes").postMessage(["money"]))

  await pick(page, "Destino de la transferencia", "Caja fuerte")
  await tabTo(page, "Conciliar caja")
  await cashier.press("Space")
  await fill(page, "Efectivo real contado", "100000")
  await activate(page, "Confirmar cierre")
  await page.waitForSelector("::-p-aria(Confirmar cierre de caja)")
  // While the question stands, the owner closes the same drawer in the same way.
  const into = { destinationType: "wallet", destinationId: wallet }
  await owner("POST /pos-data/close-cash", { reconcile: true, counted_amount: 100_000, ...into })
  expect(await dismissMessageBox(page)).toContain("Confirmar cierre de caja")
  expect(await dismissMessageBox(page)).toBe(`Error: ${REGISTER_CHANGED}`)
  await cashier.sees("Sobrante de $ 100.000")
  expect(await balanceOf("wallets", wallet)).toBe(100_000)
  await cashier.press("Escape")
  await dialogCloses(page)
})

test("an invoice number brings back no goods that never came", async () => {
  const { id: supplier_id } = await owner<{ id: number }>("POST /suppliers", { legal_name: "Granos del Sur" })
  const rice = await addProduct({ name: "Arroz", stock: 0, is_purchasable: true })
  const bought = await owner<PurchaseView>("POST /purchases", { supplier_id, lines: [line(rice, 10, 1000)] })
  const change = (changes: PurchaseUpdatePayload) =>
    owner<PurchaseView>(`PUT /purchases/${bought.id}`, editOf(bought, changes))

  await shop.ask("purchase:open-window", { purchaseId: bought.id })
  const page = await shop.window(`/purchase/${bought.id}`)
  const clerk = cashierAt(page)
  await clerk.sees("10 × $ 1.000")
  // Eight came, says the warehouse.
  await change({ lines: [line(rice, 8, 1000)] })
  await owner(`PUT /purchases/${bought.id}/receive`, { received_by: "Luis" })

  await activate(page, "Añadir número de factura")
  await clerk.type("FV-77")
  await clerk.press("Enter", "F4")
  await activate(page, "Confirmar edición")
  await page.waitForSelector("::-p-aria(Abrir de nuevo)")
  expect(await dismissMessageBox(page)).toContain("La compra cambió mientras la editabas: ábrela de nuevo.")
  await clerk.sees("Factura N° FV-77")
  await clerk.sees("10 × $ 1.000")
  expect(await stockOf(rice)).toBe(8)

  await clerk.press("F4")
  await activate(page, "Confirmar edición")
  await page.locator("::-p-aria(Abrir de nuevo)").click()
  await clerk.sees("8 × $ 1.000")
  // What is written on the invoice is no reason to refuse, and stays where this person leaves it alone.
  await change({ lines: [line(rice, 8, 1000)], invoice_number: "FV-78" })
  await clerk.press("F8", "Enter")
  await clerk.isAt("Cantidad")
  await clerk.type("9")
  await clerk.press("Enter", "F4")
  await activate(page, "Confirmar edición")
  expect(await dismissMessageBox(page)).toContain("Compra actualizada")
  expect(await owner(`GET /purchases/${bought.id}`)).toMatchObject({ invoice_number: "FV-78", total: 9000 })
  expect(await stockOf(rice)).toBe(9)
})
