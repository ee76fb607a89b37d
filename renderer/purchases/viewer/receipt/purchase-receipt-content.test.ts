/*
 * Checks the texts of the receipt and the name of its file without a screen, on fixtures and small
 * tables of cases.
 */
import { expect, test } from "vitest"
import { purchaseView } from "../../../../tests/support/fixtures/purchase-views.ts"
import { buildPurchaseFileName } from "./purchase-file-name.ts"
import { getLineIvaLabel, purchaseReceiptContent } from "./purchase-receipt-content.ts"

// The slash, the space and the "Ñ" each become one underscore, hence the two at the end of the
// first name. An empty number falls back to "compra".
test.each([
  ["AB/12 Ñ", "compra_AB_12__.pdf"],
  ["COMP-KVR_7", "compra_COMP-KVR_7.pdf"],
  ["", "compra_compra.pdf"],
])("the purchase %j is saved as %s", (purchase_number, name) => {
  expect(buildPurchaseFileName({ purchase_number }, "pdf")).toBe(name)
})

// The rate keeps its decimal point, while the amount is formatted as money.
test.each([
  [19, "IVA 19% — $\u00a01.900"],
  [2.5, "IVA 2.5% — $\u00a01.900"],
  [0, undefined],
])("a line at %d per cent says %s", (iva_rate, label) => {
  expect(getLineIvaLabel({ iva_rate, iva_amount: 1900 })).toBe(label)
})

test("a weight keeps its grams, and a packaging is named where it holds more than one, or less", () => {
  const purchase = purchaseView()
  const [cheese] = purchase.lines
  // The cloud service may send a text.
  const lines = [1, "1.0000", 0.5].map((packaging_value) => ({
    ...cheese!,
    packaging_qty: 2.375,
    packaging_name: "Libra",
    packaging_value: packaging_value as number,
  }))
  const receipt = purchaseReceiptContent({ purchase: { ...purchase, lines }, companyInfo: null })
  // A value of 1 names no packaging, be it number or text; 0.5 does, with a no-break space before
  // the "×".
  expect(receipt.lines.map(({ quantity, packaging }) => [quantity, packaging])).toEqual([
    ["2,375", undefined],
    ["2,375", undefined],
    ["2,375", "Libra\u00a0×0,5"],
  ])
})
