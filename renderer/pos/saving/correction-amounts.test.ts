/*
 * Checks what is refunded and charged when a sale is edited, by how it was paid.
 */
import { expect, test } from "vitest"
import { resolveCorrectionMoney } from "./correction-amounts.ts"

// In the third row 6000 was paid for a new total of 5000, so 1000 goes back. In the last, 8000 is
// overpaid, but the credit note caps the refund at 5000.
test.each([
  [{}, 5000, 5000, 500],
  [{ has_credit: true, is_unpaid_credit: true }, 5000, 0, 0],
  [{ has_credit: true, paid_amount: 6000 }, 5000, 1000, 0],
  [{ has_credit: true, paid_amount: 4000 }, 5000, 0, 0],
  [{ has_credit: true, paid_amount: 9000 }, 1000, 5000, 0],
])("a sale %j edited down to %d refunds %d and charges %d", (state, total, credit_amount, debit_amount) => {
  const notes = { credit_amount: 5000, debit_amount: 500 }
  expect(resolveCorrectionMoney(state, notes, total)).toEqual({ credit_amount, debit_amount })
})
