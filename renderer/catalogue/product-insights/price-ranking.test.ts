import { expect, test } from "vitest"
import type { PriceComparison } from "../../../common/catalogue/product-histories.ts"
import { rankSuppliers } from "./price-ranking.ts"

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
  const suppliers = prices.map((packaging_price, index) => ({ packaging_price, supplier_id: index + 1 }))
  const { ranked, bestPrice, avgPrice, worstPrice } = rankSuppliers(suppliers as PriceComparison["suppliers"])
  expect([bestPrice, avgPrice, worstPrice]).toEqual(summary)
  expect(ranked.map((one) => `${one.supplier_id} +${one.diffAbs} ${one.diffPct}%`)).toEqual(order)
  expect(ranked.map(({ isBest }) => isBest).lastIndexOf(true)).toBe(prices.length ? 0 : -1)
})
