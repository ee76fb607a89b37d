import { beforeAll, expect, test } from "vitest"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import { addProduct } from "../../support/fixtures/shop.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import branchInventory from "../../support/stand-ins/cloud/features/branch-inventory.ts"
import branches from "../../support/stand-ins/cloud/features/branches.ts"

// An owner with two shops, who steps from one into the other.

useTestDatabase()
const [RICE, COFFEE] = ["7701001000011", "7701001000028"]
const NORTH = 2

const cloud = await startCloud()
cloud.feature(branches).addSamples()
/** The business of each order that the service was sent. */
const soldIn: number[] = []
cloud.around("POST /sales", ({ companyId }, next) => {
  soldIn.push(companyId)
  return next()
})

beforeAll(async () => {
  const stock = (name: string, bar_code: string) => addProduct({ name, bar_code, show_in_pos: true }, 4600)
  await stock("Arroz blanco", RICE)
  cloud.feature(branchInventory).madeIn.set(await stock("Café molido", COFFEE), NORTH)
})
const shop = useApplication({ cloud })

async function openTill() {
  await shop.ask("pos:open-window", {})
  const page = await shop.window("/pos")
  await page.waitForSelector(".product-card")
  const cashier = cashierAt(page)
  await cashier.isReady()
  return cashier
}

test("a switch of branch closes the till, and each business sells its own goods alone", async () => {
  const before = await openTill()
  await before.scan(RICE)
  await before.hasInCart("1 Arroz blanco $ 4.600")

  const dashboard = await shop.window("/dashboard")
  await dashboard.locator('[aria-label="Cambiar de negocio"]').click()
  await dashboard.locator(".businesses ::-p-text(El Laurel Norte)").click()
  await expect.poll(shop.routes).toEqual([expect.stringMatching(/^\/dashboard/)])
  await cashierAt(dashboard).seesIn(".rail header .user", ["EL El Laurel Norte Sucursal"])

  const after = await openTill()
  await after.hasInCart()
  await after.seesIn(".product-card h3", ["Café molido"])
  await after.scan(RICE, COFFEE)
  await after.hasInCart("1 Café molido $ 4.600")
  await after.press("F4")
  await after.sees("Imprimir Pedido")
  expect(soldIn).toEqual([NORTH])
})
