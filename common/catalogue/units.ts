import { Decimal, roundMoney, roundQuantity } from "../amounts.ts"

// Stock is counted in minimum units and cost per package; a packaging's value leads from one to the other.

type PackagingValue = number | null | undefined

export const isUsablePackagingValue = (value: PackagingValue): value is number =>
  Number.isFinite(value) && value! > 0

/** Without a usable packaging a package is one unit. */
export const safePackagingValue = (value: PackagingValue): number =>
  isUsablePackagingValue(value) ? value : 1

export const toMinimalStock = (packages: number, packagingValue: PackagingValue): number =>
  roundQuantity(new Decimal(packages).times(safePackagingValue(packagingValue)))

/** Not rounded, so that `toMinimalStock` gives back the very same units. */
export function toPackageStock(units: number, packagingValue: PackagingValue): number {
  const value = safePackagingValue(packagingValue)
  return value === 1 ? units : new Decimal(units).div(value).toNumber()
}

/** The same goods counted in another packaging. */
export const repackageStock = (packages: number, from: PackagingValue, to: PackagingValue): number =>
  toPackageStock(toMinimalStock(packages, from), to)

/** Whole presentations in a base's stock; none while there is no measure. */
export const computePresentationStock = (baseStock: number, packagingValue: PackagingValue): number =>
  isUsablePackagingValue(packagingValue) ? Math.floor(toPackageStock(baseStock, packagingValue)) : 0

/** The minimum units that fill no whole presentation. */
export function computePresentationRemainder(baseStock: number, packagingValue: PackagingValue): number {
  if (!isUsablePackagingValue(packagingValue)) return 0
  const taken = new Decimal(packagingValue).times(computePresentationStock(baseStock, packagingValue))
  return roundQuantity(new Decimal(baseStock).minus(taken))
}

/** The stock shown for a base: packages and their fraction. */
export const computeStockDisplay = (stock: number, packagingValue: PackagingValue): number =>
  toPackageStock(stock, packagingValue)

/** The stock shown for a presentation. One without a packaging is sold by the unit, and so is counted. */
export const computeChildStockDisplay = (
  parentStock: number | null,
  childStock: number,
  packagingValue: PackagingValue,
): number => computePresentationStock(parentStock ?? childStock, safePackagingValue(packagingValue))

/** What one minimum unit costs, not rounded. */
export const computeUnitCost = (cost: number, packagingValue: PackagingValue): Decimal =>
  new Decimal(cost).div(safePackagingValue(packagingValue))

/** What so many minimum units of a base cost: a presentation of that measure, or a line of a recipe. */
export const computeCostOfUnits = (
  cost: Decimal.Value,
  packagingValue: PackagingValue,
  units: number,
): number =>
  // Dividing last keeps an exact half cent exact.
  roundMoney(new Decimal(cost).times(units).div(safePackagingValue(packagingValue)))

const HALF_A_CENT = new Decimal("0.005")

/**
 * Whether a presentation's cost is its base's. It may know better: a purchase works it out before the base's own cost
 * is rounded, and a bag holds thousands of those grams.
 */
export function isCostOfUnits(
  stored: number,
  baseCost: number,
  packagingValue: PackagingValue,
  units: number,
): boolean {
  const taken = new Decimal(units).div(safePackagingValue(packagingValue))
  const lost = taken.plus(1).times(HALF_A_CENT)
  return taken.times(baseCost).minus(stored).abs().lte(lost)
}
