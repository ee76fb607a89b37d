import { expect, test } from "vitest"
import { normalizeName } from "./names.ts"
import { calculatePriceFields, calculatePriceFromMargin } from "./price-levels.ts"
import { computeComboCost, computeComboStock } from "./recipes.ts"
import {
  computeChildStockDisplay,
  computeCostOfUnits,
  computePresentationRemainder,
  computeStockDisplay,
  repackageStock,
  toMinimalStock,
} from "./units.ts"

test.each([
  [1500, 1000, 500, 33.3333],
  [0.3, 0.1, 0.2, 66.6667],
  [800, 1000, -200, -25],
  [0, 1000, -1000, 0],
])("a price of %d at a cost of %d leaves %d, or %d percent", (price, cost, profit, margin) => {
  expect(calculatePriceFields(price, cost)).toEqual({ profit, margin })
})

test.each([
  [800, 20, 1000],
  [1000, 33, 1492.54],
  [1000, -25, 800],
  [1000, 100, null],
  [0, 20, null],
])("a cost of %d with a margin of %d sells at %s", (cost, margin, price) => {
  expect(calculatePriceFromMargin(cost, margin)).toBe(price)
})

test.each([
  [60, 12, 5, 5, 0],
  [100, 8, 12.5, 12, 4],
  [0.3, 0.1, 3, 3, 0],
  [2.5, null, 2.5, 2, 0],
  [7, 0, 7, 7, 0],
  [-5, 2, -2.5, -3, 1],
])("%d units in packages of %s", (units, value, ofBase, ofPresentation, remainder) => {
  expect(computeStockDisplay(units, value)).toBe(ofBase)
  expect(computeChildStockDisplay(units, 0, value)).toBe(ofPresentation)
  expect(computePresentationRemainder(units, value)).toBe(remainder)
})

test("a stock comes back from packages as the very same units", () => {
  for (const units of [10, 0.0001, 99_999_999.9999, 1234.5678]) {
    for (const value of [3, 0.07, 453.59]) {
      expect(toMinimalStock(computeStockDisplay(units, value), value)).toBe(units)
    }
  }
  expect(repackageStock(5, 12, 24)).toBe(2.5)
})

test("a share of a package is rounded once, and its exact half cent goes up", () => {
  expect(computeCostOfUnits(440, 25, 5)).toBe(88)
  expect(computeCostOfUnits(100.03, 12, 6)).toBe(50.02)
})

test("a recipe costs the sum of its rounded lines", () => {
  const line = (component_cost: number, component_packaging_value: number | null, quantity: number) => ({
    component_cost,
    component_packaging_value,
    quantity,
  })
  expect(computeComboCost([line(6000, 12, 3), line(500, null, 1.5), line(10, 0, 2)])).toBe(2270)
  expect(computeComboCost([line(1, 3, 1), line(1, 3, 1), line(1, 3, 1)])).toBe(0.99)
  expect(computeComboCost([line(500, 1, 0), line(Number.NaN, 1, 1), line(500, 1, Number.NaN)])).toBe(0)
})

test.each([
  [[10, 5], [3, 2], 2],
  [[1], [2], 0],
  [[-1], [2], 0],
  [[-5, 9], [2, 1], -2],
  [[0.3, 0], [0.1, 0], 3],
  [[], [], 0],
])("stocks %j taken by %j make %d combos", (stocks, quantities, combos) => {
  const lines = stocks.map((component_stock, index) => ({ component_stock, quantity: quantities[index]! }))
  expect(computeComboStock(lines)).toBe(combos)
})

test("names are the same whatever their case, accents and outer blanks", () => {
  expect(normalizeName("  PIÑA  Café ")).toBe("pina  cafe")
})
