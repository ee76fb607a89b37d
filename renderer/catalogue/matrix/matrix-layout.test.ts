/*
 * Checks the bounds, the split lines and the quadrants that the matrix layout works out from
 * sales, and which products it picks when there are many. Each table row gives pairs of units sold
 * and margin, then the bounds and the quadrants expected.
 */
import { expect, test } from "vitest"
import { buildMatrixLayout } from "./matrix-layout.ts"

/**
 * The place in the list becomes the itemId. The totals are zero because neither the bounds nor the
 * quadrants depend on them.
 */
const layoutOf = (sales: number[][]) =>
  buildMatrixLayout(
    sales.map(([quantitySold = 0, avgMargin = 0], itemId) => ({
      ...{ itemId, name: `Producto ${itemId}`, quantitySold, avgMargin },
      ...{ totalSales: 0, totalCost: 0, totalProfit: 0 },
    })),
  )

// biome-ignore format: a table
test.each([
  ["three products", [[120, 40], [3, -5], [50, 10]], [2, 150, -6, 46, 20], "grail traffic dog"],
  ["a single unit", [[1, 25], [0, 90], [-2, 5]], [1, 2, -4, 29, 12.5], "specialty"],
  ["no margin at all", [[4, 0]], [2, 5, 0, 1, 0.5], "traffic"],
  ["a small loss beside a deep one", [[100, -5], [90, 10], [2, -300]], [1, 125, -345, 12, 0], "traffic grail dog"],
  ["only losses", [[100, -10], [2, -50]], [1, 125, -58, 1, 0], "traffic dog"],
])("lays out %s", (_, sales, bounds, quadrants) => {
  const { points, splitX, splitY, xDomainMin, xDomainMax, yDomainMin, yDomainMax } = layoutOf(sales)!
  // For the three products, 0.7 × 3 rounds down to 2, 1.25 × 120 is 150, the margins span -6 to 46
  // and their middle is 20.
  expect([xDomainMin, xDomainMax, yDomainMin, yDomainMax, splitY]).toEqual(bounds)
  // The split is the geometric middle, halfway on a logarithmic axis: between 2 and 150 it is
  // about 17.3. The square root is not exact, hence toBeCloseTo.
  expect(splitX ** 2).toBeCloseTo(xDomainMin * xDomainMax)
  expect(points.map(({ quadrant }) => quadrant).join(" ")).toBe(quadrants)
})

test("shows each product of the four ends once, and nothing without sales", () => {
  // Units and margins rise together, so both axes pick the same ten at the bottom and nearly the
  // same at the top. Only product 25, with its margin of 99, comes in by margin alone.
  const sales = Array.from({ length: 50 }, (_, index) => [index + 1, index === 25 ? 99 : index])
  const shown = layoutOf(sales)!.points.map(({ itemId }) => itemId)
  // The two ends by units give 20 products and product 25 makes 21; one picked by both axes counts
  // once.
  expect(shown).toHaveLength(21)
  expect(shown).toContain(25)
  expect(layoutOf([[0, 10]])).toBeNull()
})
