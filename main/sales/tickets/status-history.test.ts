/*
 * Writes events to a ticket's timeline out of their order in time, then reads the rows back and
 * checks the sorted result. It covers both given moments and the database's own clock, and events
 * with and without an author.
 */
import { expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { getDataSource } from "../../database/data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import { mapStatusHistory, recordSaleStatus } from "./status-history.ts"

useTestDatabase()

test("the timeline tells what happened to a ticket, oldest first", async () => {
  const ticket = { ticket_number: "P-1", total: 10, cost: 0, profit: 10, margin: 100 }
  await inTransaction(async (tx) => {
    const { id } = await tx
      .insertInto("sale_invoices")
      .values({ ...ticket, ticket_type: "ORDER" })
      .returning("id")
      .executeTakeFirstOrThrow()
    // Months count from 0 in Date.UTC, so 2 is March and at(1) is 2025-03-01.
    const at = (day: number) => new Date(Date.UTC(2025, 2, day))
    // This event and the next share a moment, so only the order of the rows can put INSTALLMENT
    // before PAID.
    await recordSaleStatus(tx, { saleInvoiceId: id, eventType: "INSTALLMENT", amount: 4.5, createdAt: at(2) })
    await recordSaleStatus(tx, { saleInvoiceId: id, eventType: "PAID", createdAt: at(2) })
    // Written third but dated first, so the sort has to move it to the front.
    await recordSaleStatus(tx, {
      saleInvoiceId: id,
      eventType: "CREATED",
      createdBy: "Ana Ruiz",
      createdAt: at(1),
    })
    // Without a date it gets the database's present time, which comes after the others and can't
    // be foretold, hence the loose check below.
    await recordSaleStatus(tx, { saleInvoiceId: id, eventType: "VOIDED" })
  })
  // Ordered by id because the mapping leaves rows of the same moment as it receives them.
  const rows = await getDataSource().selectFrom("sale_status_history").selectAll().orderBy("id").execute()
  expect(mapStatusHistory(rows)).toEqual([
    { eventType: "CREATED", amount: null, createdBy: "Ana Ruiz", createdAt: "2025-03-01T00:00:00.000Z" },
    { eventType: "INSTALLMENT", amount: 4.5, createdBy: null, createdAt: "2025-03-02T00:00:00.000Z" },
    { eventType: "PAID", amount: null, createdBy: null, createdAt: "2025-03-02T00:00:00.000Z" },
    { eventType: "VOIDED", amount: null, createdBy: null, createdAt: expect.any(String) },
  ])
})
