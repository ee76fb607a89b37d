/*
 * Compares `firstSorted` with a whole sort, then checks its order for accents, case, numbers and a
 * missing name.
 */
import { expect, test } from "vitest"
import { firstSorted } from "./sorting.ts"

test.each([false, true])("the first rows are those of a whole stable sort (descending: %s)", (desc) => {
  // Values repeat after 41 rows, so 500 rows hold many ties, and `place` shows whether equal ones
  // kept their order.
  const rows = Array.from({ length: 500 }, (_, place) => ({ place, value: (place * 37) % 41 }))
  const whole = rows.toSorted((a, b) => (desc ? b.value - a.value : a.value - b.value))
  for (const count of [1, 25, 499, 600])
    expect(firstSorted(rows, count, ({ value }) => value, desc)).toEqual(whole.slice(0, count))
})

test("texts sort as a Colombian reads them, and missing ones last", () => {
  const names = ["Ñandú", null, "caja 10", "Zoila", "Álvaro", "Caja 2"]
  const sorted = ["Álvaro", "Caja 2", "caja 10", "Ñandú", "Zoila"]
  expect(firstSorted(names, 6, (name) => name, false)).toEqual([...sorted, null])
  expect(firstSorted(names, 6, (name) => name, true)).toEqual([...sorted.reverse(), null])
})
