import { setTimeout as wait } from "node:timers/promises"
import { afterEach, beforeAll, expect, test } from "vitest"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { type Application, useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  choose,
  dialogCloses,
  dismissMessageBox,
  fill,
  pick,
} from "../../support/drivers/keyboard.ts"
import { balanceOf } from "../../support/fixtures/money.ts"
import { line } from "../../support/fixtures/purchases.ts"
import { addProduct, stockOf } from "../../support/fixtures/shop.ts"
import { startBadNetwork } from "../../support/stand-ins/bad-network.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"

// A supplier's delivery, from the invoice in the driver's hand to its correction: each test goes on from the one before.

useTestDatabase()
const shop = useApplication()
const owner = callerAt(shop, "owner")
const network = await startBadNetwork(() => shop.url)
const office = useApplication({ server: () => network.url })

let rice: number
let walletId: number
beforeAll(async () => {
  const add = async (path: `/${string}`, record: object) =>
    (await owner<{ id: number }>(`POST ${path}`, record)).id
  const packaging_id = await add("/packagings", { name: "Bulto", value: 50 })
  rice = await addProduct(
    { name: "Arroz", packaging_id, stock: 100, cost: 90_000, is_purchasable: true },
    120_000,
  )
  await add("/carriers", { name: "Rápido Sur" })
  await add("/suppliers", { legal_name: "Granos del Norte" })
  await add("/suppliers", { legal_name: "Molinos del Valle", broker: "Óscar Peña" })
  walletId = await add("/wallets", { name: "Caja fuerte", initial_balance: 1_000_000 })
})

afterEach(async () => expect(await auditBooks()).toEqual({}))

const purchases = () => owner<PurchaseView[]>("GET /purchases?showAll=true")

async function openEditor(at: Application = shop, purchaseId?: number) {
  if (purchaseId) await at.ask("purchase:open-window", { purchaseId })
  else await activate(await at.window("/dashboard"), "Ingresar compra")
  const page = await at.window(purchaseId ? `/purchase/${purchaseId}` : "/purchase")
  return { page, ...cashierAt(page) }
}

const TOTAL = ".till-sum .total b"

test("a delivery is entered by keyboard, received and paid, and the open till has its goods", async () => {
  await shop.ask("pos:open-window", {})
  const till = cashierAt(await shop.window("/pos"))
  await till.sees("Stock: 2")

  const { page, ...clerk } = await openEditor()
  await clerk.sees("Debes seleccionar un proveedor antes de empezar la compra.")
  await clerk.press("Escape")
  await clerk.type("óscar")
  await clerk.seesIn(".picker-row strong", ["Molinos del Valle"])
  await clerk.press("Enter")
  await clerk.isReady()
  await clerk.press("F4")
  await clerk.seesIn(".refused", ["Agrega al menos un producto a la compra"])

  await clerk.sees("Costo: $ 90.000")
  await clerk.pick("arroz")
  await clerk.isAt("Cantidad")
  await clerk.type("3")
  await clerk.press("Tab")
  await clerk.type("100.000")
  await clerk.press("Tab")
  await clerk.type("5")
  await clerk.sees("Equivale a 150 unidades base · Precio unitario: $ 2.000")
  expect(await findBarriers(page, "purchase-configurator")).toEqual([])
  await clerk.press("Enter")
  await clerk.isReady()
  await clerk.seesIn(TOTAL, ["$ 315.000"])

  // Leaving a dialog is no wish to empty the cart.
  await activate(page, "Nuevo producto")
  await clerk.isAt("Nombre del producto")
  await clerk.press("Escape")
  await clerk.isAt("Nuevo producto")

  await activate(page, "Nuevo producto")
  await fill(page, "Nombre del producto", "Canela")
  await fill(page, "Costo unitario", "1.200")
  await clerk.press("Enter")
  await clerk.sees("Configurar producto")
  await clerk.isAt("Cantidad")
  await clerk.type("2,5")
  await clerk.press("Enter")
  await clerk.seesIn(TOTAL, ["$ 318.000"])

  await activate(page, "Añadir transportista")
  await activate(page, "Selecciona transportista")
  await clerk.type("rápido")
  await clerk.seesIn(".picker-row strong", ["Rápido Sur"])
  await clerk.press("Enter")
  await fill(page, "Costo flete", "30.000")
  await clerk.press("Enter")
  await dialogCloses(page)
  await activate(page, "Añadir número de factura")
  await clerk.type(" FV-77 ")
  await clerk.press("Enter")
  await clerk.seesIn(TOTAL, ["$ 348.000"])
  expect(await findBarriers(page, "purchase-editor")).toEqual([])

  await clerk.press("F4")
  await clerk.isAt("Confirmar y guardar")
  await clerk.press("Enter")
  await page.waitForSelector(".viewer-dialog .money-card")
  const [entered] = await purchases()
  expect(await owner(`GET /purchases/${entered!.id}`)).toMatchObject({
    ...{
      supplier_name: "Molinos del Valle",
      invoice_number: "FV-77",
      transport_cost: 30_000,
      total: 318_000,
    },
    lines: [
      { name: "Arroz", packaging_qty: 3, packaging_price: 100_000, unit_qty: 150, iva_rate: 5 },
      { name: "Canela", packaging_qty: 2.5, packaging_price: 1200, unit_qty: 2.5 },
    ],
  })

  // Off the viewer itself, whose text names every control.
  await clerk.press("Tab")
  await activate(page, "Marcar como recibido")
  await fill(page, "Persona que recibe", "Luis")
  await clerk.press("Enter")
  await dismissMessageBox(page)
  await page.waitForSelector(".dialog:not(.viewer-dialog)", { hidden: true })
  expect(await stockOf(rice)).toBe(250)
  await till.sees("Stock: 5")
  // Each of the 152,5 units has cost its share of the freight, dear or cheap: $ 196,72.
  expect(
    await getDataSource().selectFrom("products").select(["name", "cost"]).orderBy("id").execute(),
  ).toEqual([
    { name: "Arroz", cost: 101_901.64 },
    { name: "Canela", cost: 1396.72 },
  ])

  await activate(page, "Abonar")
  await pick(page, "Pagar desde", "Caja fuerte")
  await fill(page, "Monto del abono", "318.000")
  await clerk.press("Enter")
  await dismissMessageBox(page)
  await expect.poll(() => balanceOf("wallets", walletId)).toBe(682_000)
  await page.waitForSelector(".dialog:not(.viewer-dialog)", { hidden: true })
  await clerk.press("Escape")
  await clerk.isReady()
  await clerk.sees("Otra compra al mismo proveedor")
  await page.close()
})

