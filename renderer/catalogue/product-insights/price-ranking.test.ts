/*
 * Checks how suppliers are ranked by price: the cheapest first, each with its distance from the
 * best in money and in percent, plus the best, average and worst price. Prices are compared per
 * package of the product itself, whatever package the supplier sells in.
 */
import { expect, test } from "vitest"
import type { PriceComparison } from "../../../common/catalogue/product-histories.ts"
import { rankSuppliers } from "./price-ranking.ts"

/**
 * Fills in only what these tests need and casts the rest away; value is how many units the
 * product's own package holds.
 */
const comparisonOf = (suppliers: Partial<PriceComparison["suppliers"][number]>[], value = 1) =>
  ({ product: { packaging: { value } }, suppliers }) as PriceComparison

test("who sells by the box is compared by what one of the product costs", () => {
  const suppliers = [
    { supplier_name: "By the piece", packaging_price: 1888, unit_price: 1888 },
    { supplier_name: "By the box of 24", packaging_price: 43_200, unit_price: 1800 },
  ]
  // The product comes in sixes, so the prices are 6 × 1800 = 10,800 and 6 × 1888 = 11,328. By
  // packaging_price the box of 24 would wrongly look dearer.
  const { ranked, worstPrice } = rankSuppliers(comparisonOf(suppliers, 6))
  expect(ranked.map((one) => [one.supplier_name, one.price, one.diffAbs])).toEqual([
    ["By the box of 24", 10_800, 0],
    ["By the piece", 11_328, 528],
  ])
  expect(worstPrice).toBe(11_328)
})

test.each([
  [
    [150, 100, 110],
    [100, 120, 150],
    ["2 +0 0%", "3 +10 10%", "1 +50 50%"],
  ],
  [
    [80.1, 80.1],
    [80.1, 80.1, 80.1],
    ["1 +0 0%", "2 +0 0%"],
  ],
  [
    [0, 0.3],
    [0, 0.15, 0.3],
    ["1 +0 0%", "2 +0.3 0%"],
  ],
  [[], [0, 0, 0], []],
])("suppliers at %j", (prices, summary, order) => {
  const suppliers = prices.map((unit_price, index) => ({ unit_price, supplier_id: index + 1 }))
  // In the first case 110 is 10 above the best price of 100, so 10 %. A best price of 0 gives 0 %
  // instead of a division by zero, and no suppliers give a summary of zeros.
  const { ranked, bestPrice, avgPrice, worstPrice } = rankSuppliers(comparisonOf(suppliers))
  expect([bestPrice, avgPrice, worstPrice]).toEqual(summary)
  expect(ranked.map((one) => `${one.supplier_id} +${one.diffAbs} ${one.diffPct}%`)).toEqual(order)
  // The last true must be at place 0, so exactly one supplier is the best even when two share the
  // price of 80.1; an empty list has none, hence -1.
  expect(ranked.map(({ isBest }) => isBest).lastIndexOf(true)).toBe(prices.length ? 0 : -1)
})
