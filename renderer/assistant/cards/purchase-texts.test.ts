/*
 * Checks the wording of cost changes and packages with tables of inputs and expected results, edge
 * cases included.
 */
import { expect, test } from "vitest"
import { describeCostChange, describePackaging } from "./purchase-texts.ts"

// The percentage has no sign, as the direction carries it: 1 after 3 is a fall of 2, and 2 / 3
// gives 66.7.
test.each([
  [110, 100, "up", 10],
  [90, 100, "down", 10],
  [1, 3, "down", 66.7],
  [100, 0, "up", null],
  // Halves go up, though a float would make it 0.25 less a little.
  [1.0025, 1, "up", 0.3],
])("a cost of %d after one of %d went %s by %s per cent", (unitCost, lastCost, direction, percent) => {
  expect(describeCostChange(unitCost, lastCost)).toEqual({ direction, percent })
})

test("no change is told of the same cost, nor without a last one", () => {
  for (const lastCost of [100, null, Number.NaN]) expect(describeCostChange(100, lastCost)).toBeUndefined()
})

// A single unit is left unsaid only when the package has no name.
test.each([
  ["Paca", 12, "Paca x12"],
  ["Caja", 1, "Caja x1"],
  [null, 1, undefined],
  [null, 0.5, "x0.5 und"],
  [null, 1500, "x1500 und"],
])("a package %s of %d units reads %s", (packaging_name, packaging_value, text) => {
  expect(describePackaging({ packaging_name, packaging_value })).toBe(text)
})
