import { afterEach, expect, test } from "vitest"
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
  await page.screenshot({ path: "/tmp/counted-nowhere.png" })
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
  await page.screenshot({ path: "/tmp/counted-told.png" })
  expect(await balanceOf("wallets", wallet)).toBe(100_000)
  await cashier.press("Escape")
  await dialogCloses(page)
})
