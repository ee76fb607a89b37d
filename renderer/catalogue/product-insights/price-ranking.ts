import { Decimal, sum } from "../../../common/amounts.ts"
import type { PriceComparison } from "../../../common/catalogue/product-histories.ts"

export type RankedSupplier = ReturnType<typeof rankSuppliers>["ranked"][number]

/** From the cheapest to the dearest, by the price of a package as it was bought. */
export function rankSuppliers(suppliers: PriceComparison["suppliers"]) {
  const sorted = suppliers.toSorted((a, b) => a.packaging_price - b.packaging_price)
  const bestPrice = sorted[0]?.packaging_price ?? 0
  const total = sum(sorted.map(({ packaging_price }) => packaging_price))
  return {
    bestPrice,
    avgPrice: total.div(sorted.length || 1).toNumber(),
    worstPrice: sorted.at(-1)?.packaging_price ?? 0,
    ranked: sorted.map((supplier, place) => {
      const difference = new Decimal(supplier.packaging_price).minus(bestPrice)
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
