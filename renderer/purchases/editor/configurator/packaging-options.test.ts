import { expect, test } from "vitest"
import { readLastPurchaseCosts } from "./last-purchase-costs.ts"
import {
  buildSelectablePackagings,
  packagingOptions,
  suggestPriceOnPackagingChange,
  suggestPurchaseCost,
} from "./packaging-options.ts"

const packaging = (
  packaging_id: number | null,
  packaging_name: string | null,
  packaging_value: number | null,
) => ({
  packaging_id,
  packaging_name,
  packaging_value,
})

test("a packaging that the catalogue no longer lists can still be chosen, after those that it does", () => {
  const catalog = [{ id: 1, name: "Caja", value: 12 }]
  const labels = (registered = packaging(null, null, null), selected = registered) =>
    packagingOptions(buildSelectablePackagings({ catalog, registered, selected })).map(
      ({ label, description }) => `${label}, ${description}`,
    )
  const listed = ["Unidad (sin empaque), Se compra por unidad", "Caja, x12"]
  expect(labels()).toEqual(listed)
  expect(labels(packaging(1, "Otro", 3))).toEqual(listed)
  expect(labels(packaging(7, null, 0.5), packaging(8, "", 0))).toEqual([
    ...listed,
    "Empaque del producto, x0,5",
    "Empaque, x1",
  ])
})

test.each([
  [30_000, 12, null, 2500],
  [2500, null, 24, 60_000],
  [100, 3, null, 33.33],
  [0, 12, null, 0],
])(
  "%d for a packaging of %s is, for one of %s, %d",
  (currentPrice, prevPackagingValue, nextPackagingValue, price) => {
    expect(suggestPriceOnPackagingChange({ currentPrice, prevPackagingValue, nextPackagingValue })).toBe(
      price,
    )
  },
)

test("the last purchase suggests the cost, in the packaging of today; the catalogue where it says nothing", () => {
  const costs = readLastPurchaseCosts([
    { product_id: 1, packaging_price: "36000.00", packaging_value: 12 },
    { product_id: "2", packaging_price: 0, packaging_value: null },
    null,
  ])
  const suggest = (id: number) =>
    suggestPurchaseCost({ lastPurchase: costs.get(id), packagingValue: 6, productCost: 900 })
  expect([1, 2, 3].map(suggest)).toEqual([18_000, 900, 900])
  expect(readLastPurchaseCosts({ 1: 36_000 }).size).toBe(0)
})
