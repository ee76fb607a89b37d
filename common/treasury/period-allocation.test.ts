import { expect, test } from "vitest"
import { addStoredMoney } from "../amounts.ts"
import { allocate } from "./period-allocation.ts"

test.each([
  [0.3, [0.1, 0.2, 5], [0.1, 0.2]],
  [50, [33.33, 33.33, 33.33], [33.33, 16.67]],
  [1.15, [0.29, 0.57, 4.35], [0.29, 0.57, 0.29]],
  [9_999_999_999_999.99, [9_999_999_999_999.97, 1], [9_999_999_999_999.97, 0.02]],
])("%d falls on %j as %j, and no cent is lost", (amount, balances, expected) => {
  const periods = balances.map((balance) => ({ balance }))
  const shares = allocate(amount, periods).map(({ share }) => share)
  expect(shares).toEqual(expected)
  expect(addStoredMoney(shares)).toBe(amount)
})
