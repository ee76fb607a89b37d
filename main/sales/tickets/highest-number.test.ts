/*
 * Checks the search for a series' highest number against a real database: that it reads few rows
 * however many documents there are, and that it picks the right number among irregular ones. The
 * large fixture is written once and serves the first group of cases. The second group writes its
 * own purchases under another prefix and rolls each case back, so none sees the numbers of
 * another.
 */
import { sql } from "kysely"
import { beforeAll, describe, expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { rowsRead } from "../../../tests/support/rows-read.ts"
import { getDataSource } from "../../database/data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import { highestNumberUnder } from "./highest-number.ts"

useTestDatabase()

const DOCUMENTS = 2_000

beforeAll(async () => {
  // The notes take their number from the id of their sale, so the expected 2000 holds only while
  // those ids run from 1 to 2000.
  await sql
    .raw(`
    insert into suppliers (legal_name) values ('Lácteos');
    insert into sale_invoices (ticket_type, ticket_number, sale_number, total, cost, profit, margin)
      select 'SALE', 'PED-KVR-' || n, 'VEN-KVR-' || n, 10, 5, 5, 50 from generate_series(1, ${DOCUMENTS}) n;
    insert into credit_notes (note_number, note_type, operation_type, original_invoice_id, total)
      select 'NC-KVR-' || id, 'CREDIT', 'PARTIAL_VOID', id, 1 from sale_invoices;
    insert into purchases (purchase_number, supplier_id, supplier_name)
      select 'COMP-KVR-' || n, 1, 'Lácteos' from generate_series(1, ${DOCUMENTS}) n;`)
    .execute(getDataSource())
  // Fresh statistics and a visibility map let the planner use the indexes; otherwise the count of
  // rows read could depend on whether autovacuum had come by.
  await sql`vacuum analyze`.execute(getDataSource())
})

describe("the highest number of a series", () => {
  test.each([
    ["sale_invoices.ticket_number", "PED-KVR"],
    ["sale_invoices.sale_number", "VEN-KVR"],
    ["credit_notes.note_number", "NC-KVR"],
    ["purchases.purchase_number", "COMP-KVR"],
  ] as const)("is found in %s without reading the documents", async (column, prefix) => {
    let highest = 0
    const read = await rowsRead(async (tx) => {
      highest = await highestNumberUnder(tx, column, prefix)
    })
    expect(highest).toBe(DOCUMENTS)
    // A scan of the table would read at least 2000 rows.
    expect(read).toBeLessThan(50)
  })

  // Numbers compare as numbers, so X-0012 counts as 12 and beats X-9. Only closing digits count:
  // X-2024-31 gives 31, X-7A nothing. The last case is more than a 32-bit integer holds.
  test.each([
    { numbers: [], highest: 0 },
    { numbers: ["X-9", "X-0012", "X-10"], highest: 12 },
    { numbers: ["X-7A", "X-", "X", "X5", "XY-8", "AX-8", "x-8", "X.8"], highest: 0 },
    { numbers: ["X-2024-31", "X-A7", "X-5"], highest: 31 },
    { numbers: ["X-3000000000"], highest: 3_000_000_000 },
  ])("of $numbers is $highest", async ({ numbers, highest }) => {
    const rows = numbers.map((purchase_number) => ({
      purchase_number,
      supplier_id: 1,
      supplier_name: "Lácteos",
    }))
    // Thrown to undo the insert. The catch compares by identity, so a failed expectation still
    // reaches the test runner.
    const rollBack = new Error("only for this case")
    await inTransaction(async (tx) => {
      // An insert without rows is not valid SQL.
      if (rows.length > 0) await tx.insertInto("purchases").values(rows).execute()
      expect(await highestNumberUnder(tx, "purchases.purchase_number", "X")).toBe(highest)
      throw rollBack
    }).catch((error) => {
      if (error !== rollBack) throw error
    })
  })
})
