import type { ProductPackaging } from "../../../../common/catalogue/products.ts"
import { computeCostOfUnits, safePackagingValue } from "../../../../common/catalogue/units.ts"
import { formatNumber } from "../../../../common/formats/numbers.ts"
import type { ComboboxOption } from "../../../shell/kit/fields/combobox.tsx"

/** How goods are packed on one purchase, whatever the catalogue says. */
export type SelectablePackaging = Pick<ProductPackaging, "id" | "name" | "value">

/** As a line holds it; all null for goods bought by the unit. */
export interface ChosenPackaging {
  packaging_id: number | null
  packaging_name: string | null
  packaging_value: number | null
}

/** The option for goods without a packaging. No id reads like this. */
export const NO_PACKAGING = "none"

/** What can be chosen: the catalogue's packagings, and those of the product and of the line that it no longer lists. */
export function buildSelectablePackagings({
  catalog,
  registered,
  selected,
}: {
  catalog: readonly SelectablePackaging[]
  registered: ChosenPackaging
  selected: ChosenPackaging
}): SelectablePackaging[] {
  const listed = new Map(catalog.map(({ id, name, value }) => [id, { id, name, value }]))
  const add = ({ packaging_id: id, packaging_name, packaging_value }: ChosenPackaging, unnamed: string) => {
    if (id === null || listed.has(id)) return
    listed.set(id, { id, name: packaging_name || unnamed, value: safePackagingValue(packaging_value) })
  }
  add(registered, "Empaque del producto")
  add(selected, "Empaque")
  return [...listed.values()]
}

export const packagingOptions = (packagings: readonly SelectablePackaging[]): ComboboxOption[] => [
  { value: NO_PACKAGING, label: "Unidad (sin empaque)", description: "Se compra por unidad" },
  ...packagings.map(({ id, name, value }) => ({
    value: String(id),
    label: name,
    description: `x${formatNumber(value, 2)}`,
  })),
]

/** The same goods at the same price, counted in another packaging. */
export const suggestPriceOnPackagingChange = ({
  currentPrice,
  prevPackagingValue,
  nextPackagingValue,
}: {
  currentPrice: number
  prevPackagingValue: number | null
  nextPackagingValue: number | null
}): number =>
  currentPrice > 0
    ? computeCostOfUnits(currentPrice, prevPackagingValue, safePackagingValue(nextPackagingValue))
    : 0

export interface LastPurchaseCost {
  packaging_price: number
  packaging_value: number | null
}

/** What the product cost last time, in today's packaging; else what the catalogue says. */
export function suggestPurchaseCost({
  lastPurchase,
  packagingValue,
  productCost,
}: {
  lastPurchase: LastPurchaseCost | undefined
  packagingValue: number | null
  productCost: number
}): number {
  if (!lastPurchase || !(lastPurchase.packaging_price > 0)) return Math.max(productCost, 0)
  return suggestPriceOnPackagingChange({
    currentPrice: lastPurchase.packaging_price,
    prevPackagingValue: lastPurchase.packaging_value,
    nextPackagingValue: packagingValue,
  })
}
