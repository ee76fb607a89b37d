import { expect, test } from "vitest"
import { productRecord } from "../../../../tests/support/fixtures/product-records.ts"
import { describeStock, filterPurchaseProducts, hasProductCode, isOffered } from "./purchase-products.ts"

const rice = productRecord(1, "Arroz", { is_purchasable: true, bar_code: "7701234" })
const salt = productRecord(2, "Sal", { sku_code: "ABC-9", bar_code: "41000000999" })

test("products are found by any part of their name and codes, whatever the case", () => {
  const find = (search: string) => filterPurchaseProducts([rice, salt], search).map(({ name }) => name)
  expect(["  ", "012", " abc", "SAL", "arroz 77"].map(find)).toEqual([
    ["Arroz", "Sal"],
    ["Arroz"],
    ["Sal"],
    ["Sal"],
    [],
  ])
  // A spreadsheet took its first 0.
  expect(find("041000000999")).toEqual(["Sal"])
  expect(["041000000999", "abc-9", "9"].map((code) => hasProductCode([rice, salt], code))).toEqual([
    true,
    true,
    false,
  ])
})

test("only bases can be bought: those marked for it, or all", () => {
  const others = [
    productRecord(3, "Canasta", { product_type: "COMBO" }),
    productRecord(4, "Arroz x 5", { parent_id: 1, is_purchasable: true }),
    productRecord(5, "Viejo", { archived: true, is_purchasable: true }),
  ]
  const offered = (showsAll: boolean) =>
    [rice, salt, ...others].filter((product) => isOffered(product, showsAll))
  expect(offered(false)).toEqual([rice])
  expect(offered(true)).toEqual([rice, salt])
})

test.each([
  [null, "15"],
  [1, "15"],
  [6, "15 (2,5 Sixpack)"],
])("a stock of 15 that is bought by %s reads %s", (value, text) => {
  const packaging = value && { id: 1, name: "Sixpack", value, is_auto: false }
  expect(describeStock(productRecord(6, "Cerveza", { stock: 15, packaging: packaging || null }))).toBe(text)
})
