/*
 * Puts suppliers on one scale by multiplying each unit price by the product's own packaging value,
 * sorts on the result, and measures every supplier against the cheapest. With no suppliers the
 * prices are zero and the ranking is empty.
 */
import { Decimal, roundMoney, sum } from "../../../common/amounts.ts"
import type { PriceComparison } from "../../../common/catalogue/product-histories.ts"
import { safePackagingValue } from "../../../common/catalogue/units.ts"

export type RankedSupplier = ReturnType<typeof rankSuppliers>["ranked"][number]

/** From the cheapest to the dearest, by what one of the product costs, however each of them packs it. */
export function rankSuppliers({ product, suppliers }: Pick<PriceComparison, "product" | "suppliers">) {
  const units = safePackagingValue(product.packaging?.value)
  const sorted = suppliers
    .map((supplier) => ({ ...supplier, price: roundMoney(new Decimal(supplier.unit_price).times(units)) }))
    .sort((a, b) => a.price - b.price)
  const bestPrice = sorted[0]?.price ?? 0
  const total = sum(sorted.map(({ price }) => price))
  return {
    bestPrice,
    avgPrice: total.div(sorted.length || 1).toNumber(),
    worstPrice: sorted.at(-1)?.price ?? 0,
    ranked: sorted.map((supplier, place) => {
      // At 100, 105 and 110 the last gets diffAbs 10 and diffPct 10. A lone supplier is the best
      // but not the worst, and a best price of 0 leaves diffPct at 0 instead of dividing by it.
      const difference = new Decimal(supplier.price).minus(bestPrice)
      return {
        ...supplier,
        diffAbs: difference.toNumber(),
        diffPct: bestPrice > 0 ? difference.div(bestPrice).times(100).toNumber() : 0,
        isBest: place === 0,
        isWorst: place > 0 && place === sorted.length - 1,
      }
    }),
  }
}
