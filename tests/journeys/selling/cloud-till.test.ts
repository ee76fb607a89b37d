import { beforeAll, expect, test } from "vitest"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import { activate, fill, pressEnter, textOf, waitForText } from "../../support/drivers/keyboard.ts"
import { addCustomer, addProduct, stockOf } from "../../support/fixtures/shop.ts"
import { PASSWORD, USERNAMES } from "../../support/fixtures/shop-people.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import announcements from "../../support/stand-ins/cloud/features/announcements.ts"
import branches from "../../support/stand-ins/cloud/features/branches.ts"
import switches from "../../support/stand-ins/cloud/features/switches.ts"

// A machine without a database, from the sign-in to the cloud service to a sale and an alert.

useTestDatabase()
const RICE = "7701001000011"
let rice = 0
beforeAll(async () => {
  // Sold at 4.600. The fixture's stock is 100, as the one sale of the first test leaves 99.
  rice = await addProduct({ name: "Arroz blanco", bar_code: RICE, show_in_pos: true }, 4600)
})

const cloud = await startCloud()
const till = useApplication({ cloud, as: "nobody" })

test("the owner signs in and sells, and each window has one channel", async () => {
  const entry = await till.window("/cloud-auth")
  await activate(entry, "Iniciar sesión")
  const login = await till.window("/login")
  await fill(login, "Usuario", USERNAMES.owner)
  await fill(login, "Contraseña", PASSWORD)
  await pressEnter(login)
  await till.window("/dashboard")

  await till.ask("pos:open-window", {})
  const page = await till.window("/pos")
  const cashier = cashierAt(page)
  await page.waitForSelector(".product-card")
  // The dashboard and the till are open, with one socket each. A window that connected twice would
  // make it 3.
  await expect.poll(cloud.connected).toBe(2)
  await cashier.isReady()
  await cashier.scan(RICE)
  await cashier.hasInCart("1 Arroz blanco $ 4.600")
  await cashier.goToCheckout()
  // More than the 4.600 that is due, so the sale can be closed with the next key.
  await cashier.type("5000")
  await cashier.press("Enter")
  await cashier.sees("Pago procesado exitosamente")
  await expect.poll(() => stockOf(rice)).toBe(99)
  expect(await auditBooks()).toEqual({})
})

test("once credit is switched off, no road of an open till leads to it", async () => {
  const page = await till.window("/pos")
  const cashier = cashierAt(page)
  // The message of the sale before is still on the screen.
  await cashier.press("Escape")
  await cashier.isReady()
  await addCustomer({ name: "Zoila Vega" })
  await cashier.scan(RICE)
  await cashier.hasInCart("1 Arroz blanco $ 4.600")
  // With a customer chosen, the lack of one can't be the reason why credit is not offered.
  await cashier.chooseCustomer("zoila")

  // Switched off while the till is open and has a cart. Nothing is reloaded, so the till must
  // learn of it by itself before the checkout lists the ways to pay.
  cloud.feature(switches)["credit-payment"] = false
  await cashier.goToCheckout()
  await cashier.seesIn(".pay-way strong", ["Efectivo", "Transferencia"])
  await cashier.type("1000")
  // 4.600 - 1.000 = 3.600 are missing, and Enter then leads on to the split payment, the second
  // place where credit could be offered.
  await cashier.sees("Faltan $ 3.600.")
  expect(await findBarriers(page, "no-credit-checkout")).toEqual([])
  await cashier.press("Enter")
  await cashier.sees("Pagos múltiples")
  await cashier.seesIn(".add-tender .pay-way strong", ["Efectivo", "Transferencia"])
  expect(await findBarriers(page, "no-credit-split")).toEqual([])
  expect(await textOf(page)).not.toContain("crédito")
})

test("an alert rings at once, and one raised while the socket was down as soon as it is back", async () => {
  const page = await till.window("/dashboard")
  const { raiseAlert } = cloud.feature(announcements)
  // With the list open: unlike the bell, it never reads again by itself.
  await page.locator("button.bell").click()
  // The alerts have been read once before the first is raised, so that it isn't simply part of
  // that reading.
  await expect.poll(() => cloud.heard.map(({ what }) => what)).toContain("GET /app-alerts")
  await raiseAlert("Se acaba el arroz")
  await waitForText(page, "Se acaba el arroz")
  await page.waitForSelector('[aria-label="Notificaciones, 1 sin leer"]')

  cloud.dropSockets()
  // Raised before the last socket is gone, the alert could still arrive in the usual way, and the
  // return would prove nothing.
  await expect.poll(cloud.connected).toBe(0)
  await raiseAlert("Vence el arriendo")
  await cloud.comeBack()
  await waitForText(page, "Vence el arriendo")
  // Both count: the first was shown in the list but is still unread.
  await page.waitForSelector('[aria-label="Notificaciones, 2 sin leer"]')
})

test("a step into a branch closes the till, whose sale waits there for the way back", async () => {
  cloud.feature(branches).addSamples()
  const dashboard = await till.window("/dashboard")
  // The branches were added after the dashboard had loaded, so it has to read again to offer them.
  await dashboard.reload()
  // Changes the business, waits until the header names it, and opens a new till there. The routes
  // are compared without a poll: by the time the header shows the new name, the old till must be
  // closed and the dashboard the one window left.
  const enter = async (business: string) => {
    await activate(dashboard, "Cambiar de negocio")
    await dashboard.locator(`.businesses [role=menuitemradio] ::-p-text(${business})`).click()
    await dashboard.waitForSelector(`.rail header .user ::-p-text(${business})`)
    expect(till.routes()).toEqual([expect.stringContaining("/dashboard")])
    await till.ask("pos:open-window", {})
    const cashier = cashierAt(await till.window("/pos"))
    await cashier.isReady()
    return cashier
  }
  const cashier = cashierAt(await till.window("/pos"))
  // The credit test left a sale unfinished in this till, and its rice would be added to the two
  // units below.
  await cashier.startAgain()
  await cashier.scan(RICE, RICE)
  await cashier.hasInCart("2 Arroz blanco $ 9.200")

  // The sale of 2 x 4.600 must not follow into the branch, and must be there again on the return,
  // though its window was closed in between.
  const atBranch = await enter("El Laurel Norte")
  await atBranch.sees("El carrito está vacío")
  await (await enter("Mercado El Laurel")).hasInCart("2 Arroz blanco $ 9.200")
})
