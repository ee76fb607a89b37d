import { expect, test } from "vitest"
import { getTicketById } from "../../main/sales/tickets/ticket-view.ts"
import { auditBooks } from "../../tests/support/books.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { fillShop } from "./fill-shop.ts"

useTestDatabase()

test("a filled shop has books that add up, and is not filled twice", async () => {
  const shop = await fillShop({ products: 1500, tickets: 300, today: 10 })
  expect(new Set(shop.products.map((product) => product.name)).size).toBe(1500)
  expect(await auditBooks()).toEqual({})
  expect(await getTicketById(shop.examples.instalment!)).toMatchObject({
    saleNumber: "VEN-KVR-306",
    credit: { status: "PARTIAL" },
  })
  await expect(fillShop()).rejects.toThrow("only an empty one")
})