test("a half-entered invoice outlives a power cut, and a saved one does not come back", async () => {
  const { page, ...clerk } = await openEditor()
  await clerk.isAt("Buscar proveedores")
  await clerk.type("óscar")
  await clerk.seesIn(".picker-row strong", ["Molinos del Valle"])
  await clerk.press("Enter")
  await clerk.isReady()
  await clerk.pick("canela")
  await clerk.isAt("Cantidad")
  await fill(page, "Costo", "1.200")
  // Enter adds the line, whatever was chosen last.
  await choose(page, "Empaque de compra", "bulto")
  await clerk.press("Enter")
  await clerk.isReady()
  await clerk.seesIn(TOTAL, ["$ 60.000"])
  await clerk.press("F8", "Enter")
  await clerk.isAt("Cantidad")
  await page.locator(".purchase-line .seg ::-p-text(5%)").click()
  await clerk.press("Enter")
  await clerk.isReady()
  await clerk.seesIn(TOTAL, ["$ 63.000"])
  await activate(page, "Añadir número de factura")
  await clerk.type("FV-77")
  await clerk.press("Enter")
  const kept = () => page.evaluate(() => JSON.stringify(localStorage).includes("FV-77"))
  await expect.poll(kept).toBe(true)

  // It is still in work here, so another window begins a purchase of its own.
  await activate(await shop.window("/dashboard"), "Ingresar compra")
  await expect.poll(() => shop.routes().filter((route) => route === "/purchase").length).toBe(2)
  const other = await shop.window("/purchase")
  await cashierAt(other).seesIn(".picker-row strong", ["Molinos del Valle", "Granos del Norte"])
  await cashierAt(other).seesIn(TOTAL, ["$ 0"])
  await other.close()

  // A machine that goes out tells no window, and leaves what is on its disk by then.
  await wait(1500)
  await shop.loseBrowser()
  await shop.ask("pos:open-window", {})

  // At another supplier's "Comprar" it would be in the way. It comes back at its own.
  const suppliers = await owner<{ id: number; legal_name: string }[]>("GET /suppliers")
  const openFor = async (name: string) => {
    const supplierId = suppliers.find(({ legal_name }) => legal_name === name)!.id
    await shop.ask("purchase:open-window", { supplierId })
    const page = await shop.window(`/purchase?supplierId=${supplierId}`)
    return { page, ...cashierAt(page) }
  }
  const another = await openFor("Granos del Norte")
  await another.isReady()
  await another.seesIn(TOTAL, ["$ 0"])
  await another.page.close()
  const again = await openFor("Molinos del Valle")
  await again.isReady()
  await again.seesIn(".cart-line .details", ["1 × $ 60.000 · Bulto ×50 · IVA 5%"])
  await again.press("F4")
  await again.isAt("Confirmar y guardar")
  await again.press("Enter")
  await again.page.waitForSelector(".viewer-dialog .money-card")
  expect(await again.page.evaluate(() => Object.keys(localStorage).join())).not.toContain("kept-purchase")
  await again.page.close()
  const next = await openEditor()
  await next.sees("Debes seleccionar un proveedor antes de empezar la compra.")
  await next.seesIn(TOTAL, ["$ 0"])
  await next.page.close()
  const [{ id }] = (await purchases()) as [PurchaseView]
  await owner(`PUT /purchases/${id}/archive`, {})
})

