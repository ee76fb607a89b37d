/*
 * Checks the pure parts of the customer list: searching, adding up a column and wording a batch's
 * result.
 */
import { expect, test } from "vitest"
import type { CustomerRecord } from "../../../common/access/customers.ts"
import { batchOutcome } from "./customer-archive.ts"
import { customerFinder, totalOf } from "./customer-list.ts"

/**
 * Partial records are enough here. The second customer has null fields and no category, which the
 * cases below depend on.
 */
const find = customerFinder([
  { id: 1, name: "Marta Gil", email: "MG@correo.co", doc_number: "PA123", category_id: 7 },
  { id: 2, name: "Gilberto", email: null, doc_number: null },
] as CustomerRecord[])

// Case and outer spaces don't matter, and a null field must not match the word "null". Search and
// category apply together: "berto" fits Gilberto, who isn't in category 7.
test.each([
  ["GIL", null, [1, 2]],
  [" gil", null, [1, 2]],
  ["mg@", null, [1]],
  ["PA1", null, [1]],
  ["pa1", null, [1]],
  ["null", null, []],
  ["", 7, [1]],
  ["berto", 7, []],
])("the search %j in category %s", (search, category, ids) => {
  expect(find(search, category).map(({ id }) => id)).toEqual(ids)
})

test.each([
  [[0.1, 0.2, 0], { count: 2, balance: 0.3 }],
  [[10.005, 0, undefined], { count: 1, balance: 10.01 }],
  [[], { count: 0, balance: 0 }],
])("advances of %j", (balances, totals) => {
  expect(
    totalOf(
      balances.map((advance_balance) => ({ advance_balance })),
      "advance_balance",
    ),
  ).toEqual(totals)
})

test.each([
  [1, 0, "success", "1 cliente archivado"],
  [3, 1, "warning", "3 archivado(s), 1 con error"],
  [0, 2, "error", "No se pudo archivar ningún cliente"],
])("a batch with %i archived and %i refused", (archived, failed, icon, title) => {
  expect(batchOutcome(archived, failed)).toEqual({ icon, title })
})
