import { beforeAll, expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { findBarriers } from "../../../tests/support/drivers/accessibility.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { activate, dialogCloses } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"
import { addProduct } from "../../../tests/support/fixtures/shop.ts"
import { callerAt } from "../../../tests/support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"
import branchInventory from "../../../tests/support/stand-ins/cloud/features/branch-inventory.ts"
import branches from "../../../tests/support/stand-ins/cloud/features/branches.ts"
import { cloneSummaryText, shareSummaryText } from "./branch-loading.ts"

useTestDatabase()
const cloud = await startCloud()
const account = cloud.feature(branches)
let rice = 0
beforeAll(async () => {
  account.addSamples()
  // A copy of the first sample with its own id and name, so there are two branches to switch
  // between.
  account.rows.push({ ...account.rows[0]!, companyId: 3, name: "El Laurel Sur" })
  rice = await addProduct({ name: "Arroz blanco" })
  await addProduct({ name: "Café molido" })
  // The combo is the one product that the copy is expected to skip, which gives "2 productos
  // clonados · 1 omitido".
  await addProduct({ name: "Desayuno", product_type: "COMBO" })
})

/**
 * Pairs each request to a branch with its body, in the order they were heard, so a repeated or
 * unwanted request shows up in the comparison.
 */
const sent = (method: string) =>
  cloud.heard
    .filter(({ what }) => what.startsWith(`${method} /branches/`))
    .map(({ what, body }) => [what, body])

async function openInventory(options = {}) {
  const screen = await openScreen("/dashboard/inventory", { cloud, ...options })
  return Object.assign(screen, cashierAt(screen.page))
}
/**
 * Matches the chosen branch and the chosen way of loading alike, so the number of matches also
 * tells whether a way is chosen.
 */
const CHOSEN = '.dialog [aria-pressed="true"]'
const SHARED = ".share-list li"

test("a copy of the inventory goes to the chosen branch, and says what it left out", async () => {
  await using screen = await openInventory()
  const { page, press, seesIn } = screen
  await activate(page, "Enviar a sucursal")
  await seesIn(CHOSEN, ["El Laurel Norte"])
  await activate(page, "Clonar todo el inventario")
  // What was meant for one branch is not meant for the next.
  await activate(page, "El Laurel Sur")
  // Only the branch is left: changing it has dropped the way of loading, and the submit button is
  // disabled again.
  await seesIn(CHOSEN, ["El Laurel Sur"])
  await page.waitForSelector(".dialog [type=submit]:disabled")
  await activate(page, "Clonar todo el inventario")
  expect(await findBarriers(page, "branch-loading")).toEqual([])

  // The first attempt fails. The dialog must keep its choices, as the second attempt is sent
  // without choosing anew.
  const allow = cloud.refuse("POST /branches/:id/clone-products", 500, {
    success: false,
    error: "La copia falló",
  })
  await page.locator(".dialog [type=submit]").click()
  await seesIn(".toast.bad", ["La copia falló"])
  allow()
  // Holds the answer back so that keys can be pressed while the copy is under way.
  const held = cloud.hold("POST /branches/:id/clone-products")
  await page.locator(".dialog [type=submit]").click()
  await held.arrived
  await press("Escape", "Enter")
  // Neither key had an effect: the dialog is still open with both choices in place.
  await seesIn(CHOSEN, [expect.stringContaining("El Laurel Sur"), expect.stringContaining("Clonar")])
  held.release()
  await seesIn(".dialog .notice.good", ["2 productos clonados · 1 omitido por ser combos"])
  await seesIn(SHARED, ["Desayuno es un combo (su receta vive en el negocio principal)"])
  // Two requests in all, the refused one and the held one. The Enter pressed during the wait must
  // not have sent a third.
  expect(sent("POST")).toEqual(Array(2).fill(["POST /branches/3/clone-products", {}]))
  // The closing button has the focus once the result appears, so Enter alone ends the dialog.
  await screen.isAt("Listo")
  await press("Enter")
  await dialogCloses(page)
})

test("a second copy, which leaves out a whole catalogue, lists only what is in view", async () => {
  const skipped = Array.from({ length: 10_000 }, (_, row) => ({ name: `Producto ${row}`, reason: "name" }))
  await using screen = await openInventory({
    answers: { "POST /branches/2/clone-products": { created: 0, skipped } },
  })
  const { page } = screen
  await activate(page, "Enviar a sucursal")
  await activate(page, "Clonar todo el inventario")
  await page.locator(".dialog [type=submit]").click()
  await screen.seesIn(`${SHARED}:first-child`, ["Producto 0 nombre duplicado"])
  // Of 10,000 skipped products fewer than 30 may be in the page at once; the scroll below then
  // proves that the last one can still be reached.
  expect((await screen.read(SHARED)).length).toBeLessThan(30)
  expect(await findBarriers(page, "branch-left-out")).toEqual([])
  await page.$eval(".share-list", (list) => list.scrollTo(0, list.scrollHeight))
  await screen.seesIn(`${SHARED}:last-child`, ["Producto 9999 nombre duplicado"])
})

test("a branch is given the whole inventory, or loses one product of it or all", async () => {
  const owner = callerAt(cloud, "owner")
  await owner("POST /branches/2/share-products", { productIds: [rice] })
  // This product is in the cloud's shares but not in the local shop, so its row has to fall back
  // to the number.
  cloud.feature(branchInventory).shares.get(2)!.push({ id: 99, product_id: 12_345 })
  await using screen = await openInventory()
  const { page, seesIn } = screen
  await activate(page, "Enviar a sucursal")
  await seesIn(SHARED, ["Arroz blanco", "Producto #12345"])
  await page.locator('.share-list li:nth-child(2) [aria-label="Dejar de compartir este producto"]').click()
  await seesIn(SHARED, ["Arroz blanco"])
  await screen.sees("Producto descompartido")
  await page.locator(".choice ::-p-text(Compartir todo)").click()
  await screen.sees("los productos serán de solo lectura allí")
  await page.locator(".dialog [type=submit]").click()
  await seesIn(".dialog .notice.good", ["Se compartió todo el inventario con la sucursal"])
  await activate(page, "Listo")
  await dialogCloses(page)

  await activate(page, "Enviar a sucursal")
  await seesIn(CHOSEN, ["El Laurel Norte Inventario compartido"])
  // Sharing everything adds a row of its own beside the single product that was shared before.
  await seesIn(SHARED, ["Arroz blanco", "Todo el inventario"])
  await screen.sees("primero deja de compartir arriba")
  expect(await page.$(".dialog [type=submit]:disabled")).not.toBeNull()
  await activate(page, "Dejar de compartir todo")
  await seesIn(SHARED, [])
  await seesIn(CHOSEN, ["El Laurel Norte"])
  // The first body names one product; the second is empty, which is how everything is taken back.
  expect(sent("DELETE")).toEqual([
    ["DELETE /branches/2/shares", { productId: 12_345 }],
    ["DELETE /branches/2/shares", {}],
  ])
})

test("what is shared and can't be read never passes for nothing, and keeps the inventory here", async () => {
  const allow = cloud.refuse("GET /branches/:id/shares", 500, { error: "Sin respuesta" })
  await using screen = await openInventory()
  await activate(screen.page, "Enviar a sucursal")
  await activate(screen.page, "Clonar todo el inventario")
  await screen.sees("No se pudo cargar lo que compartes con esta sucursal. Sin respuesta")
  // Branch and way are both chosen here, so only the unread shares can be keeping the button
  // disabled.
  expect(await screen.page.$(".dialog [type=submit]:disabled")).not.toBeNull()
  allow()
  await activate(screen.page, "Reintentar")
  await screen.page.waitForSelector(".dialog [type=submit]:enabled")
})

test("only the owner of an active branch sends anything there", async () => {
  await using screen = await openInventory({ as: "administrador" })
  // Waits for a button this user does get. Without it, the check below could pass just because the
  // header had not been drawn yet.
  await screen.sees("Nuevo combo")
  expect(await screen.read("main header button")).not.toContain("Enviar a sucursal")
})

test("each outcome is summed up in its own number", () => {
  // Builds skipped products that differ only in their reason, the one part of them that the
  // summary reads.
  const left = (...reasons: string[]) => reasons.map((reason) => ({ name: "Arroz", reason }))
  expect([
    cloneSummaryText({ created: 1, skipped: [] }),
    cloneSummaryText({ created: 0, skipped: [] }),
    cloneSummaryText({ created: 12, skipped: left("combo", "sku") }),
    shareSummaryText({ mode: "selected", shared: 1 }),
    shareSummaryText({ mode: "selected", shared: 3 }),
  ]).toEqual([
    "1 producto clonado",
    "0 productos clonados",
    "12 productos clonados · 2 omitidos por duplicado",
    "1 producto compartido con la sucursal",
    "3 productos compartidos con la sucursal",
  ])
})
