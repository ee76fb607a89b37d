/*
 * Checks the arithmetic of a bulk payment: the summary over several purchases, the remainder of
 * one, and the payments that are sent. Plans are built from bare amounts, where the sign tells
 * whether the row has a source.
 */
import { expect, test } from "vitest"
import { buildPayments, computeCardTotals, computeSummary, type PlannedPurchase } from "./payment-rows.ts"

const WALLET = { type: "wallet", id: 7 } as const

/** One purchase with these amounts; a negative one has no source yet. */
const plan = (purchaseId: number, balance: number, ...amounts: number[]): PlannedPurchase => ({
  purchaseId,
  balance,
  rows: amounts.map((amount, place) => ({
    rowId: `${purchaseId}-${place}`,
    amount: Math.abs(amount),
    source: amount < 0 ? null : WALLET,
  })),
})

// A row of 0 beside one of 60 counts as incomplete and blocks the payment, though the total is 60.
// One cent above the balance, 60 and 40.01 against 100, is already an excess.
test.each<[PlannedPurchase[], string]>([
  [[], "0 0 -"],
  [[plan(1, 100, -100)], "100 0 -"],
  [[plan(1, 0.3, 0.1, 0.2)], "0.3 2 can pay"],
  [[plan(1, 100, 60, 0)], "60 1 -"],
  [[plan(1, 100, 60, 40.01)], "100.01 2 exceeds"],
  [[plan(1, 100, 60), plan(2, 50, -50)], "110 1 -"],
])("%j comes to %s", (planned, expected) => {
  const { totalToPay, rowCount, hasExcess, canSubmit } = computeSummary(planned)
  expect(`${totalToPay} ${rowCount} ${hasExcess ? "exceeds" : canSubmit ? "can pay" : "-"}`).toBe(expected)
})

test("a purchase knows what is left of it, and the oldest is paid first", () => {
  expect(computeCardTotals(plan(1, 0.3, 0.1, 0.2))).toMatchObject({ remainingBalance: 0, exceeds: false })
  expect(computeCardTotals(plan(1, 100, 60, 50))).toMatchObject({ remainingBalance: -10, exceeds: true })
  // Purchases given as 12, 5, 9 come out as 5, 9, 12, while the two rows of purchase 5 keep their
  // own order.
  const payments = buildPayments([plan(12, 5, 5), plan(5, 5, 2, 3), plan(9, 5, 5)])
  expect(payments.map(({ purchase_id, amount }) => [purchase_id, amount])).toEqual([
    [5, 2],
    [5, 3],
    [9, 5],
    [12, 5],
  ])
  expect(payments[0]).toEqual({ purchase_id: 5, source_type: "wallet", source_id: 7, amount: 2, notes: null })
})
