/*
 * Checks the arithmetic that folds credit and debit notes into a sale's lines, and the comparison
 * that turns an edited cart into differences. Sales, notes and carts are all made by one line
 * factory, so a case states just product, quantity and price. Most results are flattened into
 * short strings such as "1×2=20", which pin quantity, total and row order together. The sale
 * arrays are shared between cases, so the functions under test must not change their input.
 */
import { describe, expect, test } from "vitest"
import {
  aggregateConsolidatedLines,
  buildConsolidatedLines,
  type ConsolidatedLine,
} from "./consolidated-invoice.ts"
import { calculateLineDifferences, noteTotal } from "./line-differences.ts"

const line = (item_id: number, quantity: number, price: number): ConsolidatedLine => ({
  item_id,
  name: `P${item_id}`,
  cost: 4,
  price,
  quantity,
  total: quantity * price,
  profit: (price - 4) * quantity,
  margin: 0,
  price_mode: "manual",
  price_position: null,
  note: null,
  packaging_value: 12,
  combo_recipe: null,
})

describe("a sale with its notes", () => {
  const credit = (...lines: ConsolidatedLine[]) => ({ note_type: "CREDIT", lines }) as const
  const debit = (...lines: ConsolidatedLine[]) => ({ note_type: "DEBIT", lines }) as const
  const sold = [line(1, 3, 10), line(2, 1, 5)]

  // A note moves the total by its own amount, not by the sale's price: 3×10 plus a debit of 1×99
  // gives 4 units for 129. A credit of 99 against 30 stops at 0, though two units remain. A
  // product credited down to nothing loses its place, so its return puts it last.
  test.each([
    ["reduced and added to", [credit(line(1, 1, 10)), debit(line(3, 2, 7))], "1×2=20 2×1=5 3×2=14"],
    ["increased at another price", [debit(line(1, 1, 99))], "1×4=129 2×1=5"],
    ["credited beyond its worth", [credit(line(1, 1, 99))], "1×2=0 2×1=5"],
    ["credited for what it never held", [credit(line(9, 1, 1))], "1×3=30 2×1=5"],
    ["removed and brought back last", [credit(line(1, 3, 10)), debit(line(1, 1, 8))], "2×1=5 1×1=8"],
    ["voided", [credit(...sold)], ""],
  ])("%s", (_, notes, expected) => {
    const lines = buildConsolidatedLines(sold, notes)
    expect(lines.map((row) => `${row.item_id}×${row.quantity}=${row.total}`).join(" ")).toBe(expected)
  })

  test("takes back with the goods what each of them had cost", () => {
    const bought = { ...line(1, 9, 10), cost: 8 }
    const held = buildConsolidatedLines(sold, [debit(bought)])
    // The 12 units cost 3×4 + 9×8 = 84, or 7 each, which is the cost expected below when they are
    // taken back.
    expect(aggregateConsolidatedLines(held).cost).toBe(3 * 4 + 9 * 8 + 4)
    const { removedOrReduced } = calculateLineDifferences(held, [line(2, 1, 5)])
    expect(removedOrReduced).toMatchObject([{ quantity: 12, cost: 7 }])
    const half = buildConsolidatedLines(held, [credit({ ...line(1, 6, 10), cost: 7 })])
    // Six units remain of 120 − 60 = 60 in sales, and 60 − 6×7 leaves 18.
    expect(half).toMatchObject([{ quantity: 6, cost: 7, profit: 18 }, {}])
  })

  test("holds a product once, and adds up without dust", () => {
    const lines = buildConsolidatedLines([line(1, 0.1, 10), line(1, 0.2, 20)], [])
    // The first line's price stays, although 5 / 0.3 is more than 10.
    expect(lines).toMatchObject([{ quantity: 0.3, price: 10, total: 5 }])
    expect(aggregateConsolidatedLines(lines)).toEqual({ total: 5, cost: 1.2, profit: 3.8, margin: 76 })
    expect(aggregateConsolidatedLines([]).margin).toBe(0)
  })
})

describe("the comparison of an edit", () => {
  const sale = [line(1, 3, 10), line(2, 2, 5)]

  // Quantities are summed by product before comparing, so a change of price alone yields nothing.
  // Reductions take the sale's price, increases the cart's average: (2×7 + 2×9) / 4 = 8.
  test.each([
    ["other prices alone", [line(1, 3, 99), line(2, 2, 4)], []],
    ["less, at a lower price", [line(1, 2, 8), line(2, 2, 5)], ["reduced 1×1=10"]],
    ["a product spread over two lines", [line(1, 1, 10), line(2, 2, 5), line(1, 2, 8)], []],
    ["less than a stored quantity can tell", [line(1, 3.00001, 10), line(2, 2, 5)], []],
    [
      "less, none and a new one",
      [line(1, 1, 99), line(3, 1, 8)],
      ["reduced 1×2=20", "removed 2×2=10", "added 3×1=8"],
    ],
    ["more, at the average price", [line(1, 2, 7), line(1, 2, 9), line(2, 2, 5)], ["increased 1×1=8"]],
    ["a new product at two prices", [...sale, line(3, 1, 8), line(3, 1, 6)], ["added 3×2=14"]],
    ["a fraction, to the cent", [line(1, 2.6665, 10), line(2, 2, 5)], ["reduced 1×0.3335=3.34"]],
  ])("%s", (_, cart, expected) => {
    const { removedOrReduced, addedOrIncreased } = calculateLineDifferences(sale, cart)
    const all = [...removedOrReduced, ...addedOrIncreased]
    expect(all.map((row) => `${row.type} ${row.item_id}×${row.quantity}=${row.total}`)).toEqual(expected)
  })

  test("returns the units of the sale, and leaves those of what is new open", () => {
    const { removedOrReduced, addedOrIncreased } = calculateLineDifferences(sale, [line(1, 4, 10)])
    expect([removedOrReduced[0]?.packaging_value, addedOrIncreased[0]?.packaging_value]).toEqual([12, null])
    expect(noteTotal([{ total: 0.1 }, { total: 0.2 }])).toBe(0.3)
  })
})
