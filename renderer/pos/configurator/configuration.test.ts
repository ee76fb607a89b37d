/*
 * Checks the configurator's state functions without rendering the panel, by replaying keystrokes
 * and reading the cart line that confirming would make. A small driver stands in for the focus and
 * key handling of the panel, so that each case is a list of keys and one line of text. Further
 * cases cover the profit of goods sold by amount, the validation of free goods, and cart lines
 * reopened on a changed price list.
 */
import { expect, test } from "vitest"
import { addMoney } from "../../../common/amounts.ts"
import { catalogueRow } from "../../../tests/support/fixtures/till-rows.ts"
import { newCartLine } from "../cart/cart-item.ts"
import { mapPosProductToProduct } from "../catalogue/pos-product.ts"
import { saleSchema } from "../saving/sale-schema.ts"
import { buildCartItemToEdit } from "./cart-line-edit.ts"
import {
  type Configuration,
  type ConfiguratorField,
  enterSecondField,
  leaveSecondField,
  lineOf,
  openConfiguration,
  productConfigSchema,
  tabFrom,
  toggleByAmount,
  typeInSecondField,
  typeQuantity,
} from "./configuration.ts"

const productAt = (...prices: number[]) => mapPosProductToProduct(catalogueRow(1, "Queso", prices))
/**
 * The first price, 3000, is position 0 and the default; 2500 is position 1.
 */
const cheese = productAt(3000, 2500)

/** The line after these keys; a number is typed into the field that has the focus. */
function after(keys: (string | number)[], now = openConfiguration(cheese, null)) {
  let field: ConfiguratorField = "quantity"
  // Plays the part of the panel's focus and blur handlers, which fire only when the field really
  // changes.
  const focus = (next: ConfiguratorField) => {
    if (next !== field) now = next === "second" ? enterSecondField(now) : leaveSecondField(now)
    field = next
  }
  for (const key of keys) {
    if (typeof key === "number")
      now = field === "quantity" ? typeQuantity(now, key) : typeInSecondField(now, key)
    else if (key === "Delete") now = typeInSecondField(now, undefined)
    else if (key === "F10") {
      // The toggle must come before the move of focus. Entering the second field first would clear
      // the position, and a sale by amount begun at 2500 would fall back to 3000.
      now = toggleByAmount(now)
      focus(now.isByAmount ? "second" : "quantity")
    } else {
      // The next state is stored before the focus moves, because entering or leaving the second
      // field works on what Tab has already chosen.
      const [next, to] = tabFrom(now, field, key === "Shift+Tab")
      now = next
      focus(to)
    }
  }
  const { quantity, price, total, price_mode, price_position } = lineOf(now)
  // The quantity field and the resulting line must agree, also where the quantity was worked out
  // from an amount.
  expect(now.quantity, "what the field says").toBeCloseTo(quantity)
  return `${quantity} × ${price} = ${total}, ${price_mode} ${price_position}, in ${field}`
}

// By amount, 10000 at 3000 gives 3.3333 units but keeps a total of 10000, not 9999.90. Moving on
// to 2500 works the quantity out again as 4, while a typed 9 is ignored. Deleting a custom price
// returns to 3000 at once, but the position stays null until the field is left.
test.each([
  [[2, "Tab"], "2 × 2500 = 5000, fixed 1, in quantity"],
  [["Tab", "Tab", 2800], "1 × 2800 = 2800, manual null, in second"],
  [["Tab", "Tab", "Tab"], "1 × 3000 = 3000, fixed 0, in quantity"],
  [["Shift+Tab", "Shift+Tab"], "1 × 2500 = 2500, fixed 1, in quantity"],
  [["Shift+Tab", 2800, "Tab", 3, "Tab"], "3 × 2800 = 8400, manual null, in second"],
  [["Shift+Tab", 2800, "Delete", "Tab"], "1 × 3000 = 3000, fixed 0, in quantity"],
  [["Shift+Tab", 2, "Delete"], "1 × 3000 = 3000, fixed null, in second"],
  [["Shift+Tab", 0, "Tab"], "1 × 0 = 0, manual null, in quantity"],
  [["F10", 10_000], "3.3333 × 3000 = 10000, manual null, in second"],
  [["F10", 10_000, "Tab", "Tab"], "4 × 2500 = 10000, manual null, in quantity"],
  [["F10", 10_000, "Tab", 9], "3.3333 × 3000 = 10000, manual null, in quantity"],
  [["Tab", "F10", 10_000, "F10"], "1 × 2500 = 2500, fixed 1, in quantity"],
])("%j gives %s", (keys, line) => {
  expect(after(keys)).toBe(line)
})

test("what goods sold by amount earn is their total less their cost, as every report counts it", () => {
  const lines = [2000, 3500, 9999.5].map((amount) => {
    const product = { ...productAt(45_683.5), cost: 31_207.35 }
    return lineOf(typeInSecondField(toggleByAmount(openConfiguration(product, null)), amount))
  })
  // Each line is checked alone and then all three together, so that a rounding difference in the
  // sum shows too.
  for (const goods of [...lines.map((line) => [line]), lines]) {
    const { total, cost, profit } = saleSchema.parse(goods)
    expect(profit).toBe(addMoney(total, -cost))
  }
})

test("an empty quantity is the 1 that it shows; nothing is free but what a typed 0 gives away", () => {
  const passes = (now: Configuration) => productConfigSchema.safeParse(lineOf(now)).success
  const opened = openConfiguration(cheese, null)
  expect(lineOf({ ...opened, quantity: undefined }).quantity).toBe(1)
  // A typed custom price of 0 passes. An amount of 0 fails because it buys no positive quantity,
  // and a price of 0 that was not typed fails because the line still counts as fixed.
  expect([
    passes(typeInSecondField(opened, 0)),
    passes(typeInSecondField(toggleByAmount(opened), 0)),
    passes({ ...opened, quantity: 0 }),
    passes({ ...opened, price: 0 }),
  ]).toEqual([true, false, false, false])
})

// The line remembers position 1. If 2500 has moved, its new position is taken; if it is gone, the
// price becomes manual. In the last list it stands at position 6, past the five offered prices, so
// Tab goes straight to the second field.
test.each([
  [[3000, 2500], [], "2 × 2500 = 5000, fixed 1, in quantity"],
  [[2500, 2000], [], "2 × 2500 = 5000, fixed 0, in quantity"],
  [[3000, 2600], [], "2 × 2500 = 5000, manual null, in quantity"],
  [[1, 2, 3, 4, 5, 6, 2500], ["Tab", 9], "2 × 9 = 18, manual null, in second"],
])("a line at 2500 opened on today's list %j keeps its price", (prices, keys, expected) => {
  const line = newCartLine(cheese, { quantity: 2, price: 2500, price_mode: "fixed", price_position: 1 })
  const product = productAt(...prices)
  expect(after(keys, openConfiguration(product, buildCartItemToEdit(line, product)))).toBe(expected)
})

// 2700 is not a price of the list, so the line has no position.
test("a prefilled price is a custom price", () => {
  expect(after([], openConfiguration(cheese, null, 2700))).toBe("1 × 2700 = 2700, manual null, in quantity")
})
