/*
 * Pins the arithmetic of purchase lines: one line's amounts, a purchase's totals before and after
 * an edit, and the stock that the edit moves.
 */
import { expect, test } from "vitest"
import {
  computeTotals,
  diffStockTotals,
  recomputeLine,
  totalsAfterEdit,
  totalsOfNewPurchase,
} from "./lines.ts"

// 0.5 × 10.07 is 5.035 and its IVA 0.95665: rounded apart they add up to 6.00, but the exact sum
// 5.99165 gives 5.99.
test.each([
  [3, 1200, 19, 12, { subtotal: 3600, iva_amount: 684, total: 4284, unit_qty: 36, unit_price: 100 }],
  [0.5, 10.07, 19, null, { subtotal: 5.04, iva_amount: 0.96, total: 5.99, unit_qty: 0.5, unit_price: 10.07 }],
  [2, 5, 0, -1, { subtotal: 10, iva_amount: 0, total: 10, unit_qty: 2, unit_price: 5 }],
])(
  "%d × %d at %d per cent, in packages of %s",
  (packaging_qty, packaging_price, iva_rate, value, amounts) => {
    expect(computeTotals({ packaging_qty, packaging_price, iva_rate }, value)).toEqual(amounts)
  },
)

const line = (product_id: number, packaging_qty: number, packaging_price = 10.34) =>
  recomputeLine({ product_id, packaging_qty, packaging_price, iva_rate: 19, packaging_value: null })

test("the same goods keep the totals that they were recorded at, in whichever order", () => {
  const lines = [line(1, 1), line(2, 1)]
  const purchase = { ...totalsOfNewPurchase(lines), lines }
  // Each line is exactly 12.3046, so both make 24.6092 before rounding.
  expect(purchase.total).toBe(24.61)
  expect(totalsAfterEdit(purchase, lines.toReversed()).total).toBe(24.61)
  // Another product means other goods, so the rounded line totals are added: 12.30 + 12.30.
  expect(totalsAfterEdit(purchase, [line(1, 1), line(3, 1)]).total).toBe(24.6)
})

test("stock moves by the difference of each product's summed units", () => {
  // With `unit_qty` at 0 the units come from the packages: 2 × 6 = 12.
  const inPackages = { product_id: 1, unit_qty: 0, packaging_qty: 2, packaging_value: 6 }
  const changes = diffStockTotals([line(3, 4), line(2, 10)], [line(2, 7), line(2, 3), inPackages])
  expect(changes.map(({ productId, delta }) => `${productId}: ${delta}`)).toEqual(["1: 12", "3: -4"])
})
