import { join } from "node:path"
import { expect, test } from "vitest"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  choose,
  dialogCloses,
  fill,
  focusedName,
  textOf,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { addCustomer, addProduct, cart, item, stockOf } from "../../support/fixtures/shop.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import switches from "../../support/stand-ins/cloud/features/switches.ts"

// What only the cloud service keeps of products and tickets: photos, VAT, shared orders and lent goods.

useTestDatabase()
const cloud = await startCloud({ electronicBilling: true })
cloud.feature(switches)["third-party-loan"] = true
const shop = useApplication({ cloud })
const [owner, seller] = [callerAt(cloud, "owner"), callerAt(cloud, "vendedor")]

/**
 * Three units out of a stock of ten, at the fixture's price of 1.000 each. The sale id opens the
 * ticket's window, the number finds its row at the till, and the product id lets a test follow the
 * stock.
 */
async function order() {
  const productId = await addProduct({ stock: 10 })
  const customer = { customer_id: await addCustomer(), customer_name: "Marta Gil" }
  const stored = await shop.ask("order:create", cart([item(productId, 3)], customer))
  return { saleId: stored.invoice_id!, number: stored.ticket_number, productId }
}

test("a product's photo and VAT come back to its list and its form, and the photo reaches the till", async () => {
  const page = await shop.goTo("/dashboard/inventory")
  // The cast does nothing at run time. It keeps the .png ending in the type, which the plain
  // string from join loses.
  const photo = join(shop.folder, "ron.png") as `${string}.png`
  // A corner of the page itself serves as the photo, so the test needs no image file of its own.
  await page.screenshot({ path: photo, clip: { x: 0, y: 0, width: 200, height: 200 } })
  await activate(page, "Nuevo producto")
  await fill(page, "Nombre del producto", "Ron añejo")
  await (await page.waitForSelector('input[type="file"]'))!.uploadFile(photo)
  await choose(page, "IVA", "19")
  await fill(page, "Precio", "11900")
  await activate(page, "Crear producto")
  await dialogCloses(page)
  // Runs inside the page, so it can use nothing from this scope. An image that is still loading or
  // has failed has a naturalWidth of 0, so this tells a drawn photo from a mere img element.
  const drawsPhoto = () =>
    [...document.images].some((image) => image.src.includes("/images/") && image.naturalWidth)
  await page.waitForSelector('.product img[src*="/images/"]')
  await waitForText(page, "19%")

  // The till is opened after the product was saved, and has to get the photo by itself.
  await shop.ask("pos:open-window", {})
  const till = await shop.window("/pos")
  await till.waitForFunction(drawsPhoto)
  await till.close()

  await page.click('.product[title="Ron añejo"]')
  // The price includes the tax: 11.900 / 1,19 = 10.000, which leaves 1.900. A no-break space
  // stands between the sign and the amount.
  await waitForText(page, "IVA (19%): $\u00a01.900")
  await page.waitForFunction(drawsPhoto)
  await activate(page, "Quitar imagen")
  // The focus moves after the photo has gone, hence the poll.
  await expect.poll(() => focusedName(page)).toBe("Cargar imagen")
  await activate(page, "Guardar cambios")
  await dialogCloses(page)
  // The list must hold exactly this one product. Taking the photo away clears its address and
  // leaves the VAT as it was.
  expect(await owner<NormalizedProduct[]>("GET /inventory")).toMatchObject([
    { tax_rate_id: 3, image_url: null },
  ])
})

test("an order is shared with a seller and taken back; employees that cannot be read are not called absent", async () => {
  const { saleId } = await order()
  // An employee can be chosen from their first sign-in on.
  expect(await seller("GET /sales")).toEqual([])
  await shop.ask("sale-ticket:open-window", { saleId })
  const page = await shop.window("/sale-ticket-window")
  // Refuses the list until the returned function is called. It has to be in place before the
  // sharing dialog asks for the employees.
  const accept = cloud.refuse("GET /employees", 422, { error: "No disponible" })
  await activate(page, "Compartir pedido")
  await activate(page, "Compartir con un empleado")
  await waitForText(page, "No se pudo cargar la lista de empleados.")
  // Means something only after the error is on the page; before that, neither text would be there.
  expect(await textOf(page)).not.toContain("Sin empleados")
  accept()
  await activate(page, "Reintentar")
  await activate(page, "Camilo Soto")
  await waitForText(page, "Asignado a Camilo Soto")
  // Asked as the seller, whose list was empty at the start, so the window's word is not all there
  // is to go by.
  expect(await seller("GET /sales")).toMatchObject([{ id: saleId, isAssignedToMe: true }])
  expect(await findBarriers(page, "cloud-shared-order")).toEqual([])

  await activate(page, "Quitar asignación")
  // The cloud is asked after the window has told the change, or the answer could still be the old
  // one.
  await waitForText(page, "Sin asignar")
  expect(await seller("GET /sales")).toEqual([])
})

test("goods are lent at the till, and sold later without leaving the stock twice", async () => {
  const { number, productId } = await order()
  await shop.ask("pos:open-window", {})
  const page = await shop.window("/pos")
  const cashier = cashierAt(page)
  // Takes an action on the order's row and returns once the amount has the focus, so that the next
  // key lands in the checkout. It serves the loan first and its sale later.
  const fromTheViewer = async (action: string) => {
    await page.locator(`.ticket-row strong::-p-text(${number})`).click()
    await page.locator(`.acts button::-p-text(${action})`).click()
    await cashier.isAt("Monto a pagar")
  }
  await cashier.isReady()
  await cashier.press("F2")
  await fromTheViewer("Cobrar pedido")
  await page.locator(".pay-ways ::-p-text(Préstamo)").click()
  await cashier.sees("No genera cobro")
  await cashier.seesCheckout()
  await cashier.press("Enter")
  await cashier.dismiss("Préstamo registrado")
  // The loan itself takes the goods out: 10 - 3 = 7.
  expect(await stockOf(productId)).toBe(7)
  await page.waitForSelector(".ticket-row ::-p-text(Préstamo)")

  await fromTheViewer("Convertir en venta")
  await cashier.sees("Convertir Préstamo en Venta")
  await cashier.seesCheckout()
  await cashier.press("Enter")
  // The money comes with the sale, 3 x 1.000. Waiting for it first makes sure that the sale is
  // booked when the stock is read below, where a second withdrawal would show 4 instead of 7.
  await expect.poll(async () => (await shop.ask("cashRegister:getBalance")).balance).toBe(3000)
  expect(await stockOf(productId)).toBe(7)
  expect(await auditBooks()).toEqual({})
})
