/*
 * Drives the inventory and packaging channels through the test bridge against a test database.
 * Both controllers are registered once, and an owner becomes the current user before each test, so
 * a test that needs fewer rights must switch users itself. The checks go through the channels too,
 * apart from the stock movements, which come from a fixture.
 */
import { beforeEach, expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { ask } from "../../../tests/support/drivers/bridge.ts"
import { movementsOf, pricesOf } from "../../../tests/support/fixtures/catalogue.ts"
import { addUser } from "../../../tests/support/fixtures/shop.ts"
import { setCurrentUser } from "../../identity/acting-user.ts"
import { registerInventoryController, registerPackagingController } from "./catalogue.channels.ts"

useTestDatabase()
registerInventoryController()
registerPackagingController()
beforeEach(async () => setCurrentUser(await addUser("owner")))

const prices = pricesOf(1000)

test("the bridge writes by the rules of the forms: stock through the ledger, no combo without a recipe", async () => {
  const { id } = await ask("offline:create-item", { name: "Arroz", stock: 10, is_purchasable: true, prices })
  // toEqual refuses extra keys, so this pins the whole reply. The update time cannot be known
  // beforehand and is read back from the item.
  expect(await ask("offline:update-item", id, { name: "Arroz", stock: 8, prices })).toEqual({
    ...{ success: true, id, name: "Arroz", updated_by: "Ana Ruiz" },
    updated_at: (await ask("offline:get-item", id)).updated_at,
  })
  // The update sent no is_purchasable, so true shows that the handler filled in the stored value.
  expect(await ask("offline:get-item", id)).toMatchObject({ is_purchasable: true })
  // Setting stock from 10 to 8 must leave one movement holding both figures, not just a changed
  // column.
  expect(await movementsOf(id)).toMatchObject([{ stock_before: 10, stock_after: 8 }])
  await expect(ask("offline:create-item", { name: "Vacío", product_type: "COMBO", prices })).rejects.toThrow(
    "Un combo debe tener al menos un producto en su receta.",
  )
  await expect(ask("offline:update-item", 99_999, { name: "X", prices })).rejects.toThrow(
    "Producto no encontrado.",
  )

  await ask("offline:update-show-in-pos", [id], false)
  const [listed] = await ask("offline:get-items")
  expect(listed).toMatchObject({ id, stock: 8, show_in_pos: false })
  // The list handler trims this field from the records.
  expect(listed).not.toHaveProperty("stock_display")
  expect(await ask("offline:archive-items", [id])).toEqual({ archived: 1 })
})

test("packagings go by the same road", async () => {
  const { id } = await ask("offline:create-packaging", { name: "Caja", value: 12 })
  await ask("offline:update-packaging", id, { name: "Caja", value: 24 })
  expect(await ask("offline:get-packagings")).toMatchObject([{ id, value: 24 }])
  await ask("offline:archive-packaging", id)
  // An archived packaging counts as not found, so archiving twice fails.
  await expect(ask("offline:archive-packaging", id)).rejects.toThrow("Empaque no encontrado.")
})

test("who holds no key reads, and changes nothing", async () => {
  // Replaces the owner set by beforeEach, for this test alone.
  setCurrentUser(await addUser("employee"))
  expect(await ask("offline:get-items")).toEqual([])
  await expect(ask("offline:create-item", { name: "X", prices })).rejects.toThrow("Sin permisos")
  await expect(ask("offline:create-packaging", { name: "X", value: 1 })).rejects.toThrow("Sin permisos")
})
