import { expect, test } from "vitest"
import { owing, purchaseView } from "../../../../tests/support/fixtures/purchase-views.ts"
import { createEmptyCartLine } from "../purchase-store.ts"
import { refundsOfEdit } from "./edit-refunds.ts"

const cart = (packaging_price: number, packaging_qty = 1, iva_rate = 0) => [
  createEmptyCartLine({
    ...{ product_id: 1, name: "Arroz", packaging_id: null, packaging_name: null, packaging_value: null },
    ...{ packaging_price, packaging_qty, iva_rate },
  }),
]

test("what comes back is what stands paid beyond the new debt, whatever the payments add up to", () => {
  const bought = purchaseView(owing(400, 400))
  // 100 of the 400 were refunded by an earlier edit.
  const edited = { ...bought, credit: { ...bought.credit!, paid_amount: 300 } }
  expect(refundsOfEdit(edited, cart(250), 0).supplier).toEqual({ paid: 300, owed: 250, refund: 50 })
  expect(refundsOfEdit(edited, cart(300), 0).supplier.refund).toBe(0)
  expect(refundsOfEdit(purchaseView(), cart(1), 0).carrier.refund).toBe(0)

  const carried = purchaseView({ carrier_credit: { paid_amount: 25_000 } as never })
  expect(refundsOfEdit(carried, cart(1), 10_000).carrier.refund).toBe(15_000)
})

test("the new debt is the server's, which adds whole lines: the cart's 6.00 are its 5.99", () => {
  expect(refundsOfEdit(purchaseView(owing(6, 6)), cart(10.07, 0.5, 19), 0).supplier).toEqual({
    ...{ paid: 6, owed: 5.99, refund: 0.01 },
  })
})
