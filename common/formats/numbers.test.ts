/*
 * Fixes how money, plain numbers and the short amounts of a chart axis are written: dots between
 * thousands, a comma before decimals.
 */
import { expect, test } from "vitest"
import { formatCompactMoney, formatCurrency, formatNumber } from "./numbers.ts"

// Decimals are a maximum, so 1234.5 with two shows one. A count of -1 or 2.5 is no usable one, and
// two are shown.
test.each([
  [1234567.5, 0, "$ 1.234.568"],
  ["2500", 0, "$ 2.500"],
  [999, 0, "$ 999"],
  [-2500, 0, "-$ 2.500"],
  [1234.5, 2, "$ 1.234,5"],
  [0.125, 2, "$ 0,13"],
  [0, 2, "$ 0"],
  ["", 0, "$ 0"],
  [2.5, 0, "$ 3"],
  [-0.4, 0, "-$ 0"],
  [1.0049, 2, "$ 1,01"],
  [1234567.891, 3, "$ 1.234.567,891"],
  [0.12345, 4, "$ 0,123"],
  [1000, undefined, "$ 1.000"],
  [10.129, -1, "$ 10,13"],
  [10.129, 2.5, "$ 10,13"],
])("money %s with %s decimals shows as %s", (value, decimals, text) => {
  // The real text has a no-break space after the sign; the table is typed with a plain one.
  expect(formatCurrency(value, decimals)).toBe(text.replace("$ ", "$\u00a0"))
})

test.each([
  [1234567.891, undefined, "1.234.568"],
  [1000, undefined, "1.000"],
  [12.5, 1, "12,5"],
  [3, 2, "3"],
  [1234.5678, 4, "1.234,5678"],
  [-1234.56, 2, "-1.234,56"],
])("number %s with %s decimals shows as %s", (value, decimals, text) => {
  expect(formatNumber(value, decimals)).toBe(text)
})

// Rounding comes before the choice of unit: 999.5 is already "$1k" and 999,500 "$1M", not
// "$1000k". Nothing is larger than M, so a thousand millions and more stay in it.
test.each([
  [0, "$0"],
  [999.4, "$999"],
  [999.5, "$1k"],
  [2500, "$2,5k"],
  [1_050, "$1,05k"],
  [12_345, "$12,3k"],
  [999_499, "$999k"],
  [999_500, "$1M"],
  [1_150_000, "$1,15M"],
  [1_250_000, "$1,25M"],
  [25_000_000, "$25M"],
  [1_111_155_245, "$1111M"],
  [-2500, "-$2,5k"],
  [-0.4, "-$0"],
  [Number.NaN, "$0"],
])("an axis writes %s as %s", (value, text) => {
  expect(formatCompactMoney(value)).toBe(text)
})
