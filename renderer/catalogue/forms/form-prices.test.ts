/*
 * Pins down how price, margin and cost of a level follow from one another, and how a price that
 * includes VAT is split. The margin is a share of the price, not of the cost.
 */
import { expect, test } from "vitest"
import { withCost, withMargin } from "./form-prices.ts"
import { computeTaxBreakdown } from "./tax-rates.ts"

// Each row gives the mode, price and margin before, the new cost, and price and margin after. At
// cost 1200 and margin 20 the price is 1200 / 0.8 = 1500; at cost 1250 and price 1000 the margin
// is -250 / 1000, or -25.
test.each([
  ["the price stays and the margin moves", "price", [1000, 20], 1000, [1000, 0]],
  ["a loss keeps its minus", "price", [1000, 20], 1250, [1000, -25]],
  ["the margin stays and the price moves", "margin", [1000, 20], 1200, [1500, 20]],
  ["a margin typed before the cost gets its price", "margin", [0, 20], 800, [1000, 20]],
  ["an emptied cost loses neither", "margin", [1000, 20], 0, [1000, 20]],
  ["a price typed before any cost stays", "margin", [1000, 100], 800, [1000, 20]],
  ["an untouched level stays empty", "margin", [0, 0], 800, [0, 0]],
] as const)("when the cost changes, %s", (_, mode, [sale_price, margin], cost, expected) => {
  const level = withCost({ id: 7, sale_price, margin }, cost, mode)
  expect([level.id, level.sale_price, level.margin]).toEqual([7, ...expected])
})

test("a margin gives its price, and waits where there is no cost", () => {
  expect(withMargin({ sale_price: 900, margin: 0 }, 20, 800)).toEqual({ sale_price: 1000, margin: 20 })
  expect(withMargin({ sale_price: 900, margin: 100 }, 20, 0)).toEqual({ sale_price: 900, margin: 20 })
})

// 100 / 1.19 gives 84.03, and the tax is the remaining 15.97. A rate that is not a number counts
// as zero.
test.each([
  [11_900, 19, 10_000, 1900],
  [100, 19, 84.03, 15.97],
  [1000, 0, 1000, 0],
  [1000, Number.NaN, 1000, 0],
  [0, 19, 0, 0],
])("%d at %d %% of VAT is %d and %d", (price, rate, taxableBase, taxAmount) => {
  expect(computeTaxBreakdown(price, rate)).toEqual({ taxableBase, taxAmount })
})
