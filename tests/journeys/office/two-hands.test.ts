import { afterEach, expect, test } from "vitest"
import type { PurchaseUpdatePayload } from "../../../common/purchasing/purchase-requests.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { REGISTER_CHANGED } from "../../../common/treasury/cash-close.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { type Application, useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  dialogCloses,
  dismissMessageBox,
  fill,
  pick,
  tabTo,
  textOf,
} from "../../support/drivers/keyboard.ts"
import { balanceOf } from "../../support/fixtures/money.ts"
import { editOf, line } from "../../support/fixtures/purchases.ts"
import { addProduct, stockOf } from "../../support/fixtures/shop.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"

// Two people work on one thing, and neither knows of the other.

useTestDatabase()
const shop = useApplication()
const cloud = await startCloud()
cloud.around<PurchaseView>("GET /purchases/:id", async (_, next) => ({
  ...(await next()),
  revision: undefined,
}))
const branch = useApplication({ cloud })
const owner = callerAt(shop, "owner")
afterEach(async () => expect(await auditBooks()).toEqual({}))

let wallet: number
const fillDrawer = () => owner("POST /cash-register/adjust", { target_balance: 100_000 })

async function openClosure(machine: Application) {
  await machine.ask("pos:open-window", {})
  const page = await machine.window("/pos")
  await page.locator("text/Cierre de Caja").click()
  return { page, cashier: cashierAt(page) }
}

test("a new shop is told where its cash could go, and closes its first day", async () => {
  await fillDrawer()
  const { page, cashier } = await openClosure(shop)
  await cashier.sees("¿Te llevas el efectivo? Crea antes una billetera en Tesorería → Billeteras.")
  const safe = { name: "Caja fuerte", initial_balance: 0 }
  wallet = (await owner<{ id: number }>("POST /wallets", safe)).id
  await page.keyboard.press("Escape")
  await dialogCloses(page)
  await page.locator("text/Cierre de Caja").click()
  await pick(page, "Destino de la transferencia", "Caja fuerte")
  await cashier.press("Enter")
  await dismissMessageBox(page)
  // Behind the result stands what was done, and not what the emptied drawer would make of it.
  await cashier.seesIn(".till-nav .cash", ["$ 0"])
  expect(await textOf(page)).not.toContain("No puedes mover más")
  expect(await dismissMessageBox(page)).toContain("Cierre exitoso")
  await dialogCloses(page)
  expect(await balanceOf("wallets", wallet)).toBe(100_000)
})

test.each([
  ["at a server", shop],
  ["in the cloud", branch],
])("a drawer that two people count %s is closed once", async (_, machine) => {
  await fillDrawer()
  const before = await balanceOf("wallets", wallet)
  const { page, cashier } = await openClosure(machine)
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
  await cashier.seesIn(".dialog .notice.due", [REGISTER_CHANGED])
  expect(await balanceOf("wallets", wallet)).toBe(before + 100_000)
  await page.waitForSelector(".dialog [type=submit]:not([aria-busy])")
  await cashier.press("Escape")
  await dialogCloses(page)
})

test.each([
  ["at a server", shop],
  ["in the cloud", branch],
])("cash is taken out of a drawer that is being sold from %s", async (_, machine) => {
  await fillDrawer()
  const before = await balanceOf("wallets", wallet)
  const { page } = await openClosure(machine)
  await pick(page, "Destino de la transferencia", "Caja fuerte")
  await fill(page, "Monto a mover", "40000")
  await activate(page, "Confirmar cierre")
  await page.waitForSelector("::-p-aria(Confirmar cierre de caja)")
  await owner("POST /cash-register/adjust", { target_balance: 105_000 })
  expect(await dismissMessageBox(page)).toContain("Confirmar cierre de caja")
  expect(await dismissMessageBox(page)).toContain("Cierre exitoso")
  await dialogCloses(page)
  expect(await balanceOf("wallets", wallet)).toBe(before + 40_000)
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

test("an editor in the cloud, where nobody else compares, sees for itself that the goods have changed", async () => {
  const { id: supplier_id } = await owner<{ id: number }>("POST /suppliers", { legal_name: "Molino" })
  const lentils = await addProduct({ name: "Lenteja", stock: 0, is_purchasable: true })
  const bought = await owner<PurchaseView>("POST /purchases", {
    supplier_id,
    lines: [line(lentils, 10, 1000)],
  })
  await branch.ask("purchase:open-window", { purchaseId: bought.id })
  const page = await branch.window(`/purchase/${bought.id}`)
  const clerk = cashierAt(page)
  await clerk.sees("10 × $ 1.000")
  await owner(`PUT /purchases/${bought.id}`, editOf(bought, { lines: [line(lentils, 8, 1000)] }))
  await clerk.press("F4")
  await activate(page, "Confirmar edición")
  await page.locator("::-p-aria(Abrir de nuevo)").click()
  await clerk.sees("8 × $ 1.000")
  await clerk.press("F4")
  await activate(page, "Confirmar edición")
  expect(await dismissMessageBox(page)).toContain("Compra actualizada")
  expect(await owner(`GET /purchases/${bought.id}`)).toMatchObject({ total: 8000 })
})
