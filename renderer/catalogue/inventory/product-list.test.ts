/*
 * Checks the steps that turn the catalogue into inventory rows: sorting by family, the cycle of a
 * column's sorting, the word search and the valuation. They share one small catalogue in which
 * each product stands for an edge case, such as a presentation whose base is not listed, a
 * negative stock or a missing price. The ids are single digits, so an order of rows reads as a
 * string.
 */
import { expect, test } from "vitest"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { productRecord } from "../../../tests/support/fixtures/product-records.ts"
import { nextSorting } from "../../shell/kit/lists/sorting.ts"
import { calculateAnalytics } from "./inventory-figures.ts"
import { searchProducts } from "./product-search.ts"
import { sortProductsPreservingGroups } from "./product-sorting.ts"

const products = [
  productRecord(1, "Café molido", {
    stock: 60,
    packaging: { id: 1, name: "Caja", value: 12, is_auto: false },
  }),
  productRecord(2, "Café x 10", { parent_id: 1, stock_display: 6, sku_code: "CAF-10" }),
  productRecord(3, "Café x 2", { parent_id: 1, stock_display: 30, bar_code: "7702004" }),
  productRecord(4, "Suelta", { parent_id: 99, stock_display: 500 }),
  productRecord(5, "Ñame", { stock: -3, salePrices: [] }),
  productRecord(6, "azúcar", { stock: 20, cost: 100 }),
  productRecord(7, "Desayuno", { product_type: "COMBO", stock_display: 20 }),
]
const idsOf = (rows: NormalizedProduct[]) => rows.map(({ id }) => id).join("")

test.each([
  ["name", false, "6132754"],
  ["stock_display", true, "6713254"],
  ["sale_price", false, "5123674"],
])(
  "sorted by %s, presentations stay under their base, equals keep their order, strays come last",
  (id, desc, order) => {
    // By name, "Café x 2" comes before "Café x 10", so digits compare as numbers. By stock,
    // product 4 has 500 and still ends last, since its base 99 is not in the list.
    expect(idsOf(sortProductsPreservingGroups(products, [{ id, desc }]))).toBe(order)
    // The sort must leave the array it was given in its own order.
    expect(idsOf(products)).toBe("1234567")
  },
)

test("a column of figures sorts down, up, then not at all", () => {
  const first = nextSorting([{ id: "name", desc: true }], "cost", true)
  // Each call takes the sorting the previous one gave; the third gives an empty list, which means
  // no sorting.
  const second = nextSorting(first, "cost", true)
  expect([first, second, nextSorting(second, "cost", true)]).toEqual([
    [{ id: "cost", desc: true }],
    [{ id: "cost", desc: false }],
    [],
  ])
})

test.each([
  ["  MOLIDO cafe ", "1"],
  ["caf-1", "2"],
  ["7702004", "3"],
  ["null", ""],
  [" ", "1234567"],
])("the search %j finds %j", (search, ids) => {
  // The word "null" finds nothing, so a missing code must not be searched as text; a search of
  // spaces alone keeps every product.
  expect(idsOf(searchProducts(products, search))).toBe(ids)
})

test("the valuation counts packages of active bases once: no presentations, combos or debts", () => {
  // Product 1 has 60 units in boxes of 12, so 5 packages at 800; product 6 adds 20 at 100. The
  // stock of -3 takes nothing off the cost.
  expect(calculateAnalytics([...products, productRecord(8, "Viejo", { archived: true })])).toEqual({
    products_count: 4,
    inventory_cost: 5 * 800 + 20 * 100,
    out_of_stock_count: 1,
  })
})
