/*
 * Fills a whole shop in the test database, then asks the audit whether its books agree; an empty
 * result means that they do. One shop serves all the steps in turn: names, books, a ticket of
 * today, the void of a past sale, and the purchases. The second fill comes last, because it is the
 * filled database that makes it fail.
 */
import { expect, test } from "vitest"
import { listPurchases } from "../../main/catalogue/purchasing/purchases/views.ts"
import { getDataSource } from "../../main/database/data-source.ts"
import { runWithHttpUser } from "../../main/identity/acting-user.ts"
import { voidTicket } from "../../main/sales/corrections/voids.ts"
import { getTicketById } from "../../main/sales/tickets/ticket-view.ts"
import { auditBooks } from "../../tests/support/books.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { fillShop } from "./fill-shop.ts"

useTestDatabase()

test("a filled shop has books that add up, also once a sale edited in its past is voided, and is not filled twice", async () => {
  const shop = await fillShop({ products: 1500, tickets: 300, today: 10 })
  expect(new Set(shop.products.map((product) => product.name)).size).toBe(1500)
  expect(await auditBooks()).toEqual({})
  expect(await getTicketById(shop.examples.instalment!)).toMatchObject({
    saleNumber: "VEN-KVR-306",
    credit: { status: "PARTIAL" },
  })
  // No order is given, so whichever note comes back will do; the check against 300, the number of
  // past tickets, shows that its sale lies in the past.
  const edited = await getDataSource()
    .selectFrom("credit_notes")
    .select("original_invoice_id")
    .executeTakeFirstOrThrow()
  expect(edited.original_invoice_id).toBeLessThanOrEqual(300)
  await runWithHttpUser(shop.owner, () => voidTicket(edited.original_invoice_id))
  expect(await auditBooks()).toEqual({})
  const states = (await listPurchases({ showAll: true })).map(
    ({ status, credit }) => `${status} ${credit!.status}`,
  )
  expect(new Set(states)).toEqual(
    new Set(["RECEIVED PAID", "RECEIVED PARTIAL", "RECEIVED PENDING", "PENDING PENDING"]),
  )
  await expect(fillShop()).rejects.toThrow("only an empty one")
})
