/*
 * Checks the plain functions behind the supplier list without drawing a screen: the search, the
 * count of balances and the reading of last month's figure.
 */
import { expect, test } from "vitest"
import type { SupplierAnalytics, SupplierView } from "../../../common/purchasing/suppliers.ts"
import { balanceTotals, previousMonthCount, supplierFinder } from "./supplier-list.ts"

/**
 * Fields are left out on purpose, as the finder must cope with missing ones.
 */
const suppliers = [
  { id: 1, legal_name: "Álamo", broker: "Rosa", phone: "300 1", accumulated_debt: 0.01, credit_balance: 0 },
  { id: 2, legal_name: "Lácteos", email: "VENTAS@x.co", accumulated_debt: 0, credit_balance: 5 },
] as Partial<SupplierView>[] as SupplierView[]

// "null" must find nothing: a missing phone or broker may not turn into a searchable word. Blanks
// alone leave both rows.
test.each([
  [" 300 ", [1]],
  ["ventas", [2]],
  ["ROSA", [1]],
  ["null", []],
  ["  ", [1, 2]],
])("the search %j", (search, ids) => {
  expect(supplierFinder(suppliers)(search).map(({ id }) => id)).toEqual(ids)
})

test("counts who is owed and who owes, and last month's new ones where they are told", () => {
  expect(balanceTotals(suppliers)).toEqual({ withDebt: 1, withCredit: 1 })
  // A bare number tells nothing of last month, while a real 0 must survive as 0.
  const told = [50, { month_previous: 0 }, { month_previous: "3" }, {}, null, undefined]
  expect(told.map((evolution) => previousMonthCount(evolution as SupplierAnalytics["evolution"]))).toEqual([
    undefined,
    0,
    3,
    undefined,
    undefined,
    undefined,
  ])
})
