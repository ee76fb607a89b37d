import { expect, test } from "vitest"
import { item } from "../../../tests/support/fixtures/shop.ts"
import { computeEditCorrectionAmounts, resolveCorrectionMoney } from "./correction-amounts.ts"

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

test("a lower price is refunded only where the server says that it does so", () => {
  const line = { ...item(1, 3), price_position: 0, note: null, packaging_value: 1, combo_recipe: null }
  const creditFrom = (server: object) =>
    computeEditCorrectionAmounts({ lines: [line], ...server }, [item(1, 2, 900)]).credit_amount
  expect([creditFrom({ refunds_lower_prices: true }), creditFrom({})]).toEqual([1200, 1000])
})