test("an edit that owes less gives the difference back, and the next one starts from it", async () => {
  const [{ id, purchase_number }] = (await purchases()) as [PurchaseView]
  const till = cashierAt(await shop.window("/pos"))
  // A kilo of this rice costs $ 2.000 by now.
  const { id: packaging_id } = await owner<{ id: number }>("POST /packagings", { name: "Kilo", value: 1 })
  const components = [{ component_product_id: rice, quantity: 1 }]
  for (const [name, sale_price, kind] of [
    ["Arroz por kilo", 1900, { parent_id: rice, packaging_id }],
    ["Ancheta", 1900, { product_type: "COMBO", components }],
    ["Ancheta fina", 2500, { product_type: "COMBO", components }],
  ] as const) {
    await owner("POST /inventory", { name, prices: [{ sale_price }], show_in_pos: true, ...kind })
  }
  const { page, ...clerk } = await openEditor(shop, id)
  await clerk.seesIn(".edited", [
    `Editando la compra ${purchase_number} · Si devolviste productos, baja su cantidad o quítalos`,
  ])
  await clerk.press("F8", "ArrowUp", "Enter")
  await clerk.isAt("Cantidad")
  await clerk.type("2")
  await clerk.press("Enter")
  await clerk.seesIn(TOTAL, ["$ 243.000"])
  await clerk.press("F4")
  await pick(page, "Caja para el reembolso al proveedor", "Caja fuerte")
  expect(await findBarriers(page, "purchase-edit-confirmation")).toEqual([])
  await activate(page, "Confirmar edición")
  expect(await dismissMessageBox(page)).toBe(
    `Compra actualizada: La compra ${purchase_number} se actualizó correctamente.\n\nAhora hay precios por debajo del costo: Ancheta, Arroz por kilo.`,
  )
  await expect.poll(shop.routes).not.toContain(`/purchase/${id}`)
  expect([await balanceOf("wallets", walletId), await stockOf(rice)]).toEqual([787_000, 200])
  await till.sees("Stock: 4")

  const again = await openEditor(shop, id)
  await again.seesIn(".cart-line .details", ["2 × $ 100.000 · Bulto ×50 · IVA 5%", "2,5 × $ 1.200"])
  await again.press("Escape")
  expect(await dismissMessageBox(again.page)).toMatch(/^Vaciar Carrito: /)
  await again.seesIn(".cart-line", [])
  await again.sees("Factura N° FV-77")
  await again.sees("Flete $ 30.000")
})

test("a purchase whose reply is lost is recorded once, also when its confirmation was left meanwhile", async () => {
  const { page, ...clerk } = await openEditor(office)
  await clerk.seesIn(".picker-row strong", ["Molinos del Valle", "Granos del Norte"])
  await clerk.press("Enter")
  await clerk.isReady()
  await clerk.sees("Canela")
  await clerk.pick("canela")
  await clerk.isAt("Cantidad")
  await clerk.type("1.500")
  await clerk.press("Tab")
  await clerk.type("1.200")
  await clerk.press("Enter")
  await clerk.seesIn(TOTAL, ["$ 1.800.000"])

  network.state = "cuts replies"
  await clerk.press("F4")
  await clerk.isAt("Confirmar y guardar")
  await clerk.press("Enter")
  await clerk.seesIn(".dialog .notice", ["Servidor no disponible. Verifica la conexión."])
  await clerk.press("Escape")
  await dialogCloses(page)
  network.state = "sound"
  await clerk.press("F4")
  await clerk.isAt("Confirmar y guardar")
  await clerk.press("Enter")
  expect(await dismissMessageBox(page)).toBe("Aviso: Ya estaba registrado: no se registró otra vez")
  await clerk.seesIn(TOTAL, ["$ 0"])
  expect((await purchases()).map(({ total }) => total)).toEqual([1_800_000, 213_000])
})

test("an editor whose own edit went through unheard offers to load the purchase, and gives no refund twice", async () => {
  const [{ id: supplier_id }] = (await owner<{ id: number }[]>("GET /suppliers")) as [{ id: number }]
  const { id } = await owner<PurchaseView>("POST /purchases", { supplier_id, lines: [line(rice, 10, 1000)] })
  const source = { source_type: "wallet", source_id: walletId }
  await owner(`POST /purchases/${id}/payments`, { amount: 10_000, ...source })
  const before = await balanceOf("wallets", walletId)

  const { page, ...clerk } = await openEditor(office, id)
  await clerk.sees("10 × $ 1.000")
  await clerk.press("F8", "Enter")
  await clerk.isAt("Cantidad")
  await clerk.type("8")
  await clerk.press("Enter", "F4")
  await pick(page, "Caja para el reembolso al proveedor", "Caja fuerte")
  network.state = "cuts replies"
  await activate(page, "Confirmar edición")
  await clerk.seesIn(".dialog .notice", ["Servidor no disponible. Verifica la conexión."])
  await clerk.press("Escape")
  await dialogCloses(page)
  network.state = "sound"
  // By now nothing is to be refunded, so it is another edit than the first.
  await clerk.press("F4")
  await activate(page, "Confirmar edición")
  await page.waitForSelector("::-p-aria(Abrir de nuevo)")
  expect(await dismissMessageBox(page)).toContain("El intento anterior ya estaba registrado")
  expect(await balanceOf("wallets", walletId)).toBe(before + 2000)
})
