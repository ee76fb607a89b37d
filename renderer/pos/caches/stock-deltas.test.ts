/*
 * Checks the stock arithmetic on eggs sold in three package sizes from one stock, and on a cheese
 * with a fraction in stock.
 */
import { expect, test } from "vitest"
import { catalogueRow } from "../../../tests/support/fixtures/till-rows.ts"
import { applyStockDeltas, computeStockDeltaMap, stockCovers } from "./stock-deltas.ts"

// Five trays of 30 eggs, also sold by the dozen and one by one.
const packed = (value: number) => ({ id: value, name: `x${value}`, value, is_auto: false })
/**
 * 150 units are the same five trays of 30.
 */
const ofEggs = { parent_id: 1, parent: { id: 1, name: "Huevos", stock: 150, cost: 0 } }
const items = [
  catalogueRow(1, "Cubeta", [1], { stock: 5, packaging: packed(30) }),
  catalogueRow(2, "Docena", [1], { stock: 12, packaging: packed(12), ...ofEggs }),
  catalogueRow(3, "Unidad", [1], { stock: 150, packaging: packed(0), ...ofEggs }),
  catalogueRow(4, "Queso", [1], { stock: 0.3 }),
]
/**
 * Reads "4×1" as quantity 4 of product 1; empty text gives no lines.
 */
const linesOf = (text: string) =>
  [...text.matchAll(/([\d.]+)×(\d+)/g)].map(([, quantity, id]) => ({
    item_id: Number(id),
    quantity: Number(quantity),
  }))

// 4 trays, 2 dozens and 6 units need 120 + 24 + 6 = 150, which just fits; a seventh unit doesn't.
test.each([
  ["", true],
  ["5×1", true],
  ["6×1", false],
  ["4×1 2×2 6×3", true],
  ["4×1 2×2 7×3", false],
  ["0.1×4 0.2×4", true],
  ["1×99", false],
])("whether the stock covers %j: %s", (lines, isCovered) => {
  expect(stockCovers(items, linesOf(lines))).toBe(isCovered)
})

test("a sale takes packages from the base's row and units from its presentations' parent, and gives them back", () => {
  const deltas = computeStockDeltaMap(items, linesOf("1×1 1×2 3×3 1×99"))
  const sold = applyStockDeltas(items, deltas, -1)
  // 30 + 12 + 3 = 45 units leave 105, or 3.5 trays.
  expect(sold.map(({ stock, parent }) => parent?.stock ?? stock)).toEqual([3.5, 105, 105, 0.3])
  // The same object, not just an equal one.
  expect(sold[3]).toBe(items[3])
  expect(applyStockDeltas(sold, deltas, 1)).toEqual(items)
})
